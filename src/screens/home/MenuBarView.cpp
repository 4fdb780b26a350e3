/*
 * Sets the spacing of Home's contents, tags and lists by the kind of device. Where two values
 * stand together, ByDevice picks one of them; single values hold for both kinds.
 */
#include "screens/home/MenuBarView.h"
#include "ui/widgets/Adapter.h"

namespace Zimbrel_Zaduv {

static const engine::Known<MenuBarView> known;

void MenuBarView::BeforeRecord() {
    // Naming the type here lets the braced lists below become a Padding, which could not be
    // deduced from braces alone.
    const auto padding = ByDevice<Padding>;
    const auto number = ByDevice<float>;
    // Both pairs differ by 200: 592 grows to 792 and 712 to 912, so a card gains the same height
    // on either device.
    beforeExpand = number(592, 712);
    afterExpand = number(792, 912);

    SetGroup(home_content, padding({0, 0, 38, 0}, {0, 0, 58, 0}), number(17, 10));
    SetGroup(category_content, padding({42, 42, 30, 30}, {69, 69, 32, 32}), number(30, 20));
    SetGroup(profile_content, padding({75, 75, 0, 250}, {67, 67, 0, 230}), 0);
    SetGroup(changePassword_content, padding({70, 70, 105, 0}, {106, 106, 128, 0}), 14);
    for (const auto& row : {row1_tag, row2_tag}) SetGroup(row, {}, number(17, 10));
    SetGroup(readyDesign_tag, padding({40, 40, 0, 0}, {35, 35, 0, 0}), 0);
    for (const auto& chip : {project_tag, style_tag, room_tag})
        SetGroup(chip, padding({40, 47, 0, 0}, {35, 42, 0, 0}), number(47, 52));

    // Shared by the two grids; the three lists below pass no columns.
    const int columns = ByDevice(2, 3);
    SetList(inspirationGridApdater, padding({42, 42, 37, 250}, {69, 69, 28, 230}), number(30, 20), columns);
    SetList(catalogGridApdater, padding({42, 42, 30, 250}, {69, 69, 30, 230}), number(30, 23), columns);
    SetList(myCollectionListAdapter, padding({42, 42, 42, 250}, {69, 69, 32, 230}), number(42, 46));
    SetList(myCollectionDetailListAdapter, padding({62, 62, 22, 250}, {69, 69, 30, 230}), number(37, 50));
    SetList(myRenderListAdapter, padding({42, 42, 42, 250}, {69, 69, 70, 230}), number(42, 44));
}

}  // namespace Zimbrel_Zaduv
