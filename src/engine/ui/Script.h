/// Uses the running program as a list of steps says: how screens are looked at, and how journeys are played.
///
///     layout tablet sideways; type SignIn/Email nok@example.com; tap SignIn/Enter; wait Home; picture out/home.png
///
/// Steps stand on lines of their own or between semicolons. README.md beside this file lists them.
#pragma once
#include "engine/Engine.h"

namespace engine {

/// Throws at the first step that fails, and names it.
Task<> PlayScript(std::string script);
/// Plays lines as they arrive, until that input ends.
Task<> PlayStandardInput();

/// Lets the product add a step of its own, such as "room". It gets the rest of the line.
void AddScriptStep(const std::string& word, std::function<Task<>(std::string arguments)> step);
/// Lets it add a target, such as "product:SF001": the function gets what follows the colon, and says where that is on
/// the screen. While it throws std::runtime_error, the step waits.
void AddScriptTarget(const std::string& word, std::function<Vector2(const std::string& what)> find);

}  // namespace engine
