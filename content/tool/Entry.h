#pragma once

#include <filesystem>
#include <glm/glm.hpp>
#include <memory>
#include <optional>
#include <stdexcept>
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

/// A mistake in the content. Its message begins with file and line.
struct Mistake : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A value of a YAML file that knows where it stands. Whatever is missing or of the wrong kind is a Mistake.
/// Nothing at all is an empty text, list or map, and a single text is a list of one.
class Entry {
public:
    /// A file by its name below a folder. In it, `!include other.yaml` stands for that file's content.
    static Entry Load(const std::filesystem::path& folder, const std::string& file);
    /// Without a folder, what it includes is looked for beside it.
    static Entry Load(const std::filesystem::path& file) { return Load({}, file.string()); }
    /// As if the file held that text.
    static Entry Parse(const std::filesystem::path& folder, const std::string& file, const std::string& text);

    bool IsNull() const;
    bool IsMap() const;
    bool IsList() const;
    bool IsText() const;

    std::optional<Entry> Find(std::string_view key) const;
    bool Has(const std::string& key) const;
    Entry operator[](const std::string& key) const;
    /// Refuses every other key: a slip of the pen would otherwise go unnoticed.
    void Allow(std::initializer_list<std::string_view> keys) const;

    std::vector<Entry> Items() const;
    std::vector<std::pair<std::string, Entry>> Pairs() const;
    /// Those of the value of a key that may be left out.
    std::vector<Entry> Items(const std::string& key) const;
    std::vector<std::pair<std::string, Entry>> Pairs(const std::string& key) const;

    std::string Text() const;
    std::string Text(const std::string& key, const std::string& otherwise) const;
    double Number() const;
    /// A price or a count. Digits alone: a spreadsheet's "24.900" and "24,900" would be another number.
    int Whole() const;
    int Whole(const std::string& key, int otherwise) const { return Has(key) ? (*this)[key].Whole() : otherwise; }
    float Number(const std::string& key, float otherwise) const;
    std::vector<float> Numbers(std::size_t count) const;
    bool IsSet(const std::string& key) const;
    Words InWords() const { return {(*this)["en"].Text(), (*this)["th"].Text()}; }
    /// Six hexadecimal digits, as red, green and blue from 0 to 1.
    glm::vec3 Colour() const;

    /// Its whole content without layout and comments, for recipes.
    std::string Content() const;
    /// A text that counts as standing here.
    Entry WithText(const std::string& text) const;
    const std::string& File() const { return file; }
    std::string Where() const;
    [[noreturn]] void Fail(std::string_view what) const;
    /// Does that. What goes wrong in it is a Mistake that begins with this line, unless it has one of its own.
    auto Telling(const auto& work) const {
        try {
            return work();
        } catch (const Mistake&) {
            throw;
        } catch (const std::exception& error) {
            Fail(error.what());
        }
    }

private:
    Entry(const YAML::Node& node, std::filesystem::path folder, std::string file, int line);
    Entry Below(const YAML::Node& inner, const YAML::Node& placed) const;

    std::shared_ptr<const YAML::Node> node;  ///< held apart: assigning one node to another would change the file's tree
    std::filesystem::path folder;
    std::string file;
    int line;
};

/// Throws unless it is six hexadecimal digits.
glm::vec3 ColourOf(std::string_view digits);

}  // namespace content
