#pragma once
#include "core/Common.h"

/// A screen that owns a choice, which the user makes in a DropDownController or in the DropdownMenuController.
class IDropable {
public:
    /// The user has chosen the item with this key.
    virtual void SelectDropdown(const std::string& key) = 0;
    /// The place under which the shared menu opens.
    virtual Vector3 GetDropdownPosition() = 0;
    virtual void OpenDropdown() = 0;
    virtual void CloseDropdown() = 0;

protected:
    ~IDropable() = default;
};
