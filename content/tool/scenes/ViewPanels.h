#pragma once
#include "engine/scenes/Prefab.h"

namespace content {

/// Gives each ZimbrelViewPanel of the tree its four layout records: the tree is laid out as each device shows it, and
/// the panel captures its elements. Where the file names only the registry's `root_gob`, they are collected first.
void CaptureViewPanels(engine::ObjectTree& tree);

}  // namespace content
