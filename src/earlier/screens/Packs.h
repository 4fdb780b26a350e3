/// How the earlier screens get at the catalogue and its packs.
#pragma once
#include "core/records/Catalogue.h"
#include "engine/assets/Pack.h"

namespace engine {
class Image;
}

namespace earlier {

const JsonControlProject& Projects();

/// Throws where it cannot be had.
Task<Shared<engine::Pack>> OpenPack(std::string key);
/// The first record of that class in a pack. Throws where it cannot be had.
template <class T> Task<Shared<T>> LoadRecord(std::string key) {
    const Shared<engine::Pack> pack = co_await OpenPack(key);
    if (Shared<T> record = co_await pack->FirstAsync<T>()) co_return record;
    throw std::runtime_error("nothing can be had from the pack " + key);
}
/// Starts loading a pack's picture into the image.
void LoadPicture(Ref<engine::Image> image, const std::string& key);

}  // namespace earlier
