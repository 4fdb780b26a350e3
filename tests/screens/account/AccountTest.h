#pragma once
#include "devtools/TestManagement.h"
#include "screens/account/SystemApp.h"
#include "screens/account/ZimbrelLogin.h"
#include "tests/support/CoreTest.h"

namespace test {

/// The real sign-in pages and their routes, with nobody signed in, the harness off and the sign-in page shown.
class AccountTest : public CoreTest {
public:
    static constexpr const char* address = "nok@example.com";
    static constexpr const char* secret = "password1";

    AccountTest();
    static void AddRealPopups();  ///< without them a popup is only noted, and covers nothing

    /// These use the forms as a person does, and wait for what follows.
    void SignIn(const std::string& email = address, const std::string& password = secret);
    void SignUp(const std::string& email, const std::string& password, const std::string& confirmation);
    void Tap(const std::string& path);
    void Settle() { Pass(0.5); }

    static std::string InfoOf(const std::string& field);  ///< the line below it; empty while that is hidden
    int CountRequests(std::string_view path) const;
    bool IsCovered() const { return hub->screenOverlay_panel->IsActive(); }

    Ref<Zimbrel_Zaduv::ZimbrelLogin> login;
    Ref<Zimbrel_Zaduv::TestManagement> harness;
    const MemoryServices::User nok = services.AddUser(address, secret);
};

}  // namespace test
