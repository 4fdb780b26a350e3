#pragma once
#include "content/tool/Entry.h"
#include "content/tool/rooms/OpenAir.h"

namespace content {

/// Lays out terrace, lawn and plants as content/rooms/garden.yaml says. Takes some seconds.
void LayOut(OpenAir& garden, const Entry& file);

}  // namespace content
