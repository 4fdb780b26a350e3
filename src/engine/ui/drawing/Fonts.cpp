#include "engine/ui/drawing/Fonts.h"

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>

#include "engine/device/Device.h"

namespace engine {

PangoFontMap* MakeFontMap() {
    PangoFontMap* map = pango_cairo_font_map_new();
    const std::string folder = (device::ShareFolder() / "fonts").string();
    FcConfig* config = FcConfigCreate();
    const char* settings = R"(<fontconfig><cachedir prefix="xdg">fontconfig</cachedir></fontconfig>)";
    FcConfigParseAndLoadFromMemory(config, reinterpret_cast<const FcChar8*>(settings), FcTrue);
    FcConfigAppFontAddDir(config, reinterpret_cast<const FcChar8*>(folder.c_str()));
    const FcFontSet* fonts = FcConfigGetFonts(config, FcSetApplication);
    if (fonts && fonts->nfont > 0) pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map), config);
    else LogError("There are no fonts in {}: texts are shown in the machine's own, and icons by their names.", folder);
    FcConfigDestroy(config);
    return map;
}

}  // namespace engine
