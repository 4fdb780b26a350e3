#include "engine/pictures/Display.h"

#include "engine/pictures/Picture.h"
#include "engine/pictures/gpu/Gpu.h"

#include <SDL2/SDL.h>
#include <fcntl.h>
#include <spawn.h>
#include <sys/mman.h>
#include <unistd.h>

// Last, and only here: its macros take everyday words.
#include <SDL2/SDL_syswm.h>

namespace engine {

Display display;

namespace {

constexpr int largestWindow = 8192, smallestWindow = 240, titleBar = 40;  // pixels
constexpr float phoneShape = 1.77f, phoneUnits = 1080, tabletUnits = 1536;

bool isScreenHidden = false;

/// Makes the connections of this program show a cookie, and gives the file by which an X server knows it. It lasts for
/// as long as the program. Empty where it cannot be made.
std::string MakeCookie() {
    std::string name = "MIT-MAGIC-COOKIE-1", cookie(16, '\0');
    const int file = memfd_create("cookie", MFD_CLOEXEC);
    if (file < 0 || getentropy(cookie.data(), cookie.size()) != 0) return "";
    const std::string forAnyScreen("\xFF\xFF\0\0\0\0", 6);
    const auto counted = [](const std::string& text) { return std::string{'\0', char(text.size())} + text; };
    const std::string entry = forAnyScreen + counted(name) + counted(cookie);
    if (write(file, entry.data(), entry.size()) != std::ssize(entry)) return "";
    XSetAuthorization(name.data(), int(name.size()), cookie.data(), int(cookie.size()));
    return fmt::format("/proc/{}/fd/{}", getpid(), file);
}

/// Starts an X server that shows nothing and lets only this program in, and gives its name. It ends by itself when its
/// last client has gone.
std::string StartHiddenScreen() {
    constexpr int answerAt = 3;
    const std::string cookie = MakeCookie();
    std::array<int, 2> ends{};
    if (cookie.empty() || pipe2(ends.data(), O_CLOEXEC) != 0) return "";
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], answerAt);
    for (const int stream : {0, 1, 2}) posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", O_RDWR, 0);
    posix_spawn_file_actions_addclosefrom_np(&actions, answerAt + 1);
    const char* arguments[] = {"Xvfb", "-displayfd", "3",         "-auth", cookie.c_str(), "-screen",
                               "0",    "64x64x24",   "-nolisten", "tcp",   "-terminate",   nullptr};
    pid_t server = 0;
    posix_spawnp(&server, arguments[0], &actions, nullptr, const_cast<char**>(arguments), environ);
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);

    std::string number;
    for (char digit = 0; TEMP_FAILURE_RETRY(read(ends[0], &digit, 1)) == 1 && digit != '\n';) number += digit;
    close(ends[0]);
    return number.empty() ? "" : ":" + number;
}

/// A connection that stays for the life of the program, and keeps a hidden screen there; none without a screen.
::Display* Connection() {
    static ::Display* connection = nullptr;
    if (connection) return connection;
    XInitThreads();
    return connection = XOpenDisplay(nullptr);
}

int OnDisplayLost(::Display*) {
    LogError("The connection to the display was lost, so the program ends.");
    FinishLog();
    std::_Exit(EXIT_FAILURE);  // nothing can be closed in order any more
}

::Window ownWindow = 0;

/// Xlib's own would end the program in order from the thread that draws, and so wait for itself for ever.
int OnDisplayError(::Display* connection, XErrorEvent* error) {
    if (ownWindow && error->resourceid == ownWindow) OnDisplayLost(connection);
    Log("The display reports error {} of request {}.{}", int(error->error_code), int(error->request_code),
        int(error->minor_code));
    return 0;
}

}  // namespace

bool Display::HasScreen() { return !isScreenHidden && Connection(); }

bool Display::StartVideo() {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHintWithPriority(SDL_HINT_VIDEODRIVER, "x11", SDL_HINT_OVERRIDE);  // the only one that the renderer knows
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // the click that brings the window to the front counts
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    SDL_SetHint(SDL_HINT_IME_SUPPORT_EXTENDED_TEXT, "1");  // or what is composed comes in pieces of 32 bytes
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return true;
    SDL_SetHint(SDL_HINT_VIDEO_X11_XRANDR, "0");  // its list is empty where no monitor is on
    return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

void Display::OpenWindow(const std::string& title, int width, int height) {
    Close();
    if (!HasScreen())
        throw NoDisplay(std::getenv("WAYLAND_DISPLAY") && !std::getenv("DISPLAY")
                            ? "No window can be opened without X11. Install xwayland, and start the session anew."
                            : "No window can be opened: this machine has no display (DISPLAY names no X server).");
    Resize(width, height);
    if (StartVideo())
        window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, windowWidth,
                                  windowHeight, SDL_WINDOW_RESIZABLE);
    SDL_SysWMinfo native;
    SDL_VERSION(&native.version);
    if (!window || !SDL_GetWindowWMInfo(window, &native))
        throw NoDisplay(fmt::format("No window can be opened: {}", SDL_GetError()));
    SDL_SetWindowMinimumSize(window, smallestWindow, smallestWindow);
    Open(reinterpret_cast<void*>(native.info.x11.window));
    eachFrame = loop.On(Phase::Arrivals, [this] { TakeEvents(); });
}

void Display::SetIcon(Picture icon) {
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(icon.Rgba().data(), icon.Width(), icon.Height(), 32,
                                                              4 * icon.Width(), SDL_PIXELFORMAT_RGBA32);
    if (window) SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

void Display::OpenOffScreen(int width, int height) {
    Resize(width, height);
    if (isOpen) return;
    if (!Connection()) {
        const std::string hidden = StartHiddenScreen();
        if (!hidden.empty()) setenv("DISPLAY", hidden.c_str(), true);
        isScreenHidden = Connection();
        if (!isScreenHidden)
            throw NoDisplay(
                "Nothing can be drawn: this machine has no display, and Xvfb could not be started in its place.");
    }
    Open(nullptr);
}

void Display::Open(void* nativeWindow) {
    int unused = 0;
    if (!XQueryExtension(Connection(), "GLX", &unused, &unused, &unused))
        throw NoDisplay("Nothing can be drawn: this display has no OpenGL.");
    ownWindow = reinterpret_cast<::Window>(nativeWindow);
    XSetIOErrorHandler(OnDisplayLost);
    XSetErrorHandler(OnDisplayError);
    Gpu::Open(nativeWindow);
    isOpen = true;
    ++exposures;
    // The threads that draw and work out light must end before the libraries that they run in.
    std::atexit([] { display.Close(); });
}

void Display::Hide() {
    if (window) SDL_HideWindow(window);
}

void Display::Close() {
    eachFrame = {};
    Gpu::Close();
    isOpen = false;
    ownWindow = 0;
    if (!window) return;
    SDL_DestroyWindow(std::exchange(window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Display::Resize(int width, int height) {
    isCrosswise = false;
    TakeSize(width, height);
    chosenLength = std::max(windowWidth, windowHeight);
    if (window) SDL_SetWindowSize(window, windowWidth, windowHeight);
}

void Display::TurnWindow() {
    SDL_Rect monitor;
    if (!window || SDL_GetDisplayUsableBounds(SDL_GetWindowDisplayIndex(window), &monitor) != 0)
        return Resize(windowHeight, windowWidth);
    if (SDL_GetWindowFlags(window) & SDL_WINDOW_MAXIMIZED) {  // such a window would keep its size
        SDL_RestoreWindow(window);
        TakeEvents();
    }
    monitor.y += titleBar;
    monitor.h -= titleBar;

    SDL_Point middle;
    SDL_GetWindowPosition(window, &middle.x, &middle.y);
    middle = {middle.x + windowWidth / 2, middle.y + windowHeight / 2};
    const int length = chosenLength;
    const float scale = std::min({float(length) / float(std::max(windowWidth, windowHeight)),
                                  float(monitor.w) / float(windowHeight), float(monitor.h) / float(windowWidth)});
    Resize(int(std::lround(float(windowHeight) * scale)), int(std::lround(float(windowWidth) * scale)));
    chosenLength = length;
    SDL_SetWindowPosition(
        window, monitor.x + std::max(0, std::min(middle.x - windowWidth / 2 - monitor.x, monitor.w - windowWidth)),
        monitor.y + std::max(0, std::min(middle.y - windowHeight / 2 - monitor.y, monitor.h - windowHeight)));
}

/// Where the window manager refuses a wish, the library goes on believing in it, and would keep the pointer inside.
void Display::TakeRealSize() {
    SDL_SysWMinfo native;
    SDL_VERSION(&native.version);
    XWindowAttributes real{};
    if (!SDL_GetWindowWMInfo(window, &native) ||
        !XGetWindowAttributes(native.info.x11.display, native.info.x11.window, &real))
        return;
    TakeSize(real.width, real.height);
    int width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    if (width != real.width || height != real.height) SDL_SetWindowSize(window, real.width, real.height);
}

void Display::TakeSize(int width, int height) {
    windowWidth = std::clamp(width, 1, largestWindow);
    windowHeight = std::clamp(height, 1, largestWindow);
    FitScreen();
}

void Display::SetCrosswise(bool value) {
    if (std::exchange(isCrosswise, value) != value) FitScreen();
}

void Display::FitScreen() {
    pixelWidth = windowWidth;
    pixelHeight = windowHeight;
    const auto [shorter, longer] = std::minmax(windowWidth, windowHeight);
    const int narrowest = IsPhone() ? shorter / 2 : shorter * 3 / 4;
    // A square counts as sideways, so an upright screen is at least a pixel narrower. Sideways pages need 4:3.
    const bool isUpright = windowWidth >= windowHeight;
    const int widest = isUpright ? shorter - 1 : shorter * 3 / 4;
    if (isCrosswise)
        (isUpright ? pixelWidth : pixelHeight) =
            std::max(1, std::min(std::max(shorter * shorter / longer, narrowest), widest));
    ++exposures;
}

bool Display::IsPhone() const {
    const auto [shorter, longer] = std::minmax(windowWidth, windowHeight);
    return float(longer) / float(shorter) >= phoneShape;
}

float Display::PixelsPerUnit() const {
    return float(std::min(pixelWidth, pixelHeight)) / (IsPhone() ? phoneUnits : tabletUnits);
}

Vector2 Display::Size() const { return Vector2{float(pixelWidth), float(pixelHeight)} / PixelsPerUnit(); }

std::optional<std::pair<int, int>> Display::PointerInWindow() const {
    if (!window) return std::nullopt;
    SDL_SysWMinfo native;
    SDL_VERSION(&native.version);
    int x = 0, y = 0, rootX = 0, rootY = 0;
    unsigned buttons = 0;
    ::Window root = 0, child = 0;
    if (SDL_GetWindowWMInfo(window, &native))
        XQueryPointer(native.info.x11.display, native.info.x11.window, &root, &child, &rootX, &rootY, &x, &y, &buttons);
    return std::pair(x, y);
}

void Display::TakeEvents() {
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) TakeRealSize();
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_RESIZED)  // by the user
            chosenLength = std::max(windowWidth, windowHeight);
        if (event.type == SDL_WINDOWEVENT && event.window.event == SDL_WINDOWEVENT_EXPOSED) ++exposures;
        events(event);
    }
}

}  // namespace engine
