#include "engine/kernel/placeholders.h"

namespace engine {

std::string Filled(const std::string& text, const std::vector<std::string>& arguments) {
    // One pass: a player's name that reads "{1}" stays as it is.
    std::string filled;
    for (std::size_t at = 0; at < text.size();) {
        std::size_t end = text[at] == '{' ? text.find_first_not_of("0123456789", at + 1) : std::string::npos;
        if (end != std::string::npos && text[end] == '}' && end > at + 1 && end < at + 4) {
            if (std::size_t index = std::stoul(text.substr(at + 1)); index < arguments.size()) {
                filled += arguments[index];
                at = end + 1;
                continue;
            }
        }
        filled += text[at++];
    }
    return filled;
}

}  // namespace engine
