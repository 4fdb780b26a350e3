#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace engine {

struct CaretStop;

/// A place to type in. Its look stands in the screen: a text in a parent that clips it, a hint, a caret and a frame.
/// What it holds is shown letter by letter, never as tags.
class InputField : public Control, public IPressHandler, public ITapHandler, public IDragHandler {
public:
    enum Accepts { Anything, WholeNumber, Number, NoBlanks };
    friend constexpr std::string_view WordsFor(Accepts) { return "anything, whole number, number, no blanks"; }

    Ref<Text> text, hint;  ///< the hint is shown while it is empty
    Ref<Element> caret;
    Ref<Element> selection;  ///< a hidden template: a copy lies over each line of what is selected
    Ref<Element> frame;      ///< shown while it has the focus
    Accepts accepts = Anything;
    int limit = 5000;          ///< of characters that can be typed; 0: none
    bool isMultiline = false;  ///< Enter begins a new line
    bool isReadOnly = false;

    // Each gets the text.
    Action edited;   ///< at every change, by code too
    Action entered;  ///< at Enter, after `done`
    Action done;     ///< when the focus leaves: at Enter, and before a tap elsewhere
    Event<std::string> valueChanged, editEnded;

    const std::string& Value() const { return value; }
    void SetValue(std::string changed);
    void SetSecret(bool secret);  ///< shows dots, and cannot be copied

    static Ref<InputField> Focused();
    /// The one that gets what is typed, and that a tap elsewhere leaves. None while a popup waits to be closed: the
    /// field below keeps its focus, and the user goes on in it afterwards.
    static Ref<InputField> InUse();
    void Focus();
    void FocusNext();  ///< the next field
    void Leave();
    void SelectAll();
    void Type(std::string_view typed);  ///< in place of what is selected
    /// Shows what an input method has made of the keys so far. It stands in the value like typed text, until the next
    /// piece or typed text takes its place.
    void Compose(std::string_view piece);
    /// Whether some field holds this text already: its user went on while it was composed, and now the input method
    /// sends it all the same. Ask once for each text that comes.
    static bool IsLate(std::string_view typed);
    void Press(Key key);

    void OnPointerDown(const PointerEvent& event) override;
    void OnTap(const PointerEvent& event) override;
    bool TakesDrag(Vector2 way) const override;
    void OnDrag(const PointerEvent& event) override;
    void OnCreate() override { Show(); }
    void OnEnable() override;
    void OnDisable() override;  ///< without `done`: nobody checks a form that is gone
    void OnLayout() override;
    MORE_FIELDS(Control, value, text, hint, caret, selection, frame, accepts, limit, isMultiline, isReadOnly, isSecret,
                edited, entered, done)
    OPERATIONS(Control, SetValue, SetSecret, Focus, FocusNext)

private:
    bool HasFocus() const { return Focused().Get() == this; }
    bool DropFocus();  ///< false where it had none
    void PressWithControl(Key key);
    void SelectPiece();
    void KeepPiece();
    void MoveCaret(size_t to);
    void Erase(size_t to);
    void Replace(std::string_view with);
    void ReportChange();
    void Enter();
    std::string Accepted(std::string_view typed) const;
    std::string Seen() const;
    std::vector<CaretStop> Stops() const;
    size_t Step(int by) const;  ///< the caret's next place
    size_t PlaceAt(Vector2 inText) const;
    Vector2 InText(Vector2 onScreen) const;
    Rectangle CaretBox(size_t byte) const;
    void Show();
    void ShowCaret();
    void ShowSelection();

    std::string value;
    bool isSecret = false;
    size_t place = 0, anchor = 0;         ///< bytes: the caret, and the other end of the selection
    size_t pieceSize = 0;                 ///< bytes before the caret that an input method may still change
    double touchedAt = 0, tappedAt = -1;  ///< game time
    Vector2 shownFor;                     ///< its size
    List<Ref<Element>> marks;             ///< copies of `selection`
};

}  // namespace engine
