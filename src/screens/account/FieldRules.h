/// What all forms ask of an address and a password, and the texts that say so.
#pragma once
#include "core/Common.h"

namespace rules {

inline constexpr const char* email = "account.bad-email";
inline constexpr const char* password = "account.bad-password";
inline constexpr const char* match = "account.no-match";

inline bool IsValidPassword(std::string_view text) {
    const int length = engine::Utf16Length(text);
    return length >= 8 && length <= 16;
}

}  // namespace rules
