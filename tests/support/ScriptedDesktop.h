/// Stands in for the user's desktop while it lives. CoreTest has one: `desktop`.
///
///     desktop.picks = {folder / "portrait.png"};    // what the user chooses next; with none left they cancel
///     desktop.location = {13.7, 100.5};
///     EXPECT_THAT(desktop.notifications, ElementsAre("Design Completed!: The Pine"));
#pragma once
#include "engine/desktop/DesktopServices.h"
#include "engine/desktop/WebPage.h"

#include <deque>

namespace test {

class ScriptedDesktop : public engine::DesktopServices {
public:
    struct Page : engine::WebPage {
        explicit Page(ScriptedDesktop& desktop) : desktop(desktop) { desktop.page = this; }
        ~Page() override {
            if (desktop.page == this) desktop.page = nullptr;
        }
        void Load(const std::string& to) override { address = to; }
        void Place(const engine::Rectangle& onScreen) override { place = onScreen; }
        void Run(const std::string& script) override { scripts.push_back(script); }

        ScriptedDesktop& desktop;
        std::string address;
        engine::Rectangle place;
        std::vector<std::string> scripts;
    };

    ScriptedDesktop() { Use(this); }
    ~ScriptedDesktop() override { Use(nullptr); }

    // ---- What the user and the machine do ----
    std::deque<engine::Path> picks;
    bool isUserSlow = false;  ///< dialogs stay open, and the location unknown, while this is set
    std::optional<engine::LatLng> location;
    std::set<engine::Receiver> receivers{engine::Receiver::Viewer, engine::Receiver::Mail};
    bool doReceiversFail = false;

    // ---- What was asked of them ----
    std::vector<std::pair<engine::Wanted, std::string>> dialogs;  ///< with their titles
    std::vector<std::string> notifications;                       ///< "title: body"
    std::vector<engine::Path> handedOver;
    Page* page = nullptr;  ///< the one that is open; the test raises its events

    void Notify(const std::string& title, const std::string& body) override {
        notifications.push_back(title + ": " + body);
    }
    engine::Task<std::optional<engine::LatLng>> Locate() override {
        co_await engine::Until([this] { return !isUserSlow; });
        co_return location;
    }
    std::unique_ptr<engine::WebPage> OpenPage() override { return std::make_unique<Page>(*this); }
    bool Has(engine::Receiver receiver) const override { return receivers.contains(receiver); }
    engine::Task<bool> HandOver(engine::Receiver, std::vector<engine::Path> files) override {
        co_await engine::NextFrame();
        if (!doReceiversFail) handedOver.insert(handedOver.end(), files.begin(), files.end());
        co_return !doReceiversFail;
    }

private:
    engine::Task<std::optional<engine::Path>> ShowDialog(engine::Wanted wanted, std::string title) override {
        dialogs.emplace_back(wanted, std::move(title));
        co_await engine::Until([this] { return !isUserSlow; });
        if (picks.empty()) co_return std::nullopt;
        const engine::Path pick = picks.front();
        picks.pop_front();
        co_return pick;
    }
};

}  // namespace test
