/*
 * Loads a cell's picture the first time it comes into view, and tells whether an image shows the
 * default picture.
 */
#include "screens/selection/SelectionCell.h"

#include "core/state/DataManagement.h"
#include "engine/pictures/Texture.h"
#include "engine/ui/Image.h"
#include "screens/selection/Selection.h"

namespace Zimbrel_Zaduv {

static const engine::Known<MissingPicture> known;

void SelectionCell::SeeContent() {
    // The flag is set before the loading starts, so further calls do nothing.
    if (!std::exchange(isSeen, true)) LoadAsset();
}

void SelectionCell::LoadAsset() {
    const Picture picture = OwnPicture();
    Log("{} is visible", picture.name);
    if (!picture.key.empty()) selection::LoadPicture(picture.image, picture.key, picture.hasSpinner);
}

bool MissingPicture::IsMissing() const {
    // A disabled image or one without a sprite does not count as missing.
    const engine::Image& image = *Owner().Find<engine::Image>();
    return image.IsEnabled() && image.GetSprite() && image.GetSprite() == DataManagement::instance->default_image;
}

}  // namespace Zimbrel_Zaduv
