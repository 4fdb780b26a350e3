#include "engine/device/Preferences.h"

#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/records/Json.h"
#include "engine/tasks/Background.h"

#include <mutex>

namespace engine::preferences {
namespace {

struct Stored {
    Dictionary<std::string, std::string> texts;
    Dictionary<std::string, int> numbers;
    FIELDS(texts, numbers)
};

using Edit = std::function<void(Stored&)>;

Path file;  ///< that `stored` came from
[[clang::no_destroy]] Stored stored;

[[clang::no_destroy]] std::mutex lock;
[[clang::no_destroy]] std::vector<Edit> unwritten;  ///< what the file lacks; also its writer's, so under the lock

Stored InFile(const Path& file) {
    try {
        if (files::Exists(file)) return Read<Stored>(files::ReadText(file), Form::Plain);
    } catch (const std::exception& error) {
        LogError("The preferences cannot be read, and begin anew: {}", error.what());
    }
    return {};
}

/// One that its user may not read, as after a start by root, holds nothing, and so is replaced.
bool Holds(const Path& file, const std::string& text) {
    try {
        return files::Exists(file) && files::ReadText(file) == text;
    } catch (const std::system_error& error) {
        if (error.code() != std::errc::permission_denied) throw;
        return false;
    }
}

Stored& Current() {
    const Path wanted = device::DataFolder() / "preferences.json";
    if (std::exchange(file, wanted) != wanted) stored = InFile(file);
    return stored;
}

/// The first of several changes writes them all. The program may be open twice: what the other window has changed
/// meanwhile stays in the file.
void WriteChanges(const Path& file, const Stored& all, bool isRemoval) {
    std::unique_lock held(lock);
    const std::vector<Edit> edits = unwritten;
    held.unlock();
    if (edits.empty()) return;
    Stored kept = InFile(file);
    for (const Edit& edit : edits) edit(kept);
    try {
        const std::string text = Write(kept, Form::Plain);
        if (!Holds(file, text)) files::Write(file, text, {.ownerOnly = true, .durable = true});
        held.lock();
        unwritten.erase(unwritten.begin(), unwritten.begin() + std::ssize(edits));
    } catch (const std::system_error& error) {
        LogError("The preferences are not kept: {}", error.what());
        // A full disk must not bring back who has signed out. The next change that finds room writes all the others.
        std::error_code isLogged;
        if (!isRemoval || !std::filesystem::remove(file, isLogged)) return;
        held.lock();
        unwritten.insert(unwritten.begin(), [all](Stored& empty) { empty = all; });
    }
}

void Change(Edit edit, bool isRemoval = false) {
    edit(Current());
    {
        const std::scoped_lock held(lock);
        unwritten.push_back(std::move(edit));
    }
    RunOnDisk([file = file, all = stored, isRemoval] { WriteChanges(file, all, isRemoval); }, [] {});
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
    Change([=](Stored& changed) {
        changed.numbers.Remove(key);
        changed.texts.Set(key, value);
    });
}

void SetInt(const std::string& key, int value) {
    Change([=](Stored& changed) {
        changed.texts.Remove(key);
        changed.numbers.Set(key, value);
    });
}

void Delete(const std::string& key) {
    if (!Has(key)) return;
    const auto remove = [=](Stored& changed) {
        changed.texts.Remove(key);
        changed.numbers.Remove(key);
    };
    Change(remove, true);
}

void Reload() {
    FinishBackgroundWork();
    unwritten.clear();
    file.clear();
}

}  // namespace engine::preferences
