#pragma once
#include "content/tool/scenes/SceneReader.h"
#include "engine/input/Input.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/Hand.h"
#include "tests/support/CoreTest.h"

/// A test of the product's widgets, on a screen that it writes like any other.
class WidgetTest : public test::CoreTest {
public:
    using CoreTest::CoreTest;

    /// Shows the screen, and gives its first component of that class.
    template <class T> Ref<T> Show(const std::string& yaml) {
        content::SceneReader reader(test::ProjectFolder() / "content");
        const auto prefab = reader.ReadPrefab("Trial.yaml", yaml);
        if (!reader.problems.empty()) throw std::runtime_error(engine::Join(reader.problems, "\n"));
        page = prefab->Instantiate(engine::world.Root());
        Step();
        return page->FindInChildren<T>(engine::Hidden::Include);
    }
    engine::Element& operator[](std::string_view path) const { return engine::ElementOf(*page->FindBelow(path)); }

    /// Slowly, so that nothing runs on.
    void Drag(Vector2 from, Vector2 by) {
        engine::input.Press(from);
        for (int step = 0; step <= 20; ++step) {
            Step();
            engine::input.Move(from + by * (float(step) / 20));
        }
        Step(30);
        engine::input.Release();
        Step();
    }

    Ref<GameObject> page;
};
