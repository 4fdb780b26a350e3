#pragma once
#include "engine/Engine.h"

#include <yaml-cpp/yaml.h>

namespace content {

/// A mistake in the content. Its message begins with file and line.
struct Mistake : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A value in a YAML file that knows where it stands.
class Source {
public:
    using Entry = std::pair<std::string, Source>;

    /// A file by its name below a folder. In it, `!include other.yaml` stands for that file's content.
    static Source Open(const engine::Path& folder, const std::string& file);
    static Source Parse(const engine::Path& folder, const std::string& file, const std::string& text);

    bool IsNull() const { return node->IsNull(); }
    bool IsMap() const { return node->IsMap(); }
    bool IsList() const { return node->IsSequence(); }
    bool IsWord() const { return node->IsScalar(); }

    // Each is a Mistake where the value is of another form. Nothing at all is an empty one of each.
    std::string Word() const;
    std::vector<Entry> Entries() const;
    /// A single word is a list of one.
    std::vector<Source> Items() const;
    std::optional<Source> Find(std::string_view key) const;

    /// A word that counts as standing here.
    Source WithWord(const std::string& word) const { return {YAML::Node(word), folder, file, line}; }
    const std::string& File() const { return file; }
    std::string Place() const { return fmt::format("{}:{}", file, line); }
    [[noreturn]] void Fail(std::string_view what) const { throw Mistake(fmt::format("{}: {}", Place(), what)); }

private:
    Source(const YAML::Node& node, engine::Path folder, std::string file, int line);
    Source Below(const YAML::Node& inner, const YAML::Node& placed) const;

    std::shared_ptr<const YAML::Node> node;  ///< held apart: assigning one node to another would change the file's tree
    engine::Path folder;
    std::string file;
    int line;
};

}  // namespace content
