#pragma once
#include "ui/layout/ScreenView.h"

namespace Zimbrel_Zaduv {

class RoomUIController;

/// The layout panel of the room's screen. It says what the tool bar and Get inspired need to know of the device.
class RoomView : public ScreenView {
public:
    static inline Ref<RoomView> instance;

    Ref<RoomUIController> roomUIController;
    float featureSpace = 216;  ///< the width of one button of the tool bar

    /// The height of a collection's card: it has a row of small pictures from two entries on.
    static float CollectionHeight(int entries) { return entries < 2 ? ByDevice(592, 712) : ByDevice(792, 912); }
    void ApplyPanel() override;

    MORE_FIELDS(ScreenView, roomUIController, featureSpace)
};

}  // namespace Zimbrel_Zaduv
