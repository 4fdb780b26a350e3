#pragma once
#include "core/records/System.h"
#include "engine/net/Database.h"

struct AppInformation;

namespace Zimbrel_Zaduv {
class ZimbrelLogin;
}

/// The switches by which the operators open and close the application, its sign-in providers and its analytics, as the
/// database holds them; and the cards that they recommend.
class SystemApp : public Component {
public:
    static inline Ref<SystemApp> instance;

    Ref<Zimbrel_Zaduv::ZimbrelLogin> zimbrelLogin;
    Shared<AppInformation> appInfo;
    JsonSystemApp jsonSystemApp;        ///< has no status before the database has answered
    JsonAllRecommend jsonAllRecommend;  ///< as it was first read: later changes are not followed
    engine::Event<> recommendRead;      ///< that may be later than the sign-in
    bool isGetSystem = false;           ///< the record that was last read had a status

    void SetSystem();        ///< begins to listen
    Task<> GetSystem();      ///< reads the switches once, and applies them
    Task<> SetSystemData();  ///< applies `jsonSystemApp`, unless that has no status
    void SetLogin();         ///< covers the application where its status is "Close"
    /// No listener calls it: switches that are removed stay as they were.
    static void HandleChildRemoved(const engine::Snapshot&) { Log("HandleRemove"); }

    void OnStart() override { SetSystem(); }

    MORE_FIELDS(Component, zimbrelLogin, jsonSystemApp)
    OPERATIONS(Component, SetSystem, GetSystem, SetLogin)

private:
    engine::DatabaseReference System() const;
    void HandleChildAdded(const engine::Snapshot& child);
    void HandleChildChanged(const engine::Snapshot& child);
    void CatchUpWith(const engine::Snapshot& child);
    void ShowStatus() const;
    void ShowProviders() const;

    engine::Listening added, changed;
};
