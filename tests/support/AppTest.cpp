/*
 * Drives the whole application as a person would, by the paths of elements on the screen. The
 * constructor fills the services in memory from the seed folder and only then loads the scenes.
 * After that each action steps the loop until its element can be reached or read, and acts through
 * engine::hand.
 */
#include "tests/support/AppTest.h"
#include "engine/device/Device.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"

namespace test {

using namespace engine;

AppTest::AppTest(const std::vector<std::string>& scenes) {
    ConnectServices(Services().ForCustomers());
    const Path seed = device::ShareFolder() / "seed";
    services.Write("", files::ReadText(seed / "database.json"));
    services.packs = seed / Services().bucket;
    for (const std::string& scene : scenes) scenes::Load(scene);
}

MemoryServices::User AppTest::SignInNew(const std::string& email) {
    const MemoryServices::User user = services.AddUser(email, secret);
    // Written before the sign-in, so that the application finds the first question answered when
    // it gets to this account.
    services.Write(fmt::format("Production/user/{}/user_information/first_pass", user.id), "true");
    SignIn(email);
    Reach("MenuBar/Account");
    return user;
}

void AppTest::SignIn(const std::string& email, const std::string& password) {
    if (!StepUntil([] { return IsShown("Slides") || IsShown("SignIn"); }))
        throw std::runtime_error("it has not started");
    if (IsShown("Slides")) Tap("Slides/Skip");
    Tap("SignInTab");
    Type("SignInForm/Email/Field", email);
    Type("SignInForm/Password/Field", password);
    Tap("SignInForm/Enter");
}

void AppTest::Reach(const std::string& path) {
    // hand::Reach throws while the element cannot be reached. Here that only means another frame,
    // for up to 60 virtual seconds.
    const auto isReached = [&] {
        try {
            return hand::Reach(path), true;
        } catch (const std::exception&) {
            return false;
        }
    };
    if (!StepUntil(isReached)) hand::Reach(path);  // says what is in the way
}

// The default argument is evaluated where Tap is called, so a failure names the caller's file and
// line. For a tap inside SignIn that is the line in SignIn, not the test's.
void AppTest::Tap(const std::string& path, std::source_location from) try {
    Reach(path);
    hand::Tap(path);
    Pass(0.3);
} catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("{}:{}: {}", from.file_name(), from.line(), error.what()));
}

void AppTest::Type(const std::string& path, const std::string& text) {
    Reach(path);
    hand::Type(path, text);
}

std::string AppTest::Read(const std::string& path) {
    // A timeout is passed over here, and hand::Read then deals with the missing element.
    static_cast<void>(StepUntil([&] { return IsShown(path); }));
    return hand::Read(path);
}

bool AppTest::IsShown(const std::string& path) { return hand::Find(path); }

std::string AppTest::TakePopup() {
    Reach("ResultPopup/OK");
    // Both texts have to be read before the tap on OK closes the popup.
    const std::string said = Read("ResultPopup/Title") + ": " + Read("ResultPopup/Description");
    Tap("ResultPopup/OK");
    return said;
}

}  // namespace test
