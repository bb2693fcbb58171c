/*
 * Builds small screens from JSON and checks which of them are reported as having a button that a
 * player could not tap. Each case is a text of node members with a part of the expected fault,
 * empty where none may be found. Neighbouring cases often differ in a single trait, which marks
 * where the check draws its line.
 */
#include "test/support/control_faults.h"

#include "test/support/screen_test.h"

namespace {

using ControlFaults = test::ScreenTest;

TEST_F(ControlFaults, AreFoundWhereAPlayerCouldNotTap) {
    const std::string button = R"({"name": "Low", "size": [400, 100], "at": [0, 0], "Panel": {}, "Button": {}})";
    // The extra node follows Low among the children and so lies above it. Its text begins with a
    // comma because it continues the array.
    const auto with = [&](const std::string& above) {
        return R"("size": [900, 600], "children": [)" + button + above + "]";
    };
    // Buttons 100 high and 60 apart overlap by 40 and pass; 40 apart they overlap by 60, and Low
    // is under. A cover that hides Low whole, like the one of 500 by 120, is no fault, except in
    // the group: there High begins 400 - 450 = -50 from Low's left edge and ends at 450, over all
    // of its 400.
    const std::pair<std::string, std::string> cases[] = {
        {with(""), ""},
        {with(R"(, {"name": "High", "at": [0, 60], "size": [400, 100], "Panel": {}, "Button": {}})"), ""},
        {with(R"(, {"name": "High", "at": [0, 40], "size": [400, 100], "Panel": {}, "Button": {}})"), "under"},
        {with(R"(, {"name": "High", "at": [0, 40], "size": [400, 100], "Image": {}})"), "under"},
        {with(R"(, {"name": "High", "at": [0, 40], "size": [400, 100], "Image": {"catches_touches": false}})"), ""},
        {with(R"(, {"name": "Menu", "at": [0, 40], "size": [400, 100], "Overlay": {}, "Panel": {}})"), ""},
        {with(R"(, {"name": "Popup", "size": [2000, 4000], "Panel": {}})"), ""},
        {with(R"(, {"name": "High", "size": [500, 120], "Panel": {}, "Button": {}})"), ""},
        {R"("HorizontalGroup": {"spacing": -450}, "children": [)" + button +
             R"(, {"name": "High", "size": [500, 120], "Panel": {}, "Button": {}}])",
         "under"},
        {R"("at": [700, 0], "size": [400, 100], "Panel": {}, "Button": {})", "off the screen"},
        {R"("at": [1500, 0], "size": [400, 100], "Panel": {}, "Button": {})", ""},
        {R"("children": [{"name": "Popup_Wide", "at": [1500, 0], "size": [400, 100], "Panel": {}, "Button": {}}])",
         "off the screen"}};
    for (auto& [members, fault] : cases) {
        engine::Node& node = engine::Template::Parse(R"({"name": "Case", )" + members + "}").Build(*screen);
        loop.Frame();
        // A single matcher in ElementsAre also demands that there is exactly one fault.
        if (fault.empty())
            EXPECT_THAT(test::ControlFaults(), testing::IsEmpty()) << members;
        else
            EXPECT_THAT(test::ControlFaults(), testing::ElementsAre(testing::HasSubstr(fault))) << members;
        // Removed so that the next case is judged alone.
        node.Destroy();
    }
}

}  // namespace
