/*
 * Converts typed digits to ASCII and checks typed text, mostly by regular expressions that go
 * through Matches. The checks keep no state, and their digit ranges are mainly ASCII, which is why
 * conversion comes first.
 */
#include "ui/rtl/input_checks.h"

#include <glib.h>
#include <charconv>

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"

namespace ui {
namespace {

// Finds the pattern anywhere in the text, so a check of the whole text needs ^ and $. A pattern
// that doesn't compile counts as no match.
bool Matches(const std::string& text, const char* pattern) {
    return g_regex_match_simple(pattern, text.c_str(), GRegexCompileFlags(0), GRegexMatchFlags(0));
}

}  // namespace

std::string ArabicToEnglishConvertor::NumFa2En(const std::string& str) { return engine::utf8::LatinDigits(str); }

std::string ArabicToEnglishConvertor::toEnglishNumber(const std::string& input) {
    std::string converted;
    for (std::size_t at = 0; at < input.size();) {
        const std::size_t from = at;
        // Read moves `at` past the letter, so the bytes from `from` to `at` are that letter,
        // copied unchanged if it is no digit.
        const char32_t letter = engine::utf8::Read(input, at);
        if (g_unichar_type(letter) == G_UNICODE_DECIMAL_NUMBER)
            converted += char('0' + g_unichar_digit_value(letter));
        else
            converted.append(input, from, at - from);
    }
    return converted;
}

bool InputFieldChecker::IsPhoneNumberValid(const std::string& number, bool) {
    std::string packed = number;
    std::erase(packed, ' ');
    // After an optional prefix there must be a 9 and nine more digits.
    return Matches(packed, "^(?:0|98|\\+98|\\+980|0098|098|00980)?9[0-9]{9}$");
}

bool InputFieldChecker::IsGroupIdValid(const std::string& id) { return id.size() == 9 && Matches(id, "^G-[0-9]{7}$"); }

bool InputFieldChecker::IsZolvaneIdValid(const std::string& id) {
    // Measured in bytes, as substr needs. The prefix itself isn't checked, and an id with nothing
    // after it fails.
    const std::size_t prefix = engine::utf8::Cut(id, 4).size();
    return Matches(id.substr(prefix), "^[A-Za-z0-9]+$");
}

bool InputFieldChecker::IsNameValid(const std::string& name) {
    // The middle class demands at least one letter or digit, so "a_" passes while "_" or blanks
    // alone fail.
    return Matches(name, "^[ء-یA-Za-z0-9۰-۹_ \\x{200C}]*[ء-یA-Za-z0-9۰-۹][ء-یA-Za-z0-9۰-۹_ \\x{200C}]*$");
}

bool InputFieldChecker::IsInputFieldMatchedWithRegex(const std::string& inputText, const std::string& pattern) {
    const bool valid = Matches(inputText, pattern.c_str());
    foundation::LogInfo(valid ? "Valid" : "Invalid");
    return valid;
}

int InputFieldChecker::IsInputFieldLengthValid(const std::string& inputText, int maxLength, int minLength) {
    const int length = engine::utf8::Units(inputText);
    // Both limits are allowed lengths: with 3 to 20, a length of 2 gives -1, 20 gives 0 and 21
    // gives 1.
    return length > maxLength ? 1 : length < minLength ? -1 : 0;
}

bool InputFieldChecker::IsInputFieldOnlyNumber(const std::string& inputText) {
    std::string text = engine::Trimmed(inputText);
    // from_chars takes no plus sign. "+-5" keeps its plus and fails, instead of passing as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.erase(0, 1);
    const char* end = text.data() + text.size();
    std::int32_t number = 0;
    auto [stop, error] = std::from_chars(text.data(), end, number);
    // An empty text or 2147483648 sets an error, and "12a" stops before the end.
    return error == std::errc() && stop == end;
}

}  // namespace ui
