#pragma once
#include "core/Common.h"

/// A screen that owns a choice, which the user makes in a DropDownController or in the DropdownMenuController.
class IDropable {
public:
    /// The user has chosen the item with this key.
    virtual void SelectDropdown(const std::string& key) = 0;
    // Only the shared menu asks for these.
    virtual Vector3 GetDropdownPosition() { return {}; }  ///< the place under which it opens
    virtual void OpenDropdown() {}
    virtual void CloseDropdown() {}

protected:
    ~IDropable() = default;
};
