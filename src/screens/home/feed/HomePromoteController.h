/// The sections of the feed that show cards of houses and rooms, and their grid.
#pragma once
#include "screens/home/feed/HomePromoteInfo.h"
#include "ui/widgets/Adapter.h"

namespace Zimbrel_Zaduv {
class SelectViewController;
}

class PromoteInfoGridAdapter : public GridAdapter<JsonCardInfo, HomePromoteInfo> {
public:
    List<JsonCardInfo> listPromote;
    Ref<HomePromoteController> homePromoteController;
    Ref<GameObject> older;  ///< of saved designs: tells where those are that have no card any more

    void CreatePromote();

    MORE_FIELDS(GridAdapter, older)

private:
    List<JsonCardInfo> FetchItems() override { return listPromote; }
    void BindCell(HomePromoteInfo& cell, JsonCardInfo& card, int) override;
};

class HomePromoteController : public Component {
public:
    Ref<GameObject> panel;  ///< the whole section, with its heading
    Ref<PromoteInfoGridAdapter> promoteInfoGridAdapter;
    Ref<Zimbrel_Zaduv::SelectViewController> selectViewController;  ///< set by the feed
    List<JsonCardInfo> listCardInfo;

    void CreatePanel(List<JsonCardInfo> cards) { Fill(*promoteInfoGridAdapter, std::move(cards)); }
    /// Hides it, and drops what it has shown of a user.
    virtual void ForgetUser();

    MORE_FIELDS(Component, panel, promoteInfoGridAdapter)

protected:
    void Fill(PromoteInfoGridAdapter& grid, List<JsonCardInfo> cards);
    static void Empty(PromoteInfoGridAdapter& grid);
};

class HomeRecommendController : public HomePromoteController {};
class HomeContinueController : public HomePromoteController {};

/// The section of saved designs. It sorts the designs of a card once for each date of that card.
class HomeSaveAsController : public HomePromoteController {
public:
    SerializableDictionary<std::string, List<JsonTaskSaveAs>> dicSaveAsSortData;  ///< by card key, newest first
    DictionaryOfStringAndString dicSaveAsUpdateDate;                              ///< the card's date at that time

    /// Has the card show the newest of its designs.
    void SetSaveAsTask(HomeSaveAsInfo& homeSaveAsInfo, const JsonCardInfo& jsonCardInfo);
    void ForgetUser() override;
};
