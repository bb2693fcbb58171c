/*
 * Translates markup to label tags one line at a time, so no rule reaches across a line break.
 * ToTmp drops stray marker characters, hides backslash escapes, lets TranslateBlock pick the kind
 * of line and TranslateInline handle what is within it, and puts the escapes back last. Finished
 * pieces wait in a list while a single private use character holds their place, so later rules
 * can't match inside them.
 */
#include "ui/rtl/rich_markup.h"

#include "engine/kernel/utf8.h"
#include "ui/util/pattern.h"

using namespace engine;

namespace ui {
namespace {

using Match = Pattern::Match;

// While a line is translated, characters of the private use area stand in for what the rules must not touch.
constexpr char32_t kFirstEscapeMarker = 0xE000;
// Escape markers start at 0xE000 and are indexed by kEscapable, which must stay at 256 characters
// or fewer to keep clear of the piece markers.
constexpr char32_t kFirstPieceMarker = 0xE100;
constexpr char32_t kLastMarker = 0xF8FF;
// This is 0xF8FF - 0xE100 + 1 = 6144 pieces for each call of TranslateInline.
constexpr std::size_t kMaxPieces = kLastMarker - kFirstPieceMarker + 1;
constexpr std::string_view kEscapable = "\\`*_{}[]()#+-.!=~<>|";

constexpr int kRuleDashes = 14;
constexpr std::size_t kSpacesPerLevel = 4;

std::string Marker(char32_t first, std::size_t index) {
    std::string marker;
    utf8::Append(marker, first + char32_t(index));
    return marker;
}

/// Replaces the markers that count from `first` by the texts with their index.
std::string ExpandMarkers(const std::string& text, char32_t first, const std::vector<std::string>& texts) {
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t start = at;
        const char32_t character = utf8::Read(text, at);
        // A marker whose index has no text yet is copied through unchanged. The result isn't
        // scanned again, so markers inside an inserted text would remain.
        if (character >= first && character - first < texts.size())
            result += texts[character - first];
        else
            result.append(text, start, at - start);
    }
    return result;
}

/// The author's own characters must not pass for markers.
std::string WithoutMarkers(const std::string& line) {
    std::string result;
    for (std::size_t at = 0; at < line.size();) {
        const std::size_t start = at;
        const char32_t character = utf8::Read(line, at);
        // Dropping the whole range, escapes and pieces alike, means that each marker seen later
        // was put there by the translation.
        if (character < kFirstEscapeMarker || character > kLastMarker) result.append(line, start, at - start);
    }
    return result;
}

std::string HideEscapes(const std::string& line) {
    std::string result;
    for (std::size_t at = 0; at < line.size(); ++at) {
        // A backslash at the end of the line escapes nothing and stays as it is, as does one
        // before a character outside kEscapable.
        const bool escapes = line[at] == '\\' && at + 1 < line.size();
        const std::size_t index = escapes ? kEscapable.find(line[at + 1]) : std::string_view::npos;
        if (index == std::string_view::npos) {
            result += line[at];
            continue;
        }
        // For "\*" the index is 2, so both characters become the single marker U+E002, which no
        // rule takes for an asterisk.
        result += Marker(kFirstEscapeMarker, index);
        ++at;
    }
    return result;
}

std::string RestoreEscapes(const std::string& line) {
    // The texts must be in the order of kEscapable, because a marker carries only its index there.
    // A restored "<" is wrapped so that the label shows it and doesn't begin a tag.
    std::vector<std::string> texts;
    for (char character : kEscapable)
        texts.push_back(character == '<' ? "<noparse><</noparse>" : std::string(1, character));
    return ExpandMarkers(line, kFirstEscapeMarker, texts);
}

/// Of a rule with two forms, the text between the markers of the one that matched.
const std::string& InnerText(const Match& match) { return match[1].empty() ? match[2] : match[1]; }

std::string ApplyItalic(const std::string& text) {
    // A marker that touches a word character on its outer side is ignored, which leaves "2*3*4"
    // and "snake_case_name" as they are.
    static const Pattern italic(R"((?<![*\w])\*(?=\S)(.+?)(?<=\S)\*(?![*\w])|(?<![_\w])_(?=\S)(.+?)(?<=\S)_(?![_\w]))");
    return italic.Replace(text, [](const Match& match) { return "<i>" + InnerText(match) + "</i>"; });
}

std::string ApplyEmphasis(std::string text) {
    // The closing pair may not be followed by another marker. In "***a***" the bold rule therefore
    // takes the last two asterisks, passes "*a*" to ApplyItalic and gives "<b><i>a</i></b>".
    static const Pattern bold(R"(\*\*(?=\S)(.+?)(?<=\S)\*\*(?!\*)|__(?=\S)(.+?)(?<=\S)__(?!_))");
    static const Pattern highlight(R"(==(?=\S)(.+?)(?<=\S)==)");
    static const Pattern strike(R"(~~(?=\S)(.+?)(?<=\S)~~)");
    text = bold.Replace(text, [](const Match& match) { return "<b>" + ApplyItalic(InnerText(match)) + "</b>"; });
    text = highlight.Replace(text, [](const Match& match) { return "<mark=#FFD54F80>" + match[1] + "</mark>"; });
    text = strike.Replace(text, [](const Match& match) { return "<s>" + match[1] + "</s>"; });
    return ApplyItalic(text);
}

// The order counts: code, addresses and tags are hidden before the rules for emphasis could break them.
std::string TranslateInline(std::string text) {
    static const Pattern code("`([^`]+)`");
    static const Pattern link(R"(\[([^\]]+)\]\(([^)\s]+)\))");
    static const Pattern tag("<[^<>]+>");
    std::vector<std::string> pieces;
    const auto hide = [&](const std::string& piece) {
        // Once the markers are used up, the piece stays in the text in plain view of the later
        // rules.
        if (pieces.size() == kMaxPieces) return piece;
        // A piece may hold earlier markers, such as an address written in backticks. Expanding
        // them now lets the single pass at the end be enough.
        pieces.push_back(ExpandMarkers(piece, kFirstPieceMarker, pieces));
        return Marker(kFirstPieceMarker, pieces.size() - 1);
    };
    text = code.Replace(text, [&](const Match& match) { return hide("<color=#F2C46D>" + match[1] + "</color>"); });
    text = link.Replace(text, [&](const Match& match) {
        // Only the tags around the link are hidden. Its text stays visible, so emphasis inside a
        // link still works.
        const std::string opening = hide("<link=\"" + match[2] + "\"><color=#4FA3FF>");
        return opening + match[1] + hide("</color></link>");
    });
    text = tag.Replace(text, [&](const Match& match) { return hide(match[0]); });
    return ExpandMarkers(ApplyEmphasis(text), kFirstPieceMarker, pieces);
}

/// Two spaces or one tab make a level.
std::string Indentation(const std::string& indent) {
    // Tabs are counted twice, once in the size and once more here. Four spaces give depth 2, a tab
    // and a space give (2 + 1) / 2 = 1, and an odd space is dropped.
    const std::size_t depth = (indent.size() + std::size_t(std::ranges::count(indent, '\t'))) / 2;
    return std::string(depth * kSpacesPerLevel, ' ');
}

std::string HorizontalRule() {
    std::string rule = "<color=#FFFFFF59>";
    for (int i = 0; i < kRuleDashes; ++i)
        rule += "—";
    return rule + "</color>";
}

std::string Heading(std::size_t level, const std::string& text) {
    const std::string bold = "<b>" + text + "</b>";
    if (level == 1) return "<size=140%>" + bold + "</size>";
    if (level == 2) return "<size=120%>" + bold + "</size>";
    return bold;
}

// The first rule that matches decides. Escapes are already hidden, so "\# text" isn't taken for a
// heading.
std::string TranslateBlock(const std::string& line) {
    // This must be tried before the bullet, which would also match "- - -". The back reference
    // demands the same character throughout.
    static const Pattern rule(R"(^\s*([-*_])(\s*\1){2,}\s*$)");
    static const Pattern heading(R"(^(#{1,3})\s+(.*)$)");
    static const Pattern bullet(R"(^([ \t]*)[-*+]\s+(.*)$)");
    // The author's number is kept and not counted anew, and "3) text" comes out as "3. text".
    static const Pattern numbered(R"(^([ \t]*)(\d+)[.)]\s+(.*)$)");
    static const Pattern quote(R"(^>\s?(.*)$)");
    if (rule.Find(line)) return HorizontalRule();
    if (const auto match = heading.Find(line)) return Heading((*match)[1].size(), TranslateInline((*match)[2]));
    if (const auto match = bullet.Find(line)) {
        const std::string indentation = Indentation((*match)[1]);
        return indentation + (indentation.empty() ? "• " : "– ") + TranslateInline((*match)[2]);
    }
    if (const auto match = numbered.Find(line))
        return Indentation((*match)[1]) + (*match)[2] + ". " + TranslateInline((*match)[3]);
    if (const auto match = quote.Find(line)) return "<color=#B8B8B8>" + TranslateInline((*match)[1]) + "</color>";
    return TranslateInline(line);
}

}  // namespace

std::vector<std::string> RichMarkup::Lines(const std::string& markup) {
    // Starting with one line means that empty markup still gives one empty line, which ToTmp
    // relies on.
    std::vector<std::string> lines(1);
    char previous = 0;
    for (char character : markup) {
        if (character != '\r' && character != '\n')
            lines.back() += character;
        else if (character == '\r' || previous != '\r')
            lines.emplace_back();
        // Remembering the last character lets the "\n" of a "\r\n" pass without starting a second
        // line.
        previous = character;
    }
    return lines;
}

std::string RichMarkup::ToTmp(const std::string& markup) {
    std::string result;
    for (const std::string& line : Lines(markup))
        result += RestoreEscapes(TranslateBlock(HideEscapes(WithoutMarkers(line)))) + "\n";
    // Every line added a line break, so the last one is surplus. Lines never returns an empty
    // list, so there is always one to remove.
    result.pop_back();
    return result;
}

}  // namespace ui
