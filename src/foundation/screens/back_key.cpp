/*
 * Keeps close callbacks by layer and asks them newest first until one answers true.
 */
#include "foundation/screens/back_key.h"

#include <ranges>

namespace foundation {

void BackKey::Add(Layer layer, engine::Callback<bool()> close) {
    engine::AddPruned(owners_[layer], std::move(close), [](auto& known) { return known.Alive(); });
}

bool BackKey::Press(Layer layer) {
    // A copy, because a callback may add owners during the loop.
    const auto owners = owners_[layer];
    wasUsed_ = std::ranges::any_of(owners | std::views::reverse, [](auto& close) { return close.Alive() && close(); });
    return wasUsed_;
}

}  // namespace foundation
