#include "ui/services/ZoomManagement.h"

#include "core/hub/ScreenController.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

using Zimbrel_Zaduv::SettingApp;

static const engine::Known<ZoomManagement> known;

void ZoomManagement::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        if (panel->IsActive()) CloseZoom();
    });
}

void ZoomManagement::OpenZoom(Shared<engine::Texture> texture) {
    if (!texture) return;
    Zimbrel_Zaduv::ScreenController::instance->SetScreenOrientationRoom();
    content_panel->Find<engine::AspectFitter>()->SetRatio(texture->Aspect());
    content_panel->Find<engine::RawImage>()->SetTexture(std::move(texture));
    panel->SetActive(true);
    SettingApp::instance->SetMultiTouch(true);
}

void ZoomManagement::CloseZoom() {
    Zimbrel_Zaduv::ScreenController::instance->SetScreenOrientationUI();
    panel->SetActive(false);
    content_panel->Find<engine::RawImage>()->SetTexture(nullptr);
    SettingApp::instance->SetMultiTouch(false);
}
