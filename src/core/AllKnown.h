#pragma once
#include "core/Common.h"

/// Makes the small relatives of one file known to scenes: `static const AllKnown<Door, Window> known;`
template <class... Components> using AllKnown = std::tuple<engine::Known<Components>...>;
