#pragma once
#include <string>
#include <vector>

namespace ui {

/// A run of text, or a picture.
struct RichBlock {
    std::string Text;
    std::string ImageUrl;
    double AspectHint = 0;  // height divided by width; 0 when it isn't known
    bool IsImage() const { return !ImageUrl.empty(); }
};

/// Splits the server's markup at its pictures: "New tables!\n![1080x540](https://...)\nHave fun."
struct RichBlocks {
    static std::vector<RichBlock> Split(const std::string& markup);
    /// Reads "1080x540", in any digits; 0 for anything else.
    static double AspectOf(const std::string& size);
};

}  // namespace ui
