#include "engine/kernel/paragraph.h"

#include "engine/kernel/strings.h"

namespace engine {

/// A label begins a line at U+2028 and U+2029, too, which come along with what is pasted.
static std::string WithPlainBreaks(std::string_view text) {
    std::string plain;
    while (!text.empty()) {
        const bool isBreak = text.starts_with("\u2028") || text.starts_with("\u2029");
        plain += isBreak ? '\n' : text.front();
        text.remove_prefix(isBreak ? 3 : 1);
    }
    return plain;
}

std::string SingleParagraph(std::string_view text) {
    std::string words;
    for (const char letter : WithPlainBreaks(text)) {
        const bool isBlank = kWhitespace.find(letter) != kWhitespace.npos;
        if (isBlank && (words.empty() || words.back() == ' ')) continue;
        words += isBlank ? ' ' : letter;
    }
    return Trimmed(words);
}

std::string WithoutGaps(std::string_view text) {
    constexpr int kMostBreaks = 2;
    std::string lines;
    int breaks = 0;
    for (const char letter : WithPlainBreaks(text)) {
        if (letter == '\n')
            ++breaks;
        else if (kWhitespace.find(letter) == kWhitespace.npos)
            breaks = 0;
        if (breaks <= kMostBreaks) lines += letter;
    }
    return lines;
}

}  // namespace engine
