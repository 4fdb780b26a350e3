#pragma once

namespace content {

class Build;

// The steps of a build. main.cpp runs them in this order.

/// Products, finishes, houses, the catalogue pack and the small packs around them.
void AddCatalogue(Build& build);
/// The scenes and screens that come with the program.
void AddScenes(Build& build);

} // namespace content
