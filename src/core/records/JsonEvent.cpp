/*
 * Converts events to and from JSON in the engine's default form.
 */
#include "core/records/JsonEvent.h"

JsonEvent JsonEvent::CreateFromJSON(std::string_view text) { return engine::Read<JsonEvent>(text); }
std::string JsonEvent::ToString() const { return engine::Write(*this); }
