// Plays a journey's steps by touches of the real window, and takes the same options as `zimbrel`, which would feed its
// own input. The window stands on an X server that shows nothing; its touch screen and its mouse are moved here.
// Without a script this only tries whether one starts.
//
// Besides, it knows these steps:
//
//     spread TARGET           two fingers part there
//     storm TARGET FROM TO    fingers and mouse do anything between two places, and half a second later one taps TARGET
#include "engine/device/Device.h"
#include "engine/pictures/Picture.h"

#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <cstring>
#include <random>
#include <thread>

// Last: its macros take everyday words.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace {

using engine::Vector2, engine::X, engine::Y;

void Sleep(double seconds) { std::this_thread::sleep_for(std::chrono::duration<double>(seconds)); }

/// Another program, which hears lines and says lines. It ends with this object.
class Program {
public:
    explicit Program(std::vector<std::string> words) {
        std::vector<char*> pointers;
        for (std::string& word : words) pointers.push_back(word.data());
        pointers.push_back(nullptr);
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) throw std::runtime_error("no channel");
        process = fork();
        if (process == 0) {
            prctl(PR_SET_PDEATHSIG, SIGTERM);
            for (const int stream : {STDIN_FILENO, STDOUT_FILENO}) dup2(ends[1], stream);
            execv(pointers[0], pointers.data());
            _exit(EXIT_FAILURE);
        }
        close(ends[1]);
        channel = ends[0];
    }
    Program(const Program&) = delete;
    ~Program() {
        if (process) kill(process, SIGTERM), waitpid(process, nullptr, 0);
        close(channel);
    }

    void Say(const std::string& line) const { send(channel, (line + '\n').data(), line.size() + 1, MSG_NOSIGNAL); }
    /// None once it has ended.
    std::optional<std::string> Hear() const {
        std::string line;
        char letter = 0;
        while (TEMP_FAILURE_RETRY(read(channel, &letter, 1)) == 1 && letter != '\n') line += letter;
        return letter == '\n' ? std::optional(line) : std::nullopt;
    }
    void Hold(bool isHeld) const { kill(process, isHeld ? SIGSTOP : SIGCONT); }
    /// Lets it come to its end, and tells whether that was a good one.
    bool Finish() {
        shutdown(channel, SHUT_WR);
        while (const auto line = Hear()) fmt::print("{}\n", *line);
        int status = 0;
        waitpid(std::exchange(process, 0), &status, 0);
        return status == 0;
    }

private:
    pid_t process = 0;
    int channel = -1;
};

/// Something that a hand moves. The X server takes its events from a socket.
class Device {
public:
    Device(const engine::Path& address, Vector2 screen) : screen(screen) {
        sockaddr_un place{AF_UNIX, {}};
        address.string().copy(place.sun_path, sizeof place.sun_path - 1);
        if (connect(channel, reinterpret_cast<const sockaddr*>(&place), sizeof place))
            throw std::runtime_error("the X server has no " + address.string());
        constexpr std::uint32_t version = 1 << 16 | 1;
        Ask(0, {version}, 12);
    }
    Device(const Device&) = delete;
    ~Device() { close(channel); }

    enum Phase { Down = 18, Moved, Up };
    void Touch(int finger, Phase phase, Vector2 at) const {
        constexpr int pressure = 4;
        Send(6, {std::uint32_t(finger), phase}, {{0, Share(at, X)}, {1, Share(at, Y)}, {pressure, 1}});
    }
    void MoveMouse(Vector2 at) const { Send(2, {true, 0}, {{0, Share(at, X)}, {1, Share(at, Y)}}); }
    void PressButton(int number, bool isDown) const { Send(4, {false, std::uint32_t(number), isDown, 0}, {}); }

private:
    float Share(Vector2 at, engine::Axis axis) const { return at[axis] / screen[axis] * 0xffff; }

    void Send(std::uint32_t kind, std::vector<std::uint32_t> words, std::vector<std::pair<int, float>> axes) const {
        struct {
            std::uint32_t hasRaw = 0, given = 0, more = 0, unused = 0;
            double axes[64]{}, raw[64]{};
        } place;
        for (const auto& [axis, value] : axes) {
            place.given |= 1U << axis;
            place.axes[axis] = value;
        }
        const std::size_t before = words.size();
        words.resize(before + sizeof place / sizeof words[0]);
        std::memcpy(words.data() + before, &place, sizeof place);
        Ask(kind, words, 0);
        Ask(1, {}, 8);  // it answers when it has taken the event
    }
    void Ask(std::uint32_t kind, std::vector<std::uint32_t> words, int answer) const {
        words.insert(words.begin(), {std::uint32_t(8 + 4 * words.size()), kind});
        char heard[12];
        if (send(channel, words.data(), words[0], MSG_NOSIGNAL) < 0 ||
            (answer > 0 && recv(channel, heard, std::size_t(answer), MSG_WAITALL) != answer))
            throw std::runtime_error("the X server has ended");
    }

    const int channel = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const Vector2 screen;
};

constexpr const char* serverSettings = R"(
Section "ServerFlags"
  Option "AutoAddDevices" "false"
EndSection
Section "Device"
  Identifier "card"
  Driver "dummy"
  VideoRam 192000
EndSection
Section "Monitor"
  Identifier "monitor"
  HorizSync 5-1000
  VertRefresh 5-200
  Modeline "mode" 30 {0} {1} {2} {3} {4} {5} {6} {7}
EndSection
Section "Screen"
  Identifier "screen"
  Device "card"
  Monitor "monitor"
  DefaultDepth 24
  SubSection "Display"
    Depth 24
    Modes "mode"
    Virtual {0} {4}
  EndSubSection
EndSection
Section "ServerLayout"
  Identifier "layout"
  Screen "screen"
  InputDevice "touch"
  InputDevice "mouse" "CorePointer"
  InputDevice "keyboard" "CoreKeyboard"
EndSection
)";
constexpr const char* deviceSettings = R"(
Section "InputDevice"
  Identifier "{0}"
  Driver "inputtest"
  Option "SocketPath" "{1}/{0}"
  Option "DeviceType" "{2}"
  Option "{3}" "{4}"
EndSection
)";

/// An X server that shows nothing. The sockets of its devices lie in the folder, by their names.
Program StartServer(const engine::Path& folder, int width, int height) {
    std::string settings = fmt::format(serverSettings, width, width + 1, width + 2, width + 32, height, height + 1,
                                       height + 2, height + 18);
    const auto add = [&](const char* name, const char* kind, const char* option, int value) {
        settings += fmt::format(deviceSettings, name, folder.string(), kind, option, value);
    };
    add("touch", "Touch", "TouchCount", 10);
    add("mouse", "PointerAbsolute", "PointerButtonCount", 7);
    add("keyboard", "Keyboard", "Floating", 0);
    std::filesystem::remove_all(folder);
    engine::files::Write(folder / "settings", settings);
    return Program({"/bin/sh", "-c",
                    "exec /usr/lib/xorg/Xorg -displayfd 1 -config $0/settings -configdir $0/none "
                    "-logfile $0/messages -noreset -sharevts -novtswitch -nolisten tcp -dpi 96 2>$0/errors",
                    folder});
}

/// As a person sees it, with the web pages that lie over the application.
engine::Picture PictureOfScreen() {
    const std::unique_ptr<::Display, int (*)(::Display*)> display(XOpenDisplay(nullptr), XCloseDisplay);
    const int width = DisplayWidth(display.get(), 0), height = DisplayHeight(display.get(), 0);
    XImage* image = XGetImage(display.get(), DefaultRootWindow(display.get()), 0, 0, unsigned(width), unsigned(height),
                              AllPlanes, ZPixmap);
    engine::Picture picture(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) picture.Set(x, y, engine::Color::Hex(int(XGetPixel(image, x, y) & 0xffffff)));
    XDestroyImage(image);
    return picture;
}

class Player {
public:
    Player(Program& program, const engine::Path& devices, Vector2 screen)
        : program(program), touch(devices / "touch", screen), mouse(devices / "mouse", screen) {}

    void Play(const std::string& step) {
        const auto words = engine::Split(step, " ");
        if (words[0] == "tap") return Tap(Find(step.substr(4)));
        if (words[0] == "storm") return Storm(Find(words[1]), Find(words[2]), Find(words[3]));
        if (words[0] == "spread") {
            const Vector2 middle = Find(words[1]), side{40, 0};
            return Drag({{middle - side, side * -2}, {middle + side, side * 2}});
        }
        if (words[0] == "drag") {
            const Vector2 from = Find(words[1]), to = Find(words[3]);
            return Drag({{from, to - (words[2] == "by" ? Find("0,0") : from)}});
        }
        program.Say(step);
        if (words[0] == "picture") TakePicture(engine::Replace(step.substr(8), "\"", ""));
    }

private:
    /// The program says where, when it has come to rest.
    Vector2 Find(const std::string& target) {
        program.Say("where " + target);
        while (const auto line = program.Hear()) {
            Vector2 at;
            if (std::sscanf(line->c_str(), "%f %f", &at.x, &at.y) == 2) return at;
            fmt::print("{}\n", *line);
        }
        throw std::runtime_error("the program has ended");
    }

    void Tap(Vector2 at) const {
        touch.Touch(0, Device::Down, at);
        Sleep(.07);
        touch.Touch(0, Device::Up, at);
        Sleep(.1);
    }

    /// With a finger for each place and its way.
    void Drag(const std::vector<std::pair<Vector2, Vector2>>& ways) const {
        constexpr int steps = 30;
        const auto touchAll = [&](Device::Phase phase, float share) {
            for (std::size_t i = 0; i < ways.size(); ++i)
                touch.Touch(int(i), phase, ways[i].first + ways[i].second * share);
        };
        touchAll(Device::Down, 0);
        for (int step = 1; step <= steps; ++step) {
            Sleep(.015);
            touchAll(Device::Moved, float(step) / steps);
        }
        Sleep(.3);  // a finger that rests throws nothing
        touchAll(Device::Up, 1);
        Sleep(.1);
    }

    void Storm(Vector2 target, Vector2 from, Vector2 to) {
        const unsigned seed = std::random_device()();
        fmt::print("This storm has the seed {}.\n", seed);
        std::mt19937 dice(seed);
        std::array<std::optional<Vector2>, 5> fingers;
        std::array<bool, 3> buttons{};
        for (int event = 0; event < 200; ++event) {
            const Vector2 share{float(dice() % 100) / 100, float(dice() % 100) / 100}, way = to - from;
            const Vector2 at = from + Vector2{way.x * share.x, way.y * share.y};
            const int finger = int(dice() % fingers.size()), button = int(dice() % buttons.size());
            std::optional<Vector2>& held = fingers[finger];
            const unsigned what = dice() % 8;
            if (what == 0) mouse.MoveMouse(at);
            else if (what == 1) mouse.PressButton(1 + button, buttons[button] = !buttons[button]);
            else if (!held) touch.Touch(finger, Device::Down, *(held = at));
            else if (what < 5) touch.Touch(finger, Device::Moved, *(held = at));
            else touch.Touch(finger, Device::Up, *std::exchange(held, {}));
            Sleep(.01 * (dice() % 3));
        }
        for (int finger = 0; finger < std::ssize(fingers); ++finger)
            if (fingers[finger]) touch.Touch(finger, Device::Up, *fingers[finger]);
        for (int button = 0; button < std::ssize(buttons); ++button)
            if (buttons[button]) mouse.PressButton(1 + button, false);
        Sleep(.5);
        Tap(target);
        // Busy for a moment, the program hears of this click and of the finger after it at once.
        program.Hold(true);
        mouse.PressButton(2, true);
        touch.Touch(0, Device::Down, from);
        mouse.PressButton(2, false);
        program.Hold(false);
        Find("0,0");
        touch.Touch(0, Device::Up, from);
        Sleep(.1);
    }

    void TakePicture(const engine::Path& file) {
        Find("0,0");  // the program's own picture is there: all stands still
        engine::files::Write(file, PictureOfScreen().ToJpeg(90));
    }

    Program& program;
    const Device touch, mouse;
};

}  // namespace

int main(int count, char** words) {
    std::vector<std::string> options{engine::device::ProgramFolder() / "zimbrel", "--script", "-"};
    std::string script;
    int width = 768, height = 512;
    for (int i = 1; i < count; ++i) {
        const std::string_view word = words[i];
        if (word == "--script") script = words[++i];
        else if (word != "--off-screen") options.emplace_back(word);
        if (word == "--size") std::sscanf(words[i + 1], "%dx%d", &width, &height);
    }
    try {
        const engine::Path folder = std::filesystem::absolute("screen");
        const Program server = StartServer(folder, width, height);
        const auto number = server.Hear();
        if (!number) {
            fmt::print("No X server with a touch screen starts here:\n{}", engine::files::ReadText(folder / "errors"));
            return EXIT_FAILURE;
        }
        setenv("DISPLAY", (":" + *number).c_str(), true);
        if (script.empty()) return EXIT_SUCCESS;
        Program program(options);
        Player player(program, folder, {float(width), float(height)});
        for (const std::string& line : engine::Split(script, "\n"))
            for (const std::string& step : engine::Split(line, ";"))
                if (const std::string trimmed = engine::Trim(step); !trimmed.empty()) player.Play(trimmed);
        return program.Finish() ? EXIT_SUCCESS : EXIT_FAILURE;
    } catch (const std::exception& error) {
        fmt::print("{}\n", error.what());
        return EXIT_FAILURE;
    }
}
