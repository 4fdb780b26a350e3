/// What a screen costs while nothing, or next to nothing, happens on it, and what a long list costs.
#include "bench/Ratio.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UserInterface.h"
#include "engine/ui/widgets/RecyclingList.h"

#include <ctime>

using namespace engine;

namespace {

/// A page full of cards.
Element& MakePage() {
    // The world's root takes the page over, so the reference handed back holds until
    // world.Clear(), which both callers leave to their end.
    Element& page = ElementOf(*world.Root().Adopt(std::make_unique<Element>("Page")));
    page.SetPlace(Placement::Filling());
    page.Add<Canvas>();
    page.Add<Image>()->SetColor(Color::Hex(0xF5F7FA));
    const Ref<Group> grid = page.Add<Group>();
    grid->SetKind(Group::Grid);
    grid->SetFixedColumns(3);
    grid->SetCellSize({0, 380});
    grid->SetSpacing(32);
    grid->SetPadding({48, 48, 48, 48});
    // Fifteen cards in three columns make five rows: 5 * 380 + 4 * 32 + 2 * 48 = 2124 units from
    // top to bottom.
    for (int number = 1; number <= 15; ++number) {
        const Ref<Element> card = page.AddElement("Card");
        card->Add<Image>()->SetRadius(24);
        const Ref<Element> label = card->AddElement("Label");
        label->SetSizeDelta({280, 200});
        label->Add<Text>()->SetText(fmt::format("<color=#1D2733>โซฟาหนังสามที่นั่ง\nSofa no. {}\n<b>32,900 ฿", number));
    }
    return page;
}

Ref<InputField> MakeField(Element& card) {
    const Ref<InputField> field = card.Add<InputField>();
    // The field takes the text that the card already has, so the card must hold a Text somewhere
    // below it, as those of MakePage do.
    field->text = card.FindInChildren<Text>();
    field->caret = card.AddElement("Caret");
    field->caret->SetSizeDelta({3, 40});
    field->caret->Add<Image>()->SetColor(Color::Hex(0x003768));
    return field;
}

void Spin(Element& card) {
    const Ref<Element> spinner = card.AddElement("Spinner");
    spinner->Add<Image>()->SetColor(Color::Hex(0x003768));
    const auto controller = MakeShared<AnimatorController>();
    // A loop from 0 to 360 ends at the angle it began with, and without easing it does not slow
    // down there, so the picture changes at an even pace.
    controller->states = {{.loops = true, .tracks = {{.value = "turn", .keys = {0, 360}, .eases = false}}}};
    spinner->Add<Animator>()->SetController(controller);
}

void RunFor(double seconds) {
    // The end is worked out once, as the lambda is made, and so does not move on when the loop
    // asks again.
    loop.RunUntil([end = RealTime() + seconds] { return RealTime() >= end; });
}

/// Of one core, by all threads together.
double ShareOfCore(double seconds) {
    RunFor(1);  // shaders and glyphs are made
    // Processor time is divided by the time that really passed, not by the time asked for, so a
    // late end of RunFor does no harm. 0.08 s of work in 4 s give 0.02.
    const std::clock_t start = std::clock();
    const double passed = bench::SecondsOf([&] { RunFor(seconds); });
    return double(std::clock() - start) / CLOCKS_PER_SEC / passed;
}

/// Without drawing, which would only make the two more alike.
void CompareListLengths() {
    Element& page = MakePage();
    // The grid goes and the cards are switched off, so that the list alone lays out cells. The
    // first card still serves as the list's pattern.
    page.Find<Group>()->Destroy();
    for (const auto& card : page.Children()) card->SetActive(false);
    const Ref<RecyclingList> list = page.Add<RecyclingList>();
    list->cell = page.Child(0).As<Element>();
    list->cell->SetSizeDelta({0, 380});
    list->columns = 3;
    list->bound.Add([](Element& cell, int index) {
        // The remainder gives both lengths the same hundred texts: item 99,950 reads "Sofa no.
        // 50". Longer numbers would otherwise weigh on the long list alone.
        cell.FindInChildren<Text>()->SetText(fmt::format("Sofa no. {}", index % 100));
    });

    constexpr int frames = 1000;
    constexpr double way = 10000;  // units: most of the short list
    const auto scroll = [&](int count) {
        list->SetCount(count);
        // A step of no time lets the new count be worked in before End(Y) is read, and keeps that
        // work out of the timed frames.
        loop.Step(0);
        const double start = (list->End(Y) - way) / 2;
        return bench::SecondsOf([&] {
            for (int frame = 0; frame < frames; ++frame) {
                // At 40 units a frame the offset jumps back to the start after 250 frames, so 1000
                // frames go the same way four times.
                list->SetOffset(Y, start + std::fmod(frame * 40.0, way));
                loop.Step(1.0 / 60);
            }
        });
    };
    double longList = 1e9, shortList = 1e9;
    for (int run = 0; run < 15; ++run) {
        // The two lengths take turns and the least time of each is kept, so a disturbance during
        // some runs does not reach the result.
        longList = std::min(longList, scroll(100'000));
        shortList = std::min(shortList, scroll(100));
    }
    bench::Report("a scrolled frame of a grid, 100,000 items against 100", longList / shortList, 1.1);
    world.Clear();
}

}  // namespace

int main() {
    // This must come before the window is made, as the lists are to be compared without drawing.
    CompareListLengths();
    const UserInterface window({.isOffScreen = true});
    Element& page = MakePage();
    bench::Report("idle screen, share of one core", ShareOfCore(4), .02);

    const Ref<InputField> field = MakeField(ElementOf(*page.Child(0)));
    field->Focus();
    bench::Report("idle screen with a blinking caret, share of one core", ShareOfCore(6), .02);
    // The field is left before the next measurement, so that the caret adds nothing to the
    // animation's frames.
    field->Leave();

    Spin(ElementOf(*page.Child(4)));
    const int before = window.FramesDrawn();
    const double passed = bench::SecondsOf([] { RunFor(4); });
    // 240 frames in 4 s give 1; 228 frames give 1.053, just above the bound.
    bench::Report("playing animation, time of a frame against a 60th of a second",
                  passed * 60 / (window.FramesDrawn() - before), 1.05);
    world.Clear();
}
