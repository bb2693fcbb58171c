/*
 * Follows rich text from markup to what the player sees and taps. The first tests check pure
 * string steps: translating markup into tags, finding the direction and replacing characters that
 * a font lacks. The label tests then send whole markup through SetRichText and look at the drawn
 * text and at the links handed to a recording device.
 */
#include "test/support/recording_device.h"
#include "test/support/screen_test.h"
#include "ui/rtl/rich_blocks.h"
#include "ui/rtl/rich_markup.h"
#include "ui/rtl/rich_text_link_opener.h"
#include "ui/rtl/rtl_rich_text.h"

using namespace engine;
using namespace ui;

namespace {

TEST(RichMarkup, TranslatesEachRule) {
    const std::string rule = "<color=#FFFFFF59>——————————————</color>";
    // List depth follows the indent: one space still counts as the top level, two spaces give the
    // second and two tabs the third. Stars with spaces around them and underscores inside words
    // stay as they are, and so does anything left unclosed.
    const std::pair<std::string, std::string> cases[] = {
        {"", ""},
        {"a\r\n\r\nb\rc\n", "a\n\nb\nc\n"},
        {"# a\n## b\n### c\n#### d", "<size=140%><b>a</b></size>\n<size=120%><b>b</b></size>\n<b>c</b>\n#### d"},
        {"- a\n + b\n  * c\n\t\t- d", "• a\n• b\n    – c\n        – d"},
        {"1) a\n  ۲. *b*", "1. a\n    ۲. <i>b</i>"},
        {"> a", "<color=#B8B8B8>a</color>"},
        {"---\n* * *\n--", rule + "\n" + rule + "\n--"},
        {"**a *b* c** __d__", "<b>a <i>b</i> c</b> <b>d</b>"},
        {"***a***", "<b><i>a</i></b>"},
        {"==a== ~~b~~ _c_", "<mark=#FFD54F80>a</mark> <s>b</s> <i>c</i>"},
        {"snake_case_name نام_من_است 2 * 3 * 4", "snake_case_name نام_من_است 2 * 3 * 4"},
        {R"(\*a\* \<b> \q \)", R"(*a* <noparse><</noparse>b> \q \)"},
        {R"(\# a)", "# a"},
        {"`**a**`", "<color=#F2C46D>**a**</color>"},
        {"[**a**](https://x/_y_)", R"(<link="https://x/_y_"><color=#4FA3FF><b>a</b></color></link>)"},
        {R"(<link="_a_">b</link>)", R"(<link="_a_">b</link>)"},
        {"1 < `2` > 0", "1 < <color=#F2C46D>2</color> > 0"},
        {"**open [a](b \xff", "**open [a](b \xff"},
        {"\uE000`a`\uE100\uE100", "<color=#F2C46D>a</color>"},  // the marks that stand in for the pieces on the way
    };
    for (const auto& [markup, tags] : cases)
        EXPECT_EQ(RichMarkup::ToTmp(markup), tags) << markup;
}

TEST(RichMarkup, AVeryLongLineDoesNoHarm) {
    // Long enough to show a step that recurses or backtracks for each character. The back-tick
    // without a partner must come back unchanged.
    const std::string address(200'000, 'a');
    EXPECT_EQ(RichBlocks::Split("![](" + address + ")").at(0).ImageUrl, address);
    EXPECT_EQ(RichMarkup::ToTmp("`" + address), "`" + address);
}

TEST(RtlRichText, OnlyLettersOutsideTagsDecideTheDirection) {
    // Without right-to-left letters outside the tags, Persian signs become Latin ones, as in 50%.
    // With them, digits become Persian and the underline and strike tags are dropped, while bold
    // and size stay.
    const struct {
        std::string text, prepared;
        bool rightToLeft;
    } cases[] = {{"", "", false},
                 {"<s>50٪</s> 1٫5", "<s>50%</s> 1/5", false},
                 {R"(<link="سلام">a</link>)", R"(<link="سلام">a</link>)", false},
                 {"<U>جزء</U><b>ء</b><s><size=40>1٬000</s>", "جزء<b>ء</b><size=40>۱،۰۰۰", true}};
    for (const auto& each : cases) {
        // Starts as the wrong answer, so the check fails if PrepareTags does not write its result.
        bool rightToLeft = !each.rightToLeft;
        EXPECT_EQ(RtlRichText::PrepareTags(each.text, rightToLeft), each.prepared);
        EXPECT_EQ(rightToLeft, each.rightToLeft) << each.text;
    }
}

TEST(RtlRichText, FitToFontTakesTheFirstSubstituteThatCanBeDrawn) {
    // Each row lists the characters the font lacks. The bullet tries its substitutes in turn and
    // stays as it was when none can be drawn. Text inside a tag is left alone, so only the quote
    // marks outside it change.
    const struct {
        std::u32string missing;
        std::string text, fitted;
    } cases[] = {{U"", "• a…", "• a…"}, {U"•…", "• a…", "● a..."},     {U"•●·", "•", "۰"},
                 {U"•●·۰*", "•", "•"},  {U"\u200C", "a\u200Cb", "ab"}, {U"«", "<x=«>« <«", "<x=«>\" <\""}};
    for (const auto& each : cases) {
        const auto canDraw = [&](char32_t character) { return each.missing.find(character) == std::u32string::npos; };
        EXPECT_EQ(RtlRichText::FitToFont(each.text, canDraw), each.fitted);
    }
}

struct RichLabelTest : test::ScreenTest {
    test::RecordingDevice device;
};

TEST_F(RichLabelTest, ATapOpensOnlyWebLinks) {
    Node& node = Template::Parse(R"({"name": "Text", "size": [900, 100], "Label": {"look": "body"}})").Build(*screen);
    // Only http and https addresses with something after the slashes may open, whatever the case
    // of the scheme. In the last text the link covers just the first word, and a tap on the label
    // must open nothing.
    for (const char* markup :
         {"[این‌جا را بزن](https://a.example/x?y=1)", "[این‌جا را بزن](HTTP://b.example)",
          "[این‌جا را بزن](file:///etc/passwd)", "[این‌جا را بزن](mailto:a@b.example)",
          "[این‌جا را بزن](https://)", "[این‌جا را بزن](/relative)",
          "[نه](https://c.example) وسط این متن هیچ پیوندی نیست"}) {
        RtlRichTextLabel::SetRichText(*node.Find<Label>(), markup);
        Settle();
        Pointer::Tap(node);
    }
    EXPECT_EQ(device.links, (std::vector<std::string>{"https://a.example/x?y=1", "HTTP://b.example"}));
}

TEST_F(RichLabelTest, ShowsNoMarkupAndKeepsHalfSpaces) {
    Node& node = Template::Parse(R"({"name": "Text", "size": [900, 900], "Label": {"look": "body", "align": "start"}})")
                     .Build(*screen);
    Label& label = *node.Find<Label>();
    // The doubled backslash is one in the markup, where it escapes the tag, so the letters <b>
    // appear as text. Digits turn Persian even inside the code span, as v2 does.
    RtlRichTextLabel::SetRichText(
        label,
        "# تازه‌ها\n- **میز** ==تازه==\n  - `v2` و *بیشتر*\n1) [پیوند](https://a.example)\n> \\<b>");
    Picture("rich_text");
    EXPECT_EQ(label.Block()->Plain(),
              "تازه‌ها\n• میز تازه\n    – v۲ و بیشتر\n۱. پیوند\n<b>");
}

}  // namespace
