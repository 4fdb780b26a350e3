/*
 * Turns a captured object tree into live objects and back. Builder works in three passes over one
 * list: it makes all objects and components, then sets their fields, then calls OnSet, so a field
 * can refer to an object further down the tree. Capturer goes the other way: it first gives each
 * object and component a "#" name, then writes records in which references appear under those
 * names. The two sides agree only as long as both number the objects in the same order, parents
 * before children.
 */
#include "engine/scenes/Prefab.h"

#include "engine/base/Strings.h"
#include "engine/scenes/LayoutValues.h"
#include "engine/scenes/Scenes.h"

#include <unordered_map>

namespace engine {
namespace {

const KnownAsset<Prefab> knownPrefab;
const KnownAsset<SceneAsset> knownScene;

// Kinds are registered from constructors of static objects in other source files. A static inside
// the function exists at the first call, whatever order those files are initialised in.
std::vector<ObjectKind>& Kinds() {
    [[clang::no_destroy]] static std::vector<ObjectKind> kinds;
    return kinds;
}

/// Makes the objects of a tree, then sets their fields: a reference may lead to any of them.
class Builder {
public:
    Builder(const ObjectTree& tree, Layout layout) : tree(tree), layout(layout) {}

    std::unique_ptr<GameObject> Build() {
        auto root = Make(tree.root);
        for (const auto& [object, record] : made) SetFields(*object, *record);
        // Runs after the fields of the whole tree are set, so OnSet can follow references. The
        // count comes from the record, which leaves out a LayoutValues that SetFields has
        // appended.
        for (const auto& [object, record] : made)
            for (std::size_t i = 0; i < record->components.size(); ++i) object->Components()[i]->OnSet();
        return root;
    }

private:
    static std::unique_ptr<GameObject> OfKind(const ObjectRecord& record) {
        // Capturer leaves the kind empty where no registered type matches, and such a record
        // becomes a plain GameObject.
        if (record.kind.empty()) return std::make_unique<GameObject>(record.name);
        const auto kind = std::ranges::find(Kinds(), record.kind, &ObjectKind::name);
        if (kind == Kinds().end())
            throw std::invalid_argument("the program has no kind of object '" + record.kind + "'");
        return kind->create(record.name);
    }

    std::unique_ptr<GameObject> Make(const ObjectRecord& record) {
        auto object = OfKind(record);
        // Must come before the children are made: the position in this list is the number in "#"
        // references. A root with children A and C, where A has a child B, gives root 0, A 1, B 2,
        // C 3. The raw pointer stays valid when the unique_ptr moves.
        made.emplace_back(object.get(), &record);
        ChangeState(*object, {}, ValueFor(layout, record.states));
        if (!record.places.empty()) object->ReadPlace(ValueFor(layout, record.places));
        for (const ComponentRecord& each : record.components) {
            auto component = ComponentClass::Named(each.type).create();
            component->SetEnabled(each.enabled);
            object->Add(std::move(component));
        }
        for (const ObjectRecord& child : record.children) object->Adopt(Make(child));
        return object;
    }

    // Reads each setting for the current layout. An object gets a LayoutValues only if something
    // has more than one value: two states are enough, while one state, one place and single
    // settings add nothing.
    void SetFields(GameObject& object, const ObjectRecord& record) const {
        List<LayoutValues::Setting> varying;
        for (std::size_t i = 0; i < record.components.size(); ++i) {
            Component& component = *object.Components()[i];
            for (const SettingRecord& setting : record.components[i].settings) {
                ReadSetting(component, setting, layout, tree.assets, [&](auto name) { return Find(object, name); });
                if (setting.json.size() > 1) varying.push_back({&component, setting});
            }
        }
        if (varying.empty() && record.states.size() <= 1 && record.places.size() <= 1) return;
        const auto values = object.Add<LayoutValues>();
        values->states = record.states;
        values->places = record.places;
        // Asks before the list is moved from in the next line. The assets are needed only where
        // settings will be read again.
        if (!varying.empty()) values->assets = tree.assets;
        values->settings = std::move(varying);
    }

    // "#3.1" is component 1 of the fourth object made, and "#3" that object itself. Other names
    // are searched for around the object that holds the field.
    Object* Find(GameObject& from, std::string_view name) const {
        if (!name.starts_with('#')) return &FindNear(from, name);
        const auto numbers = Split(name.substr(1), ".");
        GameObject* object = made[ParseInt(numbers[0]).value_or(-1)].first;
        if (numbers.size() == 1) return object;
        return object->Components().at(ParseInt(numbers[1]).value_or(-1)).get();
    }

    const ObjectTree& tree;
    const Layout layout;
    // Does not own the objects; the records belong to the tree, which must outlive the builder.
    List<std::pair<GameObject*, const ObjectRecord*>> made;  ///< parents first
};

/// Writes down a tree of objects.
class Capturer {
public:
    Capturer(const GameObject& root, List<Shared<Asset>>& assets) : assets(assets) {
        int count = 0;
        // Hidden objects count too: leaving them out would shift the numbers after them and make
        // references to them throw. The count goes up only after an object's components are named,
        // so they share its number.
        root.Visit(Hidden::Include, [&](GameObject& object) {
            for (std::size_t i = 0; i < object.Components().size(); ++i)
                names[object.Components()[i].get()] = fmt::format("#{}.{}", count, i);
            names[&object] = fmt::format("#{}", count++);
        });
    }

    ObjectRecord Record(const GameObject& object) {
        ObjectRecord record{.name = object.name};
        // The first value is the opposite of IsActive. A capture knows only the present layout,
        // hence one state, at most one place and one value per setting.
        record.states.push_back({!object.IsActive(), object.layer, object.tag, object.LocalPosition(),
                                 object.LocalEulerAngles(), object.LocalScale()});
        for (const ObjectKind& kind : Kinds()) {
            // Compares the exact type: an object of a class derived from a registered one is not
            // taken for that kind.
            if (*kind.type != typeid(object)) continue;
            record.kind = kind.name;
            record.places = {object.WritePlace()};
        }
        for (const auto& component : object.Components()) record.components.push_back(Record(*component));
        for (const auto& child : object.Children()) record.children.push_back(Record(*child));
        return record;
    }

private:
    /// Only what differs from a new one.
    ComponentRecord Record(const Component& component) {
        const ComponentClass& known = ComponentClass::Of(component);
        // Supplies the default values. A field whose text equals that of the new component is left
        // out, so on building it keeps whatever the class sets by default then.
        const auto fresh = known.create();
        ComponentRecord record{known.name, component.IsEnabled(), {}};
        for (const Field& field : known.fields) {
            const Links links{.nameObject = [&](const Object& to) { return Name(to, component, field); },
                              .nameAsset = [&](const Shared<Asset>& asset) { return Name(asset); }};
            std::string json, usual;
            WriteTo(json, At(&component, field.offset), *field.type, Form::Record, links);
            WriteTo(usual, At(fresh.get(), field.offset), *field.type, Form::Record);
            if (json != usual) record.settings.push_back({std::string(field.name), "", {json}});
        }
        return record;
    }

    std::string Name(const Object& object, const Component& holder, const Field& field) const {
        const auto name = names.find(&object);
        if (name != names.end()) return name->second;
        throw std::invalid_argument(fmt::format("{}: {} leads out of the tree", holder.Owner().name, field.name));
    }

    // The name is the index in the tree's list, and an asset used twice is listed once. With two
    // assets listed, a third one is added and named "2".
    std::string Name(const Shared<Asset>& asset) {
        if (!assets.Contains(asset)) assets.push_back(asset);
        return std::to_string(assets.IndexOf(asset));
    }

    List<Shared<Asset>>& assets;
    // Keyed by address, so the captured tree must not change while it is recorded.
    std::unordered_map<const Object*, std::string> names;
};

template <class Tree> Shared<Tree> Captured(const GameObject& object) {
    const auto tree = MakeShared<Tree>();
    tree->Capture(object);
    return tree;
}

}  // namespace

void ObjectKind::Register(ObjectKind kind) { Kinds().push_back(std::move(kind)); }

void ObjectTree::Capture(const GameObject& object) {
    name = object.name;
    // Capturer appends to this list and names assets by index, so entries of an earlier capture
    // must go first.
    assets.clear();
    root = Capturer(object, assets).Record(object);
}

std::unique_ptr<GameObject> ObjectTree::Build(Layout layout) const { return Builder(*this, layout).Build(); }

Shared<Prefab> Prefab::Of(const GameObject& object) { return Captured<Prefab>(object); }
Ref<GameObject> Prefab::Instantiate() const { return Instantiate(scenes::Active()); }
Shared<SceneAsset> SceneAsset::Of(const GameObject& scene) { return Captured<SceneAsset>(scene); }

GameObject& FindNear(GameObject& from, std::string_view path) {
    if (path == ".") return from;
    if (path == ".." && from.Parent()) return *from.Parent();
    // Looks below each object before comparing its own name, then moves one parent up. From a
    // button in a panel, "Title" finds the title beside the button before one elsewhere in the
    // scene. A ".." without a parent also ends up here.
    for (GameObject* around = &from; around; around = around->Parent()) {
        if (const auto found = around->FindBelow(path)) return *found;
        if (around->name == path) return *around;
    }
    throw std::invalid_argument(fmt::format("no object '{}'", path));
}

}  // namespace engine
