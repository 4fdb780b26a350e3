#pragma once

#include <filesystem>

namespace content {

/// Draws products.jpg and materials.jpg into `docs`, from the catalogue and the pictures that a build left in `share`.
void DrawContactSheets(const std::filesystem::path& share, const std::filesystem::path& docs);

}  // namespace content
