#pragma once
#include <string>

namespace ui {

/// Converts typed digits to the ASCII ones that the server expects.
struct ArabicToEnglishConvertor {
    static std::string NumFa2En(const std::string& str);           // Persian and Arabic digits
    static std::string toEnglishNumber(const std::string& input);  // those of every script
};

/// Validates what a player typed. Convert its digits first.
struct InputFieldChecker {
    /// An Iranian mobile number; spaces are ignored.
    static bool IsPhoneNumberValid(const std::string& number, bool isOTP = false);
    static bool IsGroupIdValid(const std::string& id);    // "G-1234567"
    static bool IsZolvaneIdValid(const std::string& id);  // "ZUV-" or another prefix of four, then letters and digits
    /// Letters and digits, also Persian ones, blanks and half-spaces.
    static bool IsNameValid(const std::string& name);
    static bool IsInputFieldMatchedWithRegex(const std::string& inputText, const std::string& pattern);
    /// 1 when it is too long, -1 when it is too short, in 16-bit units as the server counts.
    static int IsInputFieldLengthValid(const std::string& inputText, int maxLength, int minLength);
    static bool IsInputFieldOnlyNumber(const std::string& inputText);  // a 32-bit integer
};

}  // namespace ui
