#include "room/scene/ShownAlong.h"

static const engine::Known<ShownAlong> known;

void ShownAlong::OnEnable() { other->SetActive(true); }

void ShownAlong::OnDisable() {
    if (other) other->SetActive(false);
}
