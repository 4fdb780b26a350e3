#pragma once
#include "engine/ui/Phrase.h"

/// "19,900 ฿", and in Thai "19,900 บาท". `unit` is the English one.
engine::Phrase Baht(double amount, std::string_view unit = "฿");
