/*
 * Holds only the controller's Known entry, as its one method is inline.
 */
#include "room/interface/ProductInfoController.h"

static const engine::Known<ProductInfoController> known;
