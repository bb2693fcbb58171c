#pragma once
#include "engine/view/text_input.h"

namespace match {

/// The text field of a notebook page. A note with Arabic script runs from right to left and is shown with Persian
/// letters and digits; any other runs from left to right. The caret and the arrow keys follow the direction. The note
/// itself stays as it was typed.
class NotebookRTLInputField final : public engine::TextInput {
public:
    static const engine::TypeOf<NotebookRTLInputField> type;
    void OnCreate() override;

private:
    std::string DisplayText(std::string_view part) const override;
    void ApplyDirection();
};

}  // namespace match
