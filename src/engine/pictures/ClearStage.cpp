#include "engine/pictures/ClearStage.h"

#include "engine/pictures/gpu/Workshop.h"

namespace engine {

void ClearStage() {
    if (Workshop* workshop = Workshop::Get()) workshop->ClearStage();
}

}  // namespace engine
