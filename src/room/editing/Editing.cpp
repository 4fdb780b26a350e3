#include "room/editing/Editing.h"

#include "core/earlier/DataManagement.h"
#include "core/earlier/UserManagement.h"
#include "core/hub/ManagementInfo.h"
#include "core/hub/ScreenController.h"
#include "core/hub/ZimbrelInfo.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "engine/pictures/Highlight.h"
#include "engine/pictures/Material.h"
#include "room/editing/TouchController.h"

namespace editing {
namespace {

constexpr const char* nothing = "-1";

void PostEvent(const std::string& event, const std::string& type, const std::string& sku, const std::string& texture) {
    const auto& managers = Managers();
    Start(managers.userManagement->PostEvent("Room", event, type, managers.dataManagement->appDataKey, sku, texture));
}

}  // namespace

bool Is3DView() { return Zimbrel_Zaduv::ScreenController::instance->catalog_mode == "3D"; }

bool IsRoomOpen() { return TouchController::instance && TouchController::instance->IsActive(); }

Zimbrel_Zaduv::ManagementInfo& Managers() { return *ZimbrelInfo::instance->zaduv_Info; }

Zimbrel_Zaduv::ManagementInfo& Managers(Ref<Zimbrel_Zaduv::ManagementInfo>& own) {
    if (!own) own = &Managers();
    return *own;
}

void PostProductEvent(const std::string& event, const std::string& sku) { PostEvent(event, "product", sku, nothing); }

void PostMaterialEvent(const std::string& type, const std::string& material_key) {
    PostEvent("changeTexture", type, nothing, material_key);
}

void PostEarlierMaterialEvent(const std::string& type, int index) {
    Start(::UserManagement::instance->PostEvent("Room", "changeTexture", type, ::DataManagement::instance->appDataKey,
                                                nothing, fmt::format("{}-{}", type, index)));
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
