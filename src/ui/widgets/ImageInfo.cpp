/*
 * Brings a pooled picture onto an image, frame by frame. While the picture is awaited or the
 * default one stands in, OnUpdate first asks for the key and from then on looks into the pool
 * until a sprite is there. The flag isSeen switches between these two stages, and isWaiting
 * decides in the late update whether the spinner exists.
 */
#include "ui/widgets/ImageInfo.h"
#include "core/helpers/HelpTool.h"
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "delivery/AssetManagement.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Motion.h"

using Zimbrel_Zaduv::DataManagement;

static const engine::Known<ImageInfo> known;

static void FadeIn(GameObject& object, double seconds, engine::Ease ease) {
    const Ref<engine::Element> element = object.AsElement();
    if (!element) return;
    element->SetAlpha(0);
    Start(engine::Animate(element, "fade", seconds, [element](float part) { element->SetAlpha(part); }, ease));
}

void ImageInfo::OnCreate() { image = Owner().Find<engine::Image>(); }

void ImageInfo::OnUpdate() {
    if (!isWaiting && !showsStandIn) return;
    if (isSeen) SetImage();
    else if (MustCome()) FocusLoadImage();
    else LoadImage();
}

/// What flies past in a quick scroll is not worth a download, which the pictures in sight would wait for.
bool ImageInfo::MustCome() const {
    return image_type == Shelf::Packs &&
           DataManagement::instance->jsonControlAsset->dicAssetDownload.ContainsKey(image_key);
}

void ImageInfo::OnLateUpdate() {
    if (isWaiting) CreateLoadingAnimation();
    else DestroyLoadingAnimation();
}

void ImageInfo::SetImage() {
    frameTimer = 0;
    const Shared<engine::Sprite>* sprite = Zimbrel_Zaduv::PlaceOf(image_type).pool.Find(image_key);
    if (!sprite) isSeen = false;  // the pools were emptied meanwhile, or the stand-in has expired
    if (!sprite || !*sprite) return;
    if (!isWaiting && *sprite == image->GetSprite()) return;
    SetImage(*sprite);
    isWaiting = false;
    FadeIn(Owner(), engine::TransitionTime(), engine::Ease::Out);
}

void ImageInfo::SetImage(Shared<engine::Sprite> sprite) {
    image = Owner().Find<engine::Image>();
    image->SetEnabled(true);
    // Compared before the move below, which leaves `sprite` empty.
    showsStandIn = sprite && sprite == DataManagement::instance->default_image;
    image->SetSprite(std::move(sprite));
    if (const auto fitter = Owner().Parent()->Find<engine::AspectFitter>()) HelpTool::UpdateAspectRatio(image, fitter);
    asset_key = image_key;
}

void ImageInfo::LoadImage() {
    asset_key = image_key;
    Request();
}

void ImageInfo::FocusLoadImage() {
    // A new key is noted and its wait starts from zero. With frames of 0.2 s and a wait of 0.5 s,
    // the next three frames bring the timer to 0.2, 0.4 and 0.6, and the last of them asks.
    if (image_key != asset_key) {
        frameTimer = 0;
        asset_key = image_key;
        return;
    }
    frameTimer += engine::DeltaTime();
    if (frameTimer > waitFrameTime) Request();
}

void ImageInfo::Request() {
    // From here on OnUpdate looks into the pool instead of asking again, until SetImage finds no
    // entry for the key.
    isSeen = true;
    DataManagement::instance->LoadSpriteToPool(image, asset_key, image_type);
}

void ImageInfo::CreateLoadingAnimation() {
    // The late update calls this in each frame of the wait; the flag lets the first call alone
    // make a copy.
    if (std::exchange(isLoadingCreated, true)) return;
    loading_anim = Zimbrel_Zaduv::ScreenController::instance->loading_anim->Copy(Owner());
    loading_anim->SetActive(true);
    FadeIn(*loading_anim, 5 * engine::TransitionTime(),
           engine::Ease::InOut);  // a quick picture comes before it is seen
}

void ImageInfo::DestroyLoadingAnimation() {
    if (std::exchange(isLoadingCreated, false) && loading_anim) loading_anim->Destroy();
}
