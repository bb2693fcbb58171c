#include "match/core/model/game_model.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

struct Recaps : test::PlayedMatchTest {};

TEST_F(Recaps, HoldAnOfferUntilItIsAnswered) {
    int offers = 0, replayed = 0;
    std::vector<int> patients;
    const auto listener = engine::Make<engine::Object>();
    PresenterRegistry::Arrived().Add(listener.get(), [&](const Message& message) {
        const auto* offer = message.Body<UseHealAbilityResponse>();
        if (!offer) return;
        ++(message.kind.envelope == Envelope::Rejoin ? replayed : offers);
        patients = offer->AvailablePlayers;
    });
    playsForUs = false;
    Deal(3, RoleType::DoctorRoleType);
    ASSERT_TRUE(PlayUntil([&] { return offers == 1; }));
    EnterMatch();
    ASSERT_TRUE(PlayUntil([&] { return replayed == 1; }, 1));
    loop.Run(1);
    EXPECT_TRUE(Has("نجاتش بده")) << "for the time that is left";

    DoctorHealAbilityRequest heal;
    heal.TargetId = patients.front();
    server->SendRequest(MatchObjects::TryFind<GameModel>()->FromMe(heal));
    loop.Run(1);
    EnterMatch();
    loop.Run(3);
    EXPECT_EQ(replayed, 1);
}

}  // namespace
}  // namespace match
