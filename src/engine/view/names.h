#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// What the names of classes and fields say: "sendFriendRequestButton" is "send", "friend", "request". Read from
/// look/words.json.
class Names {
public:
    using Words = std::vector<std::string>;
    /// In lower case, without those that only tell the kind of thing ("Button", "Text", "Popup").
    static Words Split(std::string_view name);
    /// As a caption for players; English words spelled out where the game's language has none for them.
    static std::string Caption(const Words& words);
    /// The art that stands for one of the words, or "".
    static std::string Picture(const Words& words, const std::string& prefix = "");
};

}  // namespace engine
