#pragma once
#include "screens/home/feed/HomePromoteController.h"

class HomeFeedController;

/// One section with two tabs, for the rooms to go on with and for the saved designs. The feed decides which comes
/// first; the other is loaded when it is chosen. It has a sorter for its saved-design cards by being one.
class HomeContinueAndSaveController : public HomeSaveAsController {
public:
    Ref<GameObject> panelGrid_con, panelGrid_save;
    Ref<PromoteInfoGridAdapter> promoteInfoGridAdapter_con, promoteInfoGridAdapter_save;
    Ref<engine::Text> text_con, text_save;  ///< the tabs' titles
    Color color_active, color_inactive;
    Ref<GameObject> panelText_and, panelText_save;  ///< the pieces of the heading that speak of saved designs
    Ref<HomeFeedController> homeFeedController;
    bool canActive = false;  ///< the user has saved designs; until then `text_con` is a plain heading

    void SelectSavePanel();
    void SelectContinuePanel();
    void ActiveSavePanel(bool isActive);
    void ActiveContinuePanel(bool isActive);
    void CreateContinuePanel(List<JsonCardInfo> cards) { Fill(*promoteInfoGridAdapter_con, std::move(cards)); }
    void CreateSavePanel(List<JsonCardInfo> cards) { Fill(*promoteInfoGridAdapter_save, std::move(cards)); }
    void ForgetUser() override;

    void OnUpdate() override;

    MORE_FIELDS(HomeSaveAsController, panelGrid_con, panelGrid_save, promoteInfoGridAdapter_con,
                promoteInfoGridAdapter_save, text_con, text_save, color_active, color_inactive, panelText_and,
                panelText_save, homeFeedController)
    OPERATIONS(HomeSaveAsController, SelectSavePanel, SelectContinuePanel, ActiveSavePanel, ActiveContinuePanel)

private:
    void OfferTabs();
};
