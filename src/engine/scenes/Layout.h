/// The four layouts that a scene may have values for.
#pragma once
#include "engine/base/Event.h"

namespace engine {

/// In the order in which values that differ stand in a pack.
enum class Layout { PhoneUpright, PhoneSideways, TabletUpright, TabletSideways };
inline constexpr int layoutCount = 4;

constexpr bool IsTablet(Layout layout) { return layout >= Layout::TabletUpright; }
constexpr bool IsSideways(Layout layout) { return layout == Layout::PhoneSideways || layout == Layout::TabletSideways; }

Layout CurrentLayout();
/// Sets, in all objects and their copies, just those values that differ between the old layout and the new one: typed
/// texts and places in lists stay.
void SetLayout(Layout layout);
/// After that.
extern constinit Event<Layout> layoutChanged;

}  // namespace engine
