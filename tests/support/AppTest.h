#pragma once
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ScriptedDesktop.h"

#include <source_location>

namespace test {

/// The whole application in virtual time, as the content tool has built it: its own scenes and the sample catalogue,
/// with the real services in memory. It starts as on a new device.
class AppTest : public LoopTest {
public:
    static constexpr const char* secret = "password1";

    explicit AppTest(const std::vector<std::string>& scenes = {"Main"});

    /// Makes an account that has answered the first question, and signs it in by the form. Ends at Home.
    MemoryServices::User SignInNew(const std::string& email = "nok@example.com");
    void SignIn(const std::string& email, const std::string& password = secret);

    // By the paths of engine/ui/Hand.h. Each waits until a finger reaches the element, and then for what follows at
    // once.
    void Tap(const std::string& path, std::source_location from = std::source_location::current());
    void Type(const std::string& path, const std::string& text);
    std::string Read(const std::string& path);
    static bool IsShown(const std::string& path);
    /// The popup that is shown, as "title: text"; it is closed.
    std::string TakePopup();

    MemoryServices services;
    ScriptedDesktop desktop;

private:
    void Reach(const std::string& path);
};

}  // namespace test
