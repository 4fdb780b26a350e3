#pragma once
#include "core/state/SignedInUser.h"

/// The signed-in user of the earlier screens.
class UserManagement : public SignedInUser {
public:
    static inline Ref<UserManagement> instance;

    /// Leaves the room, where `exitRoom` is set. The top bar clears that flag.
    void ExitRoom();

    OPERATIONS(SignedInUser, ExitRoom)

private:
    bool ArePostsWanted() const override;
};
