#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "net/http/main_server_request.h"

namespace ui {
struct DialogDto;
}

namespace lobby {

/// The player doesn't go back to a match, which is paid once it's over.
struct MatchNotRejoined : foundation::GameEvent {};

/// Leads back into a running match from which the player dropped out, whether the game server runs it or a player's
/// device. Until the servers have told whether there is one, they are asked again and again, and no search begins.
class RunningMatch final : public engine::Object, public foundation::Service {
public:
    /// Goes back at once into a match that a device leads. False when there is none and the player stays at home.
    engine::Task<bool> ReturnToHostedMatch();
    /// Asks the player whether to go back, if there is such a match. Gives whether the search that was asked for goes
    /// ahead: there is none, or it was declined, also earlier.
    engine::Task<bool> OfferBeforeSearch();
    /// The same through the popup queue, when the home page loads. Done with the first answer; without one the question
    /// stays open for as long as the player is at home.
    engine::Task<> OfferAtHome();
    /// For a player who was refused because of it, when that search is left.
    engine::Task<> OfferAfter(engine::Task<> left);

private:
    struct FoundMatch {
        std::string id;
        engine::Callback<engine::Task<bool>()> enter;
        bool isOver = false;   // and its result is still to be seen
        bool hasPrize = true;  // not among friends
    };
    struct QueryResult {
        bool reached = true;  // both servers
        std::optional<FoundMatch> match;
        net::RawReply failure = {};  // of the main server, if that wasn't reached
    };
    /// The connection allows one such query at a time, so concurrent callers share it.
    engine::Task<QueryResult> Find();
    engine::Task<QueryResult> QueryServers();
    engine::Task<QueryResult> QueryMainServer();
    engine::Task<QueryResult> QueryGameServer();
    engine::Task<QueryResult> ConnectAndFind();
    engine::Task<> Connect();
    /// Whether the player was asked, once the question is closed.
    engine::Task<bool> Ask(QueryResult result);
    ui::DialogDto RejoinDialog(const FoundMatch& match);
    engine::Task<> Rejoin();
    engine::Task<bool> Enter(FoundMatch match);
    void OfferAgain();
    engine::Task<> OfferOnceKnown();
    void EnqueueOffer(const QueryResult& result);

    std::optional<engine::Task<QueryResult>> query_;
    std::string running_, declined_;  // the match of the last question; the one that the player let go on alone
    engine::Lifetime atHome_{this};   // of the open question, and of an offer that waits for its turn
};

}  // namespace lobby
