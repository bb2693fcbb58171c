#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "match/transport/contract/session.h"

namespace ui {
struct DialogDto;
}

namespace lobby {

/// The way back into a match on the game server that goes on without this player, who fell out of it.
class RunningMatch final : public engine::Object, public foundation::Service {
public:
    /// Asks the player whether to go back, if there is such a match, and says whether there is.
    engine::Task<bool> Offer();
    /// The same unasked for: it waits for its turn among the popups that open by themselves.
    engine::Task<> OfferAtHome();
    /// For a player who was refused because of it, when that search is left.
    engine::Task<> OfferAfter(engine::Task<> left);

private:
    struct Answer {
        bool reached = true;  // the game server
        std::optional<match::MatchData> match;
    };
    /// The link takes one such question at a time, so all who ask meanwhile share it.
    engine::Task<Answer> Find();
    engine::Task<Answer> AskGameServer();
    ui::DialogDto Question();
    engine::Task<> GoBack();

    std::optional<engine::Task<Answer>> asking_;
    engine::Lifetime unasked_{this};  // of an offer that waits for its turn
};

}  // namespace lobby
