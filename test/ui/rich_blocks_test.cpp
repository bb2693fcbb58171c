/*
 * Checks that markup is split into text and image blocks in reading order, with blank lines
 * trimmed around each text and malformed or escaped images left in it.
 */
#include "ui/rtl/rich_blocks.h"

#include <gtest/gtest.h>

namespace ui {
namespace {

TEST(RichBlocks, PicturesPartTheText) {
    struct Case {
        std::string markup, blocks;
    };
    for (auto& [markup, wanted] : std::vector<Case>{{"", ""},
                                                    {"  \n\n", ""},
                                                    {"a\nb", "a\nb|"},
                                                    {"\n\na\r\n\nb\n", "a\n\nb|"},
                                                    {"a ![](u) b", "a|<u 0>b|"},
                                                    {"![1080x540](u)![ ۲ × ۱ ](v)", "<u 0.5><v 0.5>"},
                                                    {"a\n![wide](u)\n\nb", "a|<u 0>b|"},
                                                    {R"(a \![](u))", R"(a \![](u)|)"},
                                                    {"![0x5](u)", "<u 0>"},
                                                    {"![a](b c)", "![a](b c)|"}}) {
        // Writes the blocks as one string, a text followed by a bar and an image as its address
        // and height over width. 1080x540 gives 0.5, while a missing size or a zero width gives 0.
        std::string blocks;
        for (auto& block : RichBlocks::Split(markup)) {
            blocks += block.IsImage() ? fmt::format("<{} {:g}>", block.ImageUrl, block.AspectHint) : block.Text + "|";
        }
        EXPECT_EQ(blocks, wanted) << markup;
    }
}

}  // namespace
}  // namespace ui
