#include "engine/records/Json.h"

#include <fmt/format.h>

#include <array>
#include <charconv>
#include <cmath>
#include <cstring>

namespace engine {
namespace {

/// Whether none of eight bytes is a control character, a quote or a backslash: most texts pass eight at a time.
bool IsPlain(const char* bytes) {
    constexpr std::uint64_t ones = 0x0101010101010101;
    std::uint64_t eight = 0;
    std::memcpy(&eight, bytes, sizeof eight);
    const auto hasBelow = [](std::uint64_t each, std::uint64_t limit) {
        return (each - ones * limit) & ~each & ones * 0x80;
    };
    return !(hasBelow(eight, ' ') | hasBelow(eight ^ ones * '"', 1) | hasBelow(eight ^ ones * '\\', 1));
}

/// Gathers the many small pieces of a text before they go into its string, which is slow to take them one by one.
class Output {
public:
    explicit Output(std::string& text) : text(text) {}

    Output& operator+=(char letter) {
        if (filled == pieces.size()) Flush();
        pieces[filled++] = letter;
        return *this;
    }
    Output& operator+=(std::string_view piece) {
        if (piece.size() > pieces.size() - filled) Flush();
        if (piece.size() > pieces.size()) text += piece;
        else filled += piece.copy(pieces.data() + filled, piece.size());
        return *this;
    }
    char back() const { return filled ? pieces[filled - 1] : text.back(); }
    void Flush() { text.append(pieces.data(), std::exchange(filled, 0)); }

private:
    std::string& text;
    std::array<char, 4096> pieces;
    std::size_t filled = 0;
};

struct Writer {
    Output json;
    Form form;
    const Links& links;

    void Value(const void* value, const Type& type) {
        switch (type.kind) {
            case Type::Int: return Number(*static_cast<const int*>(value));
            case Type::Int64: return Number(*static_cast<const std::int64_t*>(value));
            case Type::Float: return Number(*static_cast<const float*>(value));
            case Type::Double: return Number(*static_cast<const double*>(value));
            case Type::Bool: return void(json += *static_cast<const bool*>(value) ? "true" : "false");
            case Type::Text: return Text(*static_cast<const std::string*>(value));
            case Type::Reference: return Reference(type.get(value));
            case Type::AssetReference: return Reference(type.getAsset(value));
            case Type::Optional: return Optional(type.items(value), *type.item);
            case Type::List: return List(value, type, [](std::size_t) { return true; });
            case Type::Dictionary: return Dictionary(value, type);
            case Type::Record: return Record(value, type);
        }
    }
    void Reference(const Object* object) {
        if (object && links.nameObject) Text(links.nameObject(*object));
        else json += "null";
    }
    void Reference(const Shared<Asset>& asset) {
        if (asset && links.nameAsset) Text(links.nameAsset(asset));
        else json += "null";
    }
    void Optional(const Items& items, const Type& type) {
        if (items.count) Value(items.first, type);
        else json += "null";
    }
    void Record(const void* record, const Type& type) {
        json += '{';
        for (auto& field : type.fields(record)) {
            if (json.back() != '{') json += ',';
            json += '"', json += field.name, json += '"', json += ':';
            Value(At(record, field.offset), *field.type);
        }
        json += '}';
    }
    void List(const void* list, const Type& type, auto isWanted) {
        const auto [first, count] = type.items(list);
        json += '[';
        for (std::size_t i = 0; i < count; i++) {
            if (!isWanted(i)) continue;
            if (json.back() != '[') json += ',';
            Value(At(first, i * type.item->size), *type.item);
        }
        json += ']';
    }
    void Dictionary(const void* dictionary, const Type& type) {
        const auto isUsed = [&](std::size_t slot) { return type.isUsed(dictionary, slot); };
        const auto &keys = type.fields(dictionary)[0], &values = type.fields(dictionary)[1];
        if (form != Form::Plain) {
            json += "{\"keys\":";
            List(At(dictionary, keys.offset), *keys.type, isUsed);
            json += ",\"values\":";
            List(At(dictionary, values.offset), *values.type, isUsed);
        } else {
            const Type &key = *keys.type->item, &value = *values.type->item;
            const auto [firstKey, count] = keys.type->items(At(dictionary, keys.offset));
            const auto firstValue = values.type->items(At(dictionary, values.offset)).first;
            json += '{';
            for (std::size_t i = 0; i < count; i++) {
                if (!isUsed(i)) continue;
                if (json.back() != '{') json += ',';
                const char* quote = key.kind == Type::Text ? "" : "\"";
                json += quote;
                Value(At(firstKey, i * key.size), key);
                json += quote, json += ':';
                Value(At(firstValue, i * value.size), value);
            }
        }
        json += '}';
    }
    void Text(std::string_view text) {
        json += '"';
        std::size_t written = 0;
        for (std::size_t i = 0; i < text.size(); i++) {
            while (text.size() - i > sizeof(std::uint64_t) && IsPlain(&text[i])) i += sizeof(std::uint64_t);
            const auto c = static_cast<unsigned char>(text[i]);
            if (c >= ' ' && c != '"' && c != '\\') continue;
            json += text.substr(written, i - written);
            written = i + 1;
            if (c >= ' ') json += '\\', json += char(c);
            else json += fmt::format("\\u{:04x}", c);
        }
        json += text.substr(written);
        json += '"';
    }
    void Number(auto number) {
        if constexpr (std::is_floating_point_v<decltype(number)>)
            if (!std::isfinite(number)) return void(json += "null");
        char digits[32];
        json += std::string_view(digits, std::to_chars(digits, std::end(digits), number).ptr);
    }
};

}  // namespace

void WriteTo(std::string& json, const void* value, const Type& type, Form form, const Links& links) {
    Writer writer{Output(json), form, links};
    writer.Value(value, type);
    writer.json.Flush();
}

}  // namespace engine
