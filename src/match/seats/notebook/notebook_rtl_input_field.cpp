/*
 * Chooses direction and displayed characters for a note by whether it contains Arabic script. The
 * field passes its changes to its label for the direction, and asks the same label class for the
 * text to show.
 */
#include "match/seats/notebook/notebook_rtl_input_field.h"

#include "match/seats/notebook/notebook_persian_input_shaper.h"

namespace match {

const engine::TypeOf<NotebookRTLInputTextMeshPro> NotebookRTLInputTextMeshPro::type{"Vorn.NotebookRTLInputTextMeshPro",
                                                                                    {engine::Base<engine::Label>()}};
const engine::TypeOf<NotebookRTLInputField> NotebookRTLInputField::type{"Vorn.NotebookRTLInputField",
                                                                        {engine::Base<engine::TextInput>()}};

void NotebookRTLInputTextMeshPro::ApplyDirectionOf(std::string_view note) {
    // An empty note counts as right to left, so a fresh page starts in the Persian direction.
    const bool isRtl = note.empty() || NotebookPersianInputShaper::ContainsRtl(note);
    style.direction = isRtl ? engine::Direction::RightToLeft : engine::Direction::LeftToRight;
    style.align = isRtl ? engine::Align::Start : engine::Align::End;  // on the right either way
}

/// A label joins letters and mirrors brackets by itself.
std::string NotebookRTLInputTextMeshPro::DisplayText(std::string_view note, std::string_view part) {
    // The whole note decides and not the part: a part "12" inside a Persian note still gets
    // Persian digits.
    if (!NotebookPersianInputShaper::ContainsRtl(note)) return std::string(part);
    return NotebookPersianInputShaper::Normalize(part);
}

void NotebookRTLInputField::OnCreate() {
    TextInput::OnCreate();
    // With another kind of label the field works on, but no direction is applied.
    if (auto* text = label->GetNode().Find<NotebookRTLInputTextMeshPro>())
        changed.Add(text, [text](std::string note) { text->ApplyDirectionOf(note); });
}

std::string NotebookRTLInputField::DisplayText(std::string_view part) const {
    return NotebookRTLInputTextMeshPro::DisplayText(Text(), part);
}

}  // namespace match
