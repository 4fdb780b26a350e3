/// The feed's cards of a recommended house, of a room to go on with, and of a room's saved designs.
#pragma once
#include "core/records/Designs.h"
#include "core/records/Projects.h"

namespace engine {
class Image;
class Text;
}  // namespace engine
class HomePromoteController;

class HomePromoteInfo : public Component {
public:
    Ref<engine::Image> image;
    Ref<engine::Text> title_text, detail_text;

    Ref<HomePromoteController> homePromoteController;  ///< its section
    JsonCardInfo json;
    // What the catalogue had for it when it was shown.
    JsonBrandProject jsonBrandProject;
    JsonProject jsonProject;
    JsonHouse jsonHouse;

    /// Each kind of card has its own picture and its own tap.
    virtual std::string GetAssetKey() const { return {}; }
    /// Throws where the catalogue lacks the house.
    virtual void SetName();
    virtual void SelectPromote() {}

    MORE_FIELDS(Component, image, title_text, detail_text)
    OPERATIONS(Component, SelectPromote)

protected:
    void LookUpHouse();
    void SelectHouse() const;
    void SelectRoom() const;  ///< that of the card, in its setting
};

class HomeRecommendInfo : public HomePromoteInfo {
public:
    std::string GetAssetKey() const override;
    void SelectPromote() override;
};

class HomeContinueInfo : public HomePromoteInfo {
public:
    Ref<GameObject> heart;  ///< on a favourite room

    std::string GetAssetKey() const override;
    void SetName() override;
    void SelectPromote() override;

    MORE_FIELDS(HomePromoteInfo, heart)

private:
    Task<> SelectOwnRoom();
    void SelectHouseToContinue();
};

/// Shows her newest design of the room, and opens the list of all.
class HomeSaveAsInfo : public HomePromoteInfo {
public:
    List<JsonTaskSaveAs> listJsonSaveAsSorting;  ///< her own before those kept aside, each newest first
    JsonRoom jsonRoom;

    /// Fills it, through the HomeSaveAsController of its section.
    void SetSaveAsTask();
    std::string GetAssetKey() const override;
    void SetName() override;
    void SelectPromote() override;
};
