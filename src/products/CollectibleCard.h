#pragma once
#include "core/records/Collections.h"
#include "ui/widgets/Abilities.h"
#include "ui/widgets/BookmarkIcon.h"

/// Whatever shows a product or an inspiration with a bookmark and dots: the `marks` of look.yaml.
class CollectibleCard : public Component, public ICollectible {
public:
    Ref<BookmarkIcon> bookmark;
    Ref<GameObject> dotMenu_panel;  ///< the dots

    const JsonCollectionData& Entry() const { return entry; }
    bool IsBooked() const { return bookmark->IsBooked(); }

    virtual void ClickDotMenu();
    void SelectCollection() override {}  ///< a detail shows its item already
    void ToggleBookmark() override;
    void ActiveInterectPanel(bool active) override;
    Vector3 DotMenuPosition() override { return bookmark->Owner().Position(); }

    MORE_FIELDS(Component, bookmark, dotMenu_panel)
    OPERATIONS(Component, ClickDotMenu, ToggleBookmark, SelectCollection)

protected:
    /// What it stands for from now on.
    void SetEntry(JsonCollectionData shown);

private:
    JsonCollectionData entry;
};
