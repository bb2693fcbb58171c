#pragma once
#include <cstddef>
#include <string>
#include <string_view>

/// Letters in UTF-8 text. Places are bytes; a broken byte counts as one letter of its own.
namespace engine::utf8 {

/// The character at a place, and the place after it.
char32_t Read(std::string_view text, std::size_t& at);
void Append(std::string& to, char32_t character);

/// Length in 16-bit units, as the server and the stores count it: most emoji take two.
int Units(std::string_view text);
/// The part that fits into so many 16-bit units; nothing that a reader sees as one letter is cut through.
std::string_view Cut(std::string_view text, int units);

/// The places before and after what a reader sees as one letter: with its marks, or a whole joined emoji.
std::size_t After(std::string_view text, std::size_t at);
std::size_t Before(std::string_view text, std::size_t at);

/// Persian and Arabic digits as 0 to 9; -1 for anything else.
int Digit(char32_t character);
/// The same text with its digits written the Persian or the Latin way.
std::string PersianDigits(std::string_view text);
std::string LatinDigits(std::string_view text);

}  // namespace engine::utf8
