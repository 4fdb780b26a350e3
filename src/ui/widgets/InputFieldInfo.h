#pragma once
#include "core/Common.h"

namespace engine {
class Element;
class InputField;
class Text;
}  // namespace engine

/// A form field with a line below it that says what is wrong.
class InputFieldInfo : public Component {
public:
    Ref<engine::Element> panel;  ///< grows while the line is shown; none where the form keeps room for it
    Ref<engine::InputField> input;
    Ref<engine::Text> info_text;
    float expand_space = 50;  ///< layout units
    bool isInfoActive = false;

    void ActiveInfoText(bool active, const std::string& info_str);

    MORE_FIELDS(Component, panel, input, info_text, expand_space)
};
