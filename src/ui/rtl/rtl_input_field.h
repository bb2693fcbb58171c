#pragma once
#include "engine/view/text_input.h"

namespace ui {

/// A text field that can show a validation error. The template Input_Field has one; the typing itself is
/// the TextInput's on the same node.
///
///     field->OnSubmit.Add(this, [this](std::string name) {
///         if (!IsKnown(name)) field->InvokeError(Texts::PlayerNotFound);
///     });
class FixedCustomRTLInputField final : public engine::Component {
public:
    static const engine::TypeOf<FixedCustomRTLInputField> type;
    engine::TextInput& InputField() const { return *GetNode().Find<engine::TextInput>(); }
    const std::string& Text() const { return InputField().Text(); }
    void SetText(std::string text) { InputField().Set(std::move(text)); }
    void Clear() { SetText(""); }
    void Activate() { InputField().Focus(); }
    void Deactivate() { InputField().Unfocus(); }
    /// Holds until the text changes.
    void SetPlaceholderActive(bool active) { InputField().placeholder->GetNode().SetActive(active); }
    void SetPlaceholderText(const std::string& text) { InputField().placeholder->SetText(text); }
    void SetCharacterLimit(int limit) { InputField().limit = limit; }

    /// Shows the message until the text changes.
    void InvokeError(const std::string& message);
    void ResetError();
    engine::Event<std::string> OnValueChanged;
    engine::Event<std::string> OnSubmit;  // whenever editing ends

    void OnCreate() override;

private:
    void ShowError(bool shown);
    engine::Ref<engine::Label> errorMessageText;
    engine::Ref<engine::Graphic> errorFrame;
    engine::Color errorColor = engine::Color::Hex(0xFF9DB2);
    engine::Color initialDisplayTextColor;
};

}  // namespace ui
