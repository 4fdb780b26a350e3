#include "engine/ui/drawing/DrawList.h"

#include <cstring>

namespace engine {

namespace {

PixelBox BoxAround(const DrawList::Quad& quad) {
    PixelBox box{quad[0].at.x, quad[0].at.y, quad[0].at.x, quad[0].at.y};
    for (const DrawList::Vertex& vertex : quad) box = box.Joined({vertex.at.x, vertex.at.y, vertex.at.x, vertex.at.y});
    return box;
}

struct Drawn {
    const Texture* texture;
    const DrawList::Quad* quad;
    bool operator==(const Drawn& other) const {
        return texture == other.texture && std::memcmp(quad, other.quad, sizeof *quad) == 0;
    }
};

std::vector<Drawn> InOrder(const DrawList& list) {
    std::vector<Drawn> all;
    all.reserve(list.QuadCount());
    for (const DrawList::Run& run : list.runs)
        for (const DrawList::Quad& quad : run.quads) all.push_back({run.texture.get(), &quad});
    return all;
}

}  // namespace

void DrawList::Add(const Quad& quad, const Shared<Texture>& texture) {
    const PixelBox box = BoxAround(quad);
    for (auto run = runs.rbegin(); run != runs.rend(); ++run) {
        if (run->texture.get() == texture.get()) {
            run->quads.push_back(quad);
            run->box = run->box.Joined(box);
            return;
        }
        if (!run->box.Cut(box).IsEmpty()) break;
    }
    runs.push_back({texture, {quad}, box});
}

size_t DrawList::QuadCount() const {
    size_t count = 0;
    for (const Run& run : runs) count += run.quads.size();
    return count;
}

PixelBox DrawList::Difference(const DrawList& other) const {
    std::vector<Drawn> ours = InOrder(*this), theirs = InOrder(other);
    while (!ours.empty() && !theirs.empty() && ours.back() == theirs.back()) {
        ours.pop_back();
        theirs.pop_back();
    }
    const auto [ourFirst, theirFirst] = std::ranges::mismatch(ours, theirs);
    std::optional<PixelBox> box;
    for (const auto differing : {std::span(ourFirst, ours.end()), std::span(theirFirst, theirs.end())})
        for (const Drawn& each : differing) box = BoxAround(*each.quad).Joined(box.value_or(BoxAround(*each.quad)));
    return box.value_or(PixelBox());
}

DrawList DrawList::Within(const PixelBox& box) const {
    DrawList part{{}, ground};
    for (const Run& run : runs)
        for (const Quad& quad : run.quads)
            if (!BoxAround(quad).Cut(box).IsEmpty()) part.Add(quad, run.texture);
    return part;
}

bool DrawList::LooksLike(const DrawList& other) const {
    return ground == other.ground && InOrder(*this) == InOrder(other);
}

}  // namespace engine
