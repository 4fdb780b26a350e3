#include "content/tool/Entry.h"

#include "engine/base/Files.h"

#include <fmt/format.h>
#include <glib.h>
#include <yaml-cpp/yaml.h>
#include <algorithm>
#include <charconv>
#include <set>

namespace content {

namespace {

/// Where it is something else, the library takes any bytes, and no application can read the catalogue.
void CheckLetters(const std::string& file, const std::string& text) {
    const bool isUtf16 = text.starts_with("\xff\xfe") || text.starts_with("\xfe\xff");  // the library knows it by that
    const char* end = nullptr;
    if (!isUtf16 && !g_utf8_validate(text.data(), gssize(text.size()), &end))
        throw Mistake(fmt::format("{}:{}: the file is not saved as UTF-8: have your editor save it so", file,
                                  std::count(text.data(), end, '\n') + 1));
}

void CheckValues(const std::string& file, const YAML::Node& node) {
    if (!node.IsMap()) {
        for (const YAML::Node& item : node) CheckValues(file, item);
        return;
    }
    for (const auto& pair : node) {
        const std::string& name = pair.first.Scalar();
        const YAML::Node& value = pair.second;
        const auto fail = [&](std::string_view what) {
            throw Mistake(fmt::format("{}:{}: \"{}\" {}", file, pair.first.Mark().line + 1, name, what));
        };
        // Between brackets a comma ends a text or a number that has no quotes, and the rest of it becomes a name.
        if (value.IsNull() && node.Style() == YAML::EmitterStyle::Flow)
            fail("has no value. A text with a comma needs quotes, and a number is written without one");
        if ((name == "en" || name == "th") && (value.IsNull() || (value.IsScalar() && value.Scalar().empty())))
            fail("is an empty text");
        CheckValues(file, value);
    }
}

}  // namespace

Entry::Entry(const YAML::Node& node, std::filesystem::path folder, std::string file, int line)
    : node(std::make_shared<YAML::Node>(node)), folder(std::move(folder)), file(std::move(file)), line(line) {}

Entry Entry::Load(const std::filesystem::path& folder, const std::string& file) {
    if (!engine::files::Exists(folder / file)) throw Mistake(file + ": there is no such file");
    return Parse(folder, file, engine::files::ReadText(folder / file));
}

Entry Entry::Parse(const std::filesystem::path& folder, const std::string& file, const std::string& text) {
    CheckLetters(file, text);
    try {
        const YAML::Node node = YAML::Load(text);
        CheckValues(file, node);
        return {node, folder, file, 1};
    } catch (const YAML::Exception& error) {
        throw Mistake(fmt::format("{}:{}: {} (does a text need quotes?)", file, error.mark.line + 1, error.msg));
    }
}

Entry Entry::Below(const YAML::Node& inner, const YAML::Node& placed) const {
    const Entry entry(inner, folder, file, placed.Mark().line + 1);
    if (inner.Tag() != "!include") return entry;
    const std::filesystem::path beside = folder.empty() ? std::filesystem::path(file).parent_path() : "";
    const std::string other = (beside / inner.Scalar()).string();
    if (!engine::files::Exists(folder / other)) entry.Fail("there is no file " + inner.Scalar());
    return Load(folder, other);
}

Entry Entry::WithText(const std::string& text) const { return {YAML::Node(text), folder, file, line}; }

bool Entry::IsNull() const { return node->IsNull(); }
bool Entry::IsMap() const { return node->IsMap(); }
bool Entry::IsList() const { return node->IsSequence(); }
bool Entry::IsText() const { return node->IsScalar(); }

std::optional<Entry> Entry::Find(std::string_view key) const {
    if (!IsMap()) return {};
    for (const auto& pair : *node)
        if (pair.first.Scalar() == key) return Below(pair.second, pair.first);
    return {};
}

bool Entry::Has(const std::string& key) const { return Find(key).has_value(); }

Entry Entry::operator[](const std::string& key) const {
    const std::optional<Entry> found = Find(key);
    if (!found) Fail(fmt::format("\"{}\" is missing", key));
    return *found;
}

bool Entry::IsSet(const std::string& key) const {
    const std::string text = Text(key, "false");
    if (text != "true" && text != "false") (*this)[key].Fail("say true or false");
    return text == "true";
}

void Entry::Allow(std::initializer_list<std::string_view> keys) const {
    for (const auto& [key, value] : Pairs())
        if (std::ranges::find(keys, key) == keys.end()) value.Fail(fmt::format("\"{}\" means nothing here", key));
}

std::vector<Entry> Entry::Items() const {
    if (IsText()) return {*this};
    if (IsMap()) Fail("a list is expected");
    std::vector<Entry> items;
    for (const YAML::Node& item : *node) items.push_back(Below(item, item));
    return items;
}

std::vector<std::pair<std::string, Entry>> Entry::Pairs() const {
    if (!IsMap() && !IsNull()) Fail("names with values are expected");
    std::vector<std::pair<std::string, Entry>> pairs;
    std::set<std::string> keys;
    for (const auto& pair : *node) {
        const auto& [key, value] = pairs.emplace_back(pair.first.Scalar(), Below(pair.second, pair.first));
        if (!keys.insert(key).second) value.Fail("'" + key + "' stands here twice");
    }
    return pairs;
}

std::vector<Entry> Entry::Items(const std::string& key) const {
    return Has(key) ? (*this)[key].Items() : std::vector<Entry>();
}

std::vector<std::pair<std::string, Entry>> Entry::Pairs(const std::string& key) const {
    return Has(key) ? (*this)[key].Pairs() : std::vector<std::pair<std::string, Entry>>();
}

std::string Entry::Text() const {
    if (!IsText() && !IsNull()) Fail("a text is expected");
    return IsNull() ? "" : node->Scalar();
}

std::string Entry::Text(const std::string& key, const std::string& otherwise) const {
    return Has(key) ? (*this)[key].Text() : otherwise;
}

double Entry::Number() const {
    double number = 0;
    if (!YAML::convert<double>::decode(*node, number)) Fail("a number is expected");
    return number;
}

int Entry::Whole() const {
    const std::string digits = Text();
    int number = 0;
    const char* end = digits.data() + digits.size();
    const bool isNumber = std::ranges::all_of(digits, ::isdigit) &&
                          std::from_chars(digits.data(), end, number) == std::from_chars_result{end, {}};
    if (!isNumber) Fail(fmt::format("\"{}\" is no whole number, written in digits alone", digits));
    return number;
}

float Entry::Number(const std::string& key, float otherwise) const {
    return Has(key) ? float((*this)[key].Number()) : otherwise;
}

std::vector<float> Entry::Numbers(std::size_t count) const {
    std::vector<float> numbers;
    for (const Entry& item : Items()) numbers.push_back(float(item.Number()));
    if (numbers.size() != count) Fail(fmt::format("{} numbers are expected", count));
    return numbers;
}

glm::vec3 Entry::Colour() const {
    const std::string digits = Text();
    try {
        return ColourOf(digits);
    } catch (const std::exception& error) {
        Fail(error.what());
    }
}

std::string Entry::Content() const {
    std::string content = node->IsScalar() ? node->Scalar() : "";
    if (node->IsSequence())
        for (const Entry& item : Items()) content += "[" + item.Content() + "]";
    if (node->IsMap())
        for (const auto& [key, value] : Pairs()) content += "{" + key + ":" + value.Content() + "}";
    return content;
}

std::string Entry::Where() const { return fmt::format("{}:{}", file, line); }

void Entry::Fail(std::string_view what) const { throw Mistake(fmt::format("{}: {}", Where(), what)); }

glm::vec3 ColourOf(std::string_view digits) {
    unsigned rgb = 0;
    const char* end = digits.data() + digits.size();
    if (digits.size() != 6 || std::from_chars(digits.data(), end, rgb, 16).ptr != end)
        throw std::runtime_error(fmt::format("\"{}\" is no colour of six hexadecimal digits", digits));
    return glm::vec3(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255) / 255.f;
}

}  // namespace content
