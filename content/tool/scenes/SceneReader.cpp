#include "content/tool/scenes/SceneReader.h"

#include "content/tool/scenes/Draft.h"
#include "content/tool/scenes/ViewPanels.h"

#include <fnmatch.h>

namespace content {

using namespace engine;

namespace {

constexpr int deepestTemplates = 200;  ///< more means that one is made of itself
using ByLayout = std::array<const Draft*, layoutCount>;

/// Whether "on tablet" or "on phone sideways" means this layout.
bool IsFor(const std::string& key, const Entry& value, Layout layout) {
    const std::map<std::string, bool> holds{{"on", true},
                                            {"tablet", IsTablet(layout)},
                                            {"phone", !IsTablet(layout)},
                                            {"sideways", IsSideways(layout)},
                                            {"upright", !IsSideways(layout)}};
    bool isFor = true;
    for (const std::string& word : Split(key, " ")) {
        if (!holds.contains(word)) value.Fail("'" + word + "' is no layout: say phone, tablet, upright or sideways");
        isFor &= holds.at(word);
    }
    return isFor;
}

/// Values that are alike in all layouts stand there once.
template <class T> void Shorten(List<T>& values) {
    if (!values.empty() && std::ranges::count(values, values[0]) == std::ssize(values)) values.resize(1);
}

}  // namespace

/// One file, with the files that it holds, on its way to an object tree.
class SceneReader::Reading {
public:
    explicit Reading(SceneReader& reader) : reader(reader), values(reader.folder) {
        if (files::Exists(reader.folder / "look.yaml")) TakeTemplates(Entry::Load(reader.folder, "look.yaml"));
    }

    void Read(ObjectTree& tree, bool isScene, const Entry& file) {
        std::vector<Draft> drafts;
        for (int layout = 0; layout < layoutCount; ++layout) {
            Draft& scene = drafts.emplace_back(Draft{tree.name, file, false});
            AddObjects(scene, file, Layout(layout));
            if (isScene) continue;
            if (scene.children.size() != 1) file.Fail("expected one object in this file");
            scene = Draft(scene.children[0]);
        }
        tree.root = Finish({&drafts[0], &drafts[1], &drafts[2], &drafts[3]});
        tree.assets = values.assets;
        reader.sentEvents.merge(values.sentEvents);
    }

private:
    /// Does a step; a mistake in it is noted, and ends only that.
    void Try(const std::function<void()>& step) {
        try {
            step();
        } catch (const Mistake& mistake) {
            if (!reader.problems.Contains(mistake.what())) reader.problems.push_back(mistake.what());
        }
    }

    // ---- What the files say, for one layout ----

    void TakeTemplates(const Entry& file) {
        if (const auto listed = file.Find("templates"))
            for (const auto& [name, body] : listed->Pairs()) templates.insert({{file.File(), name}, body});
    }

    void AddObjects(Draft& parent, const Entry& file, Layout layout) {
        openFiles.push_back(file.File());
        const Finally end{[this] { openFiles.pop_back(); }};
        TakeTemplates(file);
        for (const auto& [name, body] : file.Pairs()) {
            Try([&] {
                if (name == "templates") return;
                if (name == "holds") return Hold(parent, body, layout);
                if (!body.Find("is")) body.Fail(name + ": say what it `is`");
                Apply(parent.children.emplace_back(Draft{name, body}), body, layout);
            });
        }
    }

    /// The objects of other files become children. A `*` takes the files that are not named by themselves.
    void Hold(Draft& draft, const Entry& list, Layout layout) {
        List<std::string> named;
        for (const Entry& item : list.Items()) named.push_back(item.Text());
        for (const Entry& item : list.Items()) {
            const std::string pattern = item.Text();
            if (!Contains(pattern, "*") && !files::Exists(reader.folder / pattern))
                item.Fail("there is no file " + pattern);
            for (const std::string& name : files::ListBelow(reader.folder / Path(pattern).parent_path())) {
                const std::string file = Path(pattern).parent_path() / name;
                if (file == pattern ||
                    (!named.Contains(file) && fnmatch(pattern.c_str(), file.c_str(), FNM_PATHNAME) == 0))
                    Try([&] {
                        if (openFiles.Contains(file)) item.Fail(file + " would hold itself");
                        AddObjects(draft, Entry::Load(reader.folder, file), layout);
                    });
            }
        }
    }

    void Apply(Draft& draft, const Entry& body, Layout layout) {
        const Finally end{[this] { --depth; }};
        if (++depth > deepestTemplates) body.Fail(draft.name + " is made of itself");
        const auto entries = body.Pairs();
        if (const auto is = body.Find("is"))
            for (const Entry& name : is->Items()) ApplyTemplate(draft, name, layout);
        // Children and components first, so that small words find what they are for; other layouts last.
        for (const auto& [key, value] : entries) Try([&] { ApplyPart(draft, key, value, layout); });
        for (const auto& [key, value] : entries)
            if (IsSmallWord(draft, key, value)) Try([&] { draft.Say(key, value, values); });
        for (const auto& [key, value] : entries)
            if (key.starts_with("on ") && IsFor(key, value, layout)) Apply(draft, value, layout);
    }

    void ApplyTemplate(Draft& draft, const Entry& name, Layout layout) {
        if (name.Text() == "object" || name.Text() == "element")
            return void(draft.isElement = name.Text() == "element");
        for (const std::string& file : {name.File(), std::string("look.yaml")})
            if (const auto found = templates.find({file, name.Text()}); found != templates.end())
                return Apply(draft, found->second, layout);
        name.Fail("no template '" + name.Text() + "'");
    }

    static bool IsSmallWord(Draft& draft, const std::string& key, const Entry& value) {
        return !key.empty() && std::islower(static_cast<unsigned char>(key[0])) && key != "is" && key != "passes" &&
               key != "holds" && !key.starts_with("on ") && !(value.IsMap() && draft.Child(key)) && !value.Find("is");
    }

    void ApplyPart(Draft& draft, const std::string& key, const Entry& value, Layout layout) {
        if (key == "is" || key.starts_with("on ") || IsSmallWord(draft, key, value)) return;
        if (key == "holds") return Hold(draft, value, layout);
        if (key == "passes") {
            for (const auto& [word, targets] : value.Pairs())
                for (const Entry& target : targets.Items()) draft.passes.emplace(word, target.Text());
            return;
        }
        if (Draft* child = draft.Child(key)) return Apply(*child, value, layout);
        if (value.Find("is")) return Apply(draft.children.emplace_back(Draft{key, value}), value, layout);
        draft.SayComponent(ClassNamed(key, value), value, values);
    }

    static const ComponentClass& ClassNamed(const std::string& name, const Entry& at) {
        try {
            return ComponentClass::Named(name);
        } catch (const std::invalid_argument&) {
            at.Fail("'" + name + "' is no component, and an object needs an `is`");
        }
    }

    // ---- The record of all layouts ----

    ObjectRecord Finish(const ByLayout& drafts) {
        const Draft& first = *drafts[0];
        ObjectRecord record{.name = first.name, .kind = first.isElement ? "element" : ""};
        for (const Draft* draft : drafts) {
            if (!std::ranges::equal(draft->parts, first.parts, {}, &Draft::Part::known, &Draft::Part::known) ||
                !std::ranges::equal(draft->children, first.children, {}, &Draft::name, &Draft::name))
                first.source.Fail(first.name + " has other parts in one of the layouts: hide them there instead");
            record.states.push_back(draft->state);
            if (first.isElement) record.places.push_back(Write(draft->Placed()));
        }
        Shorten(record.states);
        Shorten(record.places);
        for (std::size_t i = 0; i < first.parts.size(); ++i) record.components.push_back(FinishPart(drafts, i));
        for (std::size_t i = 0; i < first.children.size(); ++i) {
            ByLayout children;
            std::ranges::transform(drafts, children.begin(), [i](const Draft* draft) { return &draft->children[i]; });
            Try([&] { record.children.push_back(Finish(children)); });
        }
        return record;
    }

    ComponentRecord FinishPart(const ByLayout& drafts, std::size_t index) {
        const ComponentClass& known = *drafts[0]->parts[index].known;
        ComponentRecord record{known.name, drafts[0]->parts[index].isEnabled, {}};
        for (const Field& field : known.fields) {
            SettingRecord setting{std::string(field.name), "", {}};
            List<Sayings> byLayout;
            for (const Draft* draft : drafts) {
                const auto& fields = draft->parts[index].fields;
                const auto said = fields.find(field.name);
                byLayout.push_back(said == fields.end() ? Sayings() : said->second);
                if (said != fields.end()) setting.source = said->second.back().Where();
            }
            if (setting.source.empty()) continue;
            Try([&] {
                for (const Sayings& said : byLayout)
                    if (known.name == "engine::Text" && field.name == "icon" && !said.empty()) CheckIcon(said.back());
                for (const Sayings& said : byLayout)
                    setting.json.push_back(values.Json(said, *field.type, At(known.create().get(), field.offset)));
                Shorten(setting.json);
                record.settings.push_back(setting);
            });
        }
        return record;
    }

    SceneReader& reader;
    ValueReader values;
    std::map<std::pair<std::string, std::string>, Entry> templates;  ///< by file and name
    int depth = 0;
    List<std::string> openFiles;  ///< the one that is being read, and those that hold it
};

bool SceneReader::Read(ObjectTree& tree, bool isScene, const std::string& file,
                       const std::optional<std::string>& text) {
    try {
        tree.name = Path(file).stem();
        Reading(*this).Read(tree, isScene, text ? Entry::Parse(folder, file, *text) : Entry::Load(folder, file));
        // References are followed when objects are made.
        for (int layout = 0; layout < layoutCount; ++layout) tree.Build(Layout(layout));
        CaptureViewPanels(tree);
        return true;
    } catch (const std::exception& error) {
        problems.push_back(error.what());
        return false;
    }
}

Shared<SceneAsset> SceneReader::ReadScene(const std::string& file, const std::optional<std::string>& text) {
    const auto scene = MakeShared<SceneAsset>();
    return Read(*scene, true, file, text) ? scene : nullptr;
}

Shared<Prefab> SceneReader::ReadPrefab(const std::string& file, const std::optional<std::string>& text) {
    const auto prefab = MakeShared<Prefab>();
    return Read(*prefab, false, file, text) ? prefab : nullptr;
}

}  // namespace content
