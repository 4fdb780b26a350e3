/*
 * Wraps YAML nodes so that each value can say which file and line it came from. Open and Parse
 * make the outermost value, and Entries, Items and Find hand out inner ones through Below, which
 * also follows `!include`. Included files are thus opened only when their value is asked for, and
 * a tag on the outermost value is not followed.
 */
#include "content/tool/scenes/Source.h"

namespace content {

Source::Source(const YAML::Node& node, engine::Path folder, std::string file, int line)
    : node(std::make_shared<YAML::Node>(node)), folder(std::move(folder)), file(std::move(file)), line(line) {}

Source Source::Open(const engine::Path& folder, const std::string& file) {
    if (!engine::files::Exists(folder / file)) throw Mistake(file + ": there is no such file");
    return Parse(folder, file, engine::files::ReadText(folder / file));
}

Source Source::Parse(const engine::Path& folder, const std::string& file, const std::string& text) {
    try {
        return {YAML::Load(text), folder, file, 1};
    } catch (const YAML::Exception& error) {
        // YAML marks count lines from 0, people from 1.
        throw Mistake(fmt::format("{}:{}: {}", file, error.mark.line + 1, error.msg));
    }
}

// `placed` gives the line: the key for a map's entry, the item itself in a list. An included name
// is looked up below the content folder, not beside the including file.
Source Source::Below(const YAML::Node& inner, const YAML::Node& placed) const {
    const Source source(inner, folder, file, placed.Mark().line + 1);
    if (inner.Tag() != "!include") return source;
    if (!engine::files::Exists(folder / inner.Scalar())) source.Fail("there is no file " + inner.Scalar());
    return Open(folder, inner.Scalar());
}

std::string Source::Word() const {
    if (!IsWord() && !IsNull()) Fail("expected one value");
    return IsNull() ? "" : node->Scalar();
}

std::vector<Source::Entry> Source::Entries() const {
    if (!IsMap() && !IsNull()) Fail("expected names with their values");
    std::vector<Entry> entries;
    std::set<std::string> keys;
    for (const auto& entry : *node) {
        // The entry is added before the check for duplicates, because the mistake is reported at
        // its place.
        const auto& [key, value] = entries.emplace_back(entry.first.Scalar(), Below(entry.second, entry.first));
        if (!keys.insert(key).second) value.Fail("'" + key + "' stands here twice");
    }
    return entries;
}

std::vector<Source> Source::Items() const {
    if (IsWord()) return {*this};
    if (IsMap()) Fail("expected a list");
    std::vector<Source> items;
    for (const YAML::Node& item : *node) items.push_back(Below(item, item));
    return items;
}

std::optional<Source> Source::Find(std::string_view key) const {
    if (!IsMap()) return {};
    for (const auto& entry : *node)
        if (entry.first.Scalar() == key) return Below(entry.second, entry.first);
    return {};
}

}  // namespace content
