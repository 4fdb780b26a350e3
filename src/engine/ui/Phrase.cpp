#include "engine/ui/Phrase.h"

#include "engine/ui/Element.h"

namespace engine {

static Language current = Language::English;

Language CurrentLanguage() { return current; }

void SetLanguage(Language language) {
    if (std::exchange(current, language) != language) Element::ChangedEverywhere();
}

}  // namespace engine
