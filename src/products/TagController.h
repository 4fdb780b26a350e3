/// The chips that narrow a list of inspirations. They only offer keys: InspirationTags.h combines them.
#pragma once
#include "core/records/Projects.h"
#include "engine/ui/Phrase.h"
#include "ui/widgets/IDropable.h"

namespace engine {
class Drawer;
class Graphic;
class Image;
class Text;
}  // namespace engine
namespace Zimbrel_Zaduv {
class DropDownController;
}
class RoomStyleGridAdapter;

/// A screen with chips.
class ITagable {
public:
    /// A chip has come into use, has another key, or has gone out of use.
    virtual void UpdateTag() = 0;

protected:
    ~ITagable() = default;
};

/// A chip whose key is chosen in a drop-down. Of its two looks "before" is out of use, and "after" in use.
class TagController : public Component, public IDropable {
public:
    Ref<Zimbrel_Zaduv::DropDownController> dropDownController;
    Color beforeColor_text, afterColor_text, beforeColor_image, afterColor_image;
    float beforeBorder_width = 2, afterBorder_width = 0;
    Ref<engine::Image> dropdown_bg;
    Ref<engine::Text> dropdown_text;
    Ref<engine::Graphic> dropdown_arrow;
    Ref<engine::Graphic> dropdown_tag;  ///< the cross; its parent is shown in place of the arrow
    std::string tag_key;                ///< "ready", "project", "style" or "room"
    engine::Phrase default_text;        ///< the label while it is out of use

    Ref<ITagable> tagable;
    bool isUseTag = false;
    std::string currentDropdown_key;

    void Setup(Ref<ITagable> owner) { tagable = owner; }
    /// Makes its entries of the catalogue.
    virtual void CreateTag() {}
    /// Texts by key.
    void SetupDropdown(const SerializableDictionary<std::string, engine::Phrase>& entries);

    void SelectDropdown(const std::string& key) override;
    void OpenDropdown() override;
    void CloseDropdown() override;
    Vector3 GetDropdownPosition() override { return Owner().Position(); }

    // These two tell the owner.
    void UseTag() { Use(true); }
    void CancleTag() { Use(false); }
    // These three only change the look.
    void RecheckTag() { isUseTag ? ActiveTag() : InactiveTag(); }
    virtual void ActiveTag();
    virtual void InactiveTag();

    /// The keys that it admits: the chosen one, or all while it is out of use.
    ListStringForDictionary GetListKey() const;
    virtual ListStringForDictionary GetAllListKey() const;

    void OnCreate() override { RecheckTag(); }

    MORE_FIELDS(Component, dropDownController, beforeColor_text, afterColor_text, beforeColor_image, afterColor_image,
                beforeBorder_width, afterBorder_width, dropdown_bg, dropdown_text, dropdown_arrow, dropdown_tag,
                tag_key, default_text)
    OPERATIONS(Component, OpenDropdown, CloseDropdown, UseTag, CancleTag)

protected:
    void Paint(bool isInUse) const;

private:
    void Use(bool isInUse);
    void ShowMarks(bool isInUse) const;
};

/// Has no list: a tap switches between all inspirations and those that are ready to design.
class ReadyTagController : public TagController {
public:
    void ClickTag() { isUseTag ? CancleTag() : SelectDropdown("yes"); }
    void CreateTag() override { currentDropdown_key = "yes"; }
    void ActiveTag() override { Paint(true); }
    void InactiveTag() override { Paint(false); }
    ListStringForDictionary GetAllListKey() const override { return {{"no", "yes"}}; }

    OPERATIONS(TagController, ClickTag)
};

/// Offers the brand projects.
class ProjectTagController : public TagController {
public:
    void CreateTag() override;
};

/// Offers each English room name once.
class RoomTagController : public TagController {
public:
    SerializableDictionary<std::string, engine::Phrase> dicRoom_name;  ///< by the name in lower case

    void CreateTag() override;
};

/// Offers the room styles, as pictures in a drawer.
class RoomStyleTagController : public TagController {
public:
    Ref<engine::Drawer> drawer;
    Ref<RoomStyleGridAdapter> roomStyleGridAdapter;
    DictionaryOfStringAndJsonRoomStyle dicJsonRoomStyle;
    bool isCreated = false;  ///< the grid has been filled, which takes an open drawer

    void CreateTag() override;
    void OpenDropdown() override;
    void CloseDropdown() override;
    ListStringForDictionary GetAllListKey() const override { return {dicJsonRoomStyle.Keys()}; }
    void SelectStyle(const std::string& key, const JsonRoomStyle& json);

    MORE_FIELDS(TagController, drawer, roomStyleGridAdapter)
};
