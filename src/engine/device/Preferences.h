/// Texts and whole numbers that stay from one run to the next. Each change is on its way to the disk at once, and there
/// after `co_await AllOnDisk()`: in a file of the data folder that only its owner can read, for it holds the sign-in
/// token.
///
/// A damaged file counts as an empty one, and one that cannot be written holds for this run; the log says so.
#pragma once
#include <string>

namespace engine::preferences {

bool Has(const std::string& key);
/// `otherwise` where the key is missing or holds the other kind.
std::string GetString(const std::string& key, const std::string& otherwise = "");
int GetInt(const std::string& key, int otherwise = 0);
void SetString(const std::string& key, const std::string& value);
void SetInt(const std::string& key, int value);
/// A missing key is no error.
void Delete(const std::string& key);

/// Forgets what was read, as a new start of the program does.
void Reload();

}  // namespace engine::preferences
