#include "room/scene/CameraFit.h"

#include "engine/pictures/Camera.h"

static const engine::Known<CameraFit> known;

void CameraFit::OnUpdate() {
    if (Owner().Find<engine::Camera>()->Aspect() != fittedAspect) Fit();
}

void CameraFit::Fit() {
    engine::Camera& camera = *Owner().Find<engine::Camera>();
    fittedAspect = camera.Aspect();
    if (camera.orthographic) {
        camera.orthographicSize = std::max(view.y, view.x / fittedAspect) / 2;
        return;
    }
    const float forWidth = 2 * glm::degrees(std::atan(std::tan(glm::radians(view.x / 2)) / fittedAspect));
    camera.fieldOfView = std::min(std::max(view.y, forWidth), widest);
}
