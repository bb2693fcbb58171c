/*
 * Prepares tagged text for display and hands it to a label. Prepare translates markup and passes
 * it to PrepareTags, which replaces number signs and settles the direction, and FitToFont then
 * swaps punctuation that the font lacks. SetRichText runs these steps in order and sets the
 * label's direction from the result.
 */
#include "ui/rtl/rtl_rich_text.h"

#include "engine/kernel/utf8.h"
#include "ui/rtl/rich_markup.h"
#include "ui/rtl/rich_text_link_opener.h"
#include "ui/util/pattern.h"

using namespace engine;

namespace ui {
namespace {

// Each string that the pattern in PrepareTags can match needs an entry here, because the lookup
// with at() throws on a missing key.
const std::map<std::string, std::string> kSubstitutes = {
    {"\r\n", "\n"},
    {"\u066A", "%"},       // Arabic percent sign
    {"\u066B", "/"},       // Arabic decimal separator
    {"\u066C", "\u060C"},  // Arabic thousands separator, to the Arabic comma
};

/// For characters that a font may lack, in order of preference.
const std::map<char32_t, std::vector<std::string>> kFontSubstitutes = {
    {U'•', {"●", "·", "۰", "*"}},
    {U'–', {"-"}},
    {U'—', {"\u0640\u0640\u0640\u0640", "-"}},
    {U'…', {"..."}},
    {U'«', {"\""}},
    {U'»', {"\""}},
    {U'\u200C', {""}},  // zero-width non-joiner
    {U'\u200D', {""}},  // zero-width joiner
};

std::string Removed(const Pattern::Match&) { return ""; }

bool HasRightToLeftOutsideTags(const std::string& text) {
    // Tags are taken out first, so letters in an attribute such as a link's address don't affect
    // the direction.
    static const Pattern tag("<[^>]*>");
    static const Pattern rightToLeft(R"([\x{0590}-\x{08FF}\x{FB1D}-\x{FDFF}\x{FE70}-\x{FEFC}]+)");
    return rightToLeft.Find(tag.Replace(text, Removed)).has_value();
}

std::string PersianDigitsOutsideTags(const std::string& text) {
    // The tag alternative comes first and swallows a tag whole, so the digits in "<size=140%>"
    // survive. The group is filled only for digits outside tags.
    static const Pattern tagOrDigits("<[^<>]+>|([0-9]+)");
    return tagOrDigits.Replace(
        text, [](const Pattern::Match& match) { return match[1].empty() ? match[0] : utf8::PersianDigits(match[1]); });
}

// An empty text passes, which is how the zero-width joiners get dropped when the font lacks them.
bool CanDrawAll(const std::string& text, const std::function<bool(char32_t)>& canDraw) {
    for (std::size_t at = 0; at < text.size();)
        if (!canDraw(utf8::Read(text, at))) return false;
    return true;
}

std::optional<std::string> SubstituteFor(char32_t character, const std::function<bool(char32_t)>& canDraw) {
    const auto substitutes = kFontSubstitutes.find(character);
    // No value means that the character is kept, either because it has no entry or because the
    // font can draw it.
    if (substitutes == kFontSubstitutes.end() || canDraw(character)) return std::nullopt;
    for (const std::string& substitute : substitutes->second)
        if (CanDrawAll(substitute, canDraw)) return substitute;
    // When no substitute can be drawn either, the original character stays.
    return std::nullopt;
}

}  // namespace

std::string RtlRichText::Prepare(const std::string& markupOrTags, bool& rightToLeft) {
    return PrepareTags(RichMarkup::ToTmp(markupOrTags), rightToLeft);
}

std::string RtlRichText::PrepareTags(const std::string& text, bool& rightToLeft) {
    static const Pattern substituted(R"(\r\n|[\x{066A}-\x{066C}])");
    static const Pattern unsupported("(?i)</?[us]>");
    const std::string result = substituted.Replace(text, [](const auto& match) { return kSubstitutes.at(match[0]); });
    rightToLeft = HasRightToLeftOutsideTags(result);
    return rightToLeft ? PersianDigitsOutsideTags(unsupported.Replace(result, Removed)) : result;
}

std::string RtlRichText::FitToFont(const std::string& prepared, const std::function<bool(char32_t)>& canDraw) {
    if (!canDraw) return prepared;
    std::string result;
    for (std::size_t at = 0; at < prepared.size();) {
        const std::size_t start = at;
        const char32_t character = utf8::Read(prepared, at);
        // The search starts after the "<". Without a closing ">" it is treated as an ordinary
        // character.
        const std::size_t tagEnd = character == '<' ? prepared.find('>', at) : std::string::npos;
        if (tagEnd != std::string::npos) at = tagEnd + 1;
        // "<" has no entry among the substitutes, so a tag falls through to the second choice and
        // is copied whole.
        result += SubstituteFor(character, canDraw).value_or(prepared.substr(start, at - start));
    }
    return result;
}

void RtlRichTextLabel::SetRichText(Label& label, const std::string& markupOrTags) {
    bool rightToLeft = false;
    const std::string prepared = RtlRichText::Prepare(markupOrTags, rightToLeft);
    label.style.rich = true;
    label.style.direction = rightToLeft ? Direction::RightToLeft : Direction::LeftToRight;
    label.SetText(RtlRichText::FitToFont(prepared, RtlRichText::CanDraw));
    // The test is on the prepared text, so it finds links from markup as well as link tags that
    // the author wrote.
    if (prepared.find("<link=") != std::string::npos) label.GetNode().FindOrAdd<RichTextLinkOpener>();
}

}  // namespace ui
