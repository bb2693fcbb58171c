#include "match/roles/popups/gameplay_popup_view.h"
#include "match/roles/popups/guess_role_popup_view.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/widgets/vote_views.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

/// We play by taps alone: on players until one can be chosen, and on the first button that takes it.
struct PlayedRoles : test::PlayedMatchTest {
    PlayedRoles() {
        playsForUs = false;
        loop.update.Add(hand_.get(), [this](double) {
            if (loop.game.now < next_) return;
            next_ = loop.game.now + 1.5;
            if (!Press(world.Find<MyVoteOptionView>()) && !Press(world.Find<GuessRolePopupView>()))
                Answer(world.Find<GameplayPopupView>());
        });
    }

private:
    bool Press(VornView* view) {
        if (!view) return false;
        for (auto* button : view->GetNode().FindAll<engine::Button>(false)) {
            if (button->GetNode().name == "Scrim" || !button->Interactable()) continue;
            engine::Pointer::Tap(button->GetNode());
            return true;
        }
        return false;
    }
    void Answer(GameplayPopupView* dialog) {
        if (!dialog || dialog->IsClosing()) return;
        auto& seats = *MatchObjects::TryFind<PlayerInfoVornViewFactory>();
        auto& selector = *MatchObjects::TryFind<PlayerSingleSelectorViewManager>();
        for (int seat = 9; seat >= 0 && selector.GetSelectedPlayer() == GameModel::kNobody; --seat)
            engine::Pointer::Tap(seats.SeatOf(seat));
        Press(dialog);
    }
    engine::Own<engine::Object> hand_ = engine::Make<engine::Object>();
    double next_ = 0;
};

TEST_F(PlayedRoles, AreUsedByTapsAloneInWholeMatches) {
    const std::pair<RoleType, std::function<std::size_t()>> rows[] = {
        {RoleType::DoctorRoleType, [&] { return Sent<DoctorHealAbilityRequest>().size(); }},
        {RoleType::ProfessionalRoleType, [&] { return Sent<ProfessionalShotAbilityRequest>().size(); }},
        {RoleType::DieHardRoleType, [&] { return Sent<DieHardInquiryExecutionRequest>().size(); }},
        {RoleType::MayorRoleType, [&] { return Sent<MayorCancelVotingRequest>().size(); }},
        {RoleType::GodFatherRoleType, [&] { return Sent<GodFatherShotAbilityRequest>().size(); }},
        {RoleType::DoctorLecterRoleType, [&] { return Sent<DoctorLecterHealAbilityRequest>().size(); }}};
    for (auto& [role, used] : rows) {
        SCOPED_TRACE(engine::EnumName(role));
        server->sent.clear();
        for (std::uint64_t seed = 3; seed < 9 && !used(); ++seed) {  // who leaves early has no use for it
            Deal(seed, role);
            EXPECT_TRUE(PlayUntil([&] { return used() || Referee().Winner(); }));
        }
        EXPECT_GT(used(), 0u);
    }
    EXPECT_FALSE(Sent<DefenseVoteDemandRequest>().empty());
}

}  // namespace
}  // namespace match
