#include "room/editing/Editing.h"

#include "core/hub/ManagementInfo.h"
#include "core/hub/RoomSceneHost.h"
#include "core/hub/ZimbrelInfo.h"
#include "core/state/AppState.h"
#include "core/state/SignedInUser.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "engine/ui/Pointer.h"
#include "room/editing/surfaces/CeilingGameObject.h"
#include "room/editing/touch/ToolController.h"
#include "room/editing/touch/TouchController.h"

namespace editing {

bool Is3DView() { return RoomSceneHost::Active()->catalog_mode == "3D"; }

bool IsRoomOpen() { return TouchController::instance && TouchController::instance->IsActive(); }

/// A page covers the middle of the screen. So may the chosen product's handle, or the circle of a ceiling slot.
static bool IsUnderAPage() {
    const auto handle = ToolController::instance ? ToolController::instance->rotateButton : nullptr;
    return std::ranges::any_of(engine::ElementsAt(engine::screen.Size() / 2), [&](const auto& element) {
        return !(handle && element->IsIn(*handle)) && !element->template FindInParents<CeilingUI>();
    });
}

bool IsRoomInReach() { return IsRoomOpen() && !IsUnderAPage(); }

bool KeyWentDown(engine::Key key, bool withControl) {
    return engine::input.KeyWentDown(key) && engine::input.IsKeyHeld(engine::Key::Control) == withControl &&
           IsRoomInReach();
}

Zimbrel_Zaduv::ManagementInfo& Managers(Ref<Zimbrel_Zaduv::ManagementInfo>& own) {
    if (!own) own = ZimbrelInfo::instance->GetZaduvManagement();
    return *own;
}

void PostRoomEvent(const std::string& event, const std::string& type, const std::string& sku,
                   const std::string& texture) {
    const RoomSceneHost& hub = *RoomSceneHost::Active();
    Start(hub.User().PostEvent("Room", event, type, hub.State().appDataKey, sku, texture));
}

void PostProductEvent(const std::string& event, const std::string& sku) { PostRoomEvent(event, "product", sku); }

void PostMaterialEvent(const std::string& type, const std::string& material_key) {
    if (const auto drawer = ToolController::Drawer()) PostEarlierMaterialEvent(type, drawer->currentIndex);
    else PostRoomEvent("changeTexture", type, "-1", material_key);
}

void PostEarlierMaterialEvent(const std::string& type, int index) {
    PostRoomEvent("changeTexture", type, "-1", fmt::format("{}-{}", type, index));
}

Shared<Material> PlainCopyOf(const Material& material) {
    const auto copy = TouchController::instance->material->Copy();
    copy->name = material.name;
    copy->mainTexture = material.mainTexture;
    copy->mainTextureScale = material.mainTextureScale;
    copy->metallic = material.metallic;
    copy->smoothness = material.smoothness;
    return copy;
}

Ref<engine::HighlightEffect> PrepareHighlight(GameObject& object, const Shared<engine::HighlightProfile>& profile) {
    const auto highlight = object.FindOrAdd<engine::HighlightEffect>();
    highlight->LoadProfile(profile);
    highlight->highlighted = false;
    return highlight;
}

}  // namespace editing
