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

    /// Changes the signed-in user's settings, at once on this device, and then in the record as it is there by now:
    /// what another device has changed since stays. A guest has no record.
    static Task<> PostUserInformation(std::function<void(JsonUserInformation&)> edit);
    /// What the server reports lacks the changes that are on their way to it.
    static void PutUnsentOn(JsonUserInformation& reported);

    void SetUser();
    /// Reads the record into the app state, as often as it takes. Without one the defaults hold.
    Task<> GetUserData();
    /// The record has been reported, and has changed since.
    bool UserInformationReady() const { return !startChildAdded_info && !startChildUpdate_info; }

    /// Whether the two carry the same date.
    static bool IsValueUpdate(const JsonUserInformation& client, const JsonUserInformation& server);
    // Where they do not, `server` takes the place of `client`, the app state's record.
    void CreateTask(const std::string& key, JsonUserInformation& client, const JsonUserInformation& server);
    void UpdateTask(const std::string& key, JsonUserInformation& client, const JsonUserInformation& server);

    OPERATIONS(Component, SetUser)

private:
    void Clear() override;
    Task<> FollowUserData();
    void HandleChildAdded(const engine::Snapshot& child);
    void HandleChildChanged(const engine::Snapshot& child);
    bool Receive(const engine::Snapshot& child);

    bool startChildAdded_info = true, startChildUpdate_info = true;  ///< the first such report is still to come
};

}  // namespace Zimbrel_Zaduv
