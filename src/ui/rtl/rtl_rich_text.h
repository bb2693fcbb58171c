#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Prepares tagged text for a label. Shaping and ordering the letters is left to the label.
struct RtlRichText {
    /// `PrepareTags` of `RichMarkup::ToTmp`.
    static std::string Prepare(const std::string& markupOrTags, bool& rightToLeft);
    /// Replaces the Arabic percent sign and number separators. Text with a right-to-left letter outside its tags sets
    /// `rightToLeft`, gets Persian digits and loses its underline and strike-through tags.
    static std::string PrepareTags(const std::string& text, bool& rightToLeft);
    /// Replaces the punctuation that `canDraw` rejects by the first substitute that it accepts. Tags are left alone.
    static std::string FitToFont(const std::string& prepared, const std::function<bool(char32_t)>& canDraw);
    static bool CanDraw(char32_t character) { return engine::FontHas(character); }
};

struct RtlRichTextLabel {
    /// Shows markup or tags in any label, in the text's own direction and with links that open. It is for the texts of
    /// the server, never for what a player wrote.
    static void SetRichText(engine::Label& label, const std::string& markupOrTags);
};

}  // namespace ui
