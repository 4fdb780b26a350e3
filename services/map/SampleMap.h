#pragma once
#include <string>

namespace services {

/// A tile of 256 pixels as PNG: the world's outlines from afar (world.shp in the share folder), and from near a made-up
/// town round the sample projects. The styles are "terrain", "quiet" and the usual one. Any thread may call.
std::string PaintSampleTile(const std::string& style, int level, int x, int y);

}  // namespace services
