#pragma once

namespace hosted {

/// What a match pays, as far as this device knows what the player has.
struct Holdings {
    int cups = 0, coins = 0, stars = 0;

    static Holdings Now();
    bool operator==(const Holdings&) const = default;
};

}  // namespace hosted
