#include "engine/draw/text.h"

#include "engine/kernel/utf8.h"
#include "test/support/game_test.h"

using namespace engine;

namespace {

struct Text : test::GameTest {
    static std::shared_ptr<const TextBlock> Shape(std::string_view text, const TextStyle& style = {}, double width = 0,
                                                  double height = 0) {
        return TextBlock::Shape(text, style, width, height);
    }
    /// Where the shown characters begin and end.
    static std::pair<double, double> Reach(const TextBlock& text) {
        double left = 1e9, right = -1e9;
        for (auto& glyph : text.Glyphs()) {
            left = std::min(left, glyph.x);
            right = std::max(right, glyph.Right());
        }
        return {left, right};
    }
};

const std::string kLong =
    "مطمئنی که می‌خواهی به کاوه رأی بدهی؟ اگر رأی بیاورد از بازی بیرون می‌رود و نقشش آشکار می‌شود.";

TEST_F(Text, ShapesPersianAndOrdersItFromTheRight) {
    double apart = 0;
    for (const char* letter : {"س", "ل", "ا", "م"})
        apart += Shape(letter)->Size().x;
    EXPECT_LT(Shape("سلام")->Size().x, apart * 0.85) << "joined letters are narrower";
    auto mixed = Shape("رأی Sam_77 ثابت");
    auto& glyphs = mixed->Glyphs();
    EXPECT_GT(glyphs[0].x, glyphs[4].x) << "the first word is on the right";
    EXPECT_LT(glyphs[4].x, glyphs[9].x) << "a Latin name keeps its direction";
    EXPECT_GT(glyphs[4].x, glyphs[11].x);
}

TEST_F(Text, FitsItsBounds) {
    struct Case {
        const char* name;
        std::string text;
        TextStyle style;
        double width, height;
        int lines;
        bool cut;
    };
    const Case cases[] = {
        {"one line", "سلام", {}, 500, 0, 1, false},
        {"wraps", kLong, {}, 600, 0, 3, false},
        {"at most two lines", kLong, {.maxLines = 2}, 600, 0, 2, true},
        {"as many lines as the height takes", kLong, {}, 600, 120, 2, true},
        {"one line even if it is too high", "سلام", {}, 600, 10, 1, false},
        {"player's line breaks count too", "۱\n۲\n۳\n۴\n۵", {.maxLines = 2}, 600, 0, 2, true},
        {"no wrapping", kLong, {.wrap = false}, 600, 0, 1, true},
        {"a word longer than the line", std::string(60, 'w'), {}, 300, 0, 6, false},
        {"shrinks until it fits", "نام کاربری شما", {.size = 60, .maxLines = 1, .minSize = 20}, 260, 0, 1, false},
        {"is cut when the least size is too large", kLong, {.size = 60, .maxLines = 1, .minSize = 30}, 300, 0, 1, true},
        {"truncated", kLong, {.maxLines = 1, .overflow = Overflow::Truncate}, 300, 0, 1, true},
    };
    for (auto& c : cases) {
        auto block = Shape(c.text, c.style, c.width, c.height);
        EXPECT_EQ(block->Lines(), c.lines) << c.name;
        EXPECT_EQ(block->Cut(), c.cut) << c.name;
        EXPECT_LE(block->Size().x, c.width + 1) << c.name;
        EXPECT_EQ(block->Plain(), c.text) << c.name;
    }
    EXPECT_GT(Shape(kLong, {.wrap = false, .overflow = Overflow::Visible}, 600)->Size().x, 1000);
    double size = Shape("نام کاربری شما", {.size = 60, .maxLines = 1, .minSize = 20}, 260)->FontSize();
    EXPECT_TRUE(size > 25 && size < 50) << size;
    for (double width = 75; width < 110; ++width)
        EXPECT_FALSE(Shape("۱۲٬۴۸۰", {.size = 33, .weight = 900, .maxLines = 1, .minSize = 15}, width)->Cut()) << width;
}

TEST_F(Text, CentredLinesAreOfAboutTheSameLength) {
    const std::string question =
        "تگ همان دم از کنار نام اعضا برداشته می‌شود و بهای آن برنمی‌گردد";
    const double width = Shape(question)->Size().x * 0.9;  // the last word alone would not fit
    const auto text = Shape(question, {}, width);
    ASSERT_EQ(text->Lines(), 2);
    const auto [left, right] = Reach(*text);
    EXPECT_LT(right - left, width * 0.75);
    EXPECT_NEAR(left + right, width, 2) << "in the middle of the box";
    EXPECT_GT(Reach(*Shape(question, {.align = Align::Start}, width)).second, width - 2) << "only centred ones";
}

TEST_F(Text, MeasuredWidthHoldsTheText) {
    for (double size : {25., 27., 37., 56.})
        for (const char* text : {"محمدحسین رضایی", "Sam_77", "۱۲٬۴۸۰ بازیکن آنلاین", "من 🤔 شک دارم"}) {
            TextStyle style{.size = size};
            EXPECT_EQ(Shape(text, style, TextBlock::Measure(text, style).x)->Lines(), 1) << text << " " << size;
        }
}

TEST_F(Text, DotsStandWhereReadingEnds) {
    auto persian = Shape("محمدحسین رضایی", {.maxLines = 1}, 150),
         latin = Shape("Alexander_the_Great", {.maxLines = 1}, 150);
    ASSERT_TRUE(persian->Cut() && latin->Cut());
    EXPECT_LT(persian->Ink().x, Reach(*persian).first - 5);
    EXPECT_GT(latin->Ink().Right(), Reach(*latin).second + 5) << "also in a right-to-left line";
}

TEST_F(Text, TheAutomaticDirectionIsThatOfMostWords) {
    for (const auto& [text, beginsAtRight] : {std::pair{"Sara عزیز، خوش آمدی", true},
                                              {"سلام my dear friend", false},
                                              {"Sara عزیز، امشب بیا\nOK", true},
                                              {"Alexander_the_Great عزیز", true},
                                              {"12 😀", true}}) {
        const auto block = Shape(text, {.align = Align::Start, .direction = Direction::Auto}, 700);
        EXPECT_EQ(block->CaretAt(0).x > 350, beginsAtRight) << text;
    }
}

TEST_F(Text, CaretAndTouchAgreeInMixedText) {
    TextStyle rich{.align = Align::Start, .rich = true};
    for (const std::string text : {"رأی Sam_77 ثابت است", "<color=red>رأی</color> <b>Sam</b> ثابت"}) {
        auto block = Shape(text, rich, 700);
        std::size_t last = 0;
        for (auto& glyph : block->Glyphs()) {
            std::size_t left = block->IndexAt({glyph.x + glyph.w * 0.2, glyph.Center().y}),
                        right = block->IndexAt({glyph.x + glyph.w * 0.8, glyph.Center().y});
            EXPECT_NE(left, right) << text;
            EXPECT_GE(std::min(left, right), last) << "letters come in reading order";
            last = std::min(left, right);
            auto selected = block->Selection(left, right);
            ASSERT_EQ(selected.size(), 1u);
            EXPECT_NEAR(selected[0].Center().x, glyph.Center().x, 1) << text << " at " << left;
        }
    }
    auto plain = Shape("سلام", {.align = Align::Start}, 700);
    EXPECT_NEAR(plain->CaretAt(0).x, 700, 1);
    EXPECT_NEAR(plain->CaretAt(8).x, 700 - plain->Size().x, 1.5);
    EXPECT_GT(Shape("")->CaretAt(0).height, 30) << "an empty field shows its caret";
}

TEST_F(Text, RichTags) {
    struct Case {
        const char *text, *plain;
    };
    for (auto [text, plain] :
         {Case{"<b>درشت</b> و <size=120%>بزرگ</size>", "درشت و بزرگ"}, Case{"یک<br>دو", "یک\nدو"},
          Case{"<noparse><b>خام</b></noparse>", "<b>خام</b>"}, Case{"1 < 2 & 3 > 2", "1 < 2 & 3 > 2"},
          Case{"<color=#12>نشد</color>", "<color=#12>نشد</color>"}, Case{"<foo>ناشناس</b>", "<foo>ناشناس</b>"},
          Case{"<<b>دو</b>", "<دو"}, Case{"<color=red>تا آخر", "تا آخر"}, Case{"آخر <b", "آخر <b"}})
        EXPECT_EQ(Shape(text, {.rich = true})->Plain(), plain) << text;
    EXPECT_EQ(Shape("<b>نام & من</b>")->Plain(), "<b>نام & من</b>") << "a player's text is never read for tags";
    EXPECT_GT(Shape("<size=200%>بزرگ", {.rich = true})->Size().x, Shape("بزرگ")->Size().x * 1.8);

    auto block = Shape("متن <link=\"rules\">قوانین بازی</link> پایان", {.rich = true}, 600);
    auto at = [&](std::size_t glyph) { return block->LinkAt(block->Glyphs()[glyph].Center()); };
    EXPECT_EQ(at(0), "");
    EXPECT_EQ(at(4), "rules");
    EXPECT_EQ(at(14), "rules");
    EXPECT_EQ(at(17), "");
    EXPECT_EQ(block->LinkAt({5, 5}), "");
}

TEST_F(Text, TakesBrokenBytes) {
    std::string broken = "سل\xD8 \xFF\xFE";
    broken += '\0';
    broken += "م\x01";
    auto block = Shape(broken);
    EXPECT_EQ(block->Plain().size(), broken.size()) << "places stay comparable";
    EXPECT_GT(block->Size().x, 0);
}

/// Some of the texts on which Pango ends the program, when it is left to break long words by itself.
TEST_F(Text, NoCharactersEndTheProgramAtAnyWidth) {
    const std::u32string worst[] = {
        U"\x20E3\U0001F3FD", U"سارا \x20E3\U0001F3FD کلانتر",
        U"\x6F4\U0001F3FE\U0001F3FB|\U0001F466\x200D\x1031\xFAB\U0001D16D\U0001F3FC\x20E6\x31\U0001D166\x202A",
        U"\xFE07\U0001F3FD\x309C\U0001F3FD\x31\x102F\x33B\x200C\xA0\U0001F3FE\U0001F3FC\xAD\x31\x20E3\U0001F3FB|\U0001F3FD\x2028",
        U"\xA0\U0001F466\xFFF2\x935\x634\x94C\x97A\x200D \xFE04\xFE0F\x640 \x97F"};
    for (const std::u32string& characters : worst) {
        std::string text;
        for (char32_t character : characters)
            utf8::Append(text, character);
        for (double width = 1; width < 240; width += 3) {
            EXPECT_GT(Shape(text, {}, width)->Lines(), 0);
            EXPECT_EQ(Shape(text, {.maxLines = 1}, width)->Lines(), 1);
        }
    }
}

TEST_F(Text, ALongWordGoesOnInTheNextLine) {
    const std::string text = "ببین " + std::string(40, 'w') + " را";
    const auto block = Shape(text, {}, 400);
    EXPECT_LE(block->Size().x, 400);
    std::map<double, int> lettersInLine;
    for (auto& glyph : block->Glyphs())
        ++lettersInLine[glyph.y];
    EXPECT_EQ(lettersInLine.begin()->second, 5) << "it begins a line of its own";
    EXPECT_EQ(block->Plain(), text);
}

TEST_F(Text, OnlyWhatCanBeSeenIsLaidOut) {
    const std::string word(200'000, 'w');  // as a whole it would take minutes
    for (const TextStyle& style : {TextStyle{.maxLines = 1}, {.wrap = false}, {.maxLines = 2, .minSize = 20}}) {
        const auto text = Shape(word, style, 300), shorter = Shape(word.substr(0, 400), style, 300);
        EXPECT_TRUE(text->Cut());
        EXPECT_EQ(text->Glyphs().size(), shorter->Glyphs().size());
        EXPECT_EQ(text->Size(), shorter->Size());
        EXPECT_EQ(text->Plain(), word);
    }
    EXPECT_EQ(Shape(word, {}, 300, 120)->Lines(), Shape(word.substr(0, 1000), {}, 300, 120)->Lines());
}

TEST_F(Text, Fonts) {
    EXPECT_TRUE(FontHas(U'پ'));
    EXPECT_TRUE(FontHas(U'🤔'));
    EXPECT_FALSE(FontHas(U'\U00012000')) << "cuneiform";
}

}  // namespace
