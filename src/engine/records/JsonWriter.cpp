/*
 * Writes a value as JSON by following its Type. Writer::Value picks a method by kind, and the
 * methods for containers call it again for what they hold. The pieces go through Output, which
 * collects them in a fixed buffer and appends them to the caller's string when the buffer is full.
 * WriteTo sets this up and has to flush at the end, because Output does not do so by itself.
 */
#include "engine/records/Json.h"

#include <fmt/format.h>

#include <array>
#include <charconv>
#include <cmath>
#include <cstring>

namespace engine {
namespace {

using std::string_view_literals::operator""sv;

/// Whether none of eight bytes is a control character, a quote or a backslash: most texts pass eight at a time.
bool IsPlain(const char* bytes) {
    constexpr std::uint64_t ones = 0x0101010101010101;
    std::uint64_t eight = 0;
    std::memcpy(&eight, bytes, sizeof eight);
    // Sets the top bit of a byte that is below the limit. A newline, 0x0a, minus 0x20 wraps to
    // 0xea and is found; the letter a, 0x61, gives 0x41 and is not. `~each` leaves out bytes from
    // 0x80 up, so UTF-8 letters pass. A borrow can mark a neighbour wrongly, but only next to a
    // real hit, so the answer for all eight holds.
    const auto hasBelow = [](std::uint64_t each, std::uint64_t limit) {
        return (each - ones * limit) & ~each & ones * 0x80;
    };
    // The exclusive or turns the byte looked for into 0, the one value below 1.
    return !(hasBelow(eight, ' ') | hasBelow(eight ^ ones * '"', 1) | hasBelow(eight ^ ones * '\\', 1));
}

/// Gathers the many small pieces of a text before they go into its string, which is slow to take them one by one.
class Output {
public:
    explicit Output(std::string& text) : text(text) {}

    /// Letters and texts, one after the other.
    void Add(const auto&... pieces) {
        // With 4000 bytes gathered, 200 more do not fit into the 96 left, so the buffer is flushed
        // first. Pieces larger than the whole buffer go straight to the text; the flush before
        // them keeps the order.
        const std::size_t size = (SizeOf(pieces) + ...);
        if (size > gathered.size() - filled) Flush();
        if (size > gathered.size()) ((text += pieces), ...);
        else (Gather(pieces), ...);
    }
    void Flush() { text.append(gathered.data(), std::exchange(filled, 0)); }

private:
    static std::size_t SizeOf(char) { return 1; }
    static std::size_t SizeOf(std::string_view piece) { return piece.size(); }
    void Gather(char letter) { gathered[filled++] = letter; }
    void Gather(std::string_view piece) { filled += piece.copy(gathered.data() + filled, piece.size()); }

    std::string& text;
    std::array<char, 4096> gathered;
    std::size_t filled = 0;
};

struct Writer {
    Output json;
    Form form;
    const Links& links;

    // The pointer carries no type of its own, so `type` must be the one the value really has.
    void Value(const void* value, const Type& type) {
        switch (type.kind) {
            case Type::Int: return Number(*static_cast<const int*>(value));
            case Type::Int64: return Number(*static_cast<const std::int64_t*>(value));
            case Type::Float: return Number(*static_cast<const float*>(value));
            case Type::Double: return Number(*static_cast<const double*>(value));
            case Type::Bool: return json.Add(*static_cast<const bool*>(value) ? "true"sv : "false"sv);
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
        else json.Add("null"sv);
    }
    void Reference(const Shared<Asset>& asset) {
        if (asset && links.nameAsset) Text(links.nameAsset(asset));
        else json.Add("null"sv);
    }
    void Optional(const Items& items, const Type& type) {
        if (items.count) Value(items.first, type);
        else json.Add("null"sv);
    }
    void Record(const void* record, const Type& type) {
        json.Add('{');
        std::string_view comma;
        for (auto& field : type.fields(record)) {
            // The comma is empty for the first field and "," from then on. Names are written as
            // they stand, without escapes.
            json.Add(std::exchange(comma, ","), '"', field.name, '"', ':');
            Value(At(record, field.offset), *field.type);
        }
        json.Add('}');
    }
    void List(const void* list, const Type& type, auto isWanted) {
        const auto [first, count] = type.items(list);
        json.Add('[');
        std::string_view comma;
        for (std::size_t i = 0; i < count; i++) {
            // Skipped items must not use up the comma, so the check comes first.
            if (!isWanted(i)) continue;
            json.Add(std::exchange(comma, ","));
            Value(At(first, i * type.item->size), *type.item);
        }
        json.Add(']');
    }
    void Dictionary(const void* dictionary, const Type& type) {
        // A dictionary can have slots that are not in use. Keys and values are filtered by the
        // same slots, so they stay paired: with a, an unused slot and c, both lists get two items.
        const auto isUsed = [&](std::size_t slot) { return type.isUsed(dictionary, slot); };
        const auto &keys = type.fields(dictionary)[0], &values = type.fields(dictionary)[1];
        // Record and Database are written alike; they differ in reading.
        if (form != Form::Plain) {
            json.Add("{\"keys\":"sv);
            List(At(dictionary, keys.offset), *keys.type, isUsed);
            json.Add(",\"values\":"sv);
            List(At(dictionary, values.offset), *values.type, isUsed);
        } else {
            const Type &key = *keys.type->item, &value = *values.type->item;
            const auto [firstKey, count] = keys.type->items(At(dictionary, keys.offset));
            const auto firstValue = values.type->items(At(dictionary, values.offset)).first;
            // A text brings its own quotes. Another key gets them here, as JSON wants: 7 becomes
            // "7".
            const auto quote = key.kind == Type::Text ? ""sv : "\""sv;
            json.Add('{');
            std::string_view comma;
            for (std::size_t i = 0; i < count; i++) {
                if (!isUsed(i)) continue;
                json.Add(std::exchange(comma, ","), quote);
                Value(At(firstKey, i * key.size), key);
                json.Add(quote, ':');
                Value(At(firstValue, i * value.size), value);
            }
        }
        json.Add('}');
    }
    void Text(std::string_view text) {
        json.Add('"');
        std::size_t written = 0;
        // Unescaped stretches are added whole, and `written` is where the pending one begins.
        // Eight bytes are skipped only while more than eight remain, so there is still a byte at
        // `i` to look at afterwards.
        for (std::size_t i = 0; i < text.size(); i++) {
            while (text.size() - i > sizeof(std::uint64_t) && IsPlain(&text[i])) i += sizeof(std::uint64_t);
            // Where char is signed, bytes from 0x80 up would be negative and be taken for control
            // characters.
            const auto c = static_cast<unsigned char>(text[i]);
            if (c >= ' ' && c != '"' && c != '\\') continue;
            json.Add(text.substr(written, i - written));
            written = i + 1;
            if (c >= ' ') json.Add('\\', char(c));
            else json.Add(fmt::format("\\u{:04x}", c));
        }
        json.Add(text.substr(written), '"');
    }
    void Number(auto number) {
        // JSON has no infinity and no NaN. When null is read back, the number keeps its default.
        if constexpr (std::is_floating_point_v<decltype(number)>)
            if (!std::isfinite(number)) return json.Add("null"sv);
        char digits[32];
        // std::to_chars gives the shortest digits that read back as the same number. Since the
        // type is kept, a float of 0.1 is written as 0.1 and not with the extra digits of a
        // double. The longest result takes 24 characters.
        json.Add(std::string_view(digits, std::to_chars(digits, std::end(digits), number).ptr));
    }
};

}  // namespace

void WriteTo(std::string& json, const void* value, const Type& type, Form form, const Links& links) {
    Writer writer{Output(json), form, links};
    writer.Value(value, type);
    writer.json.Flush();
}

}  // namespace engine
