#include "tests/screens/account/AccountTest.h"

#include "content/tool/scenes/SceneReader.h"
#include "core/hub/AnimationManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"

namespace test {

using namespace Zimbrel_Zaduv;
namespace hand = engine::hand;

static void LoadScene(const std::string& yaml) {
    content::SceneReader reader(ProjectFolder() / "content");
    auto scene = reader.ReadScene("scenes/Account.yaml", yaml);
    EXPECT_THAT(reader.problems, testing::IsEmpty());
    engine::scenes::Load(*scene);
}

AccountTest::AccountTest() {
    engine::ConnectServices(engine::Services().ForCustomers());
    user->ForgetUser();
    data->appDataKey = {};
    Spawn<AnimationManagement>();
    Spawn<FirebaseProgressManagement>();
    Spawn<FirebaseCollectionManagement>();
    Spawn<FirebaseHomeFeedManagement>();
    Spawn<FirebaseSaveAsManagement>();
    Spawn<FirebaseRoomDataManagement>();
    LoadScene(R"(
Navigation: { is: object, Navigation: { routes: !include navigation.yaml } }
Home: { is: object, Zimbrel_Zaduv::HomeMenuController: {} }
Screens: { is: canvas, holds: [views/SignIn.yaml] })");
    login = ZimbrelLogin::instance;
    harness = TestManagement::instance;
    harness->isTest = false;
    Step();
    hub->CallEvent("GoLogin");
    Settle();
    events.clear();
}

void AccountTest::AddRealPopups() { LoadScene("Messages: { is: canvas, holds: [views/Popups.yaml] }"); }

void AccountTest::Tap(const std::string& path) {
    hand::Tap(path);
    Settle();
}

void AccountTest::SignIn(const std::string& email, const std::string& password) {
    Tap("SignInTab");
    hand::Type("SignInForm/Email/Field", email);
    hand::Type("SignInForm/Password/Field", password);
    Tap("Enter");
}

void AccountTest::SignUp(const std::string& email, const std::string& password, const std::string& confirmation) {
    Tap("SignUpTab");
    hand::Type("SignUpForm/Password/Field", password);
    hand::Type("SignUpForm/Confirmation/Field", confirmation);
    hand::Type("SignUpForm/Email/Field", email);  // last, so that its check is still on its way at the tap
    Tap("Create");
}

std::string AccountTest::InfoOf(const std::string& field) {
    return hand::Find(field + "/Info") ? engine::Trim(hand::Read(field + "/Info")) : "";
}

int AccountTest::CountRequests(std::string_view path) const {
    return int(
        std::ranges::count_if(services.requests, [&](const auto& request) { return request.url.ends_with(path); }));
}

}  // namespace test
