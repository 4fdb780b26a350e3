#include "engine/pictures/Camera.h"

#include "engine/pictures/Display.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/pictures/gpu/Workshop.h"

namespace engine {
namespace {

const Known<Camera> known;

Workshop& OpenWorkshop() {
    if (!Workshop::Get()) throw NoDisplay("No picture can be taken: the display is not open.");
    return *Workshop::Get();
}

}  // namespace

Ref<Camera> Camera::Main() {
    const auto main =
        std::ranges::find(Active(), "MainCamera", [](const Camera* camera) { return camera->Owner().tag; });
    return main == Active().end() ? nullptr : *main;
}

Vector2 Camera::ViewSize() const {
    if (!targetTexture) return display.Size();
    return {float(std::max(targetTexture->width, 1)), float(std::max(targetTexture->height, 1))};
}

float Camera::Aspect() const { return ownAspect > 0 ? ownAspect : ViewSize().x / ViewSize().y; }

Ray Camera::ScreenPointToRay(const Vector2& point) const {
    Lens lens = Lens::Of(*this, Aspect());
    const glm::vec2 place(point.x / ViewSize().x, point.y / ViewSize().y);
    const glm::vec3 origin = lens.PointAt(place, lens.near);
    lens.eye = glm::vec3(0);
    return {Vector3(origin), Vector3(glm::normalize(lens.isOrthographic ? lens.axes[2] : lens.PointAt(place, 1)))};
}

Vector3 Camera::ScreenToWorldPoint(const Vector3& point) const {
    return Vector3(Lens::Of(*this, Aspect()).PointAt({point.x / ViewSize().x, point.y / ViewSize().y}, point.z));
}

Vector3 Camera::WorldToScreenPoint(const Vector3& point) const {
    const Lens lens = Lens::Of(*this, Aspect());
    const glm::vec3 own = lens.Own(ToGlm(point));
    if (!lens.isOrthographic && own.z == 0) return {};  // right beside the camera
    const glm::vec2 place = lens.PlaceOf(own);
    return {place.x * ViewSize().x, place.y * ViewSize().y, own.z};
}

void Camera::Render(Effort effort) {
    if (Workshop* workshop = Workshop::Get(); workshop && targetTexture) workshop->DrawIntoTarget(*this, effort);
}

Picture Camera::Photograph(int width, int height, Effort effort) {
    return OpenWorkshop().Photograph(Shot::Of(*this, float(width) / float(height)), width, height, effort);
}

Picture Camera::Panorama(int width, Effort effort) {
    return OpenWorkshop().Panorama(Shot::Of(*this, 1), width, effort);
}

void Camera::OnDisable() {
    Listed::OnDisable();
    // Where something above it was hidden, so was the room, and there is nothing left to draw.
    const bool isSwitchedOff = !IsEnabled() || !Owner().IsActive();
    if (Workshop* workshop = Workshop::Get(); workshop && targetTexture && isSwitchedOff)
        workshop->DrawIfChanged(*this);
}

}  // namespace engine
