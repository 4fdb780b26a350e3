/// For tests of the pages around an account, in the whole application.
#pragma once
#include "engine/input/Desktop.h"
#include "engine/input/Input.h"
#include "engine/pictures/Picture.h"
#include "engine/ui/Hand.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Phrase.h"
#include "services/Backend.h"
#include "tests/support/AppTest.h"

namespace test {

class AccountPages : public AppTest {
public:
    ~AccountPages() override { engine::SetLanguage(engine::Language::English); }

    void OpenProfile() {
        Tap("MenuBar/Account");
        Tap("EditProfile");
    }
    void OpenMenuPage(const std::string& entry) {
        Tap("Head/Menu");
        Tap("SideMenu/" + entry);
    }
    void Press(engine::Key key) {
        engine::input.PressKey(key);
        engine::input.ReleaseKey(key);
        Pass(0.3);
    }
    /// Presses Tab until the element is marked, or has the focus.
    void TabTo(const std::string& path) {
        for (int presses = 0; presses < 30; ++presses) {
            Press(engine::Key::Tab);
            const auto field = engine::InputField::Focused();
            if (IsShown(path + "/FocusRing") || (field && field->On().IsIn(*engine::hand::Find(path)))) return;
        }
        FAIL() << "Tab does not lead to " << path;
    }
    void KeyTo(const std::string& path) { TabTo(path), Press(engine::Key::Enter); }
    void Refuse(std::string part) {
        services.intercept = [part](const engine::HttpRequest& request) {
            return engine::Contains(request.url, part) ? std::optional(MemoryServices::Reply(403)) : std::nullopt;
        };
    }
    engine::Path Choose(const std::string& name, const engine::Bytes& content) {
        engine::files::Write(folder / name, content);
        desktop.picks = {folder / name};
        Tap("Face/Change");
        return folder / name;
    }
    ::services::User Stored(const char* email = "nok@example.com") {
        return services.Backend().accounts.WithEmail(email).value();
    }
    void SaveElsewhere(const std::function<void(::services::User&)>& edit, const char* email = "nok@example.com") {
        auto user = Stored(email);
        edit(user);
        services.Backend().accounts.Save(user);
    }

    const Bytes portrait = engine::Picture(900, 600, {1, 0, 0}).ToJpeg();
};

}  // namespace test
