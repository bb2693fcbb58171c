// What the table tells a player who doesn't know the game yet.
#include "foundation/settings/player_name_localization.h"
#include "match/core/texts/player_names.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/votes.h"
#include "test/match/flow/flow_test.h"

namespace match {
namespace {

struct Newcomer : test::FlowTest {};

TEST_F(Newcomer, IsToldWhenAVotePutsNobodyOut) {
    TellAgain(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(2)}});  // also who has come back during the vote
    // No elimination is told between this vote and the dusk, and that is what brings up the
    // notice.
    Tell(VoteDemandResponse{.PreviousVoters = {}, .LastVoterId = 4});
    Tell(DayToNightTransitionResponse());
    loop.Run(1);
    EXPECT_TRUE(Shows("رأی کافی نبود"));
    Picture("too_few_votes");
    Tell(NightAnnouncementResponse{.NightNumber = 1});
    // The notice belongs to the dusk, so one second into the night it must have gone.
    loop.Run(1);
    EXPECT_FALSE(Shows("رأی کافی نبود"));

    // The same way into the night, but with a player voted out in between. The notice must stay
    // away, so nothing of the first vote may linger.
    Tell(DefenseVotingAnnouncementResponse());
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 3});
    Tell(DayToNightTransitionResponse());
    loop.Run(1);
    EXPECT_FALSE(Shows("رأی کافی نبود"));
}

TEST_F(Newcomer, SeesOneNameForEachPlayerAndItsGold) {
    // Gives every player the same name, so a label that still holds a player's own name can't have
    // asked this service. It is registered after the seats were written, which is why one raw name
    // remains.
    struct Pseudonyms final : engine::Object, foundation::PlayerNameLocalizationService {
        std::string GetDisplayName(const std::string&) override { return "ناشناس"; }
    };
    foundation::ServiceLocator::Register(engine::Make<Pseudonyms>());
    model.Players[3].ProfileTheme = "golden";
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(3)}});
    loop.Run(2);
    Tell(EliminatedPlayerAnnouncementResponse{.EliminatedPlayerId = 3});
    loop.Run(1);
    int golden = 0, raw = 0;
    for (auto* label : world.Root().FindAll<engine::Label>(false)) {
        raw += label->Text().find(model.Players[3].Name) != std::string::npos;
        // Only a label that consists of the pseudonym alone and has a gradient counts, so the
        // golden theme must survive the change of name.
        golden += label->Text() == "ناشناس" && label->gradient;
    }
    EXPECT_EQ(raw, 1);  // the seat's plate, which was written before
    EXPECT_GE(golden, 1);
}

}  // namespace
}  // namespace match
