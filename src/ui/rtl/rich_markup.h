#pragma once
#include <string>
#include <vector>

namespace ui {

/// Translates the markup of the server's texts into the tags that a rich label reads.
///
///     # Heading      - bullet      1. numbered      > quote      --- (a rule)
///     **bold**  *italic*  ==highlight==  ~~struck~~  `code`  [text](https://address)  \* (a plain asterisk)
///
/// Tags that the author wrote stay as they are, and so does all that matches no rule.
struct RichMarkup {
    static std::string ToTmp(const std::string& markup);
    /// Splits at "\r\n", "\r" and "\n". Empty lines are kept.
    static std::vector<std::string> Lines(const std::string& markup);
};

}  // namespace ui
