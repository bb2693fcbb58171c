#include "engine/kernel/paragraph.h"

#include "engine/kernel/strings.h"

namespace engine {

std::string SingleParagraph(std::string_view text) {
    std::string words;
    for (const char letter : text) {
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
    for (const char letter : text) {
        if (letter == '\n')
            ++breaks;
        else if (kWhitespace.find(letter) == kWhitespace.npos)
            breaks = 0;
        if (breaks <= kMostBreaks) lines += letter;
    }
    return lines;
}

}  // namespace engine
