#pragma once

namespace engine {

/// All that decides where the letters of a text stand. Spacings are hundredths of the size, added to the usual ones.
struct TextStyle {
    float size = 32;
    int weight = 400;
    int lines = 0;    ///< at most so many, then an ellipsis; 0: as many as it needs
    float align = 0;  ///< 0 left, 0.5 middle, 1 right
    float characterSpacing = 0, wordSpacing = 0, lineSpacing = 0, paragraphSpacing = 0;
    bool isRich = true;   ///< tags count
    bool isIcon = false;  ///< the text is the name of an icon
    bool operator==(const TextStyle&) const = default;
};

}  // namespace engine
