/*
 * Plays practice matches, enters them anew in the middle, and compares what the player then finds
 * with what ought to be there. The first test holds the table still in each phase it meets for the
 * first time and takes the Screen before and after EnterMatch; both sets must be equal. The second
 * loses the connection at random moments, lets the match go on meanwhile, and checks the model and
 * the shop's icon. Every match starts with Deal and is left with GoHome.
 */
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/reactions/challenges.h"
#include "match/seats/shop/in_game_shop_entry.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/seats/widgets/state_views.h"
#include "shop/in_game/in_game_shop_ports.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

/// Whoever falls out of the match and comes back finds the same screen. Only the header keeps the day's title, and
/// dialogs aren't opened again.
struct ComingBack : test::PlayedMatchTest {
    const GameModel& Model() const { return *MatchObjects::TryFind<GameModel>(); }

    /// What can be read, and the signs at the seats.
    std::set<std::string> Screen() const {
        // As a set it ignores order and repetition: a text shown twice before and once after is no
        // difference.
        std::set<std::string> shown;
        auto& screen = *world.Find<MatchScreen>();
        for (auto* place : {&*screen.table, &*screen.panel, &*screen.footer})
            for (auto* label : place->FindAll<engine::Label>(false))
                if (const std::string text = WithoutNumbers(label->Text()); !text.empty()) shown.insert(text);
        auto& seats = *MatchObjects::TryFind<PlayerInfoVornViewFactory>();
        for (auto& [id, who] : Model().Players) {
            auto add = [&](const char* name, const VornView* view) {
                // A view that is switched off counts as none, so a sign hidden before and not
                // built at all after compares equal.
                if (view && view->GetNode().Active()) shown.insert(fmt::format("{} at {}", name, id));
            };
            add("silence", seats.TryGetView<PlayerSilenceView>(id));
            add("hammer", seats.TryGetView<ProsecutionHammerView>(id));
            add("hat", seats.TryGetView<PlayerRoleCosmeticView>(id));
            add("finger", seats.TryGetView<PlayerChallengeView>(id));
            add("grave", seats.TryGetView<PlayerEliminatedView>(id));
            add("next", seats.TryGetView<NextPlayerView>(id));
        }
        return shown;
    }
    /// Countdowns go on.
    static std::string WithoutNumbers(std::string text) {
        // These digits take two bytes each in UTF-8, so they are sought as strings and erased by
        // their length. A label of nothing but "۱۲" becomes empty, and Screen leaves it out.
        for (const char* digit : {"۰", "۱", "۲", "۳", "۴", "۵", "۶", "۷", "۸", "۹"})
            for (std::size_t at; (at = text.find(digit)) != std::string::npos;)
                text.erase(at, std::strlen(digit));
        return text;
    }
};

TEST_F(ComingBack, LeavesEachPhaseAsItWas) {
    constexpr double kSecondsToSettle = 8;
    changeRules = [](practice::MatchRules& rules) {  // nothing runs out while the table stands still
        // Only raises: a limit of 20 becomes 60, one of 90 stays. Two waits of 8 seconds then fit
        // into any of these phases.
        for (double* seconds :
             {&rules.introduction, &rules.speaking, &rules.challenge, &rules.defence, &rules.hands, &rules.vote,
              &rules.mayor, &rules.lottery, &rules.night, &rules.chaos, &rules.handshake, &rules.auction_speech})
            *seconds = std::max(*seconds, 60.0);
    };
    for (std::uint64_t seed : {3, 8, 21}) {
        Deal(seed);
        // The role's card is turned over once, and votes are counted out once.
        std::set<Phase> seen{Phase::None, Phase::Dealing, Phase::VoteResult, Phase::End};
        // Phase::End counts as seen, so it needs its own test here, or the wait would run on past
        // the end of the match.
        while (PlayUntil([&] { return !seen.contains(Model().Phase) || Model().Phase == Phase::End; }, 20) &&
               Model().Phase != Phase::End) {
            const Phase phase = Model().Phase;
            // Each phase is examined once per seed; the set is made anew for the next deal.
            seen.insert(phase);
            standsStill = true;
            // The same wait precedes both pictures, so that something still appearing or fading
            // isn't taken for a difference.
            loop.Run(kSecondsToSettle, 0.1);
            const auto before = Screen();
            EnterMatch();
            loop.Run(kSecondsToSettle, 0.1);
            const auto after = Screen();
            standsStill = false;
            std::vector<std::string> lost, added;
            // set_difference needs sorted input, which std::set gives. From {a, b} before and {b,
            // c} after, a is lost and c is added.
            std::ranges::set_difference(before, after, std::back_inserter(lost));
            std::ranges::set_difference(after, before, std::back_inserter(added));
            EXPECT_TRUE(lost.empty() && added.empty())
                << engine::EnumName(phase) << ", seed " << seed << "\n  lost: " << testing::PrintToString(lost)
                << "\n  added: " << testing::PrintToString(added);
        }
        GoHome();
    }
}

TEST_F(ComingBack, AtAnyMomentFindsTheMatchAsItStands) {
    struct Shop final : engine::Object, shop::InGameShopController {
        engine::Task<bool> GetFeatureAvailability() override { co_return true; }
        void OpenPopup() override {}
    };
    foundation::ServiceLocator::Register(engine::Make<Shop>());
    for (unsigned seed = 1; seed <= 8; ++seed) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        // Seeded by the loop's number, so a failing seed can be run again with the same breaks.
        std::mt19937 chance(seed);
        const auto between = [&](double least, double most) {
            return std::uniform_real_distribution(least, most)(chance);
        };
        const RoleType role = practice::kRoles[seed % practice::kRoles.size()];
        Deal(seed, role);
        for (;;) {
            const double end = loop.game.now + between(5, 120);
            PlayUntil([&] { return loop.game.now > end || Model().Phase == Phase::End; });
            if (Model().Phase == Phase::End) break;
            LoseConnection();
            loop.Run(between(0.5, 25), 0.1);
            playsForUs = true;
            EnterMatch();
            loop.Run(between(3, 6), 0.1);
            // The match may have ended while we were away or just after; then there is nothing
            // left to compare.
            if (Model().Phase == Phase::End) break;
            EXPECT_EQ(Model().MyRole, role);
            if (kSpeeches.Has(Model().Phase)) EXPECT_EQ(Model().EliminatedPlayers, Out());
            const auto* shop = world.Find<InGameShopIconVornView>();
            EXPECT_TRUE(shop && shop->GetNode().Active()) << engine::EnumName(Model().Phase);
        }
        GoHome();
    }
}

}  // namespace
}  // namespace match
