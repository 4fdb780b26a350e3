#pragma once
#include "engine/Engine.h"

namespace engine {

class Texture;

/// At each level the world is twice as many tiles across. They count from its north-west corner.
struct TileId {
    int level = 0, x = 0, y = 0;

    TileId Coarser(int by) const { return {level - by, x >> by, y >> by}; }
    /// The one that is the same, where the world repeats.
    TileId Wrapped() const { return {level, x & ((1 << level) - 1), y}; }
    auto operator<=>(const TileId&) const = default;
};

/// The tiles of one server and style that are on their way or were seen lately.
class TileStore : public std::enable_shared_from_this<TileStore> {
public:
    /// `pattern` is an address with "{z}", "{x}" and "{y}" in it; an empty one fetches nothing.
    explicit TileStore(std::string pattern) : pattern(std::move(pattern)) {}
    ~TileStore();

    /// What is needed now, the most urgent first. A few are fetched at a time; what is no longer needed is broken off.
    void Want(const std::vector<TileId>& wanted);
    Shared<Texture> Find(TileId tile) const;  ///< none while it is not here

private:
    struct Entry {
        Shared<Texture> texture;
        std::optional<std::stop_source> fetching;
        double nextTry = 0;          ///< never, where the server does not have it
        std::uint64_t wantedIn = 0;  ///< a frame
    };
    static Task<> Fetch(std::weak_ptr<TileStore> store, TileId tile, std::string address, std::stop_token cancel);
    std::string AddressOf(TileId tile) const;
    void Forget();

    const std::string pattern;
    std::map<TileId, Entry> entries;
    bool hasFailed = false;  ///< the log hears of it once
};

}  // namespace engine
