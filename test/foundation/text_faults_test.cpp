/*
 * Checks which label faults the text scan reports and which it leaves alone. Each case is a piece
 * of template JSON paired with the fault expected, built on the screen, laid out by one frame,
 * scanned and removed.
 */
#include "test/support/text_faults.h"

#include "test/support/screen_test.h"

namespace {

using TextFaults = test::ScreenTest;

TEST_F(TextFaults, AreFoundWhereAPlayerWouldSeeThem) {
    const std::string fits = R"("size": [400, 80], "Label": {"text": "سلام به همه"})";
    const std::string tooLong =
        R"("size": [100, 60], "Label": {"text": "این جمله جا نمی‌شود", "lines": 1})";
    // An empty fault means nothing may be reported. An Excerpt or a zero alpha excuses a cut text,
    // and a place far below the screen counts only inside the node named as a popup.
    const std::pair<std::string, std::string> cases[] = {
        {fits, ""},
        {tooLong, "is cut"},
        {tooLong + R"(, "Excerpt": {})", ""},
        {tooLong + R"(, "CanvasGroup": {"alpha": 0})", ""},
        {fits + R"(, "at": [520, 0])", "off the screen"},
        {fits + R"(, "at": [0, 2000])", ""},
        {R"("children": [{"name": "Popup_Tall", "at": [0, 2000], )" + fits + "}]", "off the screen"},
        {R"("size": [60, 80], "Mask": {}, "children": [{"name": "Text", )" + fits + "}]", "cut by a mask"},
        {R"("size": [900, 80], "Label": {"text": "home.no_such_key"})", "a bare key"},
        {R"("size": [900, 80], "Label": {"text": "{0} سکه"})", "a bare key"},
        {R"("size": [900, 80], "Label": {"text": "Sam_77"})", ""},
        {R"("size": [900, 80], "Label": {"text": "help.example"})", ""}};
    for (auto& [members, fault] : cases) {
        engine::Node& node = engine::Template::Parse(R"({"name": "Case", )" + members + "}").Build(*screen);
        loop.Frame();
        if (fault.empty())
            EXPECT_THAT(test::TextFaults(), testing::IsEmpty()) << members;
        else
            EXPECT_THAT(test::TextFaults(), testing::ElementsAre(testing::HasSubstr(fault))) << members;
        // Left standing, this node would be scanned again with the next case.
        node.Destroy();
    }
}

}  // namespace
