#pragma once
#include "foundation/services/state_service.h"
#include "inventory/screen/server/player_repository.h"

namespace inventory {

/// Puts items on the table's days. The server takes that in two requests: one frees the old slots, one fills the new.
/// Until both have succeeded, the device remembers what lay there before, so that a change which fails half-way, or is
/// cut off by the end of the game, costs the player nothing.
class TableItemArranger final : public foundation::StateService<TableItemArranger> {
public:
    struct Change {
        std::vector<SelectionEntry> Before;  // all occupied slots
        std::vector<SelectionEntry> ToFree, ToFill;
        FIELDS(Before, ToFill)
    };
    /// Fails when the server doesn't take it. Then try again, or give it up with Restore.
    engine::Task<> Apply(Change change);
    /// Puts back what an unfinished change has taken away. Fails when the server doesn't take it.
    engine::Task<> Restore();
    /// The same in the background, until it succeeds or the inventory is opened again.
    void RestoreWhenPossible();
    void StopRestoring() { restoring_.End(); }

private:
    using Previous = std::optional<engine::Task<>>;
    engine::Task<> ApplyAfter(Previous previous, Change change);
    engine::Task<> RestoreAfter(Previous previous);
    engine::Task<> KeepRestoring(engine::Lifetime&);

    Previous last_;  // one after another
    engine::Lifetime restoring_{this};
};

}  // namespace inventory
