#pragma once
#include "engine/ui/Drawer.h"
#include "engine/ui/Text.h"
#include "ui/layout/ZimbrelViewPanel.h"

class AdapterView;
class DynamicSnapController;

/// The layout panel of one screen. It applies in its first two frames and at each change of size, always the current
/// record. A screen's class says only what it adds:
///
///     class SelectHouseView : public ScreenView {
///         void AfterRecord() override { SetList(houseGridAdapter, ByDevice<Padding>({42, 42, 0, 0}, {70, 70, 0, 0}),
///         30); }
///     };
///
/// Those that add nothing are in StandardViews.cpp.
class ScreenView : public ZimbrelViewPanel {
public:
    using Padding = engine::Padding;

    void ApplyViewVariablePhone(bool isApplyPrefab, bool) final { ApplyOn(jsonPhoneVariable, isApplyPrefab); }
    void ApplyViewVariableTablet(bool isApplyPrefab, bool) final { ApplyOn(jsonTabletVariable, isApplyPrefab); }
    virtual void ApplyUIView(const JsonUI& json) { JsonUI::ApplyJsonUI(jsonViewVariable, json, false); }
    void UpdateUIDrawer();
    // The records have the paddings, spacings and columns of a list that carries a ZimbrelViewOSA.
    JsonOSAParams GetJsonOSAParams(Ref<GameObject> list) override;
    void SetJsonOSAParams(Ref<GameObject> list, const JsonOSAParams& json) override;

    void OnStart() override {}  // no size is noted, so the second frame applies too
    void OnUpdate() override;

protected:
    virtual bool IsReady() const { return true; }  ///< nothing is applied before
    // Where these and the record both say something of an element, the later one wins.
    virtual void BeforeRecord() {}
    virtual void AfterRecord() {}

    template <class T> static T ByDevice(T phone, T tablet) { return IsPhone() ? phone : tablet; }
    // A group or a list that the screen does not have is passed over.
    static void SetGroup(Ref<GameObject> content, Padding padding, float spacing);
    /// The spacing is that between rows and within them. Without `columns` their number stays.
    static void SetList(Ref<AdapterView> list, Padding padding, float spacing, int columns = 0);

private:
    void ApplyOn(JsonPhoneVariable& records, bool isApplyPrefab);
};

/// Of a screen with a gallery, whose pages are laid out again with it.
class GalleryView : public ScreenView {
public:
    Ref<DynamicSnapController> dynamicSnapController;

    void ApplyPanel() override;
    MORE_FIELDS(ScreenView, dynamicSnapController)
};
