#include "ui/rtl/rich_blocks.h"

#include <regex>
#include <sstream>

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"

namespace ui {
namespace {

/// Removes the whitespace at the beginning only, or at the end only.
std::string TrimmedFront(const std::string& text) {
    return text.substr(std::min(text.find_first_not_of(engine::kWhitespace), text.size()));
}
std::string TrimmedBack(const std::string& text) {
    return text.substr(0, text.find_last_not_of(engine::kWhitespace) + 1);
}

}  // namespace

double RichBlocks::AspectOf(const std::string& size) {
    static const std::regex form(R"(\s*(\d{1,5})\s*(?:[xX]|×)\s*(\d{1,5})\s*)");
    std::smatch found;
    const std::string latin = engine::utf8::LatinDigits(size);
    if (!std::regex_match(latin, found, form)) return 0;
    const int width = std::stoi(found[1]), height = std::stoi(found[2]);
    return width > 0 ? double(height) / width : 0;
}

std::vector<RichBlock> RichBlocks::Split(const std::string& markup) {
    static const std::regex image(R"((^|[^\\])!\[([^\]]*)\]\(([^)\s]+)\))");
    std::vector<RichBlock> blocks;
    std::string pending;
    auto append = [&](const std::string& line) { pending += (pending.empty() ? "" : "\n") + line; };
    auto flush = [&] {
        const std::string text = engine::Trimmed(std::exchange(pending, ""), "\n");
        if (!engine::IsBlank(text)) blocks.push_back({.Text = text});
    };
    std::istringstream lines(markup);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        std::smatch found;
        bool any = false;
        for (; std::regex_search(line, found, image); line = found.suffix(), any = true) {
            const std::string between = found.prefix().str() + found[1].str();
            if (auto before = TrimmedBack(any ? TrimmedFront(between) : between); !before.empty()) append(before);
            flush();
            blocks.push_back({.ImageUrl = found[3], .AspectHint = AspectOf(found[2])});
        }
        if (!any)
            append(line);
        else if (auto rest = TrimmedFront(line); !rest.empty())
            append(rest);
    }
    flush();
    return blocks;
}

}  // namespace ui
