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
    /// Asks the player whether to go back, if there is such a match. Gives whether the search that was asked for goes
    /// ahead: there is none, or it was declined, also earlier.
    engine::Task<bool> OfferBeforeSearch();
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
    engine::Task<> Connect();
    /// Whether the player was asked, once the question is closed.
    engine::Task<bool> Ask();
    ui::DialogDto RejoinDialog();
    engine::Task<> Rejoin();

    std::optional<engine::Task<QueryResult>> query_;
    match::Guid running_, declined_;      // the match of the last question; the one that the player let go on alone
    engine::Lifetime queuedOffer_{this};  // of an offer that waits for its turn
};

}  // namespace lobby
