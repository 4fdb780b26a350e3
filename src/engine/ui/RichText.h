/// Texts with tags: `<b>`, `<u>`, `<sup>`, `<color=#RRGGBB>` and `<font-weight=500>`. They nest and may stay open;
/// whatever is no known tag is shown as it stands.
#pragma once
#include "engine/ui/Phrase.h"

namespace engine {

/// What somebody typed, made safe inside a tagged text: it is shown letter by letter, whatever it holds.
std::string Literal(std::string_view typed);
Phrase Literal(const Phrase& typed);

/// What a reader sees of a tagged text.
std::string WithoutTags(std::string_view tagged);

struct RichText {
    struct Span {
        enum Kind { Weight, Underline, Raised, Colored } kind;
        size_t from = 0, to = 0;  ///< bytes of `plain`
        int weight = 0;
        Color color = {};
    };
    std::string plain;
    std::vector<Span> spans;  ///< in the order in which they open: inner ones later

    static RichText Parse(std::string_view tagged);
};

}  // namespace engine
