/*
 * Turns tagged text into plain text and a list of spans that say which bytes of it look different.
 * Parser goes through the input once: a known tag opens or closes a span and is dropped, and
 * anything else is copied byte by byte. Literal prepares typed text the other way round, so that
 * Parse gives it back unchanged.
 */
#include "engine/ui/RichText.h"

#include <charconv>

namespace engine {
namespace {

using Span = RichText::Span;

constexpr std::string_view lessThan = "<lt>";  ///< stands for a "<" that begins no tag
constexpr size_t longestTag = 32;

std::optional<Color> ColorNamed(std::string_view name) {
    static constexpr std::pair<std::string_view, std::string_view> named[]{{"black", "#000000"}, {"white", "#FFFFFF"},
                                                                           {"red", "#DC3545"},   {"green", "#2E9E44"},
                                                                           {"blue", "#0F52FB"},  {"grey", "#6B7480"}};
    for (const auto& [word, code] : named)
        if (name == word) name = code;
    return Color::Parse(name);
}

/// What a tag such as `font-weight=500` opens; none where it is no known one.
std::optional<Span> Opened(std::string_view name, std::string_view value) {
    if (value.size() > 1 && value.front() == '"' && value.back() == '"') value = value.substr(1, value.size() - 2);
    if (name == "b") return Span{.kind = Span::Weight, .weight = 600};
    if (name == "u") return Span{.kind = Span::Underline};
    if (name == "sup") return Span{.kind = Span::Raised};
    if (name == "font-weight") {
        int weight = 400;
        // A value that is no number leaves the 400, and 1200 becomes 900.
        std::from_chars(value.begin(), value.end(), weight);
        return Span{.kind = Span::Weight, .weight = std::clamp(weight, 100, 900)};
    }
    if (const auto color = ColorNamed(value); name == "color" && color)
        return Span{.kind = Span::Colored, .color = *color};
    return std::nullopt;
}

class Parser {
public:
    RichText Parse(std::string_view rest) && {
        while (!rest.empty()) {
            // The closing bracket must be among the first 32 bytes, so a lone "<" in a long text
            // costs a short search and is shown as it stands.
            const size_t end = rest.front() == '<' ? rest.substr(0, longestTag).find('>') : rest.npos;
            if (end != rest.npos && TakeTag(rest.substr(1, end - 1))) {
                rest.remove_prefix(end + 1);
                continue;
            }
            text.plain += rest.front();
            rest.remove_prefix(1);
        }
        // Tags that were left open reach to the end of the text.
        for (const auto& [name, span] : open) text.spans[span].to = text.plain.size();
        return std::move(text);
    }

private:
    bool TakeTag(std::string_view tag) {
        if (tag == "lt" || tag == "br") {
            text.plain += tag == "lt" ? '<' : '\n';
            return true;
        }
        if (tag.starts_with('/')) return Close(tag.substr(1));
        // Without an equals sign the whole tag is the name, and the value is empty.
        const size_t equals = std::min(tag.find('='), tag.size());
        auto span = Opened(tag.substr(0, equals), tag.substr(std::min(equals + 1, tag.size())));
        if (!span) return false;
        span->from = text.plain.size();
        // The name is a view into the text being parsed, which therefore has to outlive the
        // parser.
        open.emplace_back(tag.substr(0, equals), text.spans.size());
        text.spans.push_back(*span);
        return true;
    }

    bool Close(std::string_view name) {
        // The innermost one of that name closes: with b and then u open, a closing b ends the
        // weight and leaves the underline open.
        for (size_t i = open.size(); i-- > 0;) {
            if (open[i].first != name) continue;
            text.spans[open[i].second].to = text.plain.size();
            open.erase(open.begin() + std::ptrdiff_t(i));
            return true;
        }
        // The colour stands in for a value, without which Opened would not know the name "color".
        return Opened(name, "black").has_value();  // a known tag that was never opened
    }

    RichText text;
    std::vector<std::pair<std::string_view, size_t>> open;  ///< names, and their places among the spans
};

}  // namespace

RichText RichText::Parse(std::string_view tagged) { return Parser().Parse(tagged); }

std::string Literal(std::string_view typed) { return Replace(typed, "<", lessThan); }
Phrase Literal(const Phrase& typed) { return {.key = typed.key, .en = Literal(typed.en), .th = Literal(typed.th)}; }

std::string WithoutTags(std::string_view tagged) { return RichText::Parse(tagged).plain; }

}  // namespace engine
