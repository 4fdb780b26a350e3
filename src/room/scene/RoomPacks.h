/// Takes what a room needs out of the asset store. Keys come from stored designs too, so only those that the store
/// lists are ever made into a path or an address.
#pragma once
#include "core/Common.h"
#include "core/records/Selection.h"
#include "engine/assets/Pack.h"

/// Whether the device has that pack, or knows where to fetch it.
bool IsPackListed(const std::string& key);
/// The room of a card or an order. Where the catalogue has moved its scenes to another house since, that one is named.
AppDataKey WithPresentScenes(AppDataKey room);
/// Throws where the key is not listed or its pack cannot be had.
Task<Shared<engine::Pack>> OpenListedPack(std::string key);

/// Gets those that the device lacks. A room can do without a pack that is not to be had, but not for want of a
/// connection or of room on the device: then this throws.
Task<> FetchLacking(std::set<std::string> keys);

/// The first asset of a class in a pack; the pack is let go at once. Throws where there is none.
template <class T> Task<Shared<T>> LoadFirstOfPack(std::string key) {
    const Shared<engine::Pack> pack = co_await OpenListedPack(key);
    const Shared<T> asset = co_await pack->FirstAsync<T>();
    if (!asset) throw std::runtime_error("The pack " + key + " has no " + engine::NameOf(typeid(T)));
    co_return asset;
}
