#pragma once
#include "core/Common.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

/// Shows whether an entry is among the user's bookmarks, wherever and whenever those change. The `bookmark` template
/// has one.
class BookmarkIcon : public Component {
public:
    Ref<engine::Image> bookmark_image;
    Shared<engine::Sprite> bookmark_before, bookmark_after;  ///< without the first, only a bookmark is shown

    /// The entry's `data_key`; empty for none.
    void Follow(std::string data_key);
    bool IsBooked() const;

    void OnLateUpdate() override;
    MORE_FIELDS(Component, bookmark_image, bookmark_before, bookmark_after)

private:
    std::string data_key;
};
