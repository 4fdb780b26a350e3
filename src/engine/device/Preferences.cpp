#include "engine/device/Preferences.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/records/Json.h"

namespace engine::preferences {
namespace {

struct Stored {
    Dictionary<std::string, std::string> texts;
    Dictionary<std::string, int> numbers;
    FIELDS(texts, numbers)
};

Path file;  ///< that `stored` came from
[[clang::no_destroy]] Stored stored;

Stored& Current() {
    const Path wanted = device::DataFolder() / "preferences.json";
    if (std::exchange(file, wanted) == wanted) return stored;
    stored = {};
    try {
        if (files::Exists(file)) stored = Read<Stored>(files::ReadText(file), Form::Plain);
    } catch (const std::exception& error) {
        LogError("The preferences cannot be read, and begin anew: {}", error.what());
    }
    return stored;
}

void Save() {
    try {
        files::Write(file, Write(stored, Form::Plain), {.ownerOnly = true, .durable = true});
    } catch (const std::system_error& error) {
        LogError("The preferences are not kept: {}", error.what());
    }
}

}  // namespace

bool Has(const std::string& key) { return Current().texts.ContainsKey(key) || stored.numbers.ContainsKey(key); }

std::string GetString(const std::string& key, const std::string& otherwise) {
    const std::string* text = Current().texts.Find(key);
    return text ? *text : otherwise;
}

int GetInt(const std::string& key, int otherwise) {
    const int* number = Current().numbers.Find(key);
    return number ? *number : otherwise;
}

void SetString(const std::string& key, const std::string& value) {
    Current().numbers.Remove(key);
    stored.texts.Set(key, value);
    Save();
}

void SetInt(const std::string& key, int value) {
    Current().texts.Remove(key);
    stored.numbers.Set(key, value);
    Save();
}

void Delete(const std::string& key) {
    if (Current().texts.Remove(key) || stored.numbers.Remove(key)) Save();
}

void Reload() { file.clear(); }

}  // namespace engine::preferences
