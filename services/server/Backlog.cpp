#include "services/server/Backlog.h"

namespace services {

bool Backlog::Part::Set(std::size_t bytes) {
    if (bytes < least) bytes = 0;
    if (bytes > size && all.total - size + bytes > most) {
        // What a client that is cut off has held is free a little later, so there is room at the next try only.
        for (std::size_t freed = 0; freed < bytes && !all.waiting.empty();) {
            Part& longest = *all.waiting.front();
            all.waiting.pop_front();
            freed += longest.size;
            longest.cutOff();
        }
        return false;
    }
    if (!size && bytes) all.waiting.push_back(this);
    if (size && !bytes) all.waiting.remove(this);
    all.total += bytes - size;
    size = bytes;
    return true;
}

}  // namespace services
