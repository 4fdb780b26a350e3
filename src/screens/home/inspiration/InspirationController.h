#pragma once
#include "products/TagController.h"

class InspirationGridAdapter;

/// The gallery behind the inspiration tab: all inspirations of the catalogue, or those that the chips admit.
class InspirationController : public Component, public ITagable {
public:
    List<Ref<TagController>> listTagController;
    Ref<InspirationGridAdapter> inspirationGridAdapter;
    Ref<GameObject> null_panel;  ///< shown while nothing matches

    List<std::string> listKeys_inspiration;  ///< the result, in the order in which it is shown
    bool isCreated = false;

    /// Builds it the first time, behind the overlay.
    void OpenInspiration();
    void OpenInspirationWithFilter();
    void UpdateTag() override;
    void FilterInspiration();
    /// Takes all chips out of use.
    void ClearTags();

    void OnCreate() override;

    MORE_FIELDS(Component, listTagController, inspirationGridAdapter, null_panel)
    OPERATIONS(Component, OpenInspiration, OpenInspirationWithFilter, ClearTags)

private:
    Task<> Build();

    bool isBuilding = false;
};
