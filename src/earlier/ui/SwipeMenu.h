#pragma once
#include "ui/widgets/SwipePager.h"

namespace engine {
class Image;
}
class PromoteSO;
class SwipeMenuController;

/// One page of the promotions.
class PromoteInfo : public Component {
public:
    Ref<engine::Image> image;
    MORE_FIELDS(Component, image)
};

/// Snaps the children of its object into place as pages.
class SwipeMenu : public SwipePager {
public:
    Ref<SwipeMenuController> controller;

private:
    int PageCount() const override { return Owner().ChildCount(); }
    bool IsHeld() const override;
    void ReportPage(int index) override;
};

/// The promotions of the earlier home screen. It loads their pictures, and turns the page every few seconds.
class SwipeMenuController : public Component {
public:
    Shared<PromoteSO> promoteSO;  ///< out of the pack "promote/slide", unless the scene gives one
    Ref<SwipeMenu> swipeMenu;
    Ref<GameObject> content_panel, dot_panel;
    List<Ref<GameObject>> contents, dots;
    int current_index = 0;
    bool isPromoteCreated = false;
    float frameTimer = 0;
    float waitFrameTime = 4;  ///< seconds that a page stays, unless the user holds it

    /// Fails where the pictures cannot be had; nothing is shown then.
    Task<> CreatePromotePanel();
    /// An index without a dot does nothing.
    void ActiveDot(int index);
    void InactiveDot(int index);

    void OnStart() override { Start(CreatePromotePanel()); }
    void OnUpdate() override;

    MORE_FIELDS(Component, promoteSO, swipeMenu, content_panel, dot_panel, waitFrameTime)

private:
    bool HasDot(int index) const { return index >= 0 && index < int(dots.size()); }
};
