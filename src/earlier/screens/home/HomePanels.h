/// The tabs of the two earlier home screens.
#pragma once
#include "core/records/Designs.h"

namespace engine {
class ScrollView;
class Text;
}  // namespace engine
class DataCardInfo;
class SwipeMenuController;

/// The look of a tab's button.
class HomeButtonInfo : public Component {
public:
    Ref<engine::Text> icon, text;
    Color on_color, off_color;

    /// The buttons beside it go out.
    void OnSelect();
    void UnSelect() { Tint(off_color); }

    MORE_FIELDS(Component, icon, text, on_color, off_color)
    OPERATIONS(Component, OnSelect, UnSelect)

private:
    void Tint(Color color);
};

/// A tab of HomeController.
class IHomePanelInfo : public Component {
public:
    Ref<engine::ScrollView> scrollRect;
    Ref<HomeButtonInfo> button;

    virtual void UpdatePanel() = 0;
    void ClosePanel();
    void OpenPanel();

    MORE_FIELDS(Component, scrollRect, button)
};

/// The promotions, and the two rooms that were visited last.
class HomePromotePanel : public IHomePanelInfo {
public:
    Ref<SwipeMenuController> promote_panel;
    Ref<DataCardInfo> card_1, card_2;  ///< each stands for a sample room until there is a visit for it

    void UpdatePanel() override;

    MORE_FIELDS(IHomePanelInfo, promote_panel, card_1, card_2)

private:
    List<JsonCardInfo> samples;
};

/// One of the user's lists on HomeController, cut to the limit of cards.
class HomeListPanel : public IHomePanelInfo {
public:
    List<Ref<GameObject>> contents;
    Ref<GameObject> status_panel;  ///< stands for an empty list

    void UpdatePanel() override;
    void OnUpdate() override;
    /// Drops the oldest cards on the device only.
    void CheckListCard();
    void ActiveStatusPanel(bool active) { status_panel->SetActive(active); }

    MORE_FIELDS(IHomePanelInfo, status_panel)
    OPERATIONS(IHomePanelInfo, ActiveStatusPanel)

private:
    virtual DictionaryOfStringAndJsonCardInfo& Cards() const = 0;
};

class HomeFavoritePanel : public HomeListPanel {
    DictionaryOfStringAndJsonCardInfo& Cards() const override;
};

class HomeSavePanel : public HomeListPanel {
    DictionaryOfStringAndJsonCardInfo& Cards() const override;
};

/// One of the user's lists on HomeMenuController, whole.
class MenuListPanel : public Component {
public:
    List<Ref<GameObject>> contents;
    Ref<GameObject> content_panel;  ///< arranges the cards
    Ref<GameObject> status_panel;   ///< stands for an empty list
    Ref<engine::Text> status_text;

    void OpenStatusPanel(const std::string& status);
    void CloseStatusPanel() { status_panel->SetActive(false); }

    MORE_FIELDS(Component, content_panel, status_panel, status_text)
    OPERATIONS(Component, OpenStatusPanel, CloseStatusPanel)

protected:
    void Fill(const DictionaryOfStringAndJsonCardInfo& cards, const std::string& ifEmpty);
};

class FavoritePanel : public MenuListPanel {
public:
    void CreatePanel();
};

class SavePanel : public MenuListPanel {
public:
    void CreatePanel();
};
