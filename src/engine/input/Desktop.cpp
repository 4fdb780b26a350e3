#include "engine/input/Desktop.h"

#include <SDL2/SDL.h>
#include <gio/gio.h>

#include "engine/pictures/Display.h"

namespace engine {

static std::string ownClipboard;

std::function<bool(const std::string&)> addressOpener;

void SetClipboard(const std::string& text) {
    ownClipboard = text;
    if (display.Window()) SDL_SetClipboardText(text.c_str());
}

std::string GetClipboard() {
    const bool isShared = display.Window();
    const std::unique_ptr<char, void (*)(void*)> shared(isShared ? SDL_GetClipboardText() : nullptr, SDL_free);
    const char* text = isShared ? shared.get() : ownClipboard.c_str();
    g_autofree char* valid = g_utf8_make_valid(text ? text : "", -1);  // other programs put any bytes there
    return valid;
}

void TakeText(bool isWanted) {
    if (display.Window()) isWanted ? SDL_StartTextInput() : SDL_StopTextInput();
}

void DropComposition() {
    if (!display.Window()) return;
    SDL_StopTextInput();  // the library's own function for this does nothing under X11
    SDL_StartTextInput();
}

void ShowAlert(const std::string& title, const std::string& text) {
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

/// The library's own answer tells only that a program was started which looks for another one.
static bool HasProgramFor(const std::string& address) {
    GAppInfo* chosen = g_app_info_get_default_for_uri_scheme(address.substr(0, address.find(':')).c_str());
    g_autofree char* usual = g_find_program_in_path("x-www-browser");
    const char* wanted = std::getenv("BROWSER");
    const bool hasProgram = chosen || usual || (wanted && *wanted);
    g_clear_object(&chosen);
    return hasProgram;
}

bool OpenAddress(const std::string& address) {
    const std::string lower = Lower(address);
    const bool isKnown = std::ranges::any_of(std::array{"http://", "https://", "mailto:", "tel:"},
                                             [&](const char* scheme) { return lower.starts_with(scheme); });
    const bool hasControls = std::ranges::any_of(address, [](unsigned char letter) { return letter < ' '; });
    if (!isKnown || hasControls) {
        LogError("An address was not opened: it is no web, mail or telephone address.");
        return false;
    }
    if (addressOpener) return addressOpener(address);
    if (display.Window() && SDL_OpenURL(address.c_str()) == 0 && HasProgramFor(lower)) return true;
    Log("There is no program here to open an address with.");
    return false;
}

}  // namespace engine
