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
    /// The field's outline while it shows an error, when it was accepted, and before either.
    Color colorActive_outline, colorConfirm_outline, colorDefault_outline;

    static InputFieldInfo& Around(const engine::InputField& field);

    /// Marks the field as accepted, or as wrong with the text of that key below it.
    void ShowCheck(bool isGood, const std::string& problem);
    /// `active` is the look of an error.
    void ActiveOutlineInput(bool active, bool isConfirm);
    bool OutlineIsActive() const;
    void ActiveInfoText(bool active, const std::string& key);
    void Clear();  ///< no text, no mark

    /// Takes the `expand_space` of the device class.
    void ApplyPanel();
    void OnUpdate() override;

    MORE_FIELDS(Component, panel, input, info_text, expand_space, colorActive_outline, colorConfirm_outline,
                colorDefault_outline)

private:
    std::optional<Vector2> resolution;  ///< the screen's size when it last applied
};
