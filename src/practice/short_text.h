#pragma once
#include "engine/kernel/utf8.h"
#include "practice/call.h"

namespace practice {

/// An id, a code or a name that others load with a player or a message. It is refused when it is long or no text.
inline std::string ShortText(const Json& value, const std::string& member, int mostLetters = 64) {
    const std::string text = value.IsNumber() ? value.Text() : value.Or(std::string());
    const bool isText = value.IsNull() || value.IsNumber() || value.IsString();
    if (!isText || engine::utf8::Units(text) > mostLetters) throw Refusal(400, "invalid", member + " is too long");
    return text;
}

}  // namespace practice
