#pragma once

using PangoFontMap = struct _PangoFontMap;

namespace engine {

/// Only our own fonts: the same letters on every machine, and no search through all that it has. One thread at a time
/// may use a map.
PangoFontMap* MakeFontMap();

}  // namespace engine
