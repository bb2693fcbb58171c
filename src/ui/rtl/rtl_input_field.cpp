/*
 * Adds a validation error to a text field. OnCreate hooks into the input, InvokeError shows a
 * message with a frame and tints the text, and the next change of the text undoes this through
 * ResetError before listeners hear of it.
 */
#include "ui/rtl/rtl_input_field.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kErrorFadeSeconds = 0.5;

}  // namespace

const TypeOf<FixedCustomRTLInputField> FixedCustomRTLInputField::type{
    "FeatureUtilities.CustomRTLTools.FixedCustomRTLInputField",
    {Field("errorMessageText", &FixedCustomRTLInputField::errorMessageText),
     Field("errorFrame", &FixedCustomRTLInputField::errorFrame),
     Field("errorColor", &FixedCustomRTLInputField::errorColor)}};

void FixedCustomRTLInputField::OnCreate() {
    // Saved before an error can tint the text, so that ResetError has the right color to return
    // to.
    initialDisplayTextColor = InputField().label->style.color;
    errorFrame->GetNode().MakeFirst();  // behind the text
    ShowError(false);
    InputField().changed.Add(this, [this](std::string text) {
        // Resetting first lets a listener of OnValueChanged raise a new error that stays.
        ResetError();
        OnValueChanged.Raise(text);
    });
    InputField().ended.Add(this, [this](std::string text) { OnSubmit.Raise(text); });
}

void FixedCustomRTLInputField::InvokeError(const std::string& message) {
    errorMessageText->SetText(message);
    InputField().label->style.color = errorMessageText->style.color = errorColor;
    ShowError(true);
    for (Graphic* graphic : {static_cast<Graphic*>(errorMessageText.Get()), errorFrame.Get()}) {
        // An earlier fade that is still running would compete with the new one for the same alpha.
        Tween::Kill(*graphic);
        graphic->render_alpha = 0;
        Tween::FadeRender(*graphic, 1, kErrorFadeSeconds).SetEase(Ease::InBounce);
    }
}

void FixedCustomRTLInputField::ResetError() {
    // The frame's active state doubles as the record that an error is showing.
    if (!errorFrame->GetNode().ActiveSelf()) return;
    ShowError(false);
    InputField().label->style.color = initialDisplayTextColor;
}

void FixedCustomRTLInputField::ShowError(bool shown) {
    errorMessageText->GetNode().SetActive(shown);
    errorFrame->GetNode().SetActive(shown);
}

}  // namespace ui
