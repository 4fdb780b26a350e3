#pragma once
#include "core/Common.h"

/// All that a design stores of where a product is, in the world.
struct ProductPlace {
    Vector3 position;
    Vector3 eulerAngles;
    int defaultLayer = 0;
    int floorIndex = 0;
    std::string ceiling_key;  ///< empty unless it hangs in a ceiling slot

    bool operator==(const ProductPlace&) const = default;
};
