#pragma once
#include "engine/base/DateTime.h"
#include "engine/ui/Phrase.h"

/// A stored date as the user reads it, with its time. Throws as HelpTool::ParseToDateFormat does.
engine::Phrase ShownDate(std::string_view stored);

/// A stored date to sort by: the earliest there is where it cannot be read.
engine::DateTime SortingDate(std::string_view stored);
