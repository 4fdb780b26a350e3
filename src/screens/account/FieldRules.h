/// What all forms ask of an address and a password, and the lines that say so.
#pragma once
#include "core/Common.h"

namespace rules {

inline constexpr const char* email = "*Please make sure your email is correct";
inline constexpr const char* password = "*Password must be 8 to 16 characters in length";
inline constexpr const char* match = "*Please make sure your passwords match";

inline bool IsValidPassword(std::string_view text) {
    const int length = engine::Utf16Length(text);
    return length >= 8 && length <= 16;
}

}  // namespace rules
