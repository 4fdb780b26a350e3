/// Pictures of furnished rooms: for inspirations, styles and slides, and for those who furnish them.
#pragma once
#include "content/tool/catalogue/Packs.h"
#include "engine/pictures/Picture.h"

namespace content {

/// Copies the pictures that houses.yaml names as the best into `docs`.
void CopyBestRoomPictures(const Build& build, const engine::Path& docs);

/// Quick pictures of all designs of a room as one sheet: a row a design, a column a camera.
engine::Picture DraftsOf(const Build& build, const std::string& room);

}  // namespace content
