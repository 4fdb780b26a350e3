#pragma once
#include "core/Common.h"

namespace MyGameEvent {

class GameEventListener;

/// A channel that scenes share as an asset: raising it reaches whoever listens, in whichever scene.
class GameEvent : public engine::Asset {
public:
    List<Ref<GameEventListener>> listeners;

    void RegisterListener(Ref<GameEventListener> listener) { listeners.push_back(listener); }
    /// Takes one registration back.
    void UnregisterListener(Ref<GameEventListener> listener);
    /// Calls the listeners, the latest first.
    void Raise();
};

/// Listens to a channel while it is enabled.
class GameEventListener : public Component {
public:
    Shared<GameEvent> gameEvent;
    engine::Action response;

    /// For a scene's controls, which can name a component but not an asset.
    void Raise() { gameEvent->Raise(); }
    virtual void OnEventRaised();

    void OnEnable() override { gameEvent->RegisterListener(this); }
    void OnDisable() override { gameEvent->UnregisterListener(this); }
    void OnQuit() override { gameEvent->UnregisterListener(this); }

    MORE_FIELDS(Component, gameEvent, response)
    OPERATIONS(Component, Raise)
};

}  // namespace MyGameEvent
