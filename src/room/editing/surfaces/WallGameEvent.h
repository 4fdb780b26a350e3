#pragma once
#include "room/editing/Declarations.h"

/// What belongs to the plan view or to one wall view. Its name is the layer of the products placed in that view.
class WallGameEvent : public engine::Asset {
public:
    bool isFloor = false;    ///< it is the plan view's
    LayerMask rayCastLayer;  ///< what can be picked in the view
    LayerMask meshLayer;     ///< kept with the asset; nothing reads it
    List<Ref<WallEventListener>> listeners;

    void RegisterListener(Ref<WallEventListener> listener);
    void UnregisterListener(Ref<WallEventListener> listener);
    /// The view is entered: its surfaces become what products are dragged over.
    void ChangeAllWallLayer();
    void ResetAllWallLayer();
    /// The record outlives its room's scene, and with it whoever is still listed.
    void OnQuit();

    MORE_FIELDS(engine::Asset, isFloor, rayCastLayer, meshLayer)
};

/// Makes a surface part of a view for as long as it is enabled.
class WallEventListener : public engine::Component {
public:
    Shared<WallGameEvent> gameEvent;
    Ref<WallGameObject> wallGameObject;  ///< on the same object

    void ChangeWallLayer();
    void ResetWallLayer();

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnQuit() override { gameEvent->OnQuit(); }

    MORE_FIELDS(engine::Component, gameEvent)
};
