#include "engine/desktop/DesktopServices.h"

#include "engine/desktop/Helper.h"
#include "engine/desktop/SessionBus.h"
#include "engine/desktop/WebPage.h"
#include "engine/device/Device.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"
#include "engine/ui/Phrase.h"

#include <glib.h>
#include <thread>

// Last: its macros take everyday words.
#include <SDL2/SDL_syswm.h>

namespace engine {

namespace {

/// The command for `zimbrel-desktop`, which does its work in or over our window.
std::vector<std::string> Companion(const std::string& work) {
    SDL_SysWMinfo native;
    SDL_VERSION(&native.version);
    const bool isKnown = SDL_GetWindowWMInfo(display.Window(), &native);
    return {device::ProgramFolder() / "zimbrel-desktop", work, std::to_string(isKnown ? native.info.x11.window : 0)};
}

class CompanionPage : public WebPage {
public:
    CompanionPage() {
        if (display.Window()) helper.emplace(Companion("web"), Helper::Companion);
    }

    void Load(const std::string& address) override {
        Tell("language", CodeOf(CurrentLanguage()));
        Tell("load", address);
    }
    void Run(const std::string& script) override { Tell("run", script); }
    void Place(const Rectangle& onScreen) override {
        const auto pixels = [](float units) { return RoundToInt(units * display.PixelsPerUnit()); };
        const std::string now = fmt::format("{} {} {} {}", display.PixelsLeft() + pixels(onScreen.corner.x),
                                            display.WindowHeight() - display.PixelsBelow() - pixels(onScreen.Far().y),
                                            std::max(1, pixels(onScreen.size.x)), std::max(1, pixels(onScreen.size.y)));
        if (std::exchange(place, now) != now) Tell("place", now);
    }

private:
    void Tell(const std::string& word, const std::string& text) {
        if (helper) helper->Tell(word, text);
    }

    void Listen() {
        static const std::map<std::string, Event<std::string> WebPage::*> events{
            {"started", &WebPage::started}, {"loaded", &WebPage::loaded}, {"failed", &WebPage::failed},
            {"refused", &WebPage::refused}, {"hooked", &WebPage::hooked}, {"message", &WebPage::message}};
        if (!helper || helper->IsSilent()) {
            eachFrame = {};
            return lost();
        }
        const std::weak_ptr<void> self = life;  // a listener may drop the page
        for (const auto& [word, text] : helper->Listen()) {
            if (self.expired()) return;
            if (word == "escaped") escaped();
            else if (word == "turned") screen.Turn();
            else if (events.contains(word)) (this->*events.at(word))(text);
        }
    }

    std::optional<Helper> helper;
    std::string place;
    const std::shared_ptr<void> life = std::make_shared<bool>();
    Subscription eachFrame = loop.On(Phase::Arrivals, [this] { Listen(); });
};

const char* ProgramOf(Receiver receiver) { return receiver == Receiver::Mail ? "xdg-email" : "xdg-open"; }

/// Some of these programs stay for as long as what they have started. One that fails does so soon.
Task<bool> Launch(std::vector<std::string> words) {
    constexpr double longestFailure = 3;  // seconds
    Helper program(std::move(words), Helper::Independent);
    const double end = RealTime() + longestFailure;
    co_await Until([&] { return program.HasSucceeded().has_value() || RealTime() > end; });
    co_return program.HasSucceeded().value_or(true);
}

class RealDesktop : public DesktopServices {
public:
    void Notify(const std::string& title, const std::string& body) override {
        const auto show = [title, body] {
            try {
                bus::Notify(title, body);
            } catch (const std::exception& error) {
                Log("The notification \"{}\" was not shown: {}", title, error.what());
            }
        };
        RunInBackground(show, [] {});
    }

    Task<std::optional<LatLng>> Locate() override {
        if (const char* given = std::getenv("ZIMBREL_LOCATION")) {
            const std::optional<LatLng> place = LatLng::Parse(given);
            co_await NextFrame();
            co_return place;
        }
        // Not as background work, which the program's end waits for: the user may never answer.
        const Answer<std::optional<LatLng>> answer;
        std::thread([answer]() mutable {
            try {
                const LatLng place = bus::Locate();
                Post([answer = std::move(answer), place] { answer.Give(place); });
            } catch (const std::exception& error) {
                Post([answer = std::move(answer), why = std::string(error.what())] {
                    Log("The device's location is unknown: {}", why);
                    answer.Give(std::nullopt);
                });
            }
        }).detach();
        co_return co_await answer;
    }

    std::unique_ptr<WebPage> OpenPage() override { return std::make_unique<CompanionPage>(); }

    bool Has(Receiver receiver) const override {
        g_autofree char* found = g_find_program_in_path(ProgramOf(receiver));
        return found != nullptr;
    }

    Task<bool> HandOver(Receiver receiver, std::vector<Path> files) override {
        std::vector<Task<bool>> launches;
        std::vector<std::string> mail{ProgramOf(receiver)};
        for (const Path& file : files) {
            const Path whole = std::filesystem::absolute(files::OnDisk(file));  // so never an option
            if (receiver == Receiver::Mail) mail.insert(mail.end(), {"--attach", whole});
            else launches.push_back(Launch({ProgramOf(receiver), whole}));
        }
        if (receiver == Receiver::Mail) launches.push_back(Launch(mail));
        bool isTaken = true;
        for (Task<bool>& launch : launches) isTaken &= co_await std::move(launch);
        co_return isTaken;
    }

private:
    Task<std::optional<Path>> ShowDialog(Wanted wanted, std::string title) override {
        co_await NextFrame();
        if (const char* given = std::getenv("ZIMBREL_PICK"); given && *given) co_return given;
        if (!display.Window()) co_return std::nullopt;
        std::vector<std::string> words = Companion(std::array{"file", "picture", "folder"}[int(wanted)]);
        words.push_back(std::move(title));
        Helper dialog(std::move(words), Helper::Companion);
        for (; !dialog.IsSilent(); co_await NextFrame())
            for (const auto& [word, text] : dialog.Listen()) {
                if (word == "chosen") co_return text;
                if (word == "cancelled") co_return std::nullopt;
            }
        LogError("The file dialog has ended without an answer.");
        co_return std::nullopt;
    }
};

DesktopServices* standIn = nullptr;
std::map<int, std::stop_source> scheduled;

Task<> NotifyLater(int number, std::string title, std::string body, double seconds) {
    const Finally end{[&] { scheduled.erase(number); }};
    co_await RealSeconds(seconds, scheduled[number].get_token());
    Desktop().Notify(title, body);
}

}  // namespace

DesktopServices& Desktop() {
    static RealDesktop real;
    return standIn ? *standIn : real;
}

void DesktopServices::Use(DesktopServices* instead) { standIn = instead; }

Task<std::optional<Path>> DesktopServices::Choose(Wanted wanted, std::string title) {
    if (isChoosing) co_return std::nullopt;
    isChoosing = true;
    const Finally end{[] { isChoosing = false; }};
    co_return co_await ShowDialog(wanted, std::move(title));
}

int ScheduleNotification(std::string title, std::string body, double seconds) {
    static int last = 0;
    Start(NotifyLater(++last, std::move(title), std::move(body), seconds));
    return last;
}

void CancelNotification(int number) {
    if (scheduled.contains(number)) scheduled[number].request_stop();
}

}  // namespace engine
