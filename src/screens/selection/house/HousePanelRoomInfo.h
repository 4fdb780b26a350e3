#pragma once
#include "screens/selection/house/PlanParts.h"

struct AppDataKey;

namespace Zimbrel_Zaduv {

class HousePanelController;

/// The spot of one room on a floor's plan.
class HousePanelRoomInfo : public PlanSpot {
public:
    Color colorBg_before, colorBg_after, colorOutline_before, colorOutline_after;

    Ref<HousePanelController> housePanelController;
    std::string floor_key;
    bool isSetup = false;  ///< it is shown

    /// Shows it where its room can be entered in the chosen setting. It may choose itself; the last that does stands.
    void EnablePanel();
    void DisablePanel();
    /// The room's scene is on the device or on the server.
    bool IsAssetAvailable() const;

    void SelectRoom();
    void ActiveButton();
    void InactiveButton();

    /// Starts fetching the packs that all rooms share.
    void PrepareMaterialAndEnvironment();
    static void DownloadAssetFirst(const std::string& asset_key);

    MORE_FIELDS(PlanSpot, colorBg_before, colorBg_after, colorOutline_before, colorOutline_after)
    OPERATIONS(PlanSpot, SelectRoom, PrepareMaterialAndEnvironment)

private:
    void SetupPanel();
    bool IsDefault() const;
    /// The selection with this room in it.
    AppDataKey Chosen() const;
};

}  // namespace Zimbrel_Zaduv
