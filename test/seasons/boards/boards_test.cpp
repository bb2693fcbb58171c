/*
 * Runs the leaderboard and event code against canned HTTP replies and checks what it reads, keeps
 * and shows. BoardOf and EventOf build the replies, and a test registers them on http before it
 * triggers the code that asks for them. Time is the shared epoch in milliseconds, which a test
 * moves by hand to age a copy or end an event. The later tests raise the main menu event, let the
 * popups settle, and then act through the home icons and the open page. Ids and amounts differ on
 * purpose, so an expected number shows which reply or field it came from.
 */
#include "foundation/application/player_session_segment.h"
#include "foundation/services/game_events.h"
#include "foundation/util/utility.h"
#include "seasons/liveops/live_ops_popups.h"
#include "test/support/account_test.h"
#include "ui/home/home_board.h"
#include "ui/popups/popup_message.h"

using namespace engine;
using namespace foundation;
using namespace seasons;

namespace {

class Boards : public test::AccountTest {
protected:
    // Board 5 answers by default with own rank 3 and score 40. A test that registers the same path
    // again replaces this reply.
    Boards() {
        SignIn(7);
        http.On("GET", "/api/leaderboard/5/", BoardOf("3", "40"));
    }
    // Rank and score are passed as text because a player without a place gets "-" there. The
    // winner becomes the user id of the row at rank 1, so a test can tell which of several replies
    // a board was read from.
    static Json BoardOf(const char* ownRank, const char* ownScore, int winner = 1) {
        // The prize ranges overlap: rank 3 lies in both 2 to 9 (50) and 3 to 3 (70), and the tests
        // expect 70. The range that starts at rank 1 has no package, so rank 1 must read as a
        // prize of 0 and not as an error.
        Json board = Json::Parse(
            R"({"leaderboard_rewards": [{"from_rank": 2, "to_rank": 9, "package": {"items": [{"amount": 50}]}},
            {"from_rank": 3, "to_rank": 3, "package": {"items": [{"amount": 70}]}}, {"from_rank": 1, "to_rank": 2000000000}]})");
        Json rows = Json::Array();
        for (int rank : {1, 2, 3})
            rows.Add({{"id", rank == 1 ? winner : rank}, {"rank", rank}, {"score", 9}});
        board.Set("top_players", rows);
        board.Set("player_rank", ownRank);
        board.Set("player_score", ownScore);
        return board;
    }
    Board Get(LeaderboardType type, LeaderboardPeriod period = LeaderboardPeriod::This) {
        return Await(manager.GetLeaderboardRowDataFromServer(type, period));
    }
    // The event starts at 1790000000 and lasts 9000 seconds. The entry cost has a fraction to show
    // how it is rounded, and no field names a leaderboard, which is why the page tests below
    // answer for board 0.
    static Json EventOf(int id, int state) {
        Json event = Json::Parse(
            R"({"name": "جام", "is_active": true, "introduction_text": "درباره", "start_datetime": 1790000000, "duration": 9000,
            "coefficient": [{"id": 4, "coefficient": 3, "cost": 2, "reward": 3, "special_currency": 1}],
            "match_type": [{"id": 23, "entry_cost": {"amount": 100.5}, "winner_package": {"items": [
                {"amount": 50, "currency": {"name": "Coin"}}, {"amount": 4, "currency": {"name": "star"}}]}}]})");
        event.Set("id", id);
        event.Set("state", state);
        return event;
    }

    LeaderboardManager& manager = Service<LeaderboardManager>();
    const LeaderboardType weekly{.id = 5, .name = LeaderboardTypeName::Weekly};
};

// The rows 3 and 2 find their prizes, 70 and 50. Rank 8 lies within the range 2 to 9 but gets 0,
// since only ranks 1 to 3 are listed as top players. A "-" reads as rank -1 and score 10000.
TEST_F(Boards, TheOwnRowHasAPrizeOnlyAmongTheTopPlayers) {
    struct Case {
        const char *rank, *score;
        int readRank, readScore, reward;
    };
    for (auto& c : {Case{"3", "40", 3, 40, 70}, {"2", "0", 2, 0, 50}, {"8", "1", 8, 1, 0}, {"-", "-", -1, 10000, 0}}) {
        const Board board = Await(ReadLeaderboard(BoardOf(c.rank, c.score).Text(), LeaderboardPeriod::This));
        const auto& own = board->thisPlayerLeaderboardSingleRowData;
        EXPECT_EQ(std::tuple(own.rank, own.cupAmount, own.rewardAmount), std::tuple(c.readRank, c.readScore, c.reward))
            << c.rank;
        EXPECT_EQ(board->leaderboardRowDatas.at(0).rewardAmount, 0);
    }
    // An empty body, markup, an array in place of an object and a number in place of the rows must
    // each give an empty result, not an exception.
    for (const char* garbage : {"", "<html>", "[]", R"({"top_players": 3})"})
        EXPECT_FALSE(Await(ReadLeaderboard(garbage, LeaderboardPeriod::This))) << garbage;
}

TEST_F(Boards, ACopyServesForAnHourOrUntilThePlayersNextMatch) {
    // Each call loads the board and then returns the total number of requests so far, so an
    // unchanged number means that the copy was served.
    const auto requests = [&] {
        EXPECT_TRUE(Get(weekly));
        return http.Count("GET", "/api/leaderboard/5/");
    };
    EXPECT_EQ(requests(), 1u);
    EXPECT_EQ(requests(), 1u);
    // One hour and one second, just past the life of the copy.
    epoch += 3'601'000;
    EXPECT_EQ(requests(), 2u);
    // Stands for the player's return from a match: the next read must go to the server although
    // the last copy is fresh.
    PlayerSessionSegment::Get().OnMetaLoaded(true);
    Raise(MainMenuLoaded_GameStartupEvent());
    EXPECT_EQ(requests(), 3u);
    // The copy now bears a time one day in the future. If only its age were compared with an hour,
    // a negative age would keep it in use for a whole day.
    epoch -= 86'400'000;
    EXPECT_EQ(requests(), 4u) << "the device's clock had been a day ahead";
}

TEST_F(Boards, EachBoardHasItsOwnPathAndCopy) {
    // A different winner for each path, so the user id in the first row tells which path was
    // requested.
    const std::pair<const char*, int> paths[] = {
        {"5", 50}, {"total", 51}, {"5/history", 52}, {"6", 60}, {"6/history", 62}};
    for (auto& [path, winner] : paths)
        http.On("GET", fmt::format("/api/leaderboard/{}/", path), BoardOf("3", "40", winner));
    using enum LeaderboardTypeName;
    using enum LeaderboardPeriod;
    // The present all-time board comes from the path "total" whatever its id, while its last
    // period shares "5/history" with the other board of id 5. Only type, period and id together
    // tell the copies apart.
    const std::tuple<LeaderboardType, LeaderboardPeriod, int> boards[] = {
        {{.id = 5, .name = Alltime}, This, 51},  {{.id = 5, .name = Alltime}, Last, 52},
        {{.id = 5, .name = LiveOps1}, This, 50}, {{.id = 5, .name = LiveOps1}, Last, 52},
        {{.id = 6, .name = LiveOps1}, This, 60}, {{.id = 6, .name = LiveOps1}, Last, 62}};
    // The second pass repeats the same reads after every board has been loaded. A copy stored
    // under too coarse a key would show here as another board's winner.
    for (const char* from : {"the server", "the copy"})
        for (auto& [type, period, winner] : boards)
            EXPECT_EQ(Get(type, period)->leaderboardRowDatas.at(0).userId, winner) << type.id << " from " << from;
    // The reply gives 40 as the player's score, but for the last period the own row must show the
    // 9 that stands in the listed rows.
    EXPECT_EQ(Get(weekly, Last)->thisPlayerLeaderboardSingleRowData.cupAmount, 9) << "of that period";
}

// The same "-" that reads as rank -1 on a normal board becomes 10000 here. The row at rank 2 has
// no prize although the reply holds 50 for it.
TEST_F(Boards, TheTotalRequestGivesNoPrizesAndARankToEverybody) {
    http.On("GET", "/api/leaderboard/total/", BoardOf("-", "-"));
    const Board board = Await(manager.GetTotalLeaderBoard());
    ASSERT_TRUE(board);
    EXPECT_EQ(board->thisPlayerLeaderboardSingleRowData.rank, 10000);
    EXPECT_EQ(board->leaderboardRowDatas.at(1).rewardAmount, 0);
}

// The cost 100.5 is cut to 100, a missing entry cost reads as -1, and the seed 700 equals the id 7
// times 100. The reset date is start plus duration, 1790000000 + 9000, free of any local time
// zone.
TEST_F(Boards, AnEventIsReadInUtcAndItsWinnersByScore) {
    const auto event = FromJson<LiveOpsElement>(EventOf(7, 5));
    EXPECT_EQ(event.liveOpsState, LiveOpsState::Active);
    EXPECT_EQ(event.entryCost, 100);
    EXPECT_EQ(event.matchTypeData.godEntryCost, -1);
    EXPECT_EQ(event.GenerateMatchMakingSeed(), 700);
    const auto controller = Make<LiveOpsController>();
    controller->Setup(event, 1);
    EXPECT_EQ(Utility::GetUtcTime(controller->EventBoard().resetDate), 1790009000);
    EXPECT_THROW(controller->Setup(event, 5), std::out_of_range);
    EXPECT_EQ(Popup_LiveOpsMainPage::GetFormattedTimeSpan(TimeLeft(std::chrono::hours(26))), "۱ روز ۲ ساعت");

    // Four ids go in and three come out: id 9, which has no score and stands in the first group,
    // is left out. By score the order is 30, 20, 10, so id 2 leads and id 1 is third, with its
    // numeric avatar 4 read as text.
    const auto winners = LiveOpsExtractors::ExtractLiveOpsWinners(Json::Parse(R"([{"winners": [{"id": 9}]},
        {"winners": [{"id": 1, "score": 10, "avatar": {"current": 4}}, {"id": 2, "score": 30}, {"id": 3, "score": 20}]}])"));
    ASSERT_EQ(winners.size(), 3u);
    EXPECT_EQ(std::tuple(winners[0].userId, winners[2].rank, winners[2].avatarId), std::tuple(2, 3, "4"));
}

// The price 200 fits the entry cost 100 times the cost factor 2. The selection afterwards is the
// id of the multiplier, 4, and not its factor, 3.
TEST_F(Boards, AMultiplierShowsItsPriceAndPrizes) {
    const auto event = FromJson<LiveOpsElement>(EventOf(7, 1));
    auto& popup = Open<Popup_LiveopsMultiplier>();
    popup.Setup(event.coefsData, event.matchTypeData);
    Settle();
    for (const char* text : {"۲۰۰", "۳۵۰", "۴", "x۳"})
        EXPECT_TRUE(Shows(text)) << text;
    Tap("LiveOpsMultiplierSingle");
    EXPECT_EQ(popup.CurrentSelectedCoef(), 4);
}

// Of the three events only 12 runs; 15 has state 0, and the entry with nothing but an id must be
// dropped without spoiling the others. So two icons appear but one introduction.
TEST_F(Boards, OnlyARunningEventIntroducesItselfAndOnlyOnce) {
    auto& home = Service<ui::HomeBoard>();
    // The result is not needed: the service has to exist before the menu event is raised, or
    // nobody would ask for the events.
    Service<LiveOpsEvents>();
    http.On("GET", "/api/event/", Json::Array({EventOf(12, 1), Json{{"id", 3}}, EventOf(15, 0)}));
    // The number of popups expected at each visit: one at the first, none at the second, because
    // the id 12 has been stored by then.
    for (std::size_t opened : {1, 0}) {
        Raise(MainMenuLoaded_GameStartupEvent());
        Settle();
        EXPECT_EQ(popups->GetOpenPopupCount(), opened);
        popups->CloseAllPopups();
    }
    EXPECT_EQ(Data<LiveOpsShownPopupIds>(), ",12");
    ASSERT_EQ(home.Icons(ui::HomeIcon::Side::Left).size(), 2u);

    // The tickets are needed to open the page. When they fail, a message takes its place.
    http.On("GET", "/api/event/12/tickets/", {.status = 500});
    home.Icons(ui::HomeIcon::Side::Left)[0].action();
    Settle(1);
    EXPECT_TRUE(popups->GetPopup<ui::Popup_Message>());
    EXPECT_FALSE(popups->GetPopup<Popup_LiveOpsMainPage>());
}

// The second menu event fetches the list anew while the page is open. The page must go on working
// with the event it was opened for, so the start still chooses match type 23.
TEST_F(Boards, AnOpenEventStillWorksWhenTheListArrivesAgain) {
    auto& home = Service<ui::HomeBoard>();
    Service<LiveOpsEvents>();
    http.On("GET", "/api/event/", Json::Array({EventOf(15, 1)}));
    http.On("GET", "/api/event/15/", EventOf(15, 1));
    http.On("GET", "/api/event/15/tickets/", Json::Array());
    http.On("GET", "/api/leaderboard/0/", BoardOf("3", "40"));
    http.On("GET", "/api/player/wallet/", Json::Array());
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle();
    popups->CloseAllPopups();  // its introduction
    home.Icons(ui::HomeIcon::Side::Left).at(0).action();
    Settle(1);
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle();
    ASSERT_TRUE(popups->GetPopup<Popup_LiveOpsMainPage>());
    popups->GetPopup<Popup_LiveOpsMainPage>()->OnClickStartMatchMaking();
    EXPECT_EQ(Data<RiziMatchTypeId>(), 23);
}

TEST_F(Boards, AnEventThatHasEndedOnItsOpenPageStartsNoMatch) {
    auto& home = Service<ui::HomeBoard>();
    Service<LiveOpsEvents>();
    Json event = EventOf(15, 1);
    http.On("GET", "/api/event/", Json::Array({event}));
    http.On("GET", "/api/event/15/tickets/", Json::Array());
    http.On("GET", "/api/leaderboard/0/", BoardOf("3", "40"));
    http.On("GET", "/api/player/wallet/", Json::Array());
    Raise(MainMenuLoaded_GameStartupEvent());
    Settle();
    popups->CloseAllPopups();  // its introduction
    home.Icons(ui::HomeIcon::Side::Left).at(0).action();
    Settle(1);

    // 10,000 seconds, longer than the 9000 that the event lasts. From here on the server also
    // reports another state for it and has a list of results, but the open page was built from the
    // earlier reply.
    epoch += 10'000'000;
    event.Set("state", 2);
    http.On("GET", "/api/event/15/", event);
    http.On("GET", "/api/event/15/results", Json::Array());
    popups->GetPopup<Popup_LiveOpsMainPage>()->OnClickStartMatchMaking();
    Settle(2);
    // The press on start must ask for the event again before it chooses a match type. The page
    // stays open, now without its play button.
    EXPECT_EQ(Data<RiziMatchTypeId>(), -1) << "no match type was chosen";
    ASSERT_TRUE(popups->GetPopup<Popup_LiveOpsMainPage>());
    EXPECT_FALSE(Has("Play"));
}

}  // namespace
