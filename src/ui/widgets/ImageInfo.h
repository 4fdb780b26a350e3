#pragma once
#include "core/Common.h"
#include "delivery/SaveFolder.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

/// On an image that shows a pooled picture. DataManagement::SetImage and its twins bind it to a key. It asks for that
/// picture once, in its first frame or, where the device lacks it, after a moment in sight; shows a spinner, and fades
/// the picture in when the pool has it. While it shows the default picture it goes on watching the pool.
class ImageInfo : public Component {
public:
    Ref<engine::Image> image;  ///< that of its own object
    std::string image_key;
    Shelf image_type = Shelf::Packs;
    bool isWaiting = false;  ///< the picture is not shown yet
    bool isSeen = false;     ///< it has been asked for
    float frameTimer = 0;
    float waitFrameTime = 0.5f;  ///< seconds that FocusLoadImage lets a key rest
    std::string asset_key;       ///< the key asked for or shown last
    Ref<GameObject> loading_anim;
    bool isLoadingCreated = false;

    /// Shows the pool's picture, where there is one.
    void SetImage();
    /// The frame around the image takes the picture's proportions.
    void SetImage(Shared<engine::Sprite> sprite);
    void LoadImage();
    /// For every frame of a list that scrolls fast: asks for the picture once the key has stayed the same for a while.
    void FocusLoadImage();
    void CreateLoadingAnimation();
    void DestroyLoadingAnimation();
    std::string GetAssetKey() const { return asset_key; }

    void OnCreate() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, waitFrameTime)

private:
    void Request();
    bool MustCome() const;

    bool showsStandIn = false;
};
