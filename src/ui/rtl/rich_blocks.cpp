#include "ui/rtl/rich_blocks.h"

#include <regex>
#include <sstream>

#include "engine/kernel/utf8.h"

namespace ui {
namespace {

std::string Trimmed(const std::string& text, const char* what, bool begin = true, bool end = true) {
    const std::size_t first = begin ? text.find_first_not_of(what) : 0,
                      last = end ? text.find_last_not_of(what) : text.size() - 1;
    return first == text.npos || last == text.npos || text.empty() ? "" : text.substr(first, last - first + 1);
}
constexpr const char* kBlank = " \t\r\n";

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
        const std::string text = Trimmed(std::exchange(pending, ""), "\n");
        if (!Trimmed(text, kBlank).empty()) blocks.push_back({.Text = text});
    };
    std::istringstream lines(markup);
    for (std::string line; std::getline(lines, line);) {
        if (line.ends_with('\r')) line.pop_back();
        std::smatch found;
        bool any = false;
        for (; std::regex_search(line, found, image); line = found.suffix(), any = true) {
            if (auto before = Trimmed(found.prefix().str() + found[1].str(), kBlank, any); !before.empty())
                append(before);
            flush();
            blocks.push_back({.ImageUrl = found[3], .AspectHint = AspectOf(found[2])});
        }
        if (!any)
            append(line);
        else if (auto rest = Trimmed(line, kBlank, true, false); !rest.empty())
            append(rest);
    }
    flush();
    return blocks;
}

}  // namespace ui
