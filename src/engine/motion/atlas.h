#pragma once
#include "engine/draw/sprite.h"

namespace engine {

/// Where the pictures of a figure lie in its textures, as the atlas text says.
struct Atlas {
    struct Page {
        std::string name;
        Vec2 size;  // none when the text doesn't tell
    };
    struct Region {
        std::string name;
        std::size_t page = 0;
        Vec2 corner, size;      // the upper left corner on the page, y down; the size as it is shown
        int turn = 0;           // stored turned against the clock by 0, 90, 180 or 270 degrees
        Vec2 offset, original;  // empty edges were cut off: how much left and below, and the size with them
        /// A point of the whole picture (shares from its upper left corner) in pixels of the page.
        Vec2 OnPage(Vec2 share) const;
    };
    /// Throws when a line makes no sense.
    static Atlas Parse(std::string_view text);
    const Region* Find(std::string_view name) const;
    /// Which of the files has the page's picture: the one of its name, whatever the ending, or else the one in its
    /// place. None when there are too few.
    std::optional<std::size_t> FileOf(std::size_t page, const std::vector<std::string>& files) const;

    std::vector<Page> pages;
    std::vector<Region> regions;
};

}  // namespace engine
