#pragma once
#include "core/Common.h"

/// What the user has changed in records of this type, and the server has not answered yet. It lies on top of what the
/// server says: so she sees it at once, and no older report takes it back meanwhile.
template <class Record> class UnsentEdits {
public:
    /// Says what is to be changed, and never how the whole is to look: other devices change it too. So it may run
    /// often, each time on the record as it is by then.
    using Edit = std::function<void(Record&)>;

    /// It counts for as long as the result is kept. `place` says which record it is about.
    [[nodiscard]] std::shared_ptr<void> Add(std::string place, Edit edit) {
        const auto entry = std::make_shared<Entry>(std::move(place), std::move(edit));
        entries.push_back(entry);
        return entry;
    }
    void PutOn(const std::string& place, Record& record) {
        std::erase_if(entries, [](const auto& entry) { return entry.expired(); });
        for (const auto& weak : entries)
            if (const auto entry = weak.lock(); entry->place == place) entry->edit(record);
    }

private:
    struct Entry {
        std::string place;
        Edit edit;
    };
    std::vector<std::weak_ptr<Entry>> entries;
};
