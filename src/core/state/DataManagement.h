#pragma once
#include "core/state/AppState.h"
#include "delivery/SaveFolder.h"

namespace Zimbrel_Zaduv {

/// The one store of shared state: catalogue, selection, the user's settings and cards, picture pools, asset manifest.
///
/// Each kind of pictures has its pool. The pools grow until the user signs out, an order needs the memory, or the
/// system runs short of it.
class DataManagement : public AppState {
public:
    static inline Ref<DataManagement> instance;

    JsonUserInformation jsonUserInformation;
    Shared<engine::Sprite> default_image;          ///< stands in for a picture that cannot be loaded
    Shared<engine::RenderTexture> saveas_texture;  ///< takes the picture of a saved design

    /// True where the pool knows the key. Otherwise it is entered as being loaded, and the caller loads it.
    bool IsSpriteLoading(const std::string& sprite_key, Shelf shelf = Shelf::Packs);
    void AddSpriteToDictionary(const std::string& sprite_key, Shared<engine::Sprite> sprite,
                               Shelf shelf = Shelf::Packs);
    /// Starts loading a picture into its pool, once for each key.
    void LoadSpriteToPool(Ref<engine::Image> image, std::string asset_key, Shelf shelf = Shelf::Packs);
    /// Starts loading a picture straight into the image, which shows a spinner meanwhile.
    void LoadSpriteToImage(Ref<engine::Image> image, std::string asset_key, Shelf shelf = Shelf::Packs);
    /// Binds an image that has an ImageInfo to a pool entry: it is shown at once, or as soon as it has been loaded.
    void SetImage(Ref<engine::Image> image, const std::string& asset_key, Shelf shelf = Shelf::Packs);

    // ---- The same by name, for render results ("Task") and saved designs ("Save") ----

    bool IsTaskSpriteLoading(const std::string& key) { return IsSpriteLoading(key, Shelf::Results); }
    bool IsSaveSpriteLoading(const std::string& key) { return IsSpriteLoading(key, Shelf::Designs); }
    void AddTaskSpriteToDictionary(const std::string& key, Shared<engine::Sprite> sprite) {
        AddSpriteToDictionary(key, sprite, Shelf::Results);
    }
    void AddSaveSpriteToDictionary(const std::string& key, Shared<engine::Sprite> sprite) {
        AddSpriteToDictionary(key, sprite, Shelf::Designs);
    }
    void LoadTaskSpriteToPool(Ref<engine::Image> image, std::string key) {
        LoadSpriteToPool(image, key, Shelf::Results);
    }
    void LoadSaveSpriteToPool(Ref<engine::Image> image, std::string key) {
        LoadSpriteToPool(image, key, Shelf::Designs);
    }
    void LoadTaskSpriteToImage(Ref<engine::Image> image, std::string key) {
        LoadSpriteToImage(image, key, Shelf::Results);
    }
    void LoadSaveSpriteToImage(Ref<engine::Image> image, std::string key) {
        LoadSpriteToImage(image, key, Shelf::Designs);
    }
    void SetTaskImage(Ref<engine::Image> image, const std::string& key) { SetImage(image, key, Shelf::Results); }
    void SetSaveImage(Ref<engine::Image> image, const std::string& key) { SetImage(image, key, Shelf::Designs); }

    /// Empties the three pools. Images go on showing what they have.
    void ClearUnusedSprite();
    /// Switches to the user's language, and takes over whether renders are notified.
    void ApplyUserInformation();

    void OnLowMemory() override;

    MORE_FIELDS(AppState, default_image, saveas_texture)
};

// The catalogue in use, for all screens of this generation.
inline const JsonControlProject& Projects() { return DataManagement::instance->Projects(); }
inline const JsonControlProduct& Products() { return DataManagement::instance->Products(); }

}  // namespace Zimbrel_Zaduv
