#pragma once
#include "products/TagController.h"

/// The keys that each of the four facets admits.
struct InspirationTags {
    List<std::string> ready, project, style, room;

    /// The inspirations that the catalogue's index lists under any combination of them: each once, as they are found.
    List<std::string> Find() const;
};

/// The four chips of a screen, which are told apart by their `tag_key`.
class TagChips {
public:
    explicit TagChips(List<Ref<TagController>> chips) : chips(std::move(chips)) {}

    /// Gives them their entries, and the screen that they report to.
    void Setup(Ref<ITagable> owner) const;
    /// Takes all out of use, and tells nobody.
    void Clear() const;
    bool IsAnyInUse() const;
    InspirationTags Admitted() const { return Collect(&TagController::GetListKey); }
    InspirationTags All() const { return Collect(&TagController::GetAllListKey); }

private:
    InspirationTags Collect(ListStringForDictionary (TagController::*keysOf)() const) const;

    List<Ref<TagController>> chips;
};
