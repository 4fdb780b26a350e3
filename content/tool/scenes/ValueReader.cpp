#include "content/tool/scenes/ValueReader.h"

#include "engine/pictures/Texture.h"
#include "engine/ui/Icons.h"
#include "engine/ui/Phrase.h"

namespace content {

using namespace engine;

constexpr std::string_view iconWord = "icon ";
constexpr int iconPixels = 128;

void CheckIcon(const Source& name) {
    if (!name.Word().empty() && !IsIconName(name.Word())) name.Fail("no icon is called '" + name.Word() + "'");
}

static int LayerOf(const Source& value) {
    const int layer = LayerNamed(value.Word());
    if (layer < 0) value.Fail("no layer is called '" + value.Word() + "'");
    return layer;
}

static std::string MaskJson(const Source& value) {
    LayerMask mask;
    for (const Source& name : value.Items())
        mask = mask | (name.Word() == "all" ? LayerMask::All() : LayerMask::Only(LayerOf(name)));
    return Write(mask);
}

ValueReader::ValueReader(Path contentFolder) : folder(std::move(contentFolder)) {
    if (files::Exists(folder / "look.yaml"))
        if (const auto listed = Source::Open(folder, "look.yaml").Find("words"))
            for (const auto& entry : listed->Entries()) words.insert(entry);
    for (const std::string& file : files::ListBelow(folder / "texts")) {
        if (!file.ends_with(".yaml")) continue;
        for (const auto& [key, text] : Source::Open(folder, "texts/" + file).Entries())
            texts.emplace(Path(file).stem().string() + "." + key, text);
    }
}

/// A word of look.yaml stands for its value.
Source ValueReader::Meaning(const Source& value) const {
    const auto word = value.IsWord() ? words.find(value.Word()) : words.end();
    return word == words.end() ? value : word->second.IsWord() ? value.WithWord(word->second.Word()) : word->second;
}

std::string ValueReader::Json(const Sayings& said, const Type& type, void* fresh) {
    std::string json;
    if (said.empty()) return WriteTo(json, fresh, type, Form::Record), json;
    const Source& value = said.back();
    switch (type.kind) {
        case Type::Text: return Write(value.Word());
        case Type::Reference: return value.Word().empty() ? "null" : Write(value.Word());
        case Type::AssetReference: return value.IsNull() ? "null" : AssetJson(value, type);
        case Type::Optional: return value.IsNull() ? "null" : Json(said, *type.item, type.add(fresh));
        case Type::List: return ListJson(Meaning(value).Items(), type, fresh);
        case Type::Dictionary: return DictionaryJson(value, type, fresh);
        case Type::Record: return RecordJson(said, type, fresh);
        default: return Number(value, type);
    }
}

void ValueReader::ReadInto(void* value, const Type& type, const Source& source) {
    engine::ReadInto(value, type, Json({source}, type, value), Form::Record);
}

std::string ValueReader::Number(const Source& value, const Type& type) const {
    if (const int place = Split(type.words, ", ").IndexOf(value.Word()); place >= 0 && !type.words.empty())
        return Write(place);
    const std::string word = Meaning(value).Word();
    const auto number = ParseNumber(word);
    const bool isWhole = type.kind == Type::Int || type.kind == Type::Int64;
    if (type.kind == Type::Bool && (word == "true" || word == "false")) return word;
    if (type.kind != Type::Bool && number && !isWhole) return Write(*number);
    if (isWhole && number && *number == std::trunc(*number) && std::abs(*number) < 0x1p62)
        return Write(std::int64_t(*number));
    if (type.kind == Type::Int && LayerNamed(word) >= 0) return Write(LayerNamed(word));
    value.Fail(fmt::format("'{}': expected {}", word, type.words.empty() ? KindOf(type) : type.words));
}

std::string ValueReader::ListJson(const std::vector<Source>& items, const Type& type, void* fresh) {
    List<std::string> parts;
    for (const Source& item : items) parts.push_back(Json({item}, *type.item, type.add(fresh)));
    return "[" + Join(parts, ",") + "]";
}

std::string ValueReader::DictionaryJson(const Source& value, const Type& type, void* fresh) {
    std::vector<Source> keys, values;
    for (const auto& [key, item] : value.Entries()) keys.push_back(item.WithWord(key)), values.push_back(item);
    const auto list = [&](const std::vector<Source>& items, const Field& field) {
        return ListJson(items, *field.type, At(fresh, field.offset));
    };
    return fmt::format(R"({{"keys":{},"values":{}}})", list(keys, type.fields(fresh)[0]),
                       list(values, type.fields(fresh)[1]));
}

/// A record is its fields by name, a list of them in their order, or one value for all of them.
std::string ValueReader::RecordJson(const Sayings& said, const Type& type, void* fresh) {
    if (!said.back().IsMap()) {
        if (&type == &typeOf<Color> && Meaning(said.back()).IsWord()) return ColorJson(said.back());
        if (&type == &typeOf<LayerMask>) return MaskJson(Meaning(said.back()));
        if (&type == &typeOf<Phrase>) return PhraseJson(said.back());
        if (&type == &typeOf<Action>) return ActionJson(said.back());
    }
    const auto& fields = type.fields(fresh);
    List<Sayings> byField(fields.size());
    for (const Source& saying : said) {
        const Source value = Meaning(saying);
        if (value.IsWord()) {
            byField.assign(fields.size(), {value});
        } else if (value.IsList()) {
            const auto items = value.Items();
            if (items.size() > fields.size()) value.Fail(fmt::format("expected {} values at most", fields.size()));
            for (std::size_t i = 0; i < items.size(); ++i) byField[i].push_back(items[i]);
        } else {
            for (const auto& [name, part] : value.Entries()) {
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
std::string ValueReader::ColorJson(const Source& value) const {
    const auto parts = Split(Meaning(value).Word(), " ");
    const auto color = Color::Parse(Meaning(value.WithWord(parts[0])).Word());
    const auto percent = parts.size() == 1         ? 100
                         : parts[1].ends_with('%') ? ParseNumber(Replace(parts[1], "%", ""))
                                                   : std::nullopt;
    if (!color || !percent || parts.size() > 2) value.Fail("'" + value.Word() + "' is no colour");
    return Write(color->WithAlpha(color->a * float(*percent / 100)));
}

std::string ValueReader::PhraseJson(const Source& value) const {
    const std::string key = value.Word();
    if (key.empty()) return Write(Phrase());
    const auto text = texts.find(key);
    if (text == texts.end()) value.Fail("no text '" + key + "'");
    const auto languages = text->second.Items();
    if (languages.size() != 2) text->second.Fail("'" + key + "' needs an English and a Thai text");
    return Write(Phrase{key, languages[0].Word(), languages[1].Word()});
}

std::string ValueReader::ActionJson(const Source& value) {
    List<std::string> steps;
    for (const Source& step : value.Items()) steps.push_back(step.Word());
    const Action action{Join(steps, "; ")};
    try {
        action.Check();
    } catch (const std::invalid_argument& error) {
        value.Fail(error.what());
    }
    for (const std::string& event : action.Events()) sentEvents.emplace(event, value.Place());
    return Write(action);
}

std::string ValueReader::AssetJson(const Source& value, const Type& type) {
    const AssetClass& known = AssetClass::Of(*type.assetClass);
    const std::string key = known.name + " " + (value.IsWord() ? value.Word() : value.Place());
    if (!assetPlaces.contains(key)) {
        assets.push_back(MakeAsset(value, known));
        assetPlaces[key] = assets.Count() - 1;
    }
    return Write(std::to_string(assetPlaces[key]));
}

/// An asset is a file of the content folder, or is written out with its fields and, if it needs one, its `name`.
Shared<Asset> ValueReader::MakeAsset(const Source& value, const AssetClass& known) {
    const Shared<Asset> asset = known.create();
    if (const auto texture = asset.As<Texture>(); texture && value.IsWord() && value.Word().starts_with(iconWord)) {
        texture->name = value.Word().substr(iconWord.size());
        CheckIcon(value.WithWord(texture->name));
        texture->SetPixels(IconPicture(texture->name, iconPixels));
        return asset;
    }
    const Path file = value.IsWord() ? folder / value.Word() : Path();
    if (value.IsWord() && !files::Exists(file)) value.Fail("there is no file " + value.Word());
    asset->name = file.stem();
    if (const auto texture = asset.As<Texture>(); texture && value.IsWord()) {
        if (!texture->SetFile(files::Read(file))) value.Fail(value.Word() + " is no picture");
        return asset;
    }
    if (const auto text = asset.As<TextAsset>()) return text->text = files::ReadText(folder / value.Word()), asset;

    const Links links{.findAsset = [&](std::string_view place) { return assets[ParseInt(place).value()]; }};
    const auto& fields = known.type->fields(known.whole(*asset));
    for (const auto& [name, part] : (value.IsWord() ? Source::Open(folder, value.Word()) : value).Entries()) {
        const auto field = std::ranges::find(fields, name, &Field::name);
        if (field == fields.end() && name != "name") part.Fail(known.name + " has no field '" + name + "'");
        if (field == fields.end()) {
            asset->name = part.Word();
            continue;
        }
        const std::string json = Json({part}, *field->type, At(known.whole(*known.create()), field->offset));
        engine::ReadInto(At(known.whole(*asset), field->offset), *field->type, json, Form::Record, links);
    }
    return asset;
}

}  // namespace content
