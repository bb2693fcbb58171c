#pragma once
#include <string>
#include <string_view>

namespace engine {

/// The words of a text with one blank in place of each run of blanks and line breaks, for a place that has no room for
/// lines of the writer's choice: a motto, a name, the preview of a message.
std::string SingleParagraph(std::string_view text);

/// The text with at most one empty line in a row, for a place in which the writer's lines count: a message of a chat.
std::string WithoutGaps(std::string_view text);

}  // namespace engine
