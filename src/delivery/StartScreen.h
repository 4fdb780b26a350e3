#pragma once
#include "delivery/StartUpdate.h"

/// Tells on the start screen where the update stands, or why it has stopped. Each message is an element of the screen.
class StartScreen : public Component {
public:
    Ref<StartUpdate> update;
    Ref<GameObject> connecting, checking, downloading, ready;
    Ref<GameObject> waitingForConnection;  ///< goes by itself once the database answers
    Ref<GameObject> outdated, noConnection, badContent, cannotSave, stationBehind;

    void OnUpdate() override;
    MORE_FIELDS(Component, update, connecting, checking, downloading, ready, waitingForConnection, outdated,
                noConnection, badContent, cannotSave, stationBehind)

private:
    Ref<GameObject> Message() const;

    Ref<GameObject> shown;
    double connectingFor = 0;  ///< seconds
};
