#pragma once
#include <cstddef>
#include <string>
#include <string_view>

/// UTF-8 helpers. Positions are byte offsets; an invalid byte counts as one character.
namespace engine::utf8 {

/// Decodes the code point at `at` and advances `at` past it.
char32_t Read(std::string_view text, std::size_t& at);
void Append(std::string& to, char32_t character);

/// Length in UTF-16 units, as the server and the stores count it: most emoji take two.
int Units(std::string_view text);
/// The longest prefix of at most so many UTF-16 units that splits no grapheme.
std::string_view Cut(std::string_view text, int units);

/// The next and previous grapheme boundary. A letter with its marks, or a joined emoji, is one grapheme.
std::size_t After(std::string_view text, std::size_t at);
std::size_t Before(std::string_view text, std::size_t at);

/// Persian and Arabic digits as 0 to 9; -1 for anything else.
int Digit(char32_t character);
/// The same text with its digits written the Persian or the Latin way.
std::string PersianDigits(std::string_view text);
std::string LatinDigits(std::string_view text);

}  // namespace engine::utf8
