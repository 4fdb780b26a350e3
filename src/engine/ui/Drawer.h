#pragma once
#include "engine/ui/Pointer.h"

namespace engine {

/// Slides a container in over an edge of its own element; navigation knows it by its object's name.
///
/// Its own object stays shown, the container exactly while it is not closed. What lies in the container is created and
/// has its first frame as soon as the view around it is shown; only then does a closed drawer hide it.
class Drawer : public Widget, public ITapHandler, public IDragHandler {
public:
    enum State { Closed, Opening, Opened, Closing };

    Ref<Element> container;   ///< stands where it is when open
    Ref<Element> shade;       ///< darkens what lies behind, and takes its taps; may be missing
    Ref<Element> handle;      ///< moves with the container and stays in sight; may be missing
    Edge from = Edge::Right;  ///< None: it fades in where it stands
    bool startsOpen = false;
    bool isDismissable = true;  ///< by a tap on the shade, a swipe towards its edge, or Escape
    Action opened, closed;      ///< when it has arrived
    Action dismissed;           ///< after the user has sent it away like that

    /// In hidden views too; none if no loaded scene has it.
    static Ref<Drawer> Named(std::string_view name);

    State GetState() const { return state.value_or(startsOpen ? Opened : Closed); }
    bool IsOpening() const { return GetState() == Opening; }
    bool IsOpened() const { return GetState() == Opened; }
    bool IsClosing() const { return GetState() == Closing; }
    bool IsClosed() const { return GetState() == Closed; }

    /// While it slides it takes the taps on its shade and in its way, and does nothing with them.
    bool Swallows(const Vector3& point) const;

    void Open();
    void Close();
    void Toggle();
    void OpenAtOnce();
    void CloseAtOnce();
    void ToggleAtOnce();
    void Dismiss();  ///< as the user does it
    /// Puts the container where its present size wants it. The drawer also does that by itself in every frame.
    void UpdateContainer();

    void OnTap(const PointerEvent& event) override;
    bool TakesDrag(Vector2 way) const override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnd(const PointerEvent& event) override;
    void OnCreate() override;
    void OnLayout() override;
    MORE_FIELDS(Widget, container, shade, handle, from, startsOpen, isDismissable, opened, closed, dismissed)
    OPERATIONS(Widget, Open, Close, Toggle, OpenAtOnce, CloseAtOnce, ToggleAtOnce)

private:
    Task<> Slide(bool open, double seconds);
    void ShowParts(bool isShown) const;
    Vector2 WayOut() const;  ///< from where the container stands to where it is out of sight

    std::optional<State> state;  ///< not set before it first moves
    float part = 0;              ///< how far it is open, 0 to 1
    bool hasHadFrame = false;
};

}  // namespace engine
