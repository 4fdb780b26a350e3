/*
 * Classes a device as a phone if its longer side is at least 1.77 times the shorter, as with 1920
 * by 1080, or if it is a mobile device of at most 6.5 inches; otherwise it is a tablet.
 */
#include "ui/layout/DeviceTypeChecker.h"
#include "core/Common.h"

#include "engine/device/Device.h"
#include "engine/input/Screen.h"

using engine::screen;

ENUM_Device_Type DeviceTypeChecker::GetDeviceType() {
    constexpr float narrowRatio = 1.77f, smallInches = 6.5f;
    const Vector2 size = screen.Size();
    const bool isNarrow = std::max(size.x, size.y) >= narrowRatio * std::min(size.x, size.y);
    // A window has no size of its own to go by.
    const std::string platform = engine::device::Platform();
    const bool isSmall =
        (platform == "IPhonePlayer" || platform == "Android") && DeviceDiagonalSizeInInches() <= smallInches;
    return isNarrow || isSmall ? ENUM_Device_Type::Phone : ENUM_Device_Type::Tablet;
}

float DeviceTypeChecker::DeviceDiagonalSizeInInches() { return Length(screen.Size()) / screen.Dpi(); }
