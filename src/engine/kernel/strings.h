#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

inline constexpr std::string_view kWhitespace = " \t\n\v\f\r";

// Only ASCII letters change their case.
std::string Lower(std::string_view text);
std::string Upper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);

/// Without these bytes at both ends.
std::string Trimmed(std::string_view text, std::string_view bytes = kWhitespace);
/// Empty, or nothing but whitespace.
bool IsBlank(std::string_view text);
/// Not empty, and nothing but 0 to 9.
bool IsDigits(std::string_view text);

/// Keeps empty parts; an empty text has none.
std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);

enum class Base64Alphabet {
    Standard,  // with + and /, padded with =
    Url,       // with - and _, not padded
};
std::string ToBase64(std::string_view bytes, Base64Alphabet alphabet = Base64Alphabet::Standard);
/// Nothing for a text that is not Base64 of that alphabet.
std::optional<std::string> FromBase64(std::string_view text, Base64Alphabet alphabet = Base64Alphabet::Standard);

/// 32 hex digits in lower case. For names and checksums, not for secrets.
std::string Md5(std::string_view bytes);

}  // namespace engine
