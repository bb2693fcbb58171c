#include "match/core/views/game_result_view.h"
#include "match/roles/cards/card_views.h"
#include "match/roles/ties/chaos.h"
#include "match/roles/ties/popup_lottery_of_death_view.h"
#include "match/seats/widgets/action_views.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

struct PlayedCards : test::PlayedMatchTest {
    template <class V> bool IsShown() { return !world.FindAll<V>().empty(); }
    bool ShowsAnIcon() {
        return std::ranges::any_of(world.FindAll<PlayerLastMoveCardIconView>(),
                                   [](auto* icon) { return icon->GetNode().Named("Content")->rect.scale.x > 0.5; });
    }
};

TEST_F(PlayedCards, APlayerComesBackInEachPhaseOfCardsAndTies) {
    using Check = std::function<bool()>;
    // What the player sees again after coming back at this message
    std::map<const WireType*, Check> phases{
        {&WireTypeOf<LastMoveCardAnnouncement>(), [&] { return IsShown<LastMoveCardCaptionView>(); }},
        {&WireTypeOf<LastMoveCardSelectionResultResponse>(), [&] { return Shows("کارت رو شد"); }},
        {&WireTypeOf<RedCarpetSelectionResponse>(), [&] { return ShowsAnIcon(); }},
        {&WireTypeOf<VertigoSelectionResponse>(), [&] { return IsShown<VertigoActivationView>(); }},
        {&WireTypeOf<RandomExitAnnouncementResponse>(), [&] { return Shows("قرعه به نام"); }},
        {&WireTypeOf<ChaosStartedAnnouncementResponse>(), [&] { return Shows("همه با هم حرف بزنید"); }},
        {&WireTypeOf<ChaosHandshakeSelectResponse>(), [&] { return IsShown<ChaosHandshakingResultView>(); }}};
    const WireType* reached = nullptr;
    PresenterRegistry::Arrived().Add(&world, [&](const Message& message) {
        if (message.kind.envelope != Envelope::Rejoin && phases.contains(message.kind.type))
            reached = message.kind.type;
    });

    for (std::uint64_t seed = 1; seed <= 40 && !phases.empty(); ++seed) {
        Deal(seed);
        while (PlayUntil([&] { return reached || world.Find<OpenGameResultButtonView>(); }) && reached) {
            const auto phase = phases.extract(std::exchange(reached, nullptr));
            EnterMatch();
            EXPECT_TRUE(test::RunUntil(phase.mapped(), 20, 0.1)) << phase.key()->shortName << ", seed " << seed;
        }
        EXPECT_EQ(MatchObjects::TryFind<GameModel>()->EliminatedPlayers, Out());
        GoHome();
    }
    for (auto& [message, check] : phases)
        ADD_FAILURE() << "no match had a " << message->shortName;
}

}  // namespace
}  // namespace match
