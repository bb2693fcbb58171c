#pragma once
#include <string>
#include <vector>

namespace ui {

/// A stretch of text, or a picture in it.
struct RichBlock {
    std::string Text, ImageUrl;
    double AspectHint = 0;  // height by width; 0 when it isn't known
    bool IsImage() const { return !ImageUrl.empty(); }
};

/// Texts of the server with pictures in them: "New tables!\n![1080x540](https://...)\nHave fun."
struct RichBlocks {
    static std::vector<RichBlock> Split(const std::string& markup);
    /// Of "1080x540", in any digits; 0 for anything else.
    static double AspectOf(const std::string& size);
};

}  // namespace ui
