#include "engine/ui/drawing/DrawList.h"

#include <cstring>

namespace engine {

void DrawList::Add(const Quad& quad, const Shared<Texture>& texture) {
    PixelBox box{quad[0].at.x, quad[0].at.y, quad[0].at.x, quad[0].at.y};
    for (const Vertex& vertex : quad) box = box.Joined({vertex.at.x, vertex.at.y, vertex.at.x, vertex.at.y});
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

bool DrawList::LooksLike(const DrawList& other) const {
    return ground == other.ground && std::ranges::equal(runs, other.runs, [](const Run& a, const Run& b) {
               return a.texture.get() == b.texture.get() &&
                      std::ranges::equal(a.quads, b.quads, [](const Quad& p, const Quad& q) {
                          return std::memcmp(&p, &q, sizeof p) == 0;
                      });
           });
}

}  // namespace engine
