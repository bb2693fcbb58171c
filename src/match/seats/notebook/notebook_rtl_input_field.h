#pragma once
#include "engine/view/text_input.h"

namespace match {

/// The label of a note. One with Arabic script runs from right to left and is shown with Persian letters and digits;
/// any other runs from left to right.
class NotebookRTLInputTextMeshPro final : public engine::Label {
public:
    static const engine::TypeOf<NotebookRTLInputTextMeshPro> type;
    void ApplyDirectionOf(std::string_view note);
    static std::string DisplayText(std::string_view note, std::string_view part);
};

/// The text field of a notebook page. The caret and the arrow keys follow its label's direction. The note itself stays
/// as it was typed.
class NotebookRTLInputField final : public engine::TextInput {
public:
    static const engine::TypeOf<NotebookRTLInputField> type;
    void OnCreate() override;

private:
    std::string DisplayText(std::string_view part) const override;
};

}  // namespace match
