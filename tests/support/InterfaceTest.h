#pragma once
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "tests/support/LoopTest.h"

namespace test {

/// A test with an empty canvas over the screen of a phone, 1080 x 2160 units, and a finger to use it with.
class InterfaceTest : public LoopTest {
public:
    using Element = engine::Element;
    using Vector2 = engine::Vector2;

    static Element& AddCanvas(std::string name) {
        Element& canvas = ElementOf(*engine::world.Root().Adopt(std::make_unique<Element>(std::move(name))));
        canvas.SetPlace(engine::Placement::Filling());
        canvas.Add<engine::Canvas>();
        return canvas;
    }
    /// An element that shows nothing, counted from the parent's lower left corner.
    static Element& AddEmpty(Element& parent, std::string name, engine::Rectangle at) {
        Element& element = *parent.AddElement(std::move(name));
        element.SetPlace({.anchorMin = {}, .anchorMax = {}, .anchoredPosition = at.Middle(), .sizeDelta = at.size});
        return element;
    }
    /// An element with an image, so that it takes taps.
    static Element& AddBox(Element& parent, std::string name, engine::Rectangle at) {
        Element& element = AddEmpty(parent, std::move(name), at);
        element.Add<engine::Image>();
        return element;
    }
    static void Clip(Element& element) {
        engine::Placement place = element.Place();
        place.clips = true;
        element.SetPlace(place);
    }
    /// "left bottom width height" on the screen, in whole units.
    static std::string Where(const Element& element) {
        const auto [corner, size] = element.OnScreen();
        return fmt::format("{} {} {} {}", std::lround(corner.x), std::lround(corner.y), std::lround(size.x),
                           std::lround(size.y));
    }

    void TapAt(Vector2 point) {
        engine::input.Press(point);
        engine::input.Release();
        Step(2);
    }
    /// Presses and moves over so many frames, and keeps holding.
    void Pull(Vector2 from, Vector2 by, int frames = 6) {
        engine::input.Press(from);
        Step();
        for (int moved = 1; moved <= frames; ++moved) {
            engine::input.Move(from + by * (float(moved) / float(frames)));
            Step();
        }
    }
    void LetGo() {
        engine::input.Release();
        Step();
    }

    Element& root = AddCanvas("Root");
};

}  // namespace test
