/*
 * Turns what people wrote for a field into the JSON that the engine reads back. Json chooses by
 * the kind of the type, and lists, dictionaries, records and assets call it again for their parts.
 * Along with what was said goes `fresh`, a default value of the same type, from which everything
 * left unsaid is written. Words of look.yaml are replaced on the way by Meaning. Assets and sent
 * events gather in the reader, so one reader has to serve all values whose JSON refers to the same
 * asset list.
 */
#include "content/tool/scenes/ValueReader.h"

#include "engine/pictures/Texture.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Phrase.h"

namespace content {

using namespace engine;

constexpr std::string_view iconWord = "icon ";
constexpr int iconPixels = 128;

// An empty name passes, as a field may have no icon.
void CheckIcon(const Entry& name) {
    if (!name.Text().empty() && !IsIconName(name.Text())) name.Fail("no icon is called '" + name.Text() + "'");
}

static int LayerOf(const Entry& value) {
    const int layer = LayerNamed(value.Text());
    if (layer < 0) value.Fail("no layer is called '" + value.Text() + "'");
    return layer;
}

// One layer or a list of them; "all" stands for every layer. Masks are joined, so order and
// repeats make no difference.
static std::string MaskJson(const Entry& value) {
    LayerMask mask;
    for (const Entry& name : value.Items())
        mask = mask | (name.Text() == "all" ? LayerMask::All() : LayerMask::Only(LayerOf(name)));
    return Write(mask);
}

// look.yaml may be missing. A text's key begins with the stem of its file: `start` in
// texts/menu.yaml becomes "menu.start". Where two entries come to the same key, the first one read
// stays.
ValueReader::ValueReader(Path contentFolder) : folder(std::move(contentFolder)) {
    if (files::Exists(folder / "look.yaml"))
        if (const auto listed = Entry::Load(folder, "look.yaml").Find("words"))
            for (const auto& entry : listed->Pairs()) words.insert(entry);
    for (const std::string& file : files::ListBelow(folder / "texts")) {
        if (!file.ends_with(".yaml")) continue;
        for (const auto& [key, text] : Entry::Load(folder, "texts/" + file).Pairs())
            texts.emplace(Path(file).stem().string() + "." + key, text);
    }
}

/// A word of look.yaml stands for its value.
Entry ValueReader::Meaning(const Entry& value) const {
    const auto word = value.IsText() ? words.find(value.Text()) : words.end();
    // A text is given the place where the word was used, so that a mistake points there; a list or
    // map keeps its place in look.yaml. Each call takes one step only.
    return word == words.end() ? value : word->second.IsText() ? value.WithText(word->second.Text()) : word->second;
}

std::string ValueReader::Json(const Sayings& said, const Type& type, void* fresh) {
    std::string json;
    // Nothing was said, so the default is written as it stands.
    if (said.empty()) return WriteTo(json, fresh, type, Form::Record), json;
    const Entry& value = said.back();
    switch (type.kind) {
        case Type::Text: return Write(value.Text());
        case Type::Reference: return value.Text().empty() ? "null" : Write(value.Text());
        case Type::AssetReference: return value.IsNull() ? "null" : AssetJson(value, type);
        // All sayings are passed on, not just the last, so that a record inside an optional still
        // takes parts from its templates.
        case Type::Optional: return value.IsNull() ? "null" : Json(said, *type.item, type.add(fresh));
        case Type::List: return ListJson(Meaning(value).Items(), type, fresh);
        case Type::Dictionary: return DictionaryJson(value, type, fresh);
        case Type::Record: return RecordJson(said, type, fresh);
        default: return Number(value, type);
    }
}

// The value serves as its own `fresh`: record fields that the source leaves out keep what they
// held. The JSON is complete before anything is read back into the value.
void ValueReader::ReadInto(void* value, const Type& type, const Entry& source) {
    engine::ReadInto(value, type, Json({source}, type, value), Form::Record);
}

// The type's own words come first and give their position: with the words "Left, Center, Right",
// "Center" gives 1. Then come words of look.yaml, numbers, and for an Int the names of layers.
std::string ValueReader::Number(const Entry& value, const Type& type) const {
    if (const int place = Split(type.words, ", ").IndexOf(value.Text()); place >= 0 && !type.words.empty())
        return Write(place);
    const std::string word = Meaning(value).Text();
    const auto number = ParseNumber(word);
    const bool isWhole = type.kind == Type::Int || type.kind == Type::Int64;
    if (type.kind == Type::Bool && (word == "true" || word == "false")) return word;
    if (type.kind != Type::Bool && number && !isWhole) return Write(*number);
    // Below 2 to the power of 62 the cast to 64 bits cannot overflow. "3.0" passes as 3, while
    // "2.5" goes on to the mistake below.
    if (isWhole && number && *number == std::trunc(*number) && std::abs(*number) < 0x1p62)
        return Write(std::int64_t(*number));
    if (type.kind == Type::Int && LayerNamed(word) >= 0) return Write(LayerNamed(word));
    value.Fail(fmt::format("'{}': expected {}", word, type.words.empty() ? KindOf(type) : type.words));
}

std::string ValueReader::ListJson(const std::vector<Entry>& items, const Type& type, void* fresh) {
    List<std::string> parts;
    // Every item gets an element of its own from `add`, since Json spoils the one it is given.
    for (const Entry& item : items) parts.push_back(Json({item}, *type.item, type.add(fresh)));
    return "[" + Join(parts, ",") + "]";
}

std::string ValueReader::DictionaryJson(const Entry& value, const Type& type, void* fresh) {
    std::vector<Entry> keys, values;
    // Keys have no Entry of their own, so each borrows the place of its item for mistakes. Both
    // lists are filled together, which keeps key and value at the same index.
    for (const auto& [key, item] : value.Pairs()) keys.push_back(item.WithText(key)), values.push_back(item);
    const auto list = [&](const std::vector<Entry>& items, const Field& field) {
        return ListJson(items, *field.type, At(fresh, field.offset));
    };
    return fmt::format(R"({{"keys":{},"values":{}}})", list(keys, type.fields(fresh)[0]),
                       list(values, type.fields(fresh)[1]));
}

/// A record is its fields by name, a list of them in their order, or one value for all of them.
std::string ValueReader::RecordJson(const Sayings& said, const Type& type, void* fresh) {
    // These four types have a short form of their own. It counts only when the last saying is no
    // map, and then earlier sayings have no part in it.
    if (!said.back().IsMap()) {
        if (&type == &typeOf<Color> && Meaning(said.back()).IsText()) return ColorJson(said.back());
        if (&type == &typeOf<LayerMask>) return MaskJson(Meaning(said.back()));
        if (&type == &typeOf<Phrase>) return PhraseJson(said.back());
        if (&type == &typeOf<Action>) return ActionJson(said.back());
    }
    const auto& fields = type.fields(fresh);
    // Gathers for each field what was said of it, oldest first. If a template says {x: 1, y: 2}
    // and the file {y: 5}, x holds 1 and y holds 2 and 5; for a number the last counts, so y
    // becomes 5.
    List<Sayings> byField(fields.size());
    for (const Entry& saying : said) {
        const Entry value = Meaning(saying);
        if (value.IsText()) {
            // One text for all fields replaces whatever earlier sayings gave, where lists and maps
            // add to it.
            byField.assign(fields.size(), {value});
        } else if (value.IsList()) {
            const auto items = value.Items();
            if (items.size() > fields.size()) value.Fail(fmt::format("expected {} values at most", fields.size()));
            // A shorter list leaves the remaining fields to earlier sayings or the default.
            for (std::size_t i = 0; i < items.size(); ++i) byField[i].push_back(items[i]);
        } else {
            for (const auto& [name, part] : value.Pairs()) {
                const auto field = std::ranges::find(fields, name, &Field::name);
                if (field == fields.end()) part.Fail("no field '" + name + "' here");
                byField[field - fields.begin()].push_back(part);
            }
        }
    }
    List<std::string> parts;
    for (std::size_t i = 0; i < fields.size(); ++i)
        parts.push_back(
            fmt::format("\"{}\":{}", fields[i].name, Json(byField[i], *fields[i].type, At(fresh, fields[i].offset))));
    return "{" + Join(parts, ",") + "}";
}

/// "navy", "#003768", or either with how opaque it is: "navy 40%".
std::string ValueReader::ColorJson(const Entry& value) const {
    // Looked up twice: first the whole text may be a word, then its first part. "navy 40%" is
    // split into "navy" and "40%", and "navy" is looked up alone.
    const auto parts = Split(Meaning(value).Text(), " ");
    const auto color = Color::Parse(Meaning(value.WithText(parts[0])).Text());
    const auto percent = parts.size() == 1         ? 100
                         : parts[1].ends_with('%') ? ParseNumber(Replace(parts[1], "%", ""))
                                                   : std::nullopt;
    if (!color || !percent || parts.size() > 2) value.Fail("'" + value.Text() + "' is no colour");
    // The percentage scales the alpha that the colour already has: 40% of an alpha of 0.5 gives
    // 0.2.
    return Write(color->WithAlpha(color->a * float(*percent / 100)));
}

/// The places for values in it: "{0}" and the like.
static std::set<std::string> PlacesIn(const std::string& text) {
    // Each place is kept without its closing brace: "{0} of {1}" gives "{0" and "{1". Being a set,
    // it lets a translation change their order or repeat them.
    std::set<std::string> places;
    for (std::size_t at = text.find('{'); at != std::string::npos; at = text.find('{', at + 1))
        places.insert(text.substr(at, text.find('}', at) - at));
    return places;
}

static Phrase ReadPhrase(const std::string& key, const Entry& text) {
    const auto languages = text.Items();
    if (languages.size() != 2) text.Fail("'" + key + "' needs an English and a Thai text");
    if (PlacesIn(languages[0].Text()) != PlacesIn(languages[1].Text()))
        text.Fail("'" + key + "' has other {places} in Thai than in English");
    return {key, languages[0].Text(), languages[1].Text()};
}

List<Phrase> ValueReader::Phrases() const {
    List<Phrase> phrases;
    for (const auto& [key, text] : texts) phrases.push_back(ReadPhrase(key, text));
    return phrases;
}

std::string ValueReader::PhraseJson(const Entry& value) const {
    const std::string key = value.Text();
    if (key.empty()) return Write(Phrase());
    const auto text = texts.find(key);
    if (text == texts.end()) value.Fail("no text '" + key + "'");
    return Write(ReadPhrase(key, text->second));
}

std::string ValueReader::ActionJson(const Entry& value) {
    List<std::string> steps;
    for (const Entry& step : value.Items()) steps.push_back(step.Text());
    // A list of steps becomes one text: the items `a` and `b` give "a; b".
    const Action action{Join(steps, "; ")};
    try {
        action.Check();
    } catch (const std::invalid_argument& error) {
        value.Fail(error.what());
    }
    // An event sent from several places keeps the first.
    for (const std::string& event : action.Events()) sentEvents.emplace(event, value.Where());
    return Write(action);
}

std::string ValueReader::AssetJson(const Entry& value, const Type& type) {
    const AssetClass& known = AssetClass::Of(*type.assetClass);
    // The class is part of the key, because one file may be read as different classes. An asset
    // written out is known by its place, so all that take it from the same template share one.
    const std::string key = known.name + " " + (value.IsText() ? value.Text() : value.Where());
    if (!assetPlaces.contains(key)) {
        assets.push_back(MakeAsset(value, known));
        // The index is taken after the push: MakeAsset may itself have added assets that this one
        // refers to, and these stand before it.
        assetPlaces[key] = assets.Count() - 1;
    }
    return Write(std::to_string(assetPlaces[key]));
}

/// An asset is a file of the content folder, or is written out with its fields and, if it needs one, its `name`.
Shared<Asset> ValueReader::MakeAsset(const Entry& value, const AssetClass& known) {
    const Shared<Asset> asset = known.create();
    // Has to come before the check for a file, since "icon ..." names none.
    if (const auto texture = asset.As<Texture>(); texture && value.IsText() && value.Text().starts_with(iconWord)) {
        texture->name = value.Text().substr(iconWord.size());
        CheckIcon(value.WithText(texture->name));
        texture->SetPixels(IconPicture(texture->name, iconPixels));
        return asset;
    }
    const Path file = value.IsText() ? folder / value.Text() : Path();
    if (value.IsText() && !files::Exists(file)) value.Fail("there is no file " + value.Text());
    asset->name = file.stem();
    if (const auto texture = asset.As<Texture>(); texture && value.IsText()) {
        if (!texture->SetFile(files::Read(file))) value.Fail(value.Text() + " is no picture");
        return asset;
    }
    if (const auto text = asset.As<TextAsset>()) return text->text = files::ReadText(folder / value.Text()), asset;

    // The JSON names an asset by its index in `assets`; this turns it back into the asset while
    // the fields are read.
    const Links links{.findAsset = [&](std::string_view place) { return assets[ParseInt(place).value()]; }};
    const auto& fields = known.type->fields(known.whole(*asset));
    for (const auto& [name, part] : (value.IsText() ? Entry::Load(folder, value.Text()) : value).Pairs()) {
        const auto field = std::ranges::find(fields, name, &Field::name);
        if (field == fields.end() && name != "name") part.Fail(known.name + " has no field '" + name + "'");
        // `name` sets the asset's own name only where the class has no field called that.
        if (field == fields.end()) {
            asset->name = part.Text();
            continue;
        }
        // The defaults come from a second new asset, because Json spoils them; it lives until the
        // end of this statement. The asset being made gets only the finished JSON.
        const std::string json = Json({part}, *field->type, At(known.whole(*known.create()), field->offset));
        engine::ReadInto(At(known.whole(*asset), field->offset), *field->type, json, Form::Record, links);
    }
    return asset;
}

}  // namespace content
