#pragma once
#include "core/state/SignedInUser.h"

/// The signed-in user of the earlier screens.
class UserManagement : public SignedInUser {
public:
    static inline Ref<UserManagement> instance;

    /// Posts an analytics event, unless they are switched off.
    Task<> PostEvent(std::string page_key, std::string event_key, std::string type_key, AppDataKey app_keys,
                     std::string product_key = "-1", std::string texture_key = "-1",
                     std::optional<JsonRender> jsonRender = std::nullopt);
    /// Leaves the room, where `exitRoom` is set. The top bar clears that flag.
    void ExitRoom();

    OPERATIONS(SignedInUser, ExitRoom)
};
