#pragma once
#include "engine/ui/Phrase.h"

/// A stored date as the user reads it, with its time. Throws as HelpTool::ParseToDateFormat does.
engine::Phrase ShownDate(std::string_view stored);
