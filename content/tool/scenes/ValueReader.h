#pragma once
#include "content/tool/Entry.h"
#include "engine/ui/Phrase.h"

namespace content {

/// What one field was said to be, by its templates first and by the file itself last. Records take their parts from
/// all of these; for anything else the last one counts.
using Sayings = std::vector<Entry>;

/// A Mistake where the icon font has no such icon.
void CheckIcon(const Entry& name);

/// Turns values as people write them into the JSON that scenes hold. What does not fit its field is a Mistake.
class ValueReader {
public:
    /// Takes the words of look.yaml and the texts of texts/ there.
    explicit ValueReader(engine::Path contentFolder);

    /// `fresh` is a value of that type as a new component has it; it is spoilt afterwards.
    std::string Json(const Sayings& said, const engine::Type& type, void* fresh);
    /// For values that refer to nothing.
    void ReadInto(void* value, const engine::Type& type, const Entry& source);

    /// All of texts/.
    engine::List<engine::Phrase> Phrases() const;

    engine::List<engine::Shared<engine::Asset>> assets;  ///< that the JSON names by their place in this list
    std::map<std::string, std::string> sentEvents;       ///< by controls, with a place that sends each

private:
    std::string Number(const Entry& value, const engine::Type& type) const;
    std::string ListJson(const std::vector<Entry>& items, const engine::Type& type, void* fresh);
    std::string DictionaryJson(const Entry& value, const engine::Type& type, void* fresh);
    std::string RecordJson(const Sayings& said, const engine::Type& type, void* fresh);
    std::string ColorJson(const Entry& value) const;
    std::string PhraseJson(const Entry& value) const;
    std::string ActionJson(const Entry& value);
    std::string AssetJson(const Entry& value, const engine::Type& type);
    engine::Shared<engine::Asset> MakeAsset(const Entry& value, const engine::AssetClass& known);
    Entry Meaning(const Entry& value) const;

    engine::Path folder;
    std::map<std::string, Entry> words, texts;
    std::map<std::string, int> assetPlaces;  ///< by class and file, or by where it is written out
};

}  // namespace content
