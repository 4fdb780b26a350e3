/*
 * Moves all surfaces of one view to another layer together. A listener joins the asset's list when
 * it is enabled and leaves it when disabled, and the asset walks that list to change or reset the
 * layers.
 */
#include "room/editing/surfaces/WallGameEvent.h"

#include "room/editing/Layers.h"
#include "room/editing/surfaces/WallGameObject.h"

static const engine::KnownAsset<WallGameEvent> known;
static const engine::Known<WallEventListener> knownListener;

void WallGameEvent::RegisterListener(Ref<WallEventListener> listener) { listeners.push_back(listener); }

// Erasing one that is not listed does nothing, as when the list was already cleared on quitting.
void WallGameEvent::UnregisterListener(Ref<WallEventListener> listener) { std::erase(listeners, listener); }

void WallGameEvent::ChangeAllWallLayer() {
    for (const auto& listener : listeners) listener->ChangeWallLayer();
}

void WallGameEvent::ResetAllWallLayer() {
    for (const auto& listener : listeners) listener->ResetWallLayer();
}

void WallGameEvent::OnQuit() {
    Log("Application ending after {} seconds", float(engine::RealTime()));
    // Each listener's OnQuit comes here, so this can run several times.
    listeners.clear();
}

void WallEventListener::OnStart() { wallGameObject = Owner().Find<WallGameObject>(); }

void WallEventListener::OnEnable() { gameEvent->RegisterListener(this); }

void WallEventListener::OnDisable() { gameEvent->UnregisterListener(this); }

void WallEventListener::ChangeWallLayer() { Owner().layer = engine::LayerNamed(layers::currentWall); }

void WallEventListener::ResetWallLayer() { Owner().layer = engine::LayerNamed(layers::wall); }
