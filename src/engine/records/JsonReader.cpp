/*
 * Reads JSON straight into a record described by a Type, without building a tree first. The Boost
 * parser calls the on_ methods, which pass what they find through Try to the private steps.
 * `place` and `type` say where the next value goes: Key sets them for a field, Next for an item of
 * a list, and `levels` remembers the containers that are open. A step refuses a value by throwing;
 * Try turns that into a parser error, and ReadInto then clears the value and throws JsonError with
 * the place.
 */
#include "engine/records/Json.h"

#include <boost/json/basic_parser_impl.hpp>
#include <charconv>

namespace engine {
namespace {

constexpr std::size_t deepestNesting = 100;

/// Puts what the parser finds straight into a record.
class Reader {
public:
    Reader(void* value, const Type& type, Form form, const Links& links)
        : place(value), type(&type), form(form), links(links) {}

    std::string reason;  ///< why a value was refused

    /// Where the reader stands, as in "products[3].price".
    std::string Path() const {
        std::string path;
        for (auto& level : levels) {
            // In a list that comes as an array, the item being read is the one added last: with
            // four items so far the path says [3].
            const auto count = level.type->items ? level.type->items(level.object).count : 0;
            if (count) path += '[' + std::to_string(count - 1) + ']';
            // `next` has already moved past the field being read, hence the minus one. It is 0
            // while no field has been met.
            if (level.next)
                path.append(path.empty() ? "" : ".").append(level.type->fields(level.object)[level.next - 1].name);
        }
        return path;
    }

    // What boost::json::basic_parser calls. Texts with escapes come in parts.
    using Error = boost::json::error_code;
    using View = boost::json::string_view;
    // Minus one is the largest std::size_t, so sizes have no limit of their own; nesting is
    // limited in ReadInto.
    static constexpr std::size_t max_object_size = -1, max_array_size = -1, max_key_size = -1, max_string_size = -1;
    bool on_document_begin(Error&) { return true; }
    bool on_document_end(Error&) { return true; }
    bool on_array_begin(Error& e) { return Try(e, &Reader::Begin, true); }
    bool on_array_end(std::size_t, Error& e) { return Try(e, &Reader::End); }
    bool on_object_begin(Error& e) { return Try(e, &Reader::Begin, false); }
    bool on_object_end(std::size_t, Error& e) { return Try(e, &Reader::End); }
    bool on_key_part(View part, std::size_t, Error&) { return parts.append(part.data(), part.size()), true; }
    bool on_key(View last, std::size_t, Error& e) { return Try(e, &Reader::Key, Whole(last)); }
    bool on_string_part(View part, std::size_t, Error&) { return parts.append(part.data(), part.size()), true; }
    bool on_string(View last, std::size_t, Error& e) { return Try(e, &Reader::Text, Whole(last)); }
    bool on_number_part(View, Error&) { return true; }
    bool on_int64(std::int64_t number, View, Error& e) { return Try(e, &Reader::Number<std::int64_t>, number); }
    // Boost calls this for whole numbers beyond the range of std::int64_t. As a double, such a
    // number still fits a Float or Double field, while Number refuses it for whole number fields.
    bool on_uint64(std::uint64_t number, View, Error& e) { return Try(e, &Reader::Number<double>, double(number)); }
    // `text` holds the complete number because ReadInto hands over the JSON in one piece. If
    // std::from_chars finds it out of range, Boost's number stays.
    bool on_double(double number, View text, Error& e) {
        // Boost's own number can be off by its last bit: a stored value would change when it is read and written.
        std::from_chars(text.data(), text.data() + text.size(), number);
        return Try(e, &Reader::Number<double>, number);
    }
    bool on_bool(bool value, Error& e) { return Try(e, &Reader::Bool, value); }
    bool on_null(Error& e) { return Try(e, &Reader::Null); }
    bool on_comment_part(View, Error&) { return true; }
    bool on_comment(View, Error&) { return true; }

private:
    struct Level {
        const Type* type;
        void* object;
        bool isMended;         ///< a list that came as an object
        std::size_t next = 0;  ///< the field expected next: most texts keep the declared order
    };
    std::vector<Level> levels;
    void* place;
    const Type* type;  ///< of the value at `place`; none where nobody wants it
    Form form;
    const Links& links;
    std::size_t ignored = 0;     ///< how deep the parser is in something that nobody wants
    std::size_t gaps = 100'000;  ///< so many missing items are filled in: a stray number must not fill the memory
    std::string parts, whole;

    // The parser reports failures as error codes, so an exception ends here: its message is kept
    // in `reason`, and false stops the parser. The arguments take their types from `step` alone,
    // so that they convert to what it expects.
    template <class... A> bool Try(Error& error, void (Reader::*step)(A...), std::type_identity_t<A>... arguments) {
        try {
            (this->*step)(arguments...);
            return true;
        } catch (const std::exception& e) {
            reason = e.what();
            error = boost::json::error::exception;
            return false;
        }
    }
    // A text in one piece is passed on without a copy. Otherwise the parts move to `whole`, which
    // keeps the view valid during the step, and `parts` is left empty for the next text. This has
    // to run for unwanted values too, or their parts would end up in the next key.
    std::string_view Whole(View last) {
        if (parts.empty()) return {last.data(), last.size()};
        whole = std::exchange(parts, {}).append(last.data(), last.size());
        return whole;
    }

    /// Turns to the place of the next value; false where nobody wants it.
    bool Next() {
        // In a list, each value first gets a new item to go into. For a field, a dictionary entry
        // or a mended list, Key has already set the place.
        if (ignored) return false;
        if (!levels.empty() && levels.back().type->items && !levels.back().isMended) {
            place = levels.back().type->add(levels.back().object);
            type = levels.back().type->item;
        }
        return type;
    }
    // Steps into optionals by giving them a value to fill. Null goes through Next instead, so it
    // empties the optional rather than filling it.
    bool NextValue() {
        if (!Next()) return false;
        while (type->kind == Type::Optional) place = type->add(place), type = type->item;
        return true;
    }
    void Expect(bool isFit) {
        if (!isFit) throw std::invalid_argument(std::string("expected: ") + KindOf(*type));
    }

    void Begin(bool isArray) {
        // From here on `ignored` counts nested beginnings and ends, until the container that
        // nobody wants is closed again.
        if (!NextValue()) return void(ignored++);
        const bool isList = type->kind == Type::List;
        const bool isMended = isList && !isArray && form == Form::Database;
        // A list needs an array, a dictionary or record needs an object. The one exception is a
        // list that comes as an object in the Database form.
        Expect(type->kind >= Type::List && (isList == isArray || isMended));
        // Lists and dictionaries start empty, so defaults do not mix with what is read. A record
        // is left alone, because its missing keys keep their defaults.
        if (type->kind != Type::Record) type->clear(place);
        levels.push_back({type, place, isMended});
    }
    void End() {
        if (ignored) return void(ignored--);
        // Runs once the container is complete and before its level is popped, so the path of an
        // error thrown here still includes it.
        if (levels.back().type->adopt) levels.back().type->adopt(levels.back().object, form == Form::Database);
        levels.pop_back();
    }
    void Key(std::string_view name) {
        if (ignored) return;
        auto& level = levels.back();
        if (level.isMended) return MendedItem(level, name);
        const auto& fields = level.type->fields(level.object);
        if (level.type->kind == Type::Dictionary && form == Form::Plain)
            return NewKey(level.object, fields[0], fields[1], name);
        // Tries the expected field first and otherwise searches from the start. With fields a, b,
        // c and keys a, c, b, the first key fits at once and the other two are searched for. An
        // unknown key leaves `type` null, which makes the next value ignored.
        if (level.next == fields.size() || fields[level.next].name != name)
            for (level.next = 0; level.next < fields.size() && fields[level.next].name != name;) level.next++;
        type = nullptr;
        if (level.next == fields.size()) return;
        type = fields[level.next].type;
        place = At(level.object, fields[level.next++].offset);
    }
    // A key and its value are added together, so the two lists stay the same length. JSON keys are
    // texts, so whole number keys are parsed from them; other kinds of key are refused.
    void NewKey(void* dictionary, const Field& keys, const Field& values, std::string_view name) {
        void* key = keys.type->add(At(dictionary, keys.offset));
        if (keys.type->item->kind == Type::Text) *static_cast<std::string*>(key) = name;
        else if (keys.type->item->kind != Type::Int ||
                 std::from_chars(name.data(), name.data() + name.size(), *static_cast<int*>(key)).ec != std::errc())
            throw std::invalid_argument("expected: whole number as key");
        place = values.type->add(At(dictionary, values.offset));
        type = values.type->item;
    }
    // Here the keys are the indexes of the items. They may come out of order: after 0 and 1, key
    // 10 adds items 2 to 10, and a later key 2 finds its item there.
    void MendedItem(const Level& list, std::string_view name) {
        const auto count = list.type->items(list.object).count;
        std::size_t index = 0;
        const auto end = std::from_chars(name.data(), name.data() + name.size(), index);
        if (end.ec != std::errc() || index > count + gaps) throw std::invalid_argument("expected: list");
        for (auto i = count; i <= index; i++) list.type->add(list.object);
        // Counts the items skipped, not the one asked for: index 10 in a list of 2 uses up 8. The
        // allowance is shared by the whole text, so many lists cannot each use it in full.
        if (index > count) gaps -= index - count;
        type = list.type->item;
        // Asks for the first item again, because adding items may have moved them.
        place = At(list.type->items(list.object).first, index * type->size);
    }

    void Null() {  // a number or a yes or no keeps its default
        // Next comes first, so in a list null still takes up an item and those after it keep their
        // index.
        if (Next() && type->kind > Type::Bool) type->clear(place);
    }
    void Bool(bool value) {
        if (!NextValue()) return;
        Expect(type->kind == Type::Bool);
        *static_cast<bool*>(place) = value;
    }
    void Text(std::string_view value) {
        if (!NextValue()) return;
        if (type->kind == Type::Text) return void(static_cast<std::string*>(place)->assign(value));
        Expect(type->kind == Type::Reference || type->kind == Type::AssetReference);
        // Without a function to find it, a name is refused rather than dropped, unlike null.
        if (type->refer && !(links.findObject && type->refer(place, links.findObject(value))))
            throw std::invalid_argument("no such object: " + std::string(value));
        if (type->setAsset && !(links.findAsset && type->setAsset(place, links.findAsset(value))))
            throw std::invalid_argument("no such " + NameOf(*type->assetClass) + ": " + std::string(value));
    }
    template <class N> void Number(N value) {
        if (!NextValue()) return;
        Expect(type->kind <= Type::Double);
        if (type->kind == Type::Float) return void(*static_cast<float*>(place) = float(value));
        if (type->kind == Type::Double) return void(*static_cast<double*>(place) = double(value));
        const double limit = type->kind == Type::Int ? 0x1p31 : 0x1p63;
        // The check comes before the conversion, which is undefined for a double out of range. For
        // an int, 2147483648 is refused and -2147483648 fits. A fraction is cut off, so 2.7
        // becomes 2.
        if (!(value >= -limit && value < limit)) throw std::invalid_argument("the number is too large");
        if (type->kind == Type::Int) *static_cast<int*>(place) = int(value);
        else *static_cast<std::int64_t*>(place) = std::int64_t(value);
    }
};

}  // namespace

void ReadInto(void* value, const Type& type, std::string_view json, Form form, const Links& links) {
    boost::json::parse_options options;
    options.max_depth = deepestNesting;
    boost::json::basic_parser<Reader> parser(options, value, type, form, links);
    Reader::Error error;
    // False says that no more text will follow, so JSON that breaks off is an error. Without an
    // error, `end` short of the size means that something follows the value.
    const auto end = parser.write_some(false, json.data(), json.size(), error);
    if (!error && end == json.size()) return;
    auto reason = parser.handler().reason;
    if (reason.empty()) reason = error ? error.message() : "more text after the end";
    // Has to come before the clearing, since the path is worked out from the containers inside
    // `value`. The message then reads like "expected: number (byte 57, products[3].price)".
    const auto path = parser.handler().Path();
    type.clear(value);  // a dictionary that was read by half is not safe to use
    throw JsonError(reason, "byte " + std::to_string(end) + (path.empty() ? "" : ", " + path));
}

}  // namespace engine
