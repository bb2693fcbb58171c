#include "match/seats/notebook/notebook_rtl_input_field.h"

#include "match/seats/notebook/notebook_persian_input_shaper.h"

namespace match {

const engine::TypeOf<NotebookRTLInputField> NotebookRTLInputField::type{"Vorn.NotebookRTLInputField",
                                                                        {engine::Base<engine::TextInput>()}};

void NotebookRTLInputField::OnCreate() {
    TextInput::OnCreate();
    changed.Add(this, [this](std::string) { ApplyDirection(); });
}

/// The label joins letters and mirrors brackets by itself.
std::string NotebookRTLInputField::DisplayText(std::string_view part) const {
    if (!NotebookPersianInputShaper::ContainsRtl(Text())) return std::string(part);
    return NotebookPersianInputShaper::Normalize(part);
}

void NotebookRTLInputField::ApplyDirection() {
    const bool isRtl = Text().empty() || NotebookPersianInputShaper::ContainsRtl(Text());
    label->style.direction = isRtl ? engine::Direction::RightToLeft : engine::Direction::LeftToRight;
    label->style.align = isRtl ? engine::Align::Start : engine::Align::End;  // on the right either way
}

}  // namespace match
