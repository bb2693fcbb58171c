#pragma once
#include <string_view>

namespace foundation {

/// In the older chats a sticker travels as a text: this, its id and "#".
inline constexpr std::string_view kStickerPrefix = "$t1ck6r=";

}  // namespace foundation
