#pragma once

/// What the pointer can pick in a room. It is looked for on the very object that a ray hits, not on its parents.
class ITouchable {
public:
    virtual ~ITouchable() = default;

    virtual void TouchDown() = 0;  ///< it was tapped, or pressed while it is the selection
    virtual void TouchUp() = 0;    ///< the pointer was released after such a press
    virtual void ShowOutline(bool active) = 0;
    virtual void OnSelect() = 0;  ///< become the selection: it tells the TouchController itself
    virtual void OnUnSelect() = 0;
};
