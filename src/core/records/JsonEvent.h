#pragma once
#include "core/records/Orders.h"

/// An analytics event, as UserManagement::PostEvent sends it.
struct JsonEvent {
    std::string pageName, eventName, type;
    int brandId = 0, projectId = 0, houseId = 0, roomId = 0, productId = 0;  ///< sent as -1: the keys tell it all
    std::string mirror;
    AppDataKey app_keys;
    std::string product_key;               ///< "-1" where no product is concerned
    std::string texture_key;               ///< "-1" where no material is concerned
    std::optional<JsonRender> jsonRender;  ///< only in the event "render"

    static JsonEvent CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(pageName, eventName, type, brandId, projectId, houseId, roomId, productId, mirror, app_keys, product_key,
           texture_key, jsonRender)
};
