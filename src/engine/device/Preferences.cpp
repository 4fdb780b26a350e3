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
bool isBehind = false;  ///< the file lacks something of `stored`: it could not be written

Stored InFile() {
    try {
        if (files::Exists(file)) return Read<Stored>(files::ReadText(file), Form::Plain);
    } catch (const std::exception& error) {
        LogError("The preferences cannot be read, and begin anew: {}", error.what());
    }
    return {};
}

Stored& Current() {
    const Path wanted = device::DataFolder() / "preferences.json";
    if (std::exchange(file, wanted) != wanted) stored = InFile();
    return stored;
}

/// The program may be open twice: what the other window has changed meanwhile stays in the file.
void Change(const std::function<void(Stored&)>& edit) {
    edit(Current());
    Stored kept = isBehind ? stored : InFile();
    edit(kept);
    isBehind = true;
    try {
        files::Write(file, Write(kept, Form::Plain), {.ownerOnly = true, .durable = true});
        isBehind = false;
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
    Change([&](Stored& changed) {
        changed.numbers.Remove(key);
        changed.texts.Set(key, value);
    });
}

void SetInt(const std::string& key, int value) {
    Change([&](Stored& changed) {
        changed.texts.Remove(key);
        changed.numbers.Set(key, value);
    });
}

void Delete(const std::string& key) {
    if (!Has(key)) return;
    Change([&](Stored& changed) {
        changed.texts.Remove(key);
        changed.numbers.Remove(key);
    });
    // A full disk must not bring back who has signed out. The next change that finds room writes all the others.
    std::error_code isLogged;
    if (isBehind) std::filesystem::remove(file, isLogged);
}

void Reload() { file.clear(); }

}  // namespace engine::preferences
