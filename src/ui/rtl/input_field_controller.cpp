/*
 * Sets its node's height every frame from the height that the input's label needs at its current
 * width.
 */
#include "ui/rtl/input_field_controller.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kSmallestTextHeight = 20;

}  // namespace

const TypeOf<InputFieldController> InputFieldController::type{
    "VozuVevi.Presenter.InputFieldController",
    {Field("padding", &InputFieldController::padding), Field("maxHeight", &InputFieldController::maxHeight)}};

void InputFieldController::FixSize() {
    const TextInput* input = GetNode().Find<TextInput>();
    if (!input || !input->label) return;
    const double textHeight = input->label->PreferredHeight(input->label->GetNode().rect.Size().x);
    // For a text lower than this the node keeps the height it has.
    if (textHeight < kSmallestTextHeight) return;
    const double height = textHeight + padding;
    // Text 60 high with padding 20 gives 80, or 70 if maxHeight is 70.
    GetNode().rect.SetHeight(maxHeight > 0 ? std::min(height, maxHeight) : height);
}

}  // namespace ui
