#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/gameplay_states.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/table/player_info_presenter.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/seats/widgets/player_timer.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/seats/widgets/state_views.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/votes.h"
#include "test/support/match_test.h"

namespace match {
namespace {

struct Table : test::MatchTest {
    template <class T> static T& The() { return *MatchObjects::TryFind<T>(); }
    static PlayerInfoVornViewFactory& Seats() { return The<PlayerInfoVornViewFactory>(); }
    template <class V> V& At(int seat) { return Seats().GetView<V>(seat); }
    void TapSeat(int seat) {
        Settle();
        engine::Pointer::Tap(At<AvatarIconView>(seat).GetNode().At("Button"));
        Settle();
    }
    void SitDown(int my_seat = 0) {
        StartGame(my_seat);
        Settle(8);
    }
};

TEST_F(Table, PlayersSitInTheirOrderWithTheOwnSeatFirst) {
    StartGame(3);
    EXPECT_EQ(The<GameModel>().Players.size(), 10u);  // before the first one is seen
    EXPECT_EQ(The<GameModel>().MyLogicalId, 3);
    const auto places = Seats().GetLogicalIdToSeatIdMapping();
    EXPECT_EQ(places.at(3), 0);
    EXPECT_EQ(places.at(9), 6);
    EXPECT_EQ(places.at(0), 7);
    EXPECT_TRUE(Shows(kNames[3]));
    Settle(8);
    Picture("table");
    for (auto& [id, place] : places) EXPECT_EQ(At<PlayerInfoParentView>(id).GetNode().rect.scale, engine::Vec2(1, 1)) << id;

    const auto children = Seats().SeatOf(0).Children().size();
    TellAgain(StartMessage(3));  // after a lost link
    Settle();
    EXPECT_EQ(Seats().SeatOf(0).Children().size(), children);
}

TEST_F(Table, TheGameMasterSitsLastWithoutANumber) {
    GameMasterModeStartGameSuccessResponseModel start;
    const auto plain = StartMessage();
    start.playerLogicalId = 2;
    start.gameMasterLogicalId = 4;
    start.allPlayerLogicalIds = plain.allPlayerLogicalIds;
    start.profiles = plain.profiles;
    TellAgain(start);
    Settle();
    const auto places = Seats().GetLogicalIdToSeatIdMapping();
    EXPECT_EQ(places.at(2), 0);
    EXPECT_EQ(places.at(3), 1);
    EXPECT_EQ(places.at(5), 2);
    EXPECT_EQ(places.at(4), 9);
    EXPECT_FALSE(Seats().TryGetView<PlayerNumberView>(4));
    EXPECT_TRUE(At<PlayerGameMasterOptionView>(4).GetNode().Active());
    EXPECT_FALSE(The<GameModel>().IsGameMaster());
    Picture("game_master");
}

TEST(Cosmetics, AreSortedByTheirKindAndSide) {
    auto item = [](int type, std::string slot, std::map<std::string, std::string> pictures) {
        InventoryItem made;
        made.Item.Currency = {.Config = std::move(pictures), .Type = type, .SecondaryTypeId = std::move(slot)};
        return made;
    };
    PlayerVisualAttributes player;
    player.DecorativeItems = ConvertInventoryToCosmetics({
        item(4, "chair", {{"North", "n"}, {"South", "s"}, {"West", "w"}, {"East", "e"}}), item(4, "chair", {{"None", "second"}}),
        item(4, "hand", {{"North", "n"}, {"South", "s"}, {"Up", "w"}, {"East", "e"}}),  // one side is missing
        item(4, "Grave", {{"None", "g"}}), item(4, "frame", {}), item(5, "", {{"None", "tea"}}), item(7, "", {{"None", "x"}})});
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::ChairItem, 0, Direction::East), "e");
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::ChairItem, 1), "second");
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::TableItem), "tea");
    EXPECT_EQ(player.DecorativeItems.size(), 2u);
}

TEST_F(Table, OneOfferedSeatCanBeChosenAndTakenBack) {
    SitDown();
    auto& selector = The<PlayerSelectorViewManager>();
    std::vector<int> told;
    selector.SetSelectorIndicator(PlayerSelectorAssetIdentifier::Doctor);
    selector.HighlightPlayersInSelection({2, 4, 7}, SelectionHighlightMode::HideOthers);
    selector.OnPlayerSelectionChanged.Add(&selector, [&](int player) {
        EXPECT_EQ(player, selector.GetSelectedPlayer());
        told.push_back(player);
    });
    Settle(1.2);
    EXPECT_EQ(At<PlayerInfoParentView>(3).GetNode().rect.scale.x, 0);
    TapSeat(2);
    TapSeat(7);
    Picture("choice");
    EXPECT_FALSE(At<PlayerSelectionView>(2).IsSelected());
    EXPECT_TRUE(At<PlayerSelectionView>(7).IsSelected());
    TapSeat(7);
    EXPECT_EQ(told, (std::vector{2, 7, GameModel::kNobody}));

    selector.ResetSelection();
    TapSeat(4);
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(selector.GetSelectedPlayer(), GameModel::kNobody);
    EXPECT_EQ(At<PlayerInfoParentView>(3).GetNode().rect.scale.x, 1);
}

TEST_F(Table, TheGameMasterAlwaysHasSomebodyChosen) {
    SitDown();
    The<GameModel>().GameMasterId = 0;
    The<GameModel>().EliminatedPlayers = {5};
    auto& selector = The<GameMasterPlayerSelectorViewManager>();
    std::vector<int> told;
    selector.EnableSelection();
    selector.OnPlayerSelectionChanged.Add(&selector, [&](int player) { told.push_back(player); });
    selector.SelectPlayerById(3);
    selector.SelectPlayerById(3);  // told once
    TapSeat(0);                    // themselves: told, but not chosen
    TapSeat(5);                    // out of the game
    EXPECT_EQ(told, (std::vector{3, 0}));
    EXPECT_EQ(selector.GetSelectedPlayer(), 3);
    selector.ResetSelection();
    TapSeat(4);
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(Table, ACountdownEndsOnceUnlessAnotherTakesItsPlace) {
    SitDown();
    auto& timers = The<PlayerTimerViewManager>();
    int ends = 0;
    auto end = [&](int by) { return engine::Callback<void()>(&timers, [&ends, by] { ends += by; }); };
    timers.StartPlayerTimer(Now(), In(4), 2, end(1));
    Settle(2);
    Picture("countdown");
    timers.StartPlayerTimer(Now(), In(4), 2, end(10));
    Settle(3);
    EXPECT_EQ(ends, 0);
    Settle(2);
    EXPECT_EQ(ends, 10);
    timers.StartPlayerTimer(Now(), In(1), 2, end(100));
    timers.HidePlayerTimer(2);
    timers.HidePlayerTimer(6);  // never had one
    Settle(2);
    EXPECT_EQ(ends, 10);
    timers.StartPlayerTimer(In(-5), In(-1), 3, end(1000));  // is over already
    EXPECT_EQ(ends, 1010);
}

TEST_F(Table, ShowsWhatBecomesOfThePlayers) {
    SitDown();
    The<PlayerEliminationViewManager>().Eliminate(5);
    The<PlayerEliminationViewManager>().EliminateWithFastForward(9);
    EXPECT_FALSE(The<GameModel>().IsAlive(5));
    for (auto [seat, votes] : std::vector<std::pair<int, int>>{{2, 4}, {4, 1}, {6, 2}}) {
        auto& count = Seats().GetOrCreateView<PlayerVotesCountView>(seat);
        count.SetVotesCount(votes);
        count.Show().Forget();
    }
    Seats().GetOrCreateView<PlayerConnectionView>(3).SetDisconnected();
    Seats().GetOrCreateView<PlayerSilenceView>(7).Show();
    Seats().GetOrCreateView<PlayerVoiceIssueView>(8).Show();
    Seats().GetOrCreateView<PlayerRoleCosmeticView>(8).SetPlayerRoleCosmeticAsGodFather();
    Seats().GetOrCreateView<PlayerRoleCosmeticView>(1).SetPlayerRoleCosmeticAsNormalVavuz();
    At<PlayerNameView>(1).SetPlayerNameBackgroundAsVavuz();
    Settle(6);
    Picture("states");

    for (int seat = 1; seat < 10; ++seat) Seats().GetOrCreateView<OtherVoteView>(seat).ShowVote(0.5);
    Settle(1);
    Picture("hands");
    Seats().GetOrCreateView<PlayerVotesCountView>(2).Hide();
    Settle(1);
    EXPECT_FALSE(At<PlayerVotesCountView>(2).GetNode().Active());
}

TEST_F(Table, WhoIsOutMayLeave) {
    SitDown(3);
    Tell(PlayerDeathResponse());
    EXPECT_FALSE(Has("Exit"));  // the banner comes first
    Settle(4);
    Tap("Exit");
    Picture("exit");
    Tap("می‌مانم");
    EXPECT_TRUE(Has("Exit"));
    Tap("Exit");
    Tap("می‌روم");
    ASSERT_EQ(Sent<ExitGameRequestModel>().size(), 1u);
    EXPECT_EQ(Sent<ExitGameRequestModel>()[0].requesterId, 3);
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), "");
    EXPECT_FALSE(world.Find<MatchScreen>());
}

TEST_F(Table, TheWayOutEndsWithTheMatch) {
    SitDown();
    TellAgain(PlayerDeathResponse());
    Tap("Exit");
    The<UIStateCleaner>().CleanState<PlayerExitState>();
    Settle();
    EXPECT_FALSE(Has("Exit"));
    EXPECT_FALSE(Shows("می‌روم"));
}

TEST_F(Table, DefendantsSpeakOneAfterAnother) {
    SitDown();
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(3)});
    Settle(2);
    Picture("defence");
    EXPECT_TRUE(At<PlayerSpeakView>(3).GetNode().Active());
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});  // our own
    Settle(5);
    EXPECT_FALSE(At<PlayerSpeakView>(3).GetNode().Active());
    EXPECT_TRUE(Has("Button"));
    Picture("own_defence");
    auto old = Turn(5);
    old.TurnEndTime = In(-1);
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = old});
    EXPECT_FALSE(Seats().TryGetView<PlayerSpeakView>(5));
}

}  // namespace
}  // namespace match
