#pragma once
#include "delivery/StartUpdate.h"

/// Tells on the start screen where the update stands, or why it has stopped. Each message is an element of the screen.
class StartScreen : public Component {
public:
    Ref<StartUpdate> update;
    Ref<GameObject> connecting, checking, downloading, ready;
    /// These two go by themselves: nothing comes over the line, or the database has neither opened nor named a version.
    Ref<GameObject> waitingForConnection, waitingForService;
    /// So does what lies in the way of a connection that is there.
    Ref<GameObject> wrongClock, impostor;
    Ref<GameObject> outdated, noConnection, badContent, cannotSave, stationBehind;

    void OnUpdate() override;
    MORE_FIELDS(Component, update, connecting, checking, downloading, ready, waitingForConnection, waitingForService,
                wrongClock, impostor, outdated, noConnection, badContent, cannotSave, stationBehind)

private:
    Ref<GameObject> Message() const;
    bool IsLineDead();

    Ref<GameObject> shown;
    double connectingFor = 0, offlineFor = 0;  ///< seconds
    double received = 0;                       ///< bytes of the running download
};
