#pragma once
#include <string>
#include <string_view>

namespace engine {

/// For a text that goes into XML or HTML.
inline std::string EscapeMarkup(std::string_view text) {
    std::string escaped;
    for (const char letter : text) {
        if (std::string_view("<>&\"'").find(letter) == std::string_view::npos) escaped += letter;
        else escaped += "&#" + std::to_string(int(letter)) + ';';
    }
    return escaped;
}

}  // namespace engine
