/*
 * Implements the developers' small trial components, which are independent of one another and
 * share no state. Operations started by hand sit beside others that run on start or in every
 * frame. The ones that deal with a room's cameras or settings first check that there is one, and
 * report a setback if not. The rest work on their own object, the data folder, the database or the
 * current scene.
 */
#include "devtools/Scaffolds.h"

#include "core/AllKnown.h"
#include "core/records/Catalogue.h"
#include "delivery/Stored.h"
#include "earlier/screens/catalogue/CatalogController.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/objects/World.h"
#include "engine/pictures/Camera.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"
#include "room/editing/Editing.h"
#include "room/scene/CameraControllerPerspective.h"
#include "room/scene/CamerasController.h"
#include "room/visit/RoomVisit.h"
#include "ui/layout/ScreenView.h"

using engine::Camera, engine::Image, engine::Pack;

namespace Zimbrel_Zaduv {

/// The layout test screen: one sample cell, made anew at every change of size.
class TestView : public ScreenView {
public:
    Ref<GameObject> content, prefab;

    void ApplyPanel() override {
        ScreenView::ApplyPanel();
        CreatePrefab();
    }
    void CreatePrefab() {
        // Cleared first, as the cells would otherwise pile up with every change of size.
        content->DestroyChildren();
        // The copy is switched on by itself, so the prefab can stay hidden as a template.
        prefab->Copy(*content)->SetActive(true);
    }
    MORE_FIELDS(ScreenView, content, prefab)
};

}  // namespace Zimbrel_Zaduv

static const AllKnown<ZeplinManagement, ExportCamera, FirebaseSaveAs, TestAssetBundle, TestLogin, TestSafeArea,
                      SwipTest, TestSettingPanel, Zimbrel_Zaduv::TestView>
    known;

// ---- Design mock-ups ----

static List<Ref<Image>> MockUpImages() {
    constexpr const char* tag = "Zeplin";
    List<Ref<Image>> images;
    for (const auto root : engine::world.FindByTag(tag))
        root->Visit(engine::Hidden::Include, [&](GameObject& each) {
            // The tagged object itself is passed over, and only what lies below it counts.
            if (const auto image = each.Find<Image>(); image && each.tag != tag) images.push_back(image);
        });
    return images;
}

void ZeplinManagement::ClearZeplinImage() {
    listZeplinImage = MockUpImages();
    // Only the sprite is taken away. The image and its object stay in the layout.
    for (const auto image : listZeplinImage) image->SetSprite(nullptr);
    Log("Clear Zeplin Image");
}

void ZeplinManagement::CheckZeplinImage() {
    listActiveImage = MockUpImages();
    // Whether an image is on is judged by its object, so one that has no sprite is still listed.
    std::erase_if(listActiveImage, [](Ref<Image> image) { return !image->Owner().IsActive(); });
    Log("Check Zeplin Image");
}

// ---- A screenshot ----

void ExportCamera::TakeScreenshot(Camera& camera, const Shared<engine::RenderTexture>& renderTexture,
                                  Vector2 resolution, const engine::Path& file_name) {
    // Runs on every way out, so the camera is released from the texture and switched off even if
    // writing the file throws.
    const Finally switchOff{[&] {
        camera.targetTexture = nullptr;
        camera.Owner().SetActive(false);
    }};
    camera.targetTexture = renderTexture;
    camera.Owner().SetActive(true);
    camera.Render();
    const int width = int(resolution.x), height = int(resolution.y);
    // The rows count from the top, so the cut starts where the lowest ones begin. With a texture
    // 1080 high and a resolution of 1920 by 720 it starts at row 360.
    const engine::Picture picture = renderTexture->Pixels().Cut(0, renderTexture->height - height, width, height);
    engine::files::Write(file_name, picture.ToJpeg());
    Log("Screenshot saved.");
}

void ExportCamera::CaptureScreen() {
    const Ref<Camera> shown = Camera::Main(), own = Owner().Find<Camera>();
    // Position, rotation and lens settings are all taken from the screen's camera, since its own
    // may differ from any of them.
    Owner().SetPosition(shown->Owner().Position());
    Owner().SetRotation(shown->Owner().Rotation());
    own->orthographic = shown->orthographic;
    own->orthographicSize = shown->orthographicSize;
    own->fieldOfView = shown->fieldOfView;
    own->cullingMask = shown->cullingMask;
    own->clearFlags = shown->clearFlags;
    own->backgroundColor = shown->backgroundColor;

    // The texture is as large as the screen and the resolution is equal to it, so the cut starts
    // at row 0 and keeps the whole picture.
    const auto texture = MakeShared<engine::RenderTexture>(engine::screen.Width(), engine::screen.Height());
    TakeScreenshot(*own, texture, {float(texture->width), float(texture->height)},
                   engine::device::DataFolder() / "screenshot.jpg");
}

Task<> ExportCamera::CaptureStudio() {
    if (!editing::IsRoomOpen()) co_return setback("tools.no-room");
    const Ref<Zimbrel_Zaduv::RoomVisit> visit = Zimbrel_Zaduv::RoomVisit::instance;
    const Ref<CamerasController> cameras = CamerasController::instance;
    co_await visit->OnlyExportCamera();
    if (!cameras) co_return;
    // The view is put back before the files are written, so a write that fails does not leave the
    // room in its export view.
    visit->RestoreView();
    const std::array pictures{cameras->rT1, cameras->rT2, cameras->rT3, cameras->rT4};
    for (std::size_t i = 0; i < pictures.size(); ++i)
        engine::files::Write(engine::device::DataFolder() / fmt::format("studio-{}.jpg", i + 1),
                             pictures[i]->Pixels().ToJpeg());
}

// ---- The database, a pack, a timer, a scene ----

void FirebaseSaveAs::Watch(const std::string& path) {
    // Kept in the member because OnDisable ends the watch by emptying it. Watching another path
    // replaces the earlier one.
    listening = engine::DatabaseRoot().Child(path).Listen({
        .added = [](const engine::Snapshot& child) { Log(child.Key()); },
        .changed = [](const engine::Snapshot&) { Log("HandleChanged"); },
        .removed = [](const engine::Snapshot&) { Log("HandleRemove"); },
    });
}

void TestAssetBundle::FindPack() { url = (engine::device::DataFolder() / "AssetBundles" / nameBundle).string(); }

Task<> TestAssetBundle::SetupProject() {
    FindPack();
    const auto pack = co_await Pack::OpenAsync(engine::Path(url));
    if (!pack) co_return Log("Failed to load AssetBundle!");
    pSO = co_await pack->FirstAsync<PatchSO>();
    // The sum that OnUpdate has built up by now. It tells when the pack was ready, counted from
    // the component's start and not from this call.
    Log("{}", time);
}

Task<> TestAssetBundle::loadAssetManifest() {
    FindPack();
    Log(url);
    const auto pack = co_await Pack::OpenAsync(engine::Path(url));
    Log(pack ? pack->Hash() : "Failed to load AssetBundle!");
}

std::string TestAssetBundle::Visibility() const {
    return std::string(engine::TrueFalse(RendererExtensions::IsVisibleFrom(engine::ElementOf(*this))));
}

void TestAssetBundle::OnStart() { Log(Visibility()); }

void TestAssetBundle::OnUpdate() {
    time += engine::DeltaTime();
    // Without a main camera nothing is logged in that frame.
    if (const auto camera = Camera::Main()) Log("{} : {}", Visibility(), camera->Owner().name);
}

Task<> TestLogin::Start() {
    Log("Wait 5 sec");
    co_await engine::RealSeconds(5);
    Log("Complete login");
}

void TestSafeArea::OnStart() { engine::scenes::Replace("Main"); }

// ---- Swiping ----

void SwipTest::Onclick() {
    isClick = true;
    // Goes back to the first page after the last: with three pages 2 is followed by 0. The list
    // must hold at least one page.
    currentIndex = (currentIndex + 1) % int(borad.size());
    Log("{}", currentIndex);
}

void SwipTest::OnUpdate() {
    // Evenly spaced children have one gap fewer than their number. Five give four gaps and stops
    // at 0, 0.25, 0.5, 0.75 and 1. A single child gives none, and the test below keeps that from
    // dividing by zero.
    const int gaps = Owner().ChildCount() - 1;
    if (engine::input.IsPointerHeld()) {
        // Taken in every frame while the pointer is held, so the last value stands as the place of
        // release.
        scroll_pos = scrollbar->Value();
    } else if (gaps > 0) {
        // Moves a tenth of the way to the nearest stop. Released at 0.6 with four gaps, 2.4 rounds
        // to 2, the stop is 0.5, and the first frame goes to 0.59.
        float value = std::lerp(scrollbar->Value(), std::round(scroll_pos * float(gaps)) / float(gaps), 0.1f);
        if (isClick) value = std::lerp(value, float(currentIndex) / float(gaps), 0.7f);
        scrollbar->SetValue(value);
    }
}

// ---- The camera's speeds ----

static float SpeedIn(const engine::InputField& field) {
    const std::optional<double> speed = engine::ParseNumber(field.Value());
    // Thrown before the caller assigns anything, so the speed in use stays as it was.
    if (!speed) throw std::invalid_argument("That speed is no number");
    return float(*speed);
}

void TestSettingPanel::OpenPanel() {
    // Fetched anew at each opening. The two setters use this reference without a check, so the
    // panel must have been opened first.
    settingController = SettingController::instance;
    if (!settingController) return setback("tools.no-room");
    panningSpeedTouch_input->SetValue(fmt::format("{}", settingController->panningSpeedTouch));
    panningSpeedMouse_input->SetValue(fmt::format("{}", settingController->panningSpeed));
    setting_panel->SetActive(true);
    // The value of the enumeration serves as the index, so the toggles must be listed in its
    // order.
    handlings[int(settingController->handling)]->SetOn(true);
}

void TestSettingPanel::SetPanningSpeed() { settingController->panningSpeedTouch = SpeedIn(*panningSpeedTouch_input); }

void TestSettingPanel::SetPanningSpeedEditor() { settingController->panningSpeed = SpeedIn(*panningSpeedMouse_input); }
