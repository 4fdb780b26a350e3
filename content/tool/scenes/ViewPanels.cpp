/*
 * Works out beforehand what each ZimbrelViewPanel captures in every layout and stores it as JSON
 * in the panel's record. CaptureViewPanels builds the tree once per layout, sets the screen to
 * that layout's size and lets each panel describe itself. Built ties the objects back to their
 * records and gives them names for the JSON. The records are written only after the last layout,
 * so every build starts from the same tree.
 */
#include "content/tool/scenes/ViewPanels.h"
#include "engine/input/Screen.h"
#include "engine/pictures/Display.h"
#include "engine/ui/Text.h"
#include "ui/layout/ZimbrelViewPanel.h"

namespace content {
namespace {

using namespace engine;

/// Pixels, in the order of Layout.
constexpr std::pair<int, int> screens[layoutCount] = {{1080, 2160}, {2160, 1080}, {1536, 2048}, {2048, 1536}};

/// A tree as it was built for one layout, beside the records that it was built from.
struct Built {
    Built(ObjectTree& tree, Layout layout) : root(tree.Build(layout)) { Walk(*root, tree.root); }

    // Goes through objects and records side by side, so both need the same children and components
    // in the same order. Numbers are given parent first: the root is "#0", its first child "#1",
    // and that child's second component "#1.1".
    void Walk(GameObject& object, ObjectRecord& record) {
        const std::string name = fmt::format("#{}", objects++);
        names[&object] = name;
        for (std::size_t index = 0; index < record.components.size(); ++index) {
            Component* component = object.Components()[index].get();
            names[component] = fmt::format("{}.{}", name, index);
            if (auto* panel = dynamic_cast<ZimbrelViewPanel*>(component))
                panels.push_back({panel, &record.components[index]});
        }
        for (std::size_t index = 0; index < record.children.size(); ++index)
            Walk(*object.Children()[index], record.children[index]);
    }

    template <class T> std::string Json(const T& value) const {
        std::string json;
        // A reference to an object outside this tree has no name, and `at` throws.
        WriteTo(json, &value, typeOf<T>, Form::Record, {.nameObject = [&](const Object& to) { return names.at(&to); }});
        return json;
    }

    std::unique_ptr<GameObject> root;
    List<std::pair<ZimbrelViewPanel*, ComponentRecord*>> panels;
    std::unordered_map<const Object*, std::string> names;
    int objects = 0;
};

/// What one panel has captured, as JSON.
struct Captured {
    std::string registry;
    std::array<std::string, layoutCount> layouts;

    std::string Pair(Layout sideways, Layout upright) const {
        return fmt::format(R"({{"jsonHorizontalUI":{{"jsonUI":{}}},"jsonVerticalUI":{{"jsonUI":{}}}}})",
                           layouts[int(sideways)], layouts[int(upright)]);
    }
};

// Takes out earlier settings of the field first, so that it is set just once.
void Set(ComponentRecord& component, const std::string& field, std::string json) {
    std::erase_if(component.settings, [&](const SettingRecord& setting) { return setting.field == field; });
    component.settings.push_back({field, "", {std::move(json)}});
}

}  // namespace

void CaptureViewPanels(ObjectTree& tree) {
    // The size is noted here, before the first Resize, and is put back however the function is
    // left, by the early return as well.
    const Finally putBack{
        [width = display.PixelWidth(), height = display.PixelHeight()] { screen.Resize(width, height); }};
    // Records serve as keys because they outlast the objects, which are built anew for each
    // layout.
    std::map<ComponentRecord*, Captured> captures;
    for (int layout = 0; layout < layoutCount; ++layout) {
        const Built built(tree, Layout(layout));
        if (built.panels.empty()) return;
        screen.Resize(screens[layout].first, screens[layout].second);
        for (const auto [panel, record] : built.panels) {
            JsonViewVariable& registry = panel->jsonViewVariable;
            panel->isAuthoring = true;
            // Looks for the panel's parts only where it has a root and nothing is listed yet; a
            // list that is already filled stays as it is.
            if (registry.root_gob && registry.listPanel.empty() && registry.listText.empty())
                registry = panel->GetJsonViewVariable(registry.root_gob, true);
            // Overwritten in each round, so the registry of the last layout is the one stored,
            // while the captured layouts are kept apart.
            captures[record].registry = built.Json(registry);
            captures[record].layouts[layout] = built.Json(JsonUI::SetJsonUI(registry));
        }
    }
    for (const auto& [record, captured] : captures) {
        Set(*record, "jsonViewVariable", captured.registry);
        Set(*record, "jsonPhoneVariable", captured.Pair(Layout::PhoneSideways, Layout::PhoneUpright));
        Set(*record, "jsonTabletVariable", captured.Pair(Layout::TabletSideways, Layout::TabletUpright));
    }
}

}  // namespace content
