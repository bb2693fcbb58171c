/*
 * Turns markup into an ordered list of text blocks and picture blocks. Split feeds each line to
 * SplitLine, which sends the text around a picture and the picture itself to one BlockBuilder in
 * reading order. The builder gathers text over several lines, and a picture or the end of the
 * markup closes the block.
 */
#include "ui/rtl/rich_blocks.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "ui/rtl/rich_markup.h"
#include "ui/util/pattern.h"

using namespace engine;

namespace ui {
namespace {

constexpr const char* kBlanks = " \t";

/// Collects lines of text until a picture or the end makes them a block.
class BlockBuilder {
public:
    // The line break goes between lines, so empty lines before the first text leave nothing
    // behind.
    void AddLine(const std::string& line) { pending_ += (pending_.empty() ? "" : "\n") + line; }

    void AddImage(RichBlock image) {
        FlushText();
        blocks_.push_back(std::move(image));
    }

    std::vector<RichBlock> Finish() {
        FlushText();
        return std::move(blocks_);
    }

private:
    void FlushText() {
        // The exchange empties the pending text as it is taken, so the next block starts afresh.
        std::string text = Trimmed(std::exchange(pending_, ""), "\n");
        if (!IsBlank(text)) blocks_.push_back({.Text = std::move(text)});
    }

    std::vector<RichBlock> blocks_;
    std::string pending_;
};

void SplitLine(const std::string& line, BlockBuilder& blocks) {
    // The lookbehind leaves an escaped "\![" as text. An address ends at the first blank or
    // closing bracket.
    static const Pattern imagePattern(R"((?<!\\)!\[([^\]]*)\]\(([^)\s]+)\))");
    const std::vector<Pattern::Match> images = imagePattern.FindAll(line);
    if (images.empty()) return blocks.AddLine(line);

    std::size_t textStart = 0;
    for (const Pattern::Match& image : images) {
        std::string before = line.substr(textStart, image.begin - textStart);
        // For a string of blanks the search gives npos, and npos + 1 wraps to 0, so the whole
        // string is erased.
        before.erase(before.find_last_not_of(kBlanks) + 1);
        if (!before.empty()) blocks.AddLine(before);
        blocks.AddImage({.ImageUrl = image[2], .AspectHint = RichBlocks::AspectOf(image[1])});
        textStart = image.end;
    }
    const std::size_t rest = line.find_first_not_of(kBlanks, textStart);
    if (rest != std::string::npos) blocks.AddLine(line.substr(rest));
}

}  // namespace

double RichBlocks::AspectOf(const std::string& size) {
    // At most five digits a side keeps std::stoi within the range of an int.
    static const Pattern sizePattern(R"(^\s*([0-9]{1,5})\s*[xX×]\s*([0-9]{1,5})\s*$)");
    const auto match = sizePattern.Find(utf8::LatinDigits(size));
    if (!match) return 0;
    const int width = std::stoi((*match)[1]);
    const int height = std::stoi((*match)[2]);
    // "1080x540" gives 540 / 1080 = 0.5. A width of 0 counts as unknown instead of being divided
    // by.
    return width > 0 ? double(height) / width : 0;
}

std::vector<RichBlock> RichBlocks::Split(const std::string& markup) {
    BlockBuilder blocks;
    for (const std::string& line : RichMarkup::Lines(markup))
        SplitLine(line, blocks);
    return blocks.Finish();
}

}  // namespace ui
