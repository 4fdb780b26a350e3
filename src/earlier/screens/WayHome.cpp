#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/screens/TopBarInfo.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/objects/World.h"
#include "engine/scenes/Action.h"

/// An item of the user drawer that leads home. Out of a changed room it goes by the save reminder.
class WayHome : public Component {
public:
    engine::Action arrived;  ///< not for a user who stays in the room

    Task<> Go() {
        UserManagement& user = *UserManagement::instance;
        if (TopBarInfo::MustAsk()) {
            const bool cameFromHome = std::exchange(user.backHome, true);
            if (!co_await engine::world.Find<TopBarInfo>()->Leave()) {
                user.backHome = cameFromHome;
                co_return;
            }
        } else {
            ZimbrelLogin::instance->GoHome();
        }
        arrived.Start(Owner());
    }

    MORE_FIELDS(Component, arrived)
    OPERATIONS(Component, Go)
};

static const engine::Known<WayHome> known;
