/*
 * Turns typed text into Persian letters and digits and, on request, into joined presentation
 * forms. Shape normalizes the whole text first, then finds each letter's run and adds an offset
 * that depends on which neighbours join it. The neighbours are read from the normalized text and
 * not from the output, because the table of runs does not know the presentation forms. No state is
 * kept between calls.
 */
#include "match/seats/notebook/notebook_persian_input_shaper.h"

#include <glib.h>

#include "engine/kernel/utf8.h"

namespace match::NotebookPersianInputShaper {
namespace {

constexpr char32_t kHamza = 0x0621, kTatweel = 0x0640;
constexpr char32_t kKaf = 0x0643, kKeheh = 0x06A9, kYeh = 0x064A, kFarsiYeh = 0x06CC;

/// Consecutive letters. Their presentation forms lie in a row: isolated, final, and for those with four also initial
/// and medial.
struct LetterRun {
    char32_t first, last, isolated, forms;
};
// A run may hold only letters with the same number of forms, since a letter's place is counted in
// steps of that number.
constexpr LetterRun kLetterRuns[] = {
    {0x0621, 0x0621, 0xFE80, 1}, {0x0622, 0x0625, 0xFE81, 2}, {0x0626, 0x0626, 0xFE89, 4}, {0x0627, 0x0627, 0xFE8D, 2},
    {0x0628, 0x0628, 0xFE8F, 4}, {0x0629, 0x0629, 0xFE93, 2}, {0x062A, 0x062E, 0xFE95, 4}, {0x062F, 0x0632, 0xFEA9, 2},
    {0x0633, 0x063A, 0xFEB1, 4}, {0x0641, 0x0647, 0xFED1, 4}, {0x0648, 0x0649, 0xFEED, 2}, {0x067E, 0x067E, 0xFB56, 4},
    {0x0686, 0x0686, 0xFB7A, 4}, {0x0698, 0x0698, 0xFB8A, 2}, {0x06A9, 0x06A9, 0xFB8E, 4}, {0x06AF, 0x06AF, 0xFB92, 4},
    {0x06CC, 0x06CC, 0xFBFC, 4},
};

const LetterRun* RunOf(char32_t c) {
    for (auto& run : kLetterRuns)
        if (run.first <= c && c <= run.last) return &run;
    return nullptr;
}

// Letters with two forms, such as alef, have no shape that reaches the next letter.
bool CanConnectToNext(char32_t c) { return c == kTatweel || (RunOf(c) && RunOf(c)->forms == 4); }
// Hamza has a run but only one form, so it has to be excluded by name.
bool CanConnectToPrevious(char32_t c) { return c != kHamza && RunOf(c); }

bool IsArabicCharacter(char32_t c) {
    constexpr std::pair<char32_t, char32_t> kBlocks[] = {
        {0x0600, 0x06FF}, {0x0750, 0x077F}, {0x08A0, 0x08FF}, {0xFB50, 0xFDFF}, {0xFE70, 0xFEFF}};
    return std::ranges::any_of(kBlocks, [c](auto block) { return block.first <= c && c <= block.second; });
}

char32_t NormalizeCharacter(char32_t c) {
    if (c == kKaf) return kKeheh;
    if (c == kYeh) return kFarsiYeh;
    return U'0' <= c && c <= U'9' ? U'۰' + (c - U'0') : c;
}

char32_t MirrorBracket(char32_t c) {
    constexpr std::u32string_view kPairs = U"()<>[]{}«»";
    const std::size_t at = kPairs.find(c);
    // Partners sit side by side from an even index, so flipping the lowest bit swaps them: ( at 0
    // gives ) at 1, and the other way round.
    return at == kPairs.npos ? c : kPairs[at ^ 1];
}

std::u32string Decode(std::string_view input) {
    std::u32string text;
    for (std::size_t at = 0; at < input.size();)
        text += engine::utf8::Read(input, at);
    return text;
}

/// The nearest character in that direction that is no combining mark; 0 when the text ends first.
char32_t FindBaseCharacter(const std::u32string& text, std::size_t from, int step) {
    // A step of -1 wraps around as an unsigned number. Going back from index 0 therefore gives a
    // huge index, which ends the loop just as the end of the text does.
    for (std::size_t at = from + std::size_t(step); at < text.size(); at += std::size_t(step))
        if (!g_unichar_ismark(text[at])) return text[at];
    return 0;
}

char32_t JoinedForm(const std::u32string& text, std::size_t at, const LetterRun& run) {
    const char32_t letter = text[at];
    const bool joinsBack = CanConnectToNext(FindBaseCharacter(text, at, -1)) && CanConnectToPrevious(letter);
    const bool joinsForward = CanConnectToNext(letter) && CanConnectToPrevious(FindBaseCharacter(text, at, 1));
    // The offsets are 0 isolated, 1 final, 2 initial and 3 medial. U+062C between two joining
    // letters gives 0xFE95 + 2 * 4 + 3 = 0xFEA0. A letter with two forms never joins forward, so
    // its offset stays at 0 or 1.
    return run.isolated + (letter - run.first) * run.forms + (joinsBack ? 1 : 0) + (joinsForward ? 2 : 0);
}

}  // namespace

bool ContainsRtl(std::string_view input) {
    for (std::size_t at = 0; at < input.size();)
        if (IsArabicCharacter(engine::utf8::Read(input, at))) return true;
    return false;
}

std::string Normalize(std::string_view input) {
    std::string normalized;
    for (char32_t c : Decode(input))
        engine::utf8::Append(normalized, NormalizeCharacter(c));
    return normalized;
}

std::string Shape(std::string_view input, const std::function<bool(char32_t)>& canRender) {
    const std::u32string text = Decode(Normalize(input));
    std::string shaped;
    for (std::size_t at = 0; at < text.size(); ++at) {
        const LetterRun* run = RunOf(text[at]);
        const char32_t form = run ? JoinedForm(text, at, *run) : MirrorBracket(text[at]);
        // Only letters are put to canRender, and an empty function accepts every form. A refused
        // letter does not change the forms of its neighbours.
        engine::utf8::Append(shaped, run && canRender && !canRender(form) ? text[at] : form);
    }
    return shaped;
}

}  // namespace match::NotebookPersianInputShaper
