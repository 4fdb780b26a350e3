// HelpTool: small things done to elements, pictures and objects.
#include "core/helpers/HelpTool.h"
#include "engine/input/Screen.h"
#include "engine/pictures/RenderTexture.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"

static Task<> Nudge(Ref<GameObject> list) {
    const auto moveLowerEdge = [list](float by) {
        // Checked at both calls, because the list may be destroyed while the coroutine waits.
        if (!list) return;
        engine::Element& element = engine::ElementOf(*list);
        engine::Placement place = element.Place();  // not its offsets: in a group those are not its own
        place.sizeDelta.y -= by;
        // Moves the pivot by its share of the change, so that the upper edge stays put. With the
        // pivot at 0.5 and by at -1, the height grows by 1 and the position drops by 0.5.
        place.anchoredPosition.y += by * (1 - place.pivot.y);
        element.SetPlace(place);
    };
    co_await Seconds(0.5);
    moveLowerEdge(-1);
    // The changed size has to last until the frame ends. Without this wait the two moves would
    // cancel each other out before a layout could notice them.
    co_await EndOfFrame();
    moveLowerEdge(1);
}

// Returns at once; the list is back at its old size only after half a second and one more frame.
void HelpTool::RefreshOSA(Ref<GameObject> list) { Start(Nudge(list)); }

Shared<engine::Texture> HelpTool::ToTexture2D(const Shared<engine::RenderTexture>& renderTexture) {
    auto texture = MakeShared<engine::Texture>();
    texture->SetPixels(renderTexture->Pixels());
    return texture;
}

void HelpTool::UpdateAspectRatio(Ref<engine::Image> image, Ref<engine::AspectFitter> fitter) {
    // The ratio is taken from the sprite that the image has at this moment, so call this again
    // after the sprite changes.
    fitter->SetRatio(image->GetSprite()->Aspect());
}

Vector2 HelpTool::GetMainGameViewSize() { return engine::screen.Size(); }

void HelpTool::ClearContent(Ref<GameObject> content) { content->DestroyChildren(); }

void HelpTool::ApplyTo(Ref<GameObject> object, Ref<GameObject> other) {
    // These values are relative to each object's parent, so the two coincide on screen only where
    // their parents are placed alike.
    object->SetLocalPosition(other->LocalPosition());
    object->SetLocalRotation(other->LocalRotation());
    object->SetLocalScale(other->LocalScale());
}

void HelpTool::Reset(Ref<GameObject> object) {
    object->SetLocalPosition({});
    object->SetLocalEulerAngles({});
    object->SetLocalScale({1, 1, 1});
}
