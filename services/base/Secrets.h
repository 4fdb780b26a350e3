/// Random texts, digests and password hashes.
#pragma once
#include "engine/base/Files.h"

#include <filesystem>
#include <string>
#include <string_view>

namespace services {

std::string Hex(std::string_view bytes);
std::string RandomHex(std::size_t bytes);
std::string Sha256Hex(std::string_view text);
std::string Hmac(std::string_view key, std::string_view text);  ///< with SHA-256; 32 bytes
/// Takes the same time wherever the two differ.
bool IsSameSecret(std::string_view given, std::string_view known);

struct FileDigests {
    std::string md5, sha256;  ///< in hexadecimal
};
FileDigests DigestsOf(const std::filesystem::path& file);

/// Argon2id. `isQuick` is for tests: it takes the least effort that the method allows.
std::string HashPassword(std::string_view password, bool isQuick);
bool IsPasswordOf(const std::string& hash, std::string_view password);

/// Whole or not at all, and for its owner alone.
void WritePrivately(const std::filesystem::path& file, std::string_view text);
using engine::files::Settle;
/// Waits until all that lies on the path's disk is there: for many files at once.
void SettleAll(const std::filesystem::path& path);

}  // namespace services
