#pragma once
#include "core/records/Designs.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

/// A room on the earlier home screens. A tap opens it.
class DataCardInfo : public Component {
public:
    Ref<engine::Image> image;                                            ///< the house
    Ref<engine::Text> time_text, house_text, room_text, text_L, text_R;  ///< any may be missing
    JsonCardInfo json;
    bool isDemo = false;  ///< its room is loaded afresh

    /// The catalogue still has its room.
    static bool CanShow(const JsonCardInfo& card);
    /// Fills the texts, and starts on the picture: out of the pool, or into it. A card without a date has not been
    /// visited.
    void Show(const JsonCardInfo& card, Shared<DictionaryOfStringAndSprite> pool);
    Task<> ClickCard();

    MORE_FIELDS(Component, image, time_text, house_text, room_text, text_L, text_R, json, isDemo)
    OPERATIONS(Component, ClickCard)

private:
    Task<> ShowPicture(std::string house_key, Shared<DictionaryOfStringAndSprite> pool);
};
