/*
 * Turns what the four chips admit into a list of inspiration keys. Collect sorts the chips' keys
 * into facets by `tag_key`; Find joins one key of each facet into a combination and looks that up
 * in the catalogue's index. A facet without keys leaves no combination, so nothing is found.
 */
#include "products/InspirationTags.h"

#include "products/Cards.h"

using Zimbrel_Zaduv::Projects;

List<std::string> InspirationTags::Find() const {
    const JsonControlProject& catalogue = Projects();
    Dictionary<std::string, bool> found;
    const auto take = [&](const std::string& combination) {
        const ListStringForDictionary* listed = catalogue.dicReadyProjectStyleRoom_inspiration.Find(combination);
        if (!listed) return;
        for (const std::string& key : listed->list)
            if (catalogue.dicJsonInspiration.ContainsKey(key)) found.Set(key, true);
    };
    // Tries the product of the four counts: 2 ready keys, 3 projects, 4 styles and 5 rooms make
    // 120 lookups.
    for (const std::string& isReady : ready)
        for (const std::string& projectKey : project)
            for (const std::string& styleKey : style)
                for (const std::string& roomKey : room)
                    take(fmt::format("{}-{}-{}-{}", isReady, projectKey, styleKey, roomKey));
    return found.Keys();
}

void TagChips::Setup(Ref<ITagable> owner) const {
    for (const auto& chip : chips) {
        chip->Setup(owner);
        chip->CreateTag();
    }
}

void TagChips::Clear() const {
    for (const auto& chip : chips) {
        // Set directly, because CancleTag would make the owner update once per chip.
        chip->isUseTag = false;
        chip->RecheckTag();
    }
}

bool TagChips::IsAnyInUse() const {
    return std::ranges::any_of(chips, [](const auto& chip) { return chip->isUseTag; });
}

InspirationTags TagChips::Collect(ListStringForDictionary (TagController::*keysOf)() const) const {
    Dictionary<std::string, List<std::string>> keys;
    for (const auto& chip : chips) keys.Add(chip->tag_key, (*chip.*keysOf)().list);
    // Follows the field order of InspirationTags; a swap would still compile.
    return {keys["ready"], keys["project"], keys["style"], keys["room"]};
}
