#pragma once

namespace content {

class Build;

/// Runs all the steps below. One that throws is reported, and the others still run.
void AddEverything(Build& build);

/// Products, finishes, houses, the catalogue pack and the small packs around them.
void AddCatalogue(Build& build);
/// The scenes and screens that come with the program.
void AddScenes(Build& build);
/// Room scenes with their cameras and default designs, floor plans, and the garden.
void AddRooms(Build& build);
/// Pictures of furnished rooms: inspirations, styles, the settings of each house, the promotion.
void AddRoomPictures(Build& build);
/// The pictures that a render station puts into its guides and mails.
void AddStationFiles(Build& build);

}  // namespace content
