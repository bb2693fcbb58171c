/*
 * Checks the conversion of digits and the rules for typed text: phone numbers, ids, names, whole
 * numbers and lengths. Most rules share one table, in which each check has texts to accept and
 * texts to refuse.
 */
#include "ui/rtl/input_checks.h"

using namespace ui;

namespace {

TEST(InputChecks, DigitsOfEveryScriptBecomeLatin) {
    EXPECT_EQ(ArabicToEnglishConvertor::NumFa2En("۰۹۱۲-٣٤٥ ab"), "0912-345 ab");
    // This conversion also knows Devanagari digits, and it leaves letters and emoji as they are.
    EXPECT_EQ(ArabicToEnglishConvertor::toEnglishNumber("۰۹۱۲-٣٤٥ ab م १२ 😀"), "0912-345 ab م 12 😀");
}

TEST(InputChecks, JudgeWhatIsTyped) {
    // Persian digits fail the phone check, so they have to be converted before it. Whole numbers
    // must fit 32 bits with a sign: 2147483647 passes and 2147483648 doesn't. Text that isn't
    // valid UTF-8, such as "\xff", is refused without an exception.
    struct {
        bool (*check)(const std::string&);
        std::vector<std::string> good, bad;
    } cases[] = {
        {[](auto& s) { return InputFieldChecker::IsPhoneNumberValid(s); },
         {"09121234567", "0912 123 45 67", "+989121234567", "9121234567", "+9809121234567", "00989121234567"},
         {"", "08121234567", "0912123456", "091212345678", "+19121234567", "۰۹۱۲۱۲۳۴۵۶۷"}},
        {InputFieldChecker::IsGroupIdValid,
         {"G-1234567"},
         {"", "         ", "G-123456", "G-12345678", "g-1234567", "G-12345a7"}},
        {InputFieldChecker::IsZolvaneIdValid, {"ZUV-1", "سلامaB9"}, {"", "ZUV-", "ZUV-a_b", "ZUV-آ", "      "}},
        {InputFieldChecker::IsInputFieldOnlyNumber,
         {"12", " 12 ", "-5", "+7", "2147483647"},
         {"", " ", "12a", "2147483648", "+-1", "- 1", "1.5"}},
        {InputFieldChecker::IsNameValid,
         {"مائده", "رؤیا", "أمیر", "سوء", "مهدی‌یار", "علي_۷", "Sara 7", "محمّد"},
         {"", "  ", "_", "سارا!", "سارا،", "😀"}},
        {[](auto& s) { return InputFieldChecker::IsInputFieldMatchedWithRegex(s, "^[آا-یA-Za-z0-9_ ]+$"); },
         {"سارا_77"},
         {"سارا!", "", "\xff"}},
    };
    for (auto& c : cases) {
        for (auto& text : c.good)
            EXPECT_TRUE(c.check(text)) << text;
        for (auto& text : c.bad)
            EXPECT_FALSE(c.check(text)) << text;
    }
}

TEST(InputChecks, LengthCountsAsTheServerDoes) {
    // The limits are given as maximum, then minimum. The result is -1 for too short, 0 for fitting
    // and 1 for too long.
    EXPECT_EQ(InputFieldChecker::IsInputFieldLengthValid("ab", 20, 3), -1);
    EXPECT_EQ(InputFieldChecker::IsInputFieldLengthValid("سلا", 20, 3), 0);
    // Two emoji exceed a limit of 3, so they aren't counted as two characters; in UTF-16 they take
    // 4 units.
    EXPECT_EQ(InputFieldChecker::IsInputFieldLengthValid("😀😀", 3, 1), 1);
    // Six letters are both over the maximum of 3 and under the minimum of 9; too long wins.
    EXPECT_EQ(InputFieldChecker::IsInputFieldLengthValid("abcdef", 3, 9), 1);
}

}  // namespace
