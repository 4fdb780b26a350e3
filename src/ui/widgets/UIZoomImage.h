#pragma once
#include "core/Common.h"

namespace engine {
class InputField;
class ScrollView;
}  // namespace engine

/// On a picture that two fingers can make larger. The scroll view around it rests meanwhile. It opens whole each time.
class UIZoomImage : public Component {
public:
    Ref<engine::ScrollView> scrollRect;
    Ref<engine::InputField> zoomSpeed_input;  ///< for trying out speeds
    float zoomSpeed_mobile = 0.01f;           ///< scale for each unit that the fingers part
    float zoomSpeed_editor = 0.01f;
    float maxZoom = 10;  ///< times the scale that it begins with, which is also the smallest

    void Zoom();
    Vector3 ClampDesiredScale(Vector3 desired) const;
    /// Takes both speeds from the field, where that holds a number.
    void SetZoomSpeed();

    void OnCreate() override { initialScale = Owner().LocalScale(); }
    void OnEnable() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, scrollRect, zoomSpeed_input, zoomSpeed_mobile, zoomSpeed_editor, maxZoom)
    OPERATIONS(Component, SetZoomSpeed)

private:
    Vector3 initialScale;
};
