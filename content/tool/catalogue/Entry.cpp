#include "content/tool/catalogue/Entry.h"

#include <fmt/format.h>
#include <yaml-cpp/yaml.h>
#include <algorithm>
#include <charconv>

namespace content {

Entry::Entry(const YAML::Node& node, std::string file)
    : node(std::make_shared<YAML::Node>(node)), file(std::move(file)) {}

Entry Entry::Load(const std::filesystem::path& file) {
    try {
        return {YAML::LoadFile(file), file.string()};
    } catch (const YAML::BadFile&) {
        throw std::runtime_error(file.string() + ": cannot be read");
    } catch (const YAML::Exception& error) {
        throw std::runtime_error(fmt::format("{}:{}: {}", file.string(), error.mark.line + 1, error.msg));
    }
}

bool Entry::Has(const std::string& key) const { return node->IsMap() && (*node)[key]; }

Entry Entry::operator[](const std::string& key) const {
    if (!Has(key)) Fail(fmt::format("\"{}\" is missing", key));
    return {(*node)[key], file};
}

void Entry::Allow(std::initializer_list<std::string_view> keys) const {
    for (const auto& [key, value] : Pairs())
        if (std::ranges::find(keys, key) == keys.end()) value.Fail(fmt::format("\"{}\" means nothing here", key));
}

std::vector<Entry> Entry::Items() const {
    if (!node->IsSequence()) Fail("a list is expected");
    std::vector<Entry> items;
    for (const auto& item : *node) items.push_back({item, file});
    return items;
}

std::vector<std::pair<std::string, Entry>> Entry::Pairs() const {
    if (!node->IsMap()) Fail("names with values are expected");
    std::vector<std::pair<std::string, Entry>> pairs;
    for (const auto& pair : *node) pairs.emplace_back(pair.first.Scalar(), Entry(pair.second, file));
    return pairs;
}

std::vector<Entry> Entry::Items(const std::string& key) const {
    return Has(key) ? (*this)[key].Items() : std::vector<Entry>();
}

std::vector<std::pair<std::string, Entry>> Entry::Pairs(const std::string& key) const {
    return Has(key) ? (*this)[key].Pairs() : std::vector<std::pair<std::string, Entry>>();
}

std::string Entry::Text() const {
    if (!node->IsScalar()) Fail("a text is expected");
    return node->Scalar();
}

std::string Entry::Text(const std::string& key, const std::string& otherwise) const {
    return Has(key) ? (*this)[key].Text() : otherwise;
}

double Entry::Number() const {
    double number = 0;
    if (!YAML::convert<double>::decode(*node, number)) Fail("a number is expected");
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

std::string Entry::Where() const { return fmt::format("{}:{}", file, node->Mark().line + 1); }

void Entry::Fail(const std::string& what) const { throw std::runtime_error(Where() + ": " + what); }

glm::vec3 ColourOf(std::string_view digits) {
    unsigned rgb = 0;
    const char* end = digits.data() + digits.size();
    if (digits.size() != 6 || std::from_chars(digits.data(), end, rgb, 16).ptr != end)
        throw std::runtime_error(fmt::format("\"{}\" is no colour of six hexadecimal digits", digits));
    return glm::vec3(rgb >> 16 & 255, rgb >> 8 & 255, rgb & 255) / 255.f;
}

}  // namespace content
