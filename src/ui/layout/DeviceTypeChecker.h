#pragma once

enum class ENUM_Device_Type { Tablet, Phone };

/// Tells a phone from a tablet by its screen, which it measures at each call. Turning a device does not change its
/// class.
struct DeviceTypeChecker {
    static ENUM_Device_Type GetDeviceType();
    static float DeviceDiagonalSizeInInches();
};
