/*
 * Plays a script against the running program, as a user with a finger, a wheel and keys would.
 * Play splits the text into steps, checks that the first word of each is in the table of Steps,
 * and then awaits one step after another. A step that needs something on the screen tries through
 * Insist until it is there or patience ends. Gestures that are complete end with Calm, so that the
 * next step meets a settled screen. The steps share patience, waysOn and ownTargets, which keep
 * their values from one step to the next.
 */
#include "engine/ui/Script.h"

#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Motion.h"
#include "engine/ui/Navigation.h"
#include "engine/ui/PointerRouter.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/View.h"

#include <poll.h>
#include <unistd.h>

namespace engine {
namespace {

using Step = std::function<Task<>(std::string arguments)>;

constexpr double usualPatience = 60;  ///< seconds that a step waits for what it needs
constexpr double longestSettling = 1.5;
constexpr int dragFrames = 12;
double patience = usualPatience;
List<std::string> waysOn;  ///< what a step that is held up taps to get on
std::map<std::string, std::function<Vector2(const std::string&)>> ownTargets;

// ---- Reading ----

/// Splits at any of the separators, but not between quotes. Empty parts are left out.
List<std::string> SplitOutsideQuotes(std::string_view text, std::string_view separators) {
    List<std::string> parts{""};
    bool isQuoted = false;
    for (const char letter : text) {
        // A quote mark flips the state and stays in the part; a line break ends an open quote, so
        // a forgotten mark spoils one line only. Split at semicolons, the text A "x; y"; B gives
        // two parts, not three.
        isQuoted = letter != '\n' && isQuoted != (letter == '"');
        if (!isQuoted && separators.find(letter) != separators.npos) parts.emplace_back();
        else parts.back() += letter;
    }
    for (std::string& part : parts) part = Trim(part);
    std::erase(parts, "");
    return parts;
}

/// The first word, and the rest.
std::pair<std::string, std::string> Behead(const std::string& text) {
    const List<std::string> words = SplitOutsideQuotes(text, " ");
    if (words.empty()) return {};
    return {words[0], Trim(text.substr(text.find(words[0]) + words[0].size()))};
}

std::string Unquoted(const std::string& text) {
    return text.size() > 1 && text.front() == '"' && text.back() == '"' ? text.substr(1, text.size() - 2) : text;
}

double Number(const std::string& text) {
    if (const auto number = ParseNumber(text)) return *number;
    throw std::invalid_argument(fmt::format("'{}' is no number", text));
}

/// "540,1200" in layout units, or "50%,30%" of the screen; from its lower left corner.
std::optional<Vector2> PointOf(const std::string& text) {
    const List<std::string> parts = Split(text, ",");
    if (parts.size() != 2) return std::nullopt;
    Vector2 point;
    for (const Axis axis : {X, Y}) {
        // The percent sign is cut off before the number is parsed: on a screen 400 wide, 50% gives
        // 50 * 400 / 100 = 200.
        const bool isShare = parts[axis].ends_with('%');
        const auto number = ParseNumber(parts[axis].substr(0, parts[axis].size() - isShare));
        if (!number) return std::nullopt;
        point[axis] = float(*number) * (isShare ? screen.Size()[axis] / 100 : 1);
    }
    return point;
}

// ---- Waiting ----

void TapOneWayOn() {
    for (const std::string& path : waysOn) {
        try {
            return hand::Tap(path);
        } catch (const std::runtime_error&) {  // it is not shown, or something lies over it
        }
    }
}

/// Tries once a frame until it no longer throws; when patience ends, its last error counts.
/// At the end of the frame, because views and drawers that are new hide themselves only during it.
Task<> Insist(std::function<void()> attempt) {
    // Only std::runtime_error means "not yet"; std::invalid_argument does not derive from it and
    // ends the step at once. The time is looked at after a failed attempt, so even a patience of 0
    // allows one. An attempt may run many times, and should change nothing lasting before it
    // throws.
    for (const double end = RealTime() + patience;;) {
        co_await EndOfFrame();
        try {
            attempt();
            co_return;
        } catch (const std::runtime_error&) {
            if (RealTime() >= end) throw;
            // While something still moves, what is waited for may be on its way, so nothing is
            // tapped.
            if (!IsAnimating()) TapOneWayOn();
        }
    }
}

/// Until the input is taken and no transition runs.
Task<> Calm() {
    const double end = RealTime() + longestSettling;
    // Input is waited for without a limit, a transition for 1.5 seconds at most. The loop runs at
    // least once, so that what was just done has a frame in which to start its transition.
    do co_await NextFrame();
    while (!input.IsSettled() || (IsAnimating() && RealTime() < end));
    co_await NextFrame();
}

/// Until the window has stood still for a moment. What spins never does, so not for ever.
Task<> StandStill() {
    constexpr double moment = .3;
    co_await Calm();
    const UserInterface* window = UserInterface::Current();
    int drawn = -1;
    // Each newly drawn frame moves "since", so this ends .3 seconds after the last one, or 1.5
    // seconds after it began. The count of -1 makes the first round a change as well.
    for (double since = RealTime(), end = since + longestSettling;
         window && RealTime() < std::min(since + moment, end);) {
        if (std::exchange(drawn, window->FramesDrawn()) != window->FramesDrawn()) since = RealTime();
        co_await NextFrame();
    }
}

Vector2 Reach(const std::string& target) {
    const std::size_t colon = target.find(':');
    // For "product:SF001" the function of "product" gets "SF001"; where the word has no function,
    // hand::Reach gets the target whole.
    const auto own = colon == target.npos ? ownTargets.end() : ownTargets.find(target.substr(0, colon));
    return own == ownTargets.end() ? hand::Reach(target) : own->second(target.substr(colon + 1));
}

// Finds where a target can be pressed. A point is taken as it is, without waiting. Anything else
// is looked up twice: until it can be reached, and again after Calm, since a transition may have
// moved it meanwhile. The target is passed by value, as a reference could dangle while the
// coroutine is suspended.
Task<Vector2> Aim(std::string target) {
    pointerRouter.ForgetTap();
    if (const auto point = PointOf(target)) co_return *point;
    Vector2 at;
    co_await Insist([&] { Reach(target); });
    co_await Calm();
    co_await Insist([&] { at = Reach(target); });
    co_return at;
}

Task<> WaitFor(std::string what) {
    if (const auto seconds = ParseNumber(what)) co_return co_await RealSeconds(*seconds);
    // After "wait no Spinner" the step ends once Spinner is not found. The check below throws, and
    // so is tried again, when it is there and should be gone, or is not there and should be.
    const bool wantsItGone = what.starts_with("no ");
    const std::string path = wantsItGone ? Trim(what.substr(3)) : what;
    co_await Insist([&] {
        if (bool(hand::Find(path)) == wantsItGone)
            throw std::runtime_error(wantsItGone ? "it is still shown" : "it is not shown");
    });
}

Task<> Expect(std::string arguments) {
    const auto [path, text] = Behead(arguments);
    co_await Insist([&] {
        const std::string said = hand::Read(path);
        if (!Contains(said, Unquoted(text)))
            throw std::runtime_error(fmt::format("it says '{}', not '{}'", said, Unquoted(text)));
    });
}

// ---- Hands ----

Task<> Hold(std::string arguments) {
    const auto [target, seconds] = Behead(arguments);
    input.Press(co_await Aim(target));
    co_await RealSeconds(seconds.empty() ? 0 : Number(seconds));
    input.Release();
    co_await Calm();
}

/// "Card to 540,200" or "List by 0,600"
Task<> Drag(std::string arguments, bool withSecondButton) {
    const List<std::string> words = SplitOutsideQuotes(arguments, " ");
    const bool isBy = words.size() == 3 && words[1] == "by" && PointOf(words[2]);
    if (!isBy && (words.size() != 3 || words[1] != "to")) throw std::invalid_argument("say FROM to TO, or FROM by X,Y");
    // The start is found first, since "by" adds to it: 100,200 by 0,600 ends at 100,800. Both ends
    // are known before the press, because Aim may wait, or tap a way on.
    const Vector2 from = co_await Aim(words[0]), to = (isBy ? from : Vector2()) + co_await Aim(words[2]);
    withSecondButton ? input.PressSecondButton(from) : input.Press(from);
    for (int frame = 1; frame <= dragFrames; ++frame) {
        co_await NextFrame();
        input.Move(Lerp(from, to, float(frame) / dragFrames));
    }
    co_await RealSeconds(.3);  // a finger that rests throws nothing: the step ends the same way each time
    withSecondButton ? input.ReleaseSecondButton() : input.Release();
    co_await Calm();
}

/// One part of a gesture, so that other steps can look at its middle.
Task<> Finger(std::string target, void (Input::*act)(Vector2)) {
    (input.*act)(co_await Aim(target));
    co_await Frames(2);
}

Task<> Lift(std::string) {
    input.Release();
    co_await Calm();
}

Task<> Wheel(std::string arguments) {
    const auto [notches, target] = Behead(arguments);
    // The wheel turns where the pointer stands, so the pointer goes there first; without a target
    // that is the middle of the screen.
    input.Move(co_await Aim(target.empty() ? "50%,50%" : target));
    input.TurnWheel(float(Number(notches)));
    co_await Calm();
}

Task<> TypeInto(std::string arguments) {
    const auto [path, text] = Behead(arguments);
    co_await Aim(path);
    hand::Type(path, Unquoted(text));
    co_await Calm();
}

Key KeyNamed(const std::string& name) {
    // The order must be that of Key from Backspace on, since the place in this list is added to
    // it: "right" has place 3 and becomes Backspace + 3.
    static const List<std::string> names =
        Split("backspace delete left right up down home end enter tab escape shift control", " ");
    if (name.size() == 1) return Key(Upper(name)[0]);
    const int index = names.IndexOf(Lower(name));
    if (index < 0) throw std::invalid_argument("there is no such key");
    return Key(int(Key::Backspace) + index);
}

/// "Enter", "Control+V"
Task<> PressKeys(std::string names) {
    for (const std::string& name : Split(names, "+")) input.PressKey(KeyNamed(name));
    co_await NextFrame();
    for (const std::string& name : Split(names, "+")) input.ReleaseKey(KeyNamed(name));
    co_await Calm();
}

// ---- The screen ----

Task<> Resize(int width, int height) {
    screen.Hold(true);
    screen.Resize(width, height);
    co_await Calm();
}

Task<> TakeLayout(std::string words) {
    const bool isTablet = Contains(words, "tablet");
    if (!isTablet && !Contains(words, "phone"))
        throw std::invalid_argument("say phone or tablet, and upright or sideways");
    const int shorter = isTablet ? 768 : 540, longer = isTablet ? 1024 : 1080;
    co_await (Contains(words, "sideways") ? Resize(longer, shorter) : Resize(shorter, longer));
}

Task<> TakeSize(std::string size) {
    const List<std::string> sides = Split(size, "x");
    // What cannot be parsed counts as 0 and is refused with the sizes below 1. Text without an x
    // is a single part, front and back at once, and fails by the count.
    const int width = ParseInt(sides.front()).value_or(0), height = ParseInt(sides.back()).value_or(0);
    if (sides.size() != 2 || std::min(width, height) < 1 || std::max(width, height) > 8192)
        throw std::invalid_argument("say WIDTHxHEIGHT, in pixels");
    co_await Resize(width, height);
}

Task<Picture> Capture() {
    co_await StandStill();
    if (!UserInterface::Current()) throw std::invalid_argument("there is no display to take a picture of");
    co_return UserInterface::Current()->Capture();
}

void Save(const std::string& file, const Picture& picture) {
    constexpr int quality = 90;
    files::Write(std::filesystem::absolute(Unquoted(file)),
                 Contains(Lower(file), ".jp") ? picture.ToJpeg(quality) : picture.ToPng());
}

Task<> TakePicture(std::string file) { Save(file, co_await Capture()); }

/// All four layouts on one sheet: the upright ones side by side, the sideways ones below each other beside them.
Task<> TakeLayouts(std::string file) {
    constexpr int gap = 16;
    constexpr std::tuple<const char*, int, int> places[]{{"phone upright", 0, 0},
                                                         {"tablet upright", 540 + gap, 0},
                                                         {"phone sideways", 1308 + 2 * gap, 0},
                                                         {"tablet sideways", 1308 + 2 * gap, 540 + gap}};
    const Picture before = co_await Capture();
    // The three columns are 540, 768 and 1080 wide, which makes 2388 and two gaps. The height is
    // that of the last column, 540 + 768 = 1308 and one gap.
    Picture sheet(2388 + 2 * gap, 1308 + gap, Color::Hex(0x808080));
    for (const auto& [layout, left, top] : places) {
        co_await TakeLayout(layout);
        sheet.Paste(co_await Capture(), left, top);
    }
    Save(file, sheet);
    co_await Resize(before.Width(), before.Height());
}

void Print(GameObject& object, int depth) {
    if (!object.IsActive()) return;
    if (const Element* element = object.AsElement()) {
        const auto [corner, size] = element->OnScreen();
        const Ref<Text> text = object.Find<Text>();
        // The depth grows only at objects with an element, so the children of a plain object are
        // printed no deeper than it would be.
        fmt::print("{:{}}{}  {:.0f},{:.0f} {:.0f}x{:.0f}  {}\n", "", 2 * depth++, object.name, corner.x, corner.y,
                   size.x, size.y, text ? text->GetText() : "");
    }
    for (const auto& child : object.Children()) Print(*child, depth);
}

/// For another program that uses the real window: in its pixels, from the upper left corner.
Task<> PrintPlace(std::string target) {
    const Vector2 at = co_await Aim(target) * display.PixelsPerUnit();
    // The height is turned round, as it is counted from above here: with PixelsBelow at 0, a point
    // at 300 in a window 1000 high becomes 700.
    fmt::print("{:.0f} {:.0f}\n", float(display.PixelsLeft()) + at.x,
               float(display.WindowHeight() - display.PixelsBelow()) - at.y);
    // Output to a pipe is buffered, and the program that reads it would go on waiting for the
    // place.
    std::fflush(stdout);
}

// ---- Going somewhere without the way there ----

std::string ViewsAndDrawers() {
    std::set<std::string> names;
    for (const Ref<View>& view : world.FindAll<View>(Hidden::Include)) names.insert(view->Owner().name);
    for (const Ref<Drawer>& drawer : world.FindAll<Drawer>(Hidden::Include)) names.insert(drawer->Owner().name);
    return Join(List<std::string>(names.begin(), names.end()), ", ");
}

/// A view, or a drawer in the view that it lies in.
Task<> ShowView(std::string name) {
    Ref<View> view;
    Ref<Drawer> drawer;
    co_await Insist([&] {
        view = View::Named(name), drawer = Drawer::Named(name);
        if (view || drawer) return;
        const std::string names = ViewsAndDrawers();
        // With no names at all a scene may still come, so this error is tried again; a wrong name
        // among known ones fails at once.
        if (names.empty()) throw std::runtime_error("no scene is loaded");
        throw std::invalid_argument("there is no such view or drawer, but " + names);
    });
    // Climbs from the view or drawer to the root, so that what lies around it is shown as well. A
    // page goes through Navigation where there is one, another view through its own Show. Anything
    // else that is hidden cannot be opened this way and fails the step. Where a name fits both a
    // view and a drawer, the view counts.
    for (const GameObject* around = view ? &view->Owner() : &drawer->Owner(); around; around = around->Parent()) {
        const Ref<View> each = around->Find<View>();
        if (each && each->isPage && Navigation::instance) Navigation::instance->GoTo({around->name});
        else if (each) each->Show();
        else if (!around->IsActive()) throw std::runtime_error(fmt::format("{} around it is hidden", around->name));
    }
    if (!view) drawer->Open();
    co_await Calm();
}

void SetShown(const std::string& path, bool isShown) {
    const Ref<GameObject> object = world.Root().FindBelow(path);
    if (!object) throw std::invalid_argument("there is no such object");
    object->SetActive(isShown);
}

/// A step that is done at once.
Step Doing(std::function<void(const std::string&)> action) {
    // The action runs in the call itself and Calm only after it, so an error leaves the call at
    // once and reaches the catch in Play.
    return [action](std::string arguments) {
        action(arguments);
        return Calm();
    };
}

std::map<std::string, Step>& Steps() {
    static std::map<std::string, Step> steps{
        {"tap", [](std::string target) { return Hold(Behead(target).first); }},
        {"hold", Hold},
        {"drag", [](std::string way) { return Drag(std::move(way), false); }},
        {"pan", [](std::string way) { return Drag(std::move(way), true); }},
        {"press", [](std::string target) { return Finger(std::move(target), &Input::Press); }},
        {"move", [](std::string target) { return Finger(std::move(target), &Input::Move); }},
        {"release", Lift},
        {"wheel", Wheel},
        {"type", TypeInto},
        {"key", PressKeys},
        {"wait", WaitFor},
        {"expect", Expect},
        {"patience", Doing([](const std::string& seconds) { patience = Number(seconds); })},
        {"past", Doing([](const std::string& paths) { waysOn = SplitOutsideQuotes(paths, " "); })},
        {"layout", TakeLayout},
        {"size", TakeSize},
        {"language",
         Doing([](const std::string& code) { SetLanguage(Lower(code) == "th" ? Language::Thai : Language::English); })},
        {"picture", TakePicture},
        {"layouts", TakeLayouts},
        {"list", Doing([](const std::string& path) {
             Print(path.empty() || !hand::Find(path) ? world.Root() : *hand::Find(path), 0);
         })},
        {"where", PrintPlace},
        {"view", ShowView},
        {"show", Doing([](const std::string& path) { SetShown(path, true); })},
        {"hide", Doing([](const std::string& path) { SetShown(path, false); })},
        {"event", Doing(SendEvent)},
        {"do", Doing([](const std::string& operation) {
             const Action action{operation};
             action.Check();
             action.Start(world.Root());
         })},
        {"load", Doing([](const std::string& scene) {
             if (!scenes::Load(scene)) throw std::invalid_argument("it cannot be loaded");
         })},
    };
    return steps;
}

}  // namespace

void AddScriptStep(const std::string& word, Step step) { Steps()[word] = std::move(step); }

void AddScriptTarget(const std::string& word, std::function<Vector2(const std::string&)> find) {
    ownTargets[word] = std::move(find);
}

static Task<> Play(std::string script) {
    List<std::string> lines;
    for (const std::string& line : Split(script, "\n"))
        if (!Trim(line).starts_with('#'))
            for (std::string& step : SplitOutsideQuotes(line, ";")) lines.push_back(std::move(step));
    // All words are checked before anything runs, so a misspelt last step fails before the first
    // one has changed anything.
    for (const std::string& line : lines)
        if (const std::string word = Behead(line).first; !Steps().contains(word))
            throw std::invalid_argument(fmt::format("a script has no step '{}'", word));

    for (const std::string& line : lines) {
        const auto [word, arguments] = Behead(line);
        try {
            co_await Steps().at(word)(arguments);
        } catch (const std::exception& error) {
            // What is typed may be a password.
            throw std::runtime_error(
                fmt::format("{} {}: {}", word, word == "type" ? Behead(arguments).first : arguments, error.what()));
        }
    }
}

Task<> PlayScript(std::string script) {
    // Both outlive a script, and the one before may have changed them.
    patience = usualPatience;
    waysOn.clear();
    co_await Play(std::move(script));
}

Task<> PlayStandardInput() {
    patience = usualPatience;
    // With a timeout of 0, poll answers at once and does not hold up the frames. It also reports
    // the end of the input, which read then finds.
    const auto hasMore = [] {
        pollfd stream{STDIN_FILENO, POLLIN, 0};
        return poll(&stream, 1, 0) > 0;
    };
    for (std::string line;;) {
        if (!hasMore()) co_await Until(hasMore);
        char letter = 0;
        // One byte at a time and without stdio, whose buffer would hide from poll what it has
        // already taken in.
        const bool isOver = read(STDIN_FILENO, &letter, 1) != 1;
        // The end of the input also plays a last line that has no line break. Play resets nothing,
        // so what the steps "patience" and "past" set holds for the lines that follow.
        if (isOver || letter == '\n') co_await Play(std::exchange(line, ""));
        else line += letter;
        if (isOver) co_return;
    }
}

}  // namespace engine
