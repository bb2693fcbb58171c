/*
 * Takes an input field through one round of typing, submitting and correcting, and checks the
 * events it raises and the error it displays.
 */
#include "ui/rtl/rtl_input_field.h"
#include "test/support/screen_test.h"

using namespace engine;
using namespace ui;

namespace {

struct InputFieldTest : test::ScreenTest {};

TEST_F(InputFieldTest, SaysWhatIsWrongUntilTheTextChanges) {
    auto& field = *Templates::Build("Input_Field", *screen).Find<FixedCustomRTLInputField>();
    std::vector<std::string> heard;
    field.OnValueChanged.Add(&field, [&](std::string text) { heard.push_back(text); });
    // Leaving the field submits its text, and this handler answers with an error from within that
    // event, as a refused name would.
    field.OnSubmit.Add(&field, [&](std::string text) {
        heard.push_back("submit " + text);
        field.InvokeError("بازیکنی با این نام نیست");
    });
    const Color plain = field.InputField().label->style.color;
    field.SetPlaceholderText("نام بازیکن");
    field.SetCharacterLimit(4);
    Picture("input_empty");
    EXPECT_TRUE(Shows("نام بازیکن"));
    field.SetPlaceholderActive(false);
    EXPECT_FALSE(Shows("نام بازیکن"));
    field.Activate();
    // Five characters are typed against a limit of four, so the last is dropped and listeners hear
    // only the shortened text.
    Keyboard::Type("سارا۲");
    EXPECT_EQ(field.Text(), "سارا");
    field.Deactivate();
    EXPECT_EQ(heard, (std::vector<std::string>{"سارا", "submit سارا"}));
    Picture("input_error");
    EXPECT_TRUE(Shows("بازیکنی با این نام نیست"));
    EXPECT_NE(field.InputField().label->style.color, plain);
    // Changing the text must take away both the message and the error colour.
    field.Clear();
    EXPECT_FALSE(Shows("بازیکنی با این نام نیست"));
    EXPECT_EQ(field.InputField().label->style.color, plain);
}

}  // namespace
