#include "content/tool/Build.h"
#include "content/tool/Steps.h"
#include "content/tool/catalogue/Sketch.h"

namespace content {

using engine::Color, engine::Picture;

namespace {

constexpr int version = 1;
constexpr Color navy = Color::Hex(0x003768), white = Color::Hex(0xFFFFFF);

/// The mark of the start screen over the name.
Picture Logo() {
    Sketch sketch(440, 440, white);
    sketch.Paste(Picture(280, 280, navy), 80, 16, 66);
    sketch.Icon("weekend", 132, 68, 176, white);
    sketch.Write("Zimbrel", 0, 300, 440, {.size = 96, .weight = 600, .colour = navy});
    return sketch.Pixels();
}

Picture NoPicture() {
    Sketch sketch(360, 360, Color::Hex(0xEEF1F7));
    sketch.Icon("image_not_supported", 108, 108, 144, Color::Hex(0xAAB3CC));
    return sketch.Pixels();
}

Picture Thanks() {
    Sketch sketch(1200, 800, white);
    sketch.Paste(Logo(), 380, 64);
    sketch.Write("Thank you for designing with us", 0, 544, 1200, {.size = 52, .weight = 500, .colour = navy});
    sketch.Write("ขอบคุณที่ออกแบบบ้านกับเรา", 0, 632, 1200, {.size = 52, .colour = Color::Hex(0x6B7480)});
    return sketch.Pixels();
}

}  // namespace

void AddStationFiles(Build& build) {
    const Recipe recipe("station files", version);
    build.AddFile("Assets/UI/Logo/logo_ICON-04.png", recipe.With("logo"), [] { return Logo().ToPng(); });
    build.AddFile("Assets/UI/Logo/Email.jpg", recipe.With("thanks"), [] { return Thanks().ToJpeg(90); });
    build.AddFile("Assets/images/No_pic.png", recipe.With("no picture"), [] { return NoPicture().ToPng(); });
}

}  // namespace content
