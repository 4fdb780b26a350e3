#pragma once
#include "core/Common.h"

/// Opens a page in the user's browser. Where there is none, a popup shows its address.
void Browse(const std::string& address);
/// With the address: the popups show it.
inline engine::Event<std::string> notBrowsed;
