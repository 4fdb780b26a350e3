/*
 * Runs the application from its scene "Earlier", with a sign-in of its own that goes through the
 * Welcome and Choice screens. The steps build on AppTest's Tap and Type, which do the waiting.
 * Logged errors pass through a list of ordinary patterns before they can fail a test.
 */
#include "tests/support/EarlierTest.h"
#include "engine/device/Preferences.h"

namespace test {

EarlierTest::EarlierTest() : AppTest({"Earlier"}) { engine::preferences::SetString("pass_tutorial", "Pass"); }

// The world ends first, so that errors logged while it ends are filtered as well. Taking them here
// empties the list before the base destructor reports what is left without a filter.
EarlierTest::~EarlierTest() {
    engine::world.Clear();
    for (const std::string& error : TakeErrors()) ADD_FAILURE() << "logged: " << error;
}

std::vector<std::string> EarlierTest::TakeErrors() {
    const std::string ordinary = engine::files::ReadText(ProjectFolder() / "tests/journeys/shared/ordinary-errors.txt");
    std::vector<std::string> errors = AppTest::TakeErrors();
    for (const std::string& pattern : engine::Split(ordinary, "\n"))
        if (!pattern.empty() && pattern[0] != '#')
            std::erase_if(errors, testing::Matches(testing::ContainsRegex(pattern)));
    return errors;
}

MemoryServices::User EarlierTest::SignInNew(const std::string& email) {
    const MemoryServices::User user = services.AddUser(email, secret);
    SignIn(email);
    Tap("Home/ToFront");
    return user;
}

void EarlierTest::SignIn(const std::string& email, const std::string& password) {
    Tap("Welcome/Begin");
    Tap("Choice/ToEmail");
    Type("Email/Address", email);
    Type("Email/Password", password);
    Tap("Email/Enter");
}

void EarlierTest::OpenPlan(const std::string& house, const std::string& side) {
    for (const char* step : {"Home/Begin", "b-1", "p1"}) Tap(step);
    // The sides of the house may be open already, and then its card is left alone.
    if (!IsShown(house + "/Sides")) Tap(house + "/Card");
    Tap(house + "/" + side);
}

void EarlierTest::Enter(const std::string& path) {
    Tap(path);
    if (!StepUntil([] { return IsShown("TopBar/Heart"); })) throw std::runtime_error(path + " has opened no room");
    Pass(0.3);
}

}  // namespace test
