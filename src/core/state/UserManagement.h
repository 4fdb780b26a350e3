#pragma once
#include "core/state/SignedInUser.h"

namespace engine {
class Drawer;
}

namespace Zimbrel_Zaduv {

/// The signed-in user: token, limits, and the picture that stands in for theirs.
class UserManagement : public SignedInUser {
public:
    static inline Ref<UserManagement> instance;
    /// The user signs out, or another is about to be signed in: whoever holds a user's data lets go of it.
    static inline engine::Event<> userChanged;
    static inline engine::Event<> leavingRoom;       ///< RoomVisit hides the room, and leads back
    static inline engine::Event<> lessonsBeginAnew;  ///< on this device

    int saveas_limit = 10;                     ///< cards of saved designs that a user may have
    int render_limit = 10;                     ///< render orders
    Shared<engine::Sprite> profile_image;      ///< shown while the user's own picture loads
    Ref<engine::Drawer> hamburgerMenu_drawer;  ///< the side menu

    bool checkPlan = false;  ///< the house plan is opened from a continue card

    /// PostEvent for the load test, which is told how it went.
    Task<> PostEventTest(std::string page_key, std::string event_key, std::string type_key, AppDataKey app_keys,
                         std::string product_key, std::string texture_key, std::optional<JsonRender> jsonRender,
                         int index);

    void ForgetUser();  ///< ends `signIn`

    /// Leaves the room, where `exitRoom` is set. Its scene stays loaded.
    void ExitRoom();
    /// Marks every tutorial as not yet seen.
    void ResetTutorial();

    MORE_FIELDS(SignedInUser, saveas_limit, render_limit, profile_image, hamburgerMenu_drawer)
    OPERATIONS(SignedInUser, ExitRoom, ResetTutorial)

private:
    bool ArePostsWanted() const override;
    Task<bool> Post(Happening happening) override;
};

}  // namespace Zimbrel_Zaduv
