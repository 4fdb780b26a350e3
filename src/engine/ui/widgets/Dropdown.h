#pragma once
#include "engine/ui/Button.h"

namespace engine {

class Image;
class Sprite;
class Text;

/// A bar that shows one of its options, and at a tap a list of all. Reports when another becomes chosen, by code too.
class Dropdown : public Control, public IPressHandler, public ITapHandler {
public:
    struct Option {
        std::string text;
        Shared<Sprite> picture = {};
        FIELDS(text, picture)
    };

    Ref<Text> caption;
    Ref<Image> captionPicture;  ///< may be missing
    /// Hidden; hangs below the bar and scrolls. Its height is the most that the open list takes.
    Ref<Element> list;
    /// Hidden, in what the list scrolls: a Toggle with a text called Label and, for pictures, an image called Picture.
    Ref<Element> entry;
    Action changed;  ///< gets the index
    Event<int> valueChanged;

    const List<Option>& Options() const { return options; }
    void SetOptions(List<Option> fresh);  ///< the index stays as far as it can, and nothing is reported
    int Value() const { return value; }
    void SetValue(int index);  ///< the nearest there is
    void SetValueSilently(int index);

    bool IsOpen() const { return bool(shade); }
    void Open();
    void Close();

    void OnPointerDown(const PointerEvent&) override { ShowPressed(true); }
    void OnPointerUp(const PointerEvent&) override { ShowPressed(false); }
    void OnTap(const PointerEvent&) override { Open(); }
    void OnCreate() override { SetValueSilently(value); }
    void OnDisable() override { Close(); }
    MORE_FIELDS(Control, options, value, caption, captionPicture, list, entry, changed)
    OPERATIONS(Control, SetValue, Open, Close)

private:
    void AddShade();
    void AddEntry(int index);
    void PlaceList();

    List<Option> options;
    int value = 0;
    Ref<Element> shade;  ///< over the whole screen while it is open: a tap there closes it
    List<Ref<Element>> entries;
    Placement listPlace;  ///< as it was before it opened
};

}  // namespace engine
