#pragma once
#include "tests/support/AppTest.h"

namespace test {

/// The application with its earlier screens, on a device that has passed the guided tour. The errors that
/// journeys/shared/ordinary-errors.txt lists fail no test.
class EarlierTest : public AppTest {
public:
    EarlierTest();
    ~EarlierTest() override;

    /// Makes an account, and signs it in by the form. Ends at Home, with the cards read.
    MemoryServices::User SignInNew(const std::string& email = "nok@example.com");
    /// From Welcome to the tap on the form's button.
    void SignIn(const std::string& email, const std::string& password = secret);
    /// From Home to the plan of a house of the first project. `side` is "LeftSide" or "RightSide".
    void OpenPlan(const std::string& house = "h1", const std::string& side = "LeftSide");
    /// Taps a card or a room on the plan, and waits for the room's tools.
    void Enter(const std::string& path);
    /// Without the ordinary ones.
    std::vector<std::string> TakeErrors();
};

}  // namespace test
