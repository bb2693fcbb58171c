#pragma once
#include <string>

namespace ui {

/// Persian keyboards write digits that no server reads.
struct ArabicToEnglishConvertor {
    static std::string NumFa2En(const std::string& str);           // Persian and Arabic digits
    static std::string toEnglishNumber(const std::string& input);  // those of every script
};

/// Whether what a player typed can be sent. Digits are converted before.
struct InputFieldChecker {
    static bool IsPhoneNumberValid(const std::string& number,
                                   bool isOTP = false);   // an Iranian mobile number, spaces or not
    static bool IsGroupIdValid(const std::string& id);    // "G-1234567"
    static bool IsZolvaneIdValid(const std::string& id);  // "ZUV-" or another prefix of four, then letters and digits
    static bool IsInputFieldMatchedWithRegex(const std::string& inputText, const std::string& pattern);
    /// 1 when it is too long, -1 when it is too short, in 16-bit units as the server counts.
    static int IsInputFieldLengthValid(const std::string& inputText, int maxLength, int minLength);
    static bool IsInputFieldOnlyNumber(const std::string& inputText);  // one of 32 bits
};

}  // namespace ui
