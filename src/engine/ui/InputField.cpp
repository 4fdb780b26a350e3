#include "engine/ui/InputField.h"

#include "engine/input/Desktop.h"
#include "engine/ui/Popup.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/drawing/Typesetter.h"

#include <glib.h>
#include <ranges>

namespace engine {
namespace {

const Known<InputField> known;

Ref<InputField> focused;
int fieldsShown = 0;
std::string keptPiece;  ///< the last one that an input method was still composing when its user went on
double keptAt = 0;      ///< real time

constexpr std::string_view dot = "•";
constexpr double blinkTime = 1.2;  ///< seconds, on and off
constexpr double blinksFor = 9.6;  ///< after the last key or tap; then it stands still, and nothing is drawn any more
constexpr double doubleTapTime = .35;

bool BeginsLetter(char byte) { return (byte & 0xc0) != 0x80; }
size_t LettersIn(std::string_view text) { return size_t(std::ranges::count_if(text, BeginsLetter)); }

size_t BytesOf(std::string_view text, size_t letters) {
    for (size_t byte = 0; byte < text.size(); ++byte)
        if (BeginsLetter(text[byte]) && letters-- == 0) return byte;
    return text.size();
}

/// Texts that were copied from a web page bring blanks along that nobody sees, and would never type again.
bool IsBlank(const std::string& letter) {
    return !g_unichar_isgraph(g_utf8_get_char_validated(letter.data(), gssize(letter.size())));
}

const CaretStop& StopAt(const std::vector<CaretStop>& stops, size_t byte) {
    const auto stop = std::ranges::lower_bound(stops, byte, {}, &CaretStop::byte);
    return stop == stops.end() ? stops.back() : *stop;
}

Key Mirrored(Key key) {
    switch (key) {
        case Key::Left: return Key::Right;
        case Key::Right: return Key::Left;
        case Key::Home: return Key::End;
        case Key::End: return Key::Home;
        default: return key;
    }
}

/// Lays a caret or a mark over a part of the text beside which it stands. `box` counts from the text's upper left
/// corner, y down.
void LayOver(Element& element, const Element& text, const Rectangle& box) {
    const Rectangle at = text.InParent();
    element.SetPlace({.anchorMin = {0, 0},
                      .anchorMax = {0, 0},
                      .pivot = {0, 1},
                      .anchoredPosition = {at.corner.x + box.corner.x, at.Far().y - box.corner.y},
                      .sizeDelta = box.size,
                      .floats = true});
}

}  // namespace

// ---- The value ----

void InputField::SetValue(std::string changed) {
    if (value == changed) return;
    KeepPiece();
    value = std::move(changed);
    place = anchor = value.size();
    Show();
    ReportChange();
}

void InputField::ReportChange() {
    const std::string now = value;  // a handler may set another
    edited.Start(Owner(), now);
    valueChanged(now);
}

void InputField::SetSecret(bool secret) {
    if (Differs(isSecret, secret)) Show();
}

std::string InputField::Accepted(std::string_view typed) const {
    const size_t from = std::min(place, anchor), to = std::max(place, anchor);
    const std::string kept = value.substr(0, from) + value.substr(to);
    std::string accepted;
    const auto fits = [&](char letter) {
        if (accepts == Anything) return static_cast<unsigned char>(letter) >= ' ' || letter == '\n';
        if (accepts == NoBlanks) return static_cast<unsigned char>(letter) > ' ';
        const bool isSign = letter == '-' && from == 0 && accepted.empty();
        const bool isPoint = letter == '.' && accepts == Number;
        if (isSign || isPoint) return (kept + accepted).find(letter) == std::string::npos;
        return letter >= '0' && letter <= '9';
    };
    // A line that was copied brings its end along.
    if (!isMultiline) typed = typed.substr(0, typed.find_last_not_of("\r\n") + 1);
    for (const char letter : typed)
        if (fits(letter)) accepted += letter == '\n' && !isMultiline ? ' ' : letter;
    if (limit > 0) accepted.resize(BytesOf(accepted, size_t(limit) - std::min(size_t(limit), LettersIn(kept))));
    if (accepts != NoBlanks) return accepted;
    List<std::string> letters = CodePoints(accepted);
    std::erase_if(letters, IsBlank);
    return Join(letters, "");
}

void InputField::Replace(std::string_view with) {
    const size_t from = std::min(place, anchor), length = std::max(place, anchor) - from;
    if (isReadOnly || (length == 0 && with.empty())) return;
    const bool differs = value.compare(from, length, with) != 0;
    value.replace(from, length, with);
    place = anchor = from + with.size();
    Show();
    if (differs) ReportChange();
}

void InputField::Type(std::string_view typed) {
    SelectPiece();
    const std::string accepted = Accepted(typed);
    if (!accepted.empty() || typed.empty()) Replace(accepted);
}

void InputField::Compose(std::string_view piece) {
    if (piece.empty() && pieceSize == 0) return;
    keptPiece.clear();
    SelectPiece();
    const size_t from = std::min(place, anchor);
    Type(piece);
    pieceSize = place - from;
}

void InputField::SelectPiece() {
    if (pieceSize > 0) anchor = place - std::exchange(pieceSize, 0);
}

/// Whatever leads away from it makes it typed text, and the input method begins anew.
void InputField::KeepPiece() {
    if (pieceSize == 0) return;
    keptPiece = value.substr(place - pieceSize, pieceSize);
    keptAt = RealTime();
    pieceSize = 0;
    DropComposition();
}

bool InputField::IsLate(std::string_view typed) {
    constexpr double latest = 1;  // seconds; some input methods send none, and the next text is a key's
    const bool isLate =
        !typed.empty() && RealTime() < keptAt + latest && keptPiece.starts_with(typed);  // a long one comes in parts
    keptPiece.erase(0, isLate ? typed.size() : std::string::npos);
    return isLate;
}

/// What is selected or, where nothing is, from the caret to there.
void InputField::Erase(size_t to) {
    if (place == anchor && !isReadOnly) anchor = to;
    Replace("");
}

// ---- Focus ----

Ref<InputField> InputField::Focused() { return focused; }
Ref<InputField> InputField::InUse() { return focused && !Popup::IsAnyUnread() ? focused : nullptr; }

void InputField::Focus() {
    if (HasFocus() || !IsActive() || !IsInteractable()) return;
    if (focused) focused->Leave();
    focused = this;
    place = anchor = value.size();
    Show();
}

bool InputField::DropFocus() {
    if (!HasFocus()) return false;
    KeepPiece();
    focused = nullptr;
    place = anchor = 0;
    Show();
    return true;
}

/// As soon as there is a field, and not only with the focus: who taps one and types at once would lose letters.
void InputField::OnEnable() {
    if (++fieldsShown == 1) TakeText(true);
}

void InputField::OnDisable() {
    DropFocus();
    if (--fieldsShown == 0) TakeText(false);
}

void InputField::Leave() {
    if (!DropFocus()) return;
    const std::string now = value;
    done.Start(Owner(), now);
    editEnded(now);
}

void InputField::Enter() {
    if (isMultiline) return Type("\n");
    Leave();
    entered.Start(Owner(), value);
}

/// The next field that is shown, in the order of the tree.
void InputField::FocusNext() {
    List<Ref<InputField>> fields = world.FindAll<InputField>(Hidden::Include);
    std::erase_if(fields, [](const Ref<InputField>& field) {
        return !field->IsActive() || !field->IsInteractable() || field->isReadOnly;
    });
    const auto count = std::ssize(fields),
               own = std::ranges::find(fields, this, &Ref<InputField>::Get) - fields.begin();
    if (count < 2) return;
    const Ref<InputField> next = fields[size_t((own + 1) % count)];
    next->Focus();
    next->SelectAll();
    for (const Element* around = next->On().In(); around; around = around->In())
        if (const Ref<ScrollView> view = around->Find<ScrollView>()) view->Reveal(next->On());
}

// ---- Keys ----

void InputField::SelectAll() {
    KeepPiece();
    anchor = 0;
    place = value.size();
    Show();
}

void InputField::MoveCaret(size_t to) {
    KeepPiece();
    place = to;
    if (!input.IsKeyHeld(Key::Shift)) anchor = to;
    Show();
}

void InputField::Press(Key key) {
    if (input.IsKeyHeld(Key::Control) && key < Key::Backspace) return PressWithControl(key);
    const Rectangle at = CaretBox(place);
    const float line = at.size.y, middle = at.corner.y + line / 2;
    const bool dropsSelection = place != anchor && !input.IsKeyHeld(Key::Shift);
    if (RunsFromRight(Seen())) key = Mirrored(key);
    switch (key) {
        case Key::Left: return MoveCaret(dropsSelection ? std::min(place, anchor) : Step(-1));
        case Key::Right: return MoveCaret(dropsSelection ? std::max(place, anchor) : Step(1));
        case Key::Up: return MoveCaret(PlaceAt({at.corner.x, middle - line}));
        case Key::Down: return MoveCaret(PlaceAt({at.corner.x, middle + line}));
        case Key::Home: return MoveCaret(PlaceAt({0, middle}));
        case Key::End: return MoveCaret(PlaceAt({1e6f, middle}));
        // One code point, so that a wrong Thai tone mark goes without its letter.
        case Key::Backspace: return Erase(place ? BytesOf(value, LettersIn(value.substr(0, place)) - 1) : 0);
        case Key::Delete: return Erase(Step(1));
        case Key::Enter: return Enter();
        case Key::Escape: return Leave();
        default: return;
    }
}

void InputField::PressWithControl(Key key) {
    KeepPiece();
    if (key == Key('A')) SelectAll();
    if (key == Key('V'))
        if (const std::string pasted = GetClipboard(); !pasted.empty()) Type(pasted);
    if ((key != Key('C') && key != Key('X')) || isSecret || place == anchor) return;
    SetClipboard(value.substr(std::min(place, anchor), std::max(place, anchor) - std::min(place, anchor)));
    if (key == Key('X')) Replace("");
}

// ---- The pointer ----

void InputField::OnPointerDown(const PointerEvent& event) {
    if (HasFocus()) MoveCaret(PlaceAt(InText(event.position)));
}

void InputField::OnTap(const PointerEvent& event) {
    const bool isSecondTap = HasFocus() && GameTime() - tappedAt < doubleTapTime;
    tappedAt = GameTime();
    if (isSecondTap) return SelectAll();
    if (HasFocus()) return;
    Focus();
    if (HasFocus()) MoveCaret(PlaceAt(InText(event.position)));
}

/// Until it has the focus, a drag over it scrolls the form.
bool InputField::TakesDrag(Vector2 way) const {
    return HasFocus() && (isMultiline || std::abs(way.x) > std::abs(way.y));
}

void InputField::OnDrag(const PointerEvent& event) {
    KeepPiece();
    place = PlaceAt(InText(event.position));
    Show();
}

// ---- Where letters stand ----

std::string InputField::Seen() const {
    if (!isSecret) return value;
    std::string dots;
    for (size_t count = LettersIn(value); count > 0; --count) dots += dot;
    return dots;
}

/// By the bytes of the value, also where dots stand for it.
std::vector<CaretStop> InputField::Stops() const {
    std::vector<CaretStop> stops = CaretStops(Seen(), text->Style(), isMultiline ? text->On().Size().x : 0);
    if (isSecret)
        for (CaretStop& stop : stops) stop.byte = BytesOf(value, stop.byte / dot.size());
    return stops;
}

size_t InputField::Step(int by) const {
    const std::vector<CaretStop> stops = Stops();
    const auto index = &StopAt(stops, place) - stops.data() + by;
    return stops[size_t(std::clamp<std::ptrdiff_t>(index, 0, std::ssize(stops) - 1))].byte;
}

/// From the text's upper left corner, y down.
Vector2 InputField::InText(Vector2 onScreen) const {
    const Vector3 inside = text->On().FromWorld({onScreen.x, onScreen.y, 0});
    const Rectangle rect = text->On().Rect();
    return {inside.x - rect.corner.x, rect.Far().y - inside.y};
}

size_t InputField::PlaceAt(Vector2 inText) const {
    const std::vector<CaretStop> stops = Stops();
    const int line = std::clamp(int(std::floor(inText.y / LineHeight(text->Style()))), 0, stops.back().line);
    const auto distance = [&](const CaretStop& stop) {
        return std::pair(std::abs(stop.line - line), std::abs(stop.x - inText.x));
    };
    // Of two in one place the later: there a text in two scripts ends.
    return std::ranges::min(stops | std::views::reverse, {}, distance).byte;
}

Rectangle InputField::CaretBox(size_t byte) const {
    const CaretStop stop = StopAt(Stops(), byte);
    const float line = LineHeight(text->Style());
    return {{stop.x, float(stop.line) * line}, {caret ? caret->Size().x : 0, line}};
}

// ---- Its look ----

void InputField::Show() {
    touchedAt = GameTime();
    place = std::min(place, value.size());
    anchor = std::min(anchor, value.size());
    if (hint) hint->On().SetActive(value.empty());
    if (frame) frame->SetActive(HasFocus());
    if (caret) caret->SetActive(HasFocus());
    if (!text) return;
    text->SetRich(false);
    text->SetText(Seen());
    shownFor = On().Size();
    ShowCaret();
    ShowSelection();
}

/// The text moves where the caret would leave its window.
void InputField::ShowCaret() {
    Element& letters = text->On();
    if (!HasFocus()) return letters.SetShift({});
    const Rectangle box = CaretBox(place);
    const Vector2 window = letters.In()->Size();
    Vector2 shift = letters.Shift();
    const auto keepInSight = [&](Axis axis, float hidden) {
        const float most = std::max(0.f, letters.Size()[axis] + (axis == X ? box.size.x : 0) - window[axis]);
        return std::min(most, std::max(std::min(hidden, box.corner[axis]), box.Far()[axis] - window[axis]));
    };
    if (isMultiline) shift.y = keepInSight(Y, shift.y);
    else shift.x = -keepInSight(X, -shift.x);
    letters.SetShift(shift);
    if (caret) LayOver(*caret, letters, box);
}

void InputField::ShowSelection() {
    for (const Ref<Element>& mark : std::exchange(marks, {}))
        if (mark) mark->Destroy();
    if (!selection || place == anchor) return;
    const float line = LineHeight(text->Style());
    std::optional<CaretStop> first;
    for (const CaretStop& stop : Stops()) {
        if (stop.byte < std::min(place, anchor) || stop.byte > std::max(place, anchor)) continue;
        if (!first || first->line != stop.line) {
            first = stop;
            marks.push_back(selection->Copy(*selection->Parent()).As<Element>());
            marks.back()->SetActive(true);
        }
        const float left = std::min(first->x, stop.x), width = std::abs(stop.x - first->x);
        LayOver(*marks.back(), text->On(), {{left, float(stop.line) * line}, {width, line}});
    }
}

void InputField::OnLayout() {
    if (!HasFocus() || !caret) return;
    if (shownFor != On().Size()) Show();
    const double resting = GameTime() - touchedAt;
    caret->SetAlpha(resting > blinksFor || std::fmod(resting, blinkTime) < blinkTime / 2 ? 1 : 0);
}

}  // namespace engine
