#include "core/hub/Attend.h"
#include "core/hub/Busy.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "screens/account/ZimbrelLogin.h"

/// The side menu's way out of the account. It asks first where the server lacks something that the user has done.
class SignOutQuestion : public Component {
public:
    Ref<engine::Drawer> drawer;
    Ref<engine::Text> reason;

    Task<> Ask() {
        const bool areRoomsSent = co_await AreRoomsSent();
        if (IsChangeOnItsWay() || AreWritesLate("saving.late")) Open("account.change-unsent");
        else if (!areRoomsSent) Open("account.room-unsent");
        else co_await SignOut();
    }
    void Stay() { drawer->Close(); }
    Task<> SignOut() {
        drawer->Close();
        co_await AccountApi::ForgetOnDisk();
        Zimbrel_Zaduv::ZimbrelLogin::instance->LogOut();
    }

    MORE_FIELDS(Component, drawer, reason)
    OPERATIONS(Component, Ask, Stay, SignOut)

private:
    /// An edit or a bookmark of this second may need a moment.
    static Task<bool> AreRoomsSent() {
        DesignGate& designs = *Zimbrel_Zaduv::FirebaseRoomDataManagement::instance->gate;
        const Busy busy;
        co_await AwaitNewWrites();
        co_return !designs.IsBehind() && co_await designs.AllKept() == Stored::Yes;
    }
    void Open(const char* phrase) {
        reason->SetPhrase(engine::PhraseOf(phrase));
        drawer->Open();
    }
};

static const engine::Known<SignOutQuestion> known;
