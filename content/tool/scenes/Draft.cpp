#include "content/tool/scenes/Draft.h"

namespace content {

using namespace engine;

static bool Lists(const ComponentClass& known, std::string_view field) {
    return std::ranges::count(known.fields, field, &Field::name) > 0;
}

template <class Record>
static bool SayField(Record& record, const std::string& word, const Entry& value, ValueReader& values) {
    for (const Field& field : typeOf<Record>.fields(&record))
        if (field.name == word) return values.ReadInto(At(&record, field.offset), *field.type, value), true;
    return false;
}

Draft* Draft::Child(std::string_view wanted) {
    const auto child = std::ranges::find(children, wanted, &Draft::name);
    return child == children.end() ? nullptr : &*child;
}

void Draft::Say(const std::string& word, const Entry& value, ValueReader& values) {
    const bool isPassed = Pass(word, value, values);
    if ((isElement && SayPlace(word, value, values)) || SayField(state, word, value, values) || isPassed) return;
    for (Part& part : parts)
        if (Lists(*part.known, word)) return part.fields[word].push_back(value);
    value.Fail(fmt::format("{}: nothing here knows '{}'", name, word));
}

void Draft::SayComponent(const ComponentClass& known, const Entry& fields, ValueReader& values) {
    auto part = std::ranges::find(parts, &known, &Part::known);
    if (part == parts.end()) part = parts.insert(part, {&known});
    for (const auto& [field, value] : fields.Pairs()) {
        if (Lists(known, field)) part->fields[field].push_back(value);
        else if (field == "enabled") values.ReadInto(&part->isEnabled, typeOf<bool>, value);
        else value.Fail(fmt::format("{} has no field '{}'", known.name.substr(known.name.rfind(':') + 1), field));
    }
}

bool Draft::Pass(const std::string& word, const Entry& value, ValueReader& values) {
    const auto [first, end] = passes.equal_range(word);
    for (auto pass = first; pass != end; ++pass) {
        const auto path = Split(pass->second, ".");
        Draft* to = this;
        for (int i = 0; to && i < path.Count() - 1; ++i) to = to->Child(path[i]);
        if (!to || to == this) value.Fail(fmt::format("'{}' is passed to {}, which is not there", word, pass->second));
        to->Say(path.back(), value, values);
    }
    return first != end;
}

bool Draft::SayPlace(const std::string& word, const Entry& value, ValueReader& values) {
    const std::pair<std::string_view, float*> edges[]{
        {"left", &low.x}, {"bottom", &low.y}, {"right", &high.x}, {"top", &high.y}};
    for (const auto& [edge, distance] : edges)
        if (word == edge) return values.ReadInto(distance, typeOf<float>, value), true;
    if (word == "place") return Hang(value), true;
    if (word != "width" && word != "height") return SayField(place, word, value, values);
    Sizing& sizing = word == "width" ? place.width : place.height;
    sizing = value.Text() == "fit" ? Sizing::Content : value.Text() == "ratio" ? Sizing::Ratio : Sizing::Anchors;
    if (sizing == Sizing::Anchors) values.ReadInto(&place.sizeDelta[word == "width" ? X : Y], typeOf<float>, value);
    return true;
}

/// "fill", an edge that it takes whole ("top"), or a point ("top left", "left middle", "middle").
void Draft::Hang(const Entry& value) {
    const auto where = Split(value.Text(), " ");
    for (const std::string& word : where)
        if (!List<std::string>{"fill", "left", "right", "top", "bottom", "middle"}.Contains(word))
            value.Fail("'" + value.Text() + "' is no place: say fill, top, top left, left middle, middle, ...");
    const bool isPoint = where.size() > 1 || where.Contains("middle");
    const auto hang = [&](Axis axis, bool isLow, bool isHigh) {
        const bool isStretched = !isPoint && !isLow && !isHigh;
        place.pivot[axis] = isLow ? 0 : isHigh ? 1 : .5f;
        place.anchorMin[axis] = isStretched ? 0 : place.pivot[axis];
        place.anchorMax[axis] = isStretched ? 1 : place.pivot[axis];
    };
    hang(X, where.Contains("left"), where.Contains("right"));
    hang(Y, where.Contains("bottom"), where.Contains("top"));
}

Placement Draft::Placed() const {
    Placement placed = place;
    for (const Axis axis : {X, Y}) {
        const bool isStretched = place.anchorMin[axis] != place.anchorMax[axis];
        if (isStretched) placed.sizeDelta[axis] = -low[axis] - high[axis];
        placed.anchoredPosition[axis] +=
            isStretched ? std::lerp(low[axis], -high[axis], place.pivot[axis]) : low[axis] - high[axis];
    }
    return placed;
}

}  // namespace content
