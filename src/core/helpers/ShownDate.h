#pragma once
#include "engine/base/DateTime.h"
#include "engine/ui/Phrase.h"

/// A stored date as the user reads it, with its time. Throws as HelpTool::ParseToDateFormat does.
engine::Phrase ShownDate(std::string_view stored);

/// The same date for who sorts by it: the earliest there is where it cannot be read.
engine::DateTime SortingDate(std::string_view stored);
