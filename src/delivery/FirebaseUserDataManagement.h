#pragma once
#include "core/records/User.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// Reads the user's settings into the app state, applies their language, and follows later copies.
/// The sign-in does that by itself; this one is for scenes that start it from a control.
class FirebaseUserDataManagement : public UserSync {
public:
    static inline Ref<FirebaseUserDataManagement> instance;
    bool isGetUserData = false;               ///< the stored record has been read
    JsonUserInformation jsonUserInformation;  ///< as last reported

    void SetUser();
    /// Whether the two carry the same date.
    static bool IsValueUpdate(const JsonUserInformation& client, const JsonUserInformation& server);

    OPERATIONS(Component, SetUser)

private:
    void Clear() override;
    Task<> GetUserData();
    void Take(const engine::Snapshot& child, std::string_view word);
};

}  // namespace Zimbrel_Zaduv
