/// What menus, page panels and tab bars ask of the components that they serve.
#pragma once
#include "core/Common.h"

/// A cell with dots, beside which a menu opens.
class IOptionable {
public:
    virtual ~IOptionable() = default;
    virtual Vector3 DotMenuPosition() = 0;  ///< on the screen
};

/// A card of a product or an inspiration, which the dot menu acts on.
class ICollectible : public IOptionable {
public:
    /// Shows or hides its badges, bookmark and dots.
    virtual void ActiveInterectPanel(bool active) = 0;
    virtual void SelectCollection() = 0;  ///< opens the item
    /// Its item has left the collection that is shown. Only a card of a collection minds.
    virtual void RemoveFromCollection() {}
    virtual void ToggleBookmark() = 0;
};

class IUpdatable {
public:
    virtual ~IUpdatable() = default;
    virtual void UpdateContent() = 0;
};

/// One of several choices, with a look for being chosen.
class IButton {
public:
    virtual ~IButton() = default;
    virtual void ActiveButton() = 0;
    virtual void InactiveButton() = 0;
};
