/// Uses the interface by the names of its elements, as a user would: for tests and journeys. Needs no window and no
/// frame. A path is "Enter" or "SignIn/Enter": each name lies at any depth below the one before. "Card#2" is the second
/// of that name, and a name in quotes, as in `Filters/"Sofas"`, is the text that an element shows.
#pragma once
#include "engine/ui/Element.h"

namespace engine::hand {

/// The element of that path that is shown; none if there is none. Of several, the first that a tap would reach.
Element* Find(std::string_view path);
/// Where a finger reaches it, after scrolling to it if need be. Throws where it is not shown, out of sight or covered,
/// and says by what.
Vector2 Reach(std::string_view path);
void Tap(std::string_view path);
/// Taps a field and types in place of what it holds. It keeps the focus.
void Type(std::string_view path, const std::string& text);
/// All that the shown texts at and below the element say, without tags, a line each.
std::string Read(std::string_view path);

}  // namespace engine::hand
