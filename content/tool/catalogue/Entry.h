#pragma once

#include <filesystem>
#include <glm/glm.hpp>
#include <memory>
#include <string>
#include <vector>

namespace YAML {
class Node;
}

namespace content {

/// A text in both languages.
struct Words {
    std::string en, th;
};

/// A value of a YAML file that knows where it stands. Whatever is missing or of the wrong kind throws "file:line:
/// what".
class Entry {
public:
    static Entry Load(const std::filesystem::path& file);

    bool Has(const std::string& key) const;
    Entry operator[](const std::string& key) const;
    /// Refuses every other key: a slip of the pen would otherwise go unnoticed.
    void Allow(std::initializer_list<std::string_view> keys) const;

    std::vector<Entry> Items() const;
    std::vector<std::pair<std::string, Entry>> Pairs() const;
    /// The same for the value of a key that may be left out.
    std::vector<Entry> Items(const std::string& key) const;
    std::vector<std::pair<std::string, Entry>> Pairs(const std::string& key) const;

    std::string Text() const;
    std::string Text(const std::string& key, const std::string& otherwise) const;
    double Number() const;
    float Number(const std::string& key, float otherwise) const;
    std::vector<float> Numbers(std::size_t count) const;
    bool IsSet(const std::string& key) const { return Text(key, "") == "true"; }
    Words InWords() const { return {(*this)["en"].Text(), (*this)["th"].Text()}; }
    /// Six hexadecimal digits, as red, green and blue from 0 to 1.
    glm::vec3 Colour() const;

    /// Its whole content without layout and comments, for recipes.
    std::string Content() const;
    std::string Where() const;
    [[noreturn]] void Fail(const std::string& what) const;

private:
    Entry(const YAML::Node& node, std::string file);

    std::shared_ptr<const YAML::Node> node;
    std::string file;
};

/// Throws unless it is six hexadecimal digits.
glm::vec3 ColourOf(std::string_view digits);

}  // namespace content
