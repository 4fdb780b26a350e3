#pragma once
#include <string>

/// Opens a page in the user's browser. Where there is none, a popup shows its address.
void Browse(const std::string& address);
