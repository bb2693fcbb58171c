#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "match/transport/contract/session.h"

namespace ui {
struct DialogDto;
}

namespace lobby {

/// Offers to rejoin a running match from which the player dropped out.
class RunningMatch final : public engine::Object, public foundation::Service {
public:
    /// Asks the player whether to go back, if there is such a match, and says whether there is. A match that was
    /// declined here is not offered again, so that the next search goes ahead.
    engine::Task<bool> Offer();
    /// The same through the popup queue, when the home page loads.
    engine::Task<> OfferAtHome();
    /// For a player who was refused because of it, when that search is left.
    engine::Task<> OfferAfter(engine::Task<> left);

private:
    struct QueryResult {
        bool reached = true;  // the game server
        std::optional<match::MatchData> match;
    };
    /// The connection allows one such query at a time, so concurrent callers share it.
    engine::Task<QueryResult> Find();
    engine::Task<QueryResult> QueryGameServer();
    ui::DialogDto RejoinDialog();
    engine::Task<> Rejoin();

    std::optional<engine::Task<QueryResult>> query_;
    match::Guid declined_;
    engine::Lifetime queuedOffer_{this};  // of an offer that waits for its turn
};

}  // namespace lobby
