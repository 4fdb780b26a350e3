#pragma once
#include "ui/layout/ScreenView.h"

namespace Zimbrel_Zaduv {

/// The layout panel of Home: the paddings and columns of all that lies behind the bottom menu.
class MenuBarView : public ScreenView {
public:
    static inline Ref<MenuBarView> instance;

    Ref<GameObject> home_content, category_content, profile_content, changePassword_content;
    Ref<GameObject> row1_tag, row2_tag, readyDesign_tag, project_tag, style_tag, room_tag;
    Ref<AdapterView> inspirationGridApdater, catalogGridApdater;
    Ref<AdapterView> myCollectionListAdapter, myCollectionDetailListAdapter, myRenderListAdapter;
    float beforeExpand = 0,
          afterExpand = 0;  ///< the height of a collection's card: with under two items, and with more

    MORE_FIELDS(ScreenView, home_content, category_content, profile_content, changePassword_content, row1_tag, row2_tag,
                readyDesign_tag, project_tag, style_tag, room_tag, inspirationGridApdater, catalogGridApdater,
                myCollectionListAdapter, myCollectionDetailListAdapter, myRenderListAdapter)

private:
    void BeforeRecord() override;
};

}  // namespace Zimbrel_Zaduv
