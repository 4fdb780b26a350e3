#include "engine/map/TileStore.h"

#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Element.h"

namespace engine {

namespace {

constexpr int mostAtOnce = 4;
constexpr std::size_t mostKept = 200;
constexpr int longestSide = 512;  ///< pixels
constexpr double retryPause = 5;  ///< seconds

}  // namespace

TileStore::~TileStore() {
    for (auto& [tile, entry] : entries)
        if (entry.fetching) entry.fetching->request_stop();
}

void TileStore::Want(const std::vector<TileId>& wanted) {
    if (pattern.empty()) return;
    for (const TileId tile : wanted) entries[tile.Wrapped()].wantedIn = FrameCount();
    int running = 0;
    for (auto& [tile, entry] : entries) {
        if (!entry.fetching) continue;
        if (entry.wantedIn == FrameCount()) ++running;
        else std::exchange(entry.fetching, std::nullopt)->request_stop();
    }
    for (const TileId tile : wanted) {
        Entry& entry = entries[tile.Wrapped()];
        if (entry.texture || entry.fetching || RealTime() < entry.nextTry) continue;
        if (++running > mostAtOnce) break;
        Start(Fetch(weak_from_this(), tile.Wrapped(), AddressOf(tile.Wrapped()), entry.fetching.emplace().get_token()));
    }
    Forget();
}

Shared<Texture> TileStore::Find(TileId tile) const {
    const auto found = entries.find(tile.Wrapped());
    return found == entries.end() ? nullptr : found->second.texture;
}

std::string TileStore::AddressOf(TileId tile) const {
    std::string address = pattern;
    for (const auto& [name, number] : {std::pair{"{z}", tile.level}, {"{x}", tile.x}, {"{y}", tile.y}})
        address = Replace(address, name, std::to_string(number));
    return address;
}

Task<> TileStore::Fetch(std::weak_ptr<TileStore> store, TileId tile, std::string address, std::stop_token cancel) {
    std::optional<Picture> picture;
    bool isRefused = false;
    try {
        // Public tile servers turn nameless programs away.
        HttpReply reply = co_await http::Send({.url = address,
                                               .headers = {{"User-Agent", "Zimbrel/" + device::Version()}},
                                               .longestSilence = silence::ofMapTiles,
                                               .refusals = Refusals::All},
                                              {.cancel = cancel});
        picture = co_await InBackground([file = std::move(reply.body)] {
            const std::optional<Picture> whole = Picture::Decode(file);
            return whole ? std::optional(whole->Fitted(longestSide)) : std::nullopt;
        });
    } catch (const HttpError& error) {
        isRefused = !MayPass(error.trouble);
    }
    if (cancel.stop_requested()) co_return;  // as it is when the store has gone
    const auto self = store.lock();
    Entry& entry = self->entries[tile];
    entry.fetching.reset();
    if (!picture) {
        entry.nextTry = isRefused ? std::numeric_limits<double>::infinity() : RealTime() + retryPause;
        if (!std::exchange(self->hasFailed, true)) Log("A tile of the map could not be fetched.");
        co_return;
    }
    entry.texture = Sprite::FromPixels(std::move(*picture));
    Element::LooksChanged();
}

void TileStore::Forget() {
    std::erase_if(entries, [](const auto& each) {
        const Entry& entry = each.second;
        return !entry.texture && entry.wantedIn != FrameCount() && entry.nextTry <= RealTime();
    });
    while (entries.size() > mostKept) {
        const auto oldest =
            std::ranges::min_element(entries, {}, [](const auto& each) { return each.second.wantedIn; });
        if (oldest->second.wantedIn == FrameCount()) break;
        entries.erase(oldest);
    }
}

}  // namespace engine
