/*
 * Reads and writes UTF-8 and finds the borders between characters as a reader sees them, where a
 * flag or a joined emoji counts as one. Read decodes a code point and moves the position on, and
 * the other scans are built on it. After finds the next border, and Cut and Before step through
 * the text with it, so positions passed in should lie on a border.
 */
#include "engine/kernel/utf8.h"

namespace engine::utf8 {
namespace {

/// Combining marks, the zero-width joiners, variation selectors and skin tones.
bool ExtendsGrapheme(char32_t c) {
    // The gaps in 0x6D6 to 0x6ED are characters that stand on their own. The last range holds the
    // tag characters that follow a black flag to spell a region.
    return (c >= 0x300 && c <= 0x36F) || (c >= 0x610 && c <= 0x61A) || (c >= 0x64B && c <= 0x65F) || c == 0x670 ||
           (c >= 0x6D6 && c <= 0x6ED && c != 0x6DD && c != 0x6DE && c != 0x6E5 && c != 0x6E6 && c != 0x6E9) ||
           c == 0x200C || c == 0x200D || (c >= 0x20D0 && c <= 0x20FF) || (c >= 0xFE00 && c <= 0xFE0F) ||
           (c >= 0x1F3FB && c <= 0x1F3FF) || (c >= 0xE0020 && c <= 0xE007F);
}
bool IsFlagLetter(char32_t c) { return c >= 0x1F1E6 && c <= 0x1F1FF; }

template <class F> std::string Digits(std::string_view text, F write) {
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t from = at;
        int digit = Digit(Read(text, at));
        // Other text is copied as its original bytes, so malformed input passes through unchanged.
        if (digit < 0)
            result += text.substr(from, at - from);
        else
            Append(result, write(digit));
    }
    return result;
}

}  // namespace

char32_t Read(std::string_view text, std::size_t& at) {
    // Reading past the end yields 0, which is no continuation byte, so a truncated sequence fails
    // the check below.
    auto byte = [&](std::size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    unsigned first = byte(at);
    int more = first < 0x80                    ? 0
               : first >= 0xC2 && first < 0xE0 ? 1
               : first >= 0xE0 && first < 0xF0 ? 2
               : first >= 0xF0 && first < 0xF5 ? 3
                                               : -1;
    // The mask keeps the payload of the first byte: 0x1F, 0x0F or 0x07 for one, two or three more
    // bytes.
    char32_t result = more <= 0 ? first : first & (0x3Fu >> more);
    for (int i = 1; i <= more; ++i) {
        if ((byte(at + std::size_t(i)) & 0xC0) != 0x80) {
            more = -1;
            break;
        }
        result = result << 6 | (byte(at + std::size_t(i)) & 0x3F);
    }
    // A malformed sequence advances by one byte only, so a valid character right behind it is not
    // swallowed.
    at += more < 0 ? 1 : std::size_t(more) + 1;
    return more < 0 ? 0xFFFD : result;
}

void Append(std::string& to, char32_t c) {
    if (c < 0x80) {
        to += char(c);
        return;
    }
    int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    // For 0x6F0, more is 1: the first byte is 0xC0 | 0x1B = 0xDB and the second 0x80 | 0x30 =
    // 0xB0.
    to += char((more == 1 ? 0xC0 : more == 2 ? 0xE0 : 0xF0) | c >> (6 * more));
    while (more--)
        to += char(0x80 | (c >> (6 * more) & 0x3F));
}

// Counts UTF-16 units, where a code point above 0xFFFF takes two.
int Units(std::string_view text) {
    int units = 0;
    for (std::size_t at = 0; at < text.size();)
        units += Read(text, at) > 0xFFFF ? 2 : 1;
    return units;
}

std::string_view Cut(std::string_view text, int units) {
    std::size_t end = 0;
    while (end < text.size()) {
        std::size_t next = After(text, end);
        units -= Units(text.substr(end, next - end));
        // A character that does not fit is dropped whole: "ab" and a flag of 4 units, cut to 5,
        // leave "ab".
        if (units < 0) break;
        end = next;
    }
    return text.substr(0, end);
}

std::size_t After(std::string_view text, std::size_t at) {
    if (at >= text.size()) return text.size();
    char32_t last = Read(text, at);
    // Two flag letters make one flag. The pairing ends after the second, so a third letter starts
    // a new character.
    bool halfFlag = IsFlagLetter(last);
    while (at < text.size()) {
        std::size_t next = at;
        char32_t c = Read(text, next);
        if (halfFlag && IsFlagLetter(c))
            halfFlag = false;
        else if (!ExtendsGrapheme(c) && !(last == 0x200D && c > 0x2000))
            break;  // a joiner holds two emoji together
        last = c;
        at = next;
    }
    return at;
}

std::size_t Before(std::string_view text, std::size_t at) {
    at = at < text.size() ? at : text.size();
    // Flags and joined emoji can only be recognised forwards, so this scans from the start of the line.
    std::size_t line = at == 0 ? 0 : text.rfind('\n', at - 1), place = line == text.npos ? 0 : line;
    while (true) {
        std::size_t next = After(text, place);
        // The last start whose character reaches the position is the answer; at position 0 that is
        // 0 itself.
        if (next >= at) return place;
        place = next;
    }
}

int Digit(char32_t c) {
    // Latin, Persian and Arabic digits each run upwards from their zero, so the distance to it is
    // the value.
    for (char32_t zero : {U'0', U'\u06F0', U'\u0660'})
        if (c >= zero && c < zero + 10) return int(c - zero);
    return -1;
}
std::string PersianDigits(std::string_view text) {
    return Digits(text, [](int digit) { return char32_t(0x6F0 + digit); });
}
std::string LatinDigits(std::string_view text) {
    return Digits(text, [](int digit) { return char32_t('0' + digit); });
}

}  // namespace engine::utf8
