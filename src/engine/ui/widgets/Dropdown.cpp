/*
 * Shows the chosen option in a bar and, while open, a list of entries copied from a hidden
 * template. Open lays a shade over the screen, fills the list and places it; the shade also serves
 * as the sign that the list is open. A tap on an entry closes the list and then goes through
 * SetValue, which reports only a real change. Close destroys the copies and gives the list its old
 * place back.
 */
#include "engine/ui/widgets/Dropdown.h"

#include "engine/input/Screen.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "engine/ui/Toggle.h"

namespace engine {
namespace {

const Known<Dropdown> known;

constexpr int shadeOrder = 90;  ///< over drawers, below popups
constexpr float screenMargin = 24;

void Lift(Element& element, int order) {
    const Ref<Canvas> canvas = element.FindOrAdd<Canvas>();
    canvas->SetOverridesSorting(true);
    canvas->SetSortingOrder(order);
}

void ShowPicture(Image& image, const Shared<Sprite>& picture) {
    image.SetSprite(picture);
    image.Owner().SetActive(bool(picture));
}

}  // namespace

void Dropdown::SetOptions(List<Option> fresh) {
    // Open entries hold indices into the old options, so they go first.
    Close();
    options = std::move(fresh);
    SetValueSilently(value);
}

void Dropdown::SetValueSilently(int index) {
    // Without options the upper bound stays 0, as clamp needs bounds in order. With three options,
    // index 5 becomes 2.
    value = std::clamp(index, 0, std::max(0, options.Count() - 1));
    const Option chosen = options.empty() ? Option() : options[value];
    if (caption) caption->SetText(chosen.text);
    if (captionPicture) ShowPicture(*captionPicture, chosen.picture);
}

void Dropdown::SetValue(int index) {
    const int before = value;
    SetValueSilently(index);
    const int now = value;  // a handler may choose another
    if (now == before) return;
    changed.Start(Owner(), now);
    valueChanged(now);
}

void Dropdown::Open() {
    if (IsOpen() || options.empty() || !IsActive()) return;
    AddShade();
    for (int index = 0; index < options.Count(); ++index) AddEntry(index);
    Lift(*list, shadeOrder + 1);
    list->SetActive(true);
    PlaceList();
    if (const Ref<ScrollView> view = list->Find<ScrollView>()) {
        view->ScrollToStart();
        view->Reveal(*entries[value]);
    }
}

void Dropdown::Close() {
    if (!IsOpen()) return;
    // The members are emptied before anything is destroyed, so a Close that comes in meanwhile
    // finds the list closed.
    std::exchange(shade, nullptr)->Destroy();
    for (const Ref<Element>& each : std::exchange(entries, {})) each->Destroy();
    list->SetActive(false);
    // PlaceList reads the list's height as its limit, so without this a list once shortened would
    // stay short.
    list->SetPlace(listPlace);
}

void Dropdown::AddShade() {
    constexpr float beyondAnyScreen = 20000;
    shade = On().AddElement("Shade");
    shade->SetPlace({.sizeDelta = {beyondAnyScreen, beyondAnyScreen}, .floats = true});
    shade->Add<Image>()->SetColor({0, 0, 0, 0});
    shade->Add<Blocker>();
    shade->Add<Button>()->tapped.Add(this, [this] { Close(); });
    Lift(*shade, shadeOrder);
}

void Dropdown::AddEntry(int index) {
    const Ref<Element> copy = entries.emplace_back(entry->Copy(*entry->Parent()).As<Element>());
    copy->FindBelow("Label")->Find<Text>()->SetText(options[index].text);
    if (const Ref<GameObject> picture = copy->FindBelow("Picture"))
        ShowPicture(*picture->Find<Image>(), options[index].picture);
    const Ref<Toggle> toggle = copy->Find<Toggle>();
    toggle->SetOnSilently(index == value);
    // The new state does not matter: a tap on the chosen entry switches it off, yet only closes
    // the list, as SetValue finds no change. Closing first lets the handlers of SetValue find the
    // list closed.
    toggle->valueChanged.Add(this, [this, index](bool) {
        Close();
        SetValue(index);
    });
    copy->SetActive(true);
}

/// No higher than its entries need; above the bar where the screen has too little room below, and more there.
void Dropdown::PlaceList() {
    Placement place = listPlace = list->Place();
    const Rectangle bar = On().OnScreen();
    // Screen heights count upwards, so this is the space between the bar's lower edge and the
    // list's upper one. It holds only while the list has its original place.
    const float gap = bar.corner.y - list->OnScreen().Far().y;
    const float below = bar.corner.y - gap - screenMargin, above = screen.Size().y - bar.Far().y - gap - screenMargin;
    const float wanted = std::min(list->Size().y, entry->In()->Size().y);
    // On a screen 1000 high, with a bar from 200 to 250 and a gap of 10, there is 166 below and
    // 716 above: a list that wants 400 goes above.
    const bool isAbove = wanted > below && above > below;
    // Keeps room for one entry, even where the screen leaves less.
    place.sizeDelta.y = std::min(wanted, std::max(isAbove ? above : below, entry->Size().y));
    place.anchorMin.y = place.anchorMax.y = isAbove ? 1 : 0;
    place.pivot.y = isAbove ? 0 : 1;
    place.anchoredPosition.y = isAbove ? gap : -gap;
    list->SetPlace(place);
}

}  // namespace engine
