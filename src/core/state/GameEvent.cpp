#include "core/state/GameEvent.h"

namespace MyGameEvent {

static const engine::KnownAsset<GameEvent> knownEvent;
static const engine::Known<GameEventListener> knownListener;

void GameEvent::UnregisterListener(Ref<GameEventListener> listener) {
    if (const auto found = std::ranges::find(listeners, listener); found != listeners.end()) listeners.erase(found);
}

void GameEvent::Raise() {
    Log("{}", listeners.size());
    const List<Ref<GameEventListener>> called = listeners;  // a response may hide listeners, which then leave the list
    for (auto listener = called.rbegin(); listener != called.rend(); ++listener)
        if (*listener) (*listener)->OnEventRaised();
}

void GameEventListener::OnEventRaised() {
    Log("{}", Owner().name);
    response.Start(Owner());
}

}  // namespace MyGameEvent
