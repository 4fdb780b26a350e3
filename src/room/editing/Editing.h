/// Small steps that several of the editing classes take.
#pragma once
#include "engine/input/Input.h"
#include "room/editing/Declarations.h"

namespace engine {
class HighlightProfile;
}

namespace editing {

inline constexpr float rayLength = 100;                   ///< metres, for picking, dragging, painting and measuring
inline constexpr const char* sceneMaterials = "default";  ///< the key of the materials that the scene gave a surface
inline constexpr Vector3 up{0, 1, 0};

/// The room is seen in perspective, and not in the plan or a wall view.
bool Is3DView();
/// The room is shown and its input is on.
bool IsRoomOpen();
/// The room is open, and no page lies over it.
bool IsRoomInReach();
/// That key was meant for the room: it is open, and no page lies over it. A letter and the same letter with Control are
/// two keys.
bool KeyWentDown(engine::Key key, bool withControl = false);
inline bool KeyWentDown(char key, bool withControl = false) { return KeyWentDown(engine::Key(key), withControl); }

/// The current generation's managers, through a component's own reference, which its scene may have left empty. The
/// room takes only the settings from there: for all else it asks RoomSceneHost::Active.
Zimbrel_Zaduv::ManagementInfo& Managers(Ref<Zimbrel_Zaduv::ManagementInfo>& own);

/// These tell the builder's statistics of an edit, and do not wait for the answer.
void PostRoomEvent(const std::string& event, const std::string& type, const std::string& sku = "-1",
                   const std::string& texture = "-1");
void PostProductEvent(const std::string& event, const std::string& sku);
void PostMaterialEvent(const std::string& type, const std::string& material_key);
void PostEarlierMaterialEvent(const std::string& type, int index);

/// The room's plain material with the picture, the metal and the gloss of this one.
Shared<Material> PlainCopyOf(const Material& material);
/// The object's highlight, switched off and with this look. It is added where there is none.
Ref<engine::HighlightEffect> PrepareHighlight(GameObject& object, const Shared<engine::HighlightProfile>& profile);

/// Switches every collider of one kind on the object itself.
template <class Kind> void EnableColliders(const GameObject& object, bool isEnabled) {
    for (const auto& collider : object.FindAll<Kind>()) collider->SetEnabled(isEnabled);
}

}  // namespace editing
