#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace content {

/// Everything that a result is made from, as one hash: the same recipe gives the same bytes, on every machine.
///
///     Recipe("room light", 3).WithFile(description).With(rays)
///
/// The program itself is no ingredient. Whoever changes how a thing is made raises its version.
class Recipe {
public:
    Recipe(std::string_view kind, int version);

    [[nodiscard]] Recipe With(std::string_view text) const;
    [[nodiscard]] Recipe With(const Recipe& other) const { return With(other.hash); }
    [[nodiscard]] Recipe With(double number) const;
    /// Takes the file's content, not its name or date. Throws when it cannot be read.
    [[nodiscard]] Recipe WithFile(const std::filesystem::path& file) const;

    /// 32 hexadecimal digits.
    const std::string& Hash() const { return hash; }

private:
    std::string hash;
};

}  // namespace content
