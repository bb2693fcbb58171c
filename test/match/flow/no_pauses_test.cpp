/*
 * Plays whole matches without pauses and checks that each result stays on the screen long enough
 * to be read. A listener sees the messages as they arrive and notes for each result a name and a
 * way to look for it on the screen. While the match is played, the time that passes is credited to
 * the results in view, and those with enough of it are struck off. What is left at the end of a
 * match is a failure. The kinds that were met are kept across matches, so the test knows when it
 * has seen them all.
 */
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result_view.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/roles/cards/card_views.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "match/roles/ties/chaos.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/state_views.h"
#include "match/transport/contract/abilities.h"
#include "test/support/played_match_test.h"

namespace match {
namespace {

using Banner = PhaseAnnouncerAssetUniqueIdentifiers;
using CustomTitle = PhaseAnnouncerCustomTextKey;

/// Whole matches on a server that keeps the windows that it announces, and pauses nowhere else.
class NoPauses : public test::PlayedMatchTest {
protected:
    NoPauses() {
        changeRules = [](practice::MatchRules& rules) {
            rules.dawn = rules.dusk = rules.vote_call = rules.result = rules.farewell = rules.report = 0;
            rules.card_reveal = rules.card_effect = rules.late = 0;
        };
        // A result is noted when its message arrives, which may be before the table shows it. It
        // then waits in the list, without gaining time, until it comes into view.
        PresenterRegistry::Arrived().Add(&world, [this](const Message& message) { ExpectResultOf(message); });
    }

    /// A result has been read when it was whole on the screen for so long. Equal ones are read one after another.
    void Read() {
        constexpr double kSecondsToRead = 0.6;  // a title was read along while it was typed
        // The time since the last call, which is stored anew in the same step. Read must therefore
        // be called continually during play, or a long gap would be credited to whatever is in
        // view at its end.
        const double passed = loop.game.now - std::exchange(lastRead_, loop.game.now);
        std::set<std::string> names;
        // Two results of one name look the same on the screen, so only the first in the list gains
        // time. Two counts of 3 thus need 0.6 s each, 1.2 s together, and one short showing can't
        // pass for both. The name is entered even if the result isn't shown, so the second can't
        // overtake the first.
        for (auto& result : unread)
            if (names.insert(result.name).second && result.shown()) result.seconds += passed;
        std::erase_if(unread, [](auto& result) { return result.seconds >= kSecondsToRead; });
    }

    // The name joins the kind with its detail, such as a seat or a number. It tells equal results
    // apart from different ones and appears in the failure.
    struct Result {
        std::string name;
        std::function<bool()> shown;
        double seconds = 0;
    };
    std::vector<Result> unread;
    std::set<std::string> kinds;  // of the results that these matches had

private:
    void Expect(const std::string& kind, std::function<bool()> shown, const std::string& detail = "") {
        kinds.insert(kind);
        unread.push_back({kind + " " + detail, std::move(shown)});
    }
    void ExpectText(const std::string& kind, const std::string& text) {
        // The text is captured by value, as the check is asked again long after the message that
        // caused it has been handled.
        Expect(kind, [this, text] { return HasLabel(Root(), text); }, text);
    }
    static bool HasLabel(engine::Node& below, const std::string& text) {
        return std::ranges::any_of(below.FindAll<engine::Label>(false),
                                   [&](auto* label) { return label->Text().find(text) != std::string::npos; });
    }
    // For texts as short as a number or a seat, which might stand anywhere on the table: they
    // count only inside a view of type V. The views are searched anew at each call, so one that is
    // created later is found too.
    template <class V> void ExpectView(const std::string& kind, const std::string& text) {
        auto shown = [this, text] {
            return std::ranges::any_of(world.FindAll<V>(), [&](V* view) { return HasLabel(view->GetNode(), text); });
        };
        Expect(kind, shown, text);
    }

    // Body yields null for a message of another type, so the branches can stand side by side. One
    // message may bring several results: a vote notes one for each defendant, and a night that
    // kills players 3 and 5 notes two.
    void ExpectResultOf(const Message& message) {
        if (auto* votes = message.Body<MidDayEliminationVoteResultResponse>())
            for (auto& vote : votes->PlayerVoteDtoCollection)
                ExpectView<PlayerVotesCountView>("count", ui::NumberText(vote.VoteCount));
        if (auto* mayor = message.Body<MayorDirectlyEliminatedResponse>())
            ExpectText("mayor", GetText(CustomTitle::AndKickOutPlayer, {SeatNumber(mayor->Target)}));
        if (message.Body<MayorCancelledVotingResponse>())
            ExpectText("mayor", GetText(Banner::MayorCancelVotingAnnouncement));
        if (auto* lottery = message.Body<RandomExitAnnouncementResponse>())
            ExpectText("lottery", engine::Texts::Get("match_cards.lottery.drawn", {SeatNumber(lottery->Victim)}));
        if (auto* day = message.Body<EliminatedPlayerAnnouncementResponse>())
            ExpectView<AnnouncedPlayerView>("voted out", SeatNumber(day->EliminatedPlayerId));
        if (auto* night = message.Body<NightEliminationResponse>())
            for (int player : night->NewEliminatedPlayers)
                ExpectView<AnnouncedPlayerView>("killed", SeatNumber(player));
        if (message.Body<PlayerDeathResponse>())
            ExpectText("own death", GetText(CustomTitle::YouHaveBeenEliminatedFromGame));
        if (message.Body<NightActionResultResponse>()) ExpectText("report", "شب گذشته در شهر");
        if (auto* card = message.Body<LastMoveCardSelectionResultResponse>())
            ExpectView<LastMoveCardCaptionView>("card", GetText(card->LastMoveCardType));
        if (auto* guess = message.Body<BeautifulMindResultResponse>())
            ExpectView<AnnouncedPlayerView>("guess", GetText(guess->Role));
        if (message.Body<VertigoSelectionResponse>()) ExpectText("vertigo", GetText(CustomTitle::SomeoneGotVertigo));
        if (auto* pick = message.Body<ChaosHandshakeSelectResponse>())
            ExpectView<ChaosHandshakingResultView>("pick", SeatNumber(pick->CandidateId));
        if (auto* finish = message.Body<FinishGameResponse>())
            ExpectText("winner", GetText(finish->side == WinnerSide::Citizen ? Banner::CitizenWin : Banner::VavuzWin));
    }
    double lastRead_ = 0;
};

TEST_F(NoPauses, StillLeaveEveryResultReadable) {
    const std::set<std::string> all{"count",  "mayor", "lottery", "voted out", "killed", "own death",
                                    "report", "card",  "guess",   "vertigo",   "pick",   "winner"};
    // Ends as soon as the matches so far have shown each kind, and after 40 seeds at the latest.
    // If a kind is still missing then, the last comparison fails, so a result that no longer
    // occurs doesn't go unnoticed.
    for (std::uint64_t seed = 1; seed <= 40 && kinds != all; ++seed) {
        Deal(seed);
        // Reading comes before the question whether the match is over, so the last stretch before
        // the result button is credited as well.
        PlayUntil([&] {
            Read();
            return world.Find<OpenGameResultButtonView>();
        });
        // Takes the leftovers out of the list, so that they are blamed on this seed and not
        // carried into the next match.
        for (auto& result : std::exchange(unread, {}))
            ADD_FAILURE() << "seed " << seed << ": " << result.name << " was shown for " << result.seconds << " s";
        GoHome();
    }
    EXPECT_EQ(kinds, all);
}

}  // namespace
}  // namespace match
