#include "content/tool/Steps.h"

#include "content/tool/Build.h"

namespace content {

void AddEverything(Build& build) {
    for (const auto step : {AddScenes, AddCatalogue, AddRooms, AddRoomPictures, AddStationFiles}) {
        try {
            step(build);
        } catch (const std::exception& error) {
            build.Report(error.what());
        }
    }
}

}  // namespace content
