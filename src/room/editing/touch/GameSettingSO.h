#pragma once
#include "core/Common.h"

/// How quickly the room's cameras and the walking visitor answer the pointer.
class GameSettingSO : public engine::Asset {
public:
    // The plan and wall views, by the kind of their camera.
    float perspectiveZoomSpeed = 0.5f;             ///< degrees a screen unit of pinch
    float perspectiveMoveSpeed = 0.0025f;          ///< metres a screen unit of pan
    float perspectiveAutoMoveCameraSpeed = 0.02f;  ///< metres a frame while a product is held near the screen's edge
    float orthoZoomSpeed = 0.5f;                   ///< the zoom itself sets it to 0.01 metres a screen unit
    float orthoMoveSpeed = 0.0025f;
    float orthoAutoMoveCameraSpeed = 0.02f;

    // The walk-through.
    float moveSpeed = 5;
    float rotationSpeed = 45;
    float rotationGyroSpeed = 5;

    float furnitureSelectionSensitive = 1;  ///< a pointer that moves less than this stands still, screen units

    MORE_FIELDS(engine::Asset, perspectiveZoomSpeed, perspectiveMoveSpeed, perspectiveAutoMoveCameraSpeed,
                orthoZoomSpeed, orthoMoveSpeed, orthoAutoMoveCameraSpeed, moveSpeed, rotationSpeed, rotationGyroSpeed,
                furnitureSelectionSensitive)
};
