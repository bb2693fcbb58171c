/*
 * Plays out what the table of a match shows: who sits where, what the players wear, how seats are
 * chosen, timed, eliminated and left. A test feeds in a start message, live or told again, lets
 * simulated time pass with Settle and then reads scales, sprite names and the presence of views.
 * The two ways to start differ: a live start seats the players one by one, a repeated one puts
 * them there at once. Replaced services, settings and the spectator flag have to be set before the
 * start message. For the art, Wardrobe stands in for the remote source and answers with sprites
 * that carry the name asked for.
 */
#include "assets/images/remote_sprite_source.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/setting_data.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/gameplay_states.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/roles/votes/vote_results.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/table/equipped_items.h"
#include "match/seats/table/player_elimination.h"
#include "match/seats/table/player_info_presenter.h"
#include "match/seats/widgets/bomb_view.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/item_views.h"
#include "match/seats/widgets/player_timer.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/seats/widgets/state_views.h"
#include "match/seats/widgets/vote_views.h"
#include "match/transport/contract/votes.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"
#include "ui/toasts/toast_controller.h"

namespace match {
namespace {

using foundation::ServiceLocator;

/// Serves the game's own art by its name, after a while: "slow/coffee" takes long, and "gone" isn't there.
struct Wardrobe final : engine::Object, assets::RemoteSpriteSource {
    // Has nothing ready at once, so pictures have to come through Load and its delay.
    engine::Sprite TryGetReady(const std::string&) override { return {}; }
    engine::Task<engine::Sprite> Load(const std::string& url) override { return Fetch(url); }
    // Takes the address by value: the coroutine sleeps before it uses it again, and a reference
    // could outlive the caller's string.
    engine::Task<engine::Sprite> Fetch(std::string url) {
        // No address means no picture, and that without the wait.
        if (url.empty()) co_return engine::Sprite();
        const bool slow = url.starts_with("slow/");
        co_await engine::Seconds(slow ? 30 : 0.2);
        // Cuts off the 5 characters of the prefix, so "slow/coffee" gives the sprite "coffee"
        // after 30 seconds, where "coffee" gives the same one after 0.2.
        co_return url == "gone" ? engine::Sprite() : engine::Sprite::Named(url.substr(slow ? 5 : 0));
    }
};

// Builds an item as the inventory describes it. A table item has type 5 and the other slots type
// 4, and the slot name goes into the secondary type.
InventoryItem Equipped(const std::string& slot, const std::string& url) {
    InventoryItem made;
    made.Item.Currency = {.Config = {{"None", url}}, .Type = slot == "table" ? 5 : 4, .SecondaryTypeId = slot};
    // A chair has a picture for each of the four sides it can face; here they are all the same, so
    // tests need not care where a seat is.
    if (slot == "chair") made.Item.Currency.Config = {{"North", url}, {"South", url}, {"West", url}, {"East", url}};
    return made;
}

struct Table : test::MatchTest {
    template <class T> static T& The() { return *MatchObjects::TryFind<T>(); }
    static PlayerInfoVornViewFactory& Seats() { return The<PlayerInfoVornViewFactory>(); }
    // For views that must be there. To check that a seat lacks one, tests go through TryGetView.
    template <class V> V& At(int seat) { return Seats().GetView<V>(seat); }
    void TapSeat(int seat) {
        // Lets running layout and animation move on first, so the tap meets the button where it
        // has come to rest.
        Settle();
        engine::Pointer::Tap(At<AvatarIconView>(seat).GetNode().At("Button"));
        Settle();
    }
    void SitDown(int mySeat = 0) {
        // Starts live, so the 8 seconds are there for the seats to appear one after another.
        StartGame(mySeat);
        Settle(8);
    }
    void OpenWardrobe() {
        // Removes the source that is already registered to make room for this one. Call it before
        // the start message, which brings the items to load.
        ServiceLocator::UnRegister<assets::RemoteSpriteSource>();
        ServiceLocator::Register(engine::Make<Wardrobe>());
    }
    /// Eleven at the table.
    GameMasterModeStartGameSuccessResponseModel WithGameMaster(int me, int master) const {
        GameMasterModeStartGameSuccessResponseModel start;
        start.playerLogicalId = me;
        start.gameMasterLogicalId = master;
        start.allPlayerLogicalIds = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
        start.profiles = StartMessage().profiles;
        // Inserted at the master's own index, so profile and logical id still match: with master 4
        // the former profiles 4 to 9 move on to 5 to 10.
        start.profiles.insert(start.profiles.begin() + master, {.name = "خدای بازی", .avatarId = "24"});
        return start;
    }
    // The scale is 0 for a hidden seat and 1 for one fully shown; what lies between is an
    // animation under way.
    double SizeOf(int seat) { return At<PlayerInfoParentView>(seat).GetNode().rect.scale.x; }
    template <class V> engine::Image& PictureIn(V& view, const char* node = "Item") {
        return *view.GetNode().At(node).template Find<engine::Image>();
    }
    engine::Image& ChairOf(int seat) {
        // Chairs come from a factory of their own, apart from the other views of a seat.
        return PictureIn(The<PlayerChairVornViewFactory>().GetView<DecorativeChairView>(seat));
    }
    engine::Image& FrameOf(int seat) { return PictureIn(At<AvatarIconView>(seat), "Button/AvatarFrameIcon"); }
    std::string PlateOf(int seat) { return At<PlayerNameView>(seat).GetNode().FindBelow<engine::Panel>()->style; }
    // True only for an item that has fully arrived: a picture, active, opaque and at full size.
    // One that is still fading or growing counts as not shown, and so does a missing view.
    bool ShowsItem(int seat) {
        auto* view = Seats().TryGetView<TableItemView>(seat);
        if (!view) return false;
        auto& item = PictureIn(*view);
        return item.sprite && item.GetNode().Active() && item.render_alpha == 1 &&
               item.GetNode().rect.scale == engine::Vec2(1, 1);
    }
};

TEST_F(Table, PlayersSitInTheirOrderWithTheOwnSeatFirst) {
    StartGame(3);
    EXPECT_EQ(The<GameModel>().Players.size(), 10u);  // before the first one is seen
    EXPECT_EQ(The<GameModel>().MyLogicalId, 3);
    // Places count on from the own id and wrap around: with 3 at place 0, player 9 sits at 9 - 3 =
    // 6 and player 0 at 0 - 3 + 10 = 7.
    const auto places = Seats().GetLogicalIdToSeatIdMapping();
    EXPECT_EQ(places.at(3), 0);
    EXPECT_EQ(places.at(9), 6);
    EXPECT_EQ(places.at(0), 7);
    EXPECT_TRUE(Shows(kNames[3]));
    Settle(8);
    Picture("table");
    for (auto& [id, place] : places)
        EXPECT_EQ(At<PlayerInfoParentView>(id).GetNode().rect.scale, engine::Vec2(1, 1)) << id;

    // Counted to prove that telling the start again reuses the views of a seat and doesn't stack
    // new ones on them.
    const auto children = Seats().SeatOf(0).Children().size();
    TellAgain(StartMessage(3));  // after a lost link
    Settle();
    EXPECT_EQ(Seats().SeatOf(0).Children().size(), children);
}

TEST_F(Table, SeatsAppearOneAfterAnotherUnlessTheStartIsToldAgain) {
    StartGame(3);
    Settle(1.3);
    // Player 4 sits at place 1 and has arrived after 1.3 seconds; player 7, at place 4, has not,
    // and neither has the chair.
    EXPECT_EQ(SizeOf(4), 1);
    EXPECT_EQ(SizeOf(7), 0);
    EXPECT_FALSE(ChairOf(7).GetNode().Active());
    Picture("sitting_down");
    TellAgain(StartMessage(3));
    Settle(0.5);
    // Watches 5 seconds frame by frame: the animation of the live start was cut short, and a
    // leftover of it must not shrink a seat again later.
    for (int frame = 0; frame < 50; ++frame, loop.Frame(0.1))
        for (int seat = 0; seat < 10; ++seat)
            ASSERT_EQ(SizeOf(seat), 1) << seat;

    auto& chair = The<PlayerChairVornViewFactory>().GetView<DecorativeChairView>(7);
    auto gone = chair.HideWithAnimation();
    // A chair stays active while it is leaving and is switched off only at the end, when the task
    // is done too.
    EXPECT_TRUE(ChairOf(7).GetNode().Active());
    Settle(0.5);
    EXPECT_TRUE(gone.Done());
    EXPECT_FALSE(ChairOf(7).GetNode().Active());
}

TEST_F(Table, TheWalletIsAskedForAtEveryStart) {
    // This fixture has no fake server of its own, so the test brings one, along with the address,
    // the wallet services and the access token.
    test::FakeHttp http;
    http.On("GET", "/api/player/wallet/", engine::Json::Array({}));
    test::AddMainServer();
    ServiceLocator::Register(engine::Make<inventory::InventoryWalletContainer>());
    ServiceLocator::Register(engine::Make<inventory::WalletDataGetterRequestService>());
    foundation::SetData<foundation::AccessToken>("access");
    auto asked = [&] {
        Settle();
        return http.Count("GET", "/api/player/wallet/");
    };
    TellAgain(StartMessage());
    // The counts add up over the test: one request for each start, whether it is told again, live
    // or at a table entered anew.
    EXPECT_EQ(asked(), 1u) << "also when the start has come too early to be live";
    StartGame();
    EXPECT_EQ(asked(), 2u);
    EnterMatch();
    TellAgain(WithGameMaster(0, 10));
    EXPECT_EQ(asked(), 3u);
}

TEST_F(Table, ThePlayerMaySwitchTheNumbersOff) {
    // Stored before the start, so the plates are laid out without a number from the outset.
    foundation::SettingData{.showPlayerRandomName = false}.Store();
    TellAgain(WithGameMaster(2, 4));
    EXPECT_FALSE(At<PlayerNumberView>(3).GetNode().Active());
    auto& plate = At<PlayerNameView>(3).GetNode();
    // With the number gone, the name moves to the middle of its plate.
    EXPECT_NEAR(plate.At("PlayerNameText").rect.WorldBounds().Center().x, plate.rect.WorldBounds().Center().x, 0.1);
}

TEST_F(Table, TheGameMasterSitsLastWithoutANumberOrAChair) {
    OpenWardrobe();
    auto start = WithGameMaster(2, 4);
    // The master gets a table item as well, and a frame below, to show that neither appears at
    // that seat.
    for (auto& profile : start.profiles)
        profile.inventoryItems = {Equipped("table", "coffee")};
    start.profiles[4].inventoryItems.push_back(Equipped("frame", "frame_gold"));
    TellAgain(start);
    Settle(1);
    // Counting starts at the own id 2 and skips the master: 3 is at place 1, 5 at place 2, and
    // after 10 it wraps to 0 and 1. The master, 4, takes the last place, 10.
    EXPECT_EQ(
        Seats().GetLogicalIdToSeatIdMapping(),
        (std::map<int, int>{{2, 0}, {3, 1}, {5, 2}, {6, 3}, {7, 4}, {8, 5}, {9, 6}, {10, 7}, {0, 8}, {1, 9}, {4, 10}}));
    EXPECT_FALSE(Seats().TryGetView<PlayerNumberView>(4));
    EXPECT_FALSE(The<PlayerChairVornViewFactory>().HasSeat(4));
    EXPECT_FALSE(FrameOf(4).sprite);
    EXPECT_TRUE(At<PlayerGameMasterOptionView>(4).GetNode().Active());
    EXPECT_FALSE(The<GameModel>().IsGameMaster());
    EXPECT_FALSE(ShowsItem(3));  // not before the roles are dealt
    Picture("game_master");
}

TEST_F(Table, TheGameMasterSeesWhatLiesOnTheTable) {
    OpenWardrobe();
    // Here the client is the master. Without an own seat among the players, ids 0 to 9 keep their
    // order from place 0.
    auto start = WithGameMaster(10, 10);
    for (auto& profile : start.profiles)
        profile.inventoryItems = {Equipped("table", "coffee")};
    start.profiles[0].inventoryItems = {Equipped("table", "slow/rose")};  // holds nobody up
    start.profiles[1].inventoryItems.clear();
    Tell(start);
    Settle(14);
    EXPECT_EQ(Seats().GetLogicalIdToSeatIdMapping().at(0), 0);
    // After 14 seconds seats 2 to 9 show their item. Seat 0 still waits for its slow picture, seat
    // 1 brought nothing, and seat 10 is the master.
    for (int seat = 0; seat <= 10; ++seat)
        EXPECT_EQ(ShowsItem(seat), seat >= 2 && seat < 10) << seat;
    // Brings the time to 44 seconds, past the 30 that the slow picture takes.
    Settle(30);
    EXPECT_TRUE(ShowsItem(0));
    The<GameMasterPlayerSelectorViewManager>().SelectPlayerById(4);
    Picture("as_game_master");
}

TEST_F(Table, ASpectatorHasNoSeatOfTheirOwn) {
    The<GameModel>().IsSpectator = true;
    TellAgain(StartMessage(0));
    // A player's own plate has a look of its own; for a spectator seat 0 must look like its
    // neighbour.
    EXPECT_EQ(PlateOf(0), PlateOf(1));
    engine::Screen::Resize(540, 1200);
    Picture("spectator_tall");
    engine::Screen::Resize(720, 960);
    Picture("spectator_wide");

    EnterMatch();
    // Nobody at the table has the id 77, so there is no seat to turn the table to, and places
    // equal ids.
    TellAgain(StartMessage(77));
    for (auto [id, place] : Seats().GetLogicalIdToSeatIdMapping())
        EXPECT_EQ(id, place);
}

TEST_F(Table, PlayersWearWhatTheyBrought) {
    OpenWardrobe();
    // Clan tags show only while this feature is active.
    ServiceLocator::Register(engine::Make<foundation::ClanActivationService>()).SetFeatureActivationState(true);
    auto start = StartMessage();
    auto& players = start.profiles;
    players[0].inventoryItems = {Equipped("frame", "frame_fire")};
    players[1].inventoryItems = {Equipped("chair", "slow/chair_leaf"), Equipped("frame", "frame_leaf")};
    // Pictures that can't be loaded: the chair falls back to the default one, and the frame is
    // hidden.
    players[2].inventoryItems = {Equipped("chair", "gone"), Equipped("frame", "gone")};
    players[4].inventoryItems = {Equipped("chair", "chair_royal"), Equipped("frame", "frame_gold")};
    players[7].inventoryItems = {Equipped("chair", "chair_night")};
    players[9].inventoryItems = {Equipped("frame", "frame_night"), Equipped("grave", "coffin")};
    players[0].profileTheme = players[3].profileTheme = players[9].profileTheme = "golden";
    players[3].clan = {.Tag = "WOLF", .Role = "Owner"};
    players[6].clan = {.Tag = "شب", .Role = "member"};
    Tell(start);
    Settle(8);
    EXPECT_EQ(FrameOf(1).sprite.name, "frame_leaf");  // it doesn't wait for the chair
    // The default chair fills in until the slow one arrives; it is checked again once the 30
    // seconds are over.
    EXPECT_EQ(ChairOf(1).sprite.name, "chair_default");
    EXPECT_EQ(ChairOf(2).sprite.name, "chair_default");
    EXPECT_FALSE(FrameOf(2).GetNode().Active());
    EXPECT_TRUE(At<PlayerTagView>(3).GetNode().At("TagCrown").Active());
    EXPECT_FALSE(At<PlayerTagView>(6).GetNode().At("TagCrown").Active());
    EXPECT_FALSE(Seats().TryGetView<PlayerTagView>(5));

    // Tells whether the name is drawn with the gradient of the golden theme.
    auto shines = [&](int seat) { return At<PlayerNameView>(seat).GetNode().FindBelow<engine::Label>()->gradient; };
    The<PlayerEliminationViewManager>().Eliminate(9);
    // Together with the 8 seconds before, this passes the 30 that the slow chair takes.
    Settle(25);
    EXPECT_EQ(ChairOf(1).sprite.name, "chair_leaf");
    EXPECT_EQ(PictureIn(At<PlayerEliminatedView>(9), "GraveContainer/PlayerEliminated").sprite.name, "coffin");
    EXPECT_EQ(FrameOf(9).grey, 1);
    EXPECT_TRUE(shines(3));
    // Player 9 has the golden theme too, but loses its shine with the elimination, while the grave
    // takes the form of the coffin they brought.
    EXPECT_FALSE(shines(9));
    Picture("cosmetics");
}

TEST_F(Table, ARestrictedBuildShowsNoTableItemsAndOtherNames) {
    struct Abroad final : engine::Object, foundation::RestrictionService {
        bool IsRestricted() override { return true; }
    };
    struct Pseudonyms final : engine::Object, foundation::PlayerNameLocalizationService {
        std::string GetDisplayName(const std::string&) override { return "Robin"; }
    };
    ServiceLocator::Register(engine::Make<Abroad>());
    ServiceLocator::Register(engine::Make<Pseudonyms>());
    SitDown();
    EXPECT_TRUE(Shows("Robin"));
    EXPECT_FALSE(Shows(kNames[2]));
    // Made by hand and given a picture, so it is the view itself that has to refuse to show it.
    auto& item = Seats().CreateView<TableItemView>(2);
    item.SetItem(engine::Sprite::Named("rose"));
    // Both tasks are finished at once, so a caller that waits for the item isn't held up although
    // nothing appears.
    EXPECT_TRUE(item.ShowWithAnimationForFirstTime().Done());
    EXPECT_TRUE(item.ShowWithAnimation().Done());
    Settle(3);
    EXPECT_FALSE(PictureIn(item).GetNode().Active());
}

// The manner is drawn by chance, and every one has to pass.
TEST_F(Table, TableItemsComeBackInWhateverMannerTheyWent) {
    SitDown();
    // Two seats apart from each other, in case a manner depends on where the seat is.
    auto &early = Seats().CreateView<TableItemView>(2), &late = Seats().CreateView<TableItemView>(7);
    for (auto* item : {&early, &late})
        item->SetItem(engine::Sprite::Named("rose"));
    for (int day = 0; day < 25; ++day) {
        for (auto* item : {&early, &late})
            item->ShowWithAnimation().Forget();
        // A small step starts the animation and one long step carries it past its end, so the
        // final state must be exact even when the frames between are missing.
        loop.Frame(0.1);
        loop.Frame(1);
        ASSERT_TRUE(ShowsItem(2) && ShowsItem(7));
        for (auto* item : {&early, &late}) {
            item->HideWithAnimation().Forget();
            loop.Frame(0.1);
            loop.Frame(1);
            ASSERT_FALSE(PictureIn(*item).GetNode().Active());
        }
    }
}

TEST(Cosmetics, AreSortedByTheirKindAndSide) {
    auto item = [](int type, std::string slot, std::map<std::string, std::string> pictures) {
        InventoryItem made;
        made.Item.Currency = {.Config = std::move(pictures), .Type = type, .SecondaryTypeId = std::move(slot)};
        return made;
    };
    // No match is needed here: the conversion works on plain data.
    PlayerVisualAttributes player;
    player.DecorativeItems = ConvertInventoryToCosmetics(
        {item(4, "chair", {{"North", "n"}, {"South", "s"}, {"West", "w"}, {"East", "e"}}),
         item(4, "chair", {{"None", "second"}}),
         item(4, "hand", {{"North", "n"}, {"South", "s"}, {"Up", "w"}, {"East", "e"}}),  // one side is missing
         item(4, "Grave", {{"None", "g"}}), item(4, "frame", {}), item(5, "", {{"None", "tea"}}),
         item(7, "", {{"None", "x"}})});
    // The second argument picks among several items of one kind, in the order of the inventory;
    // the third picks the side.
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::ChairItem, 0, Direction::East), "e");
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::ChairItem, 1), "second");
    EXPECT_EQ(player.ItemUrl(CosmeticItemsType::TableItem), "tea");
    // Only chairs and table items are left, both chairs under one kind. Dropped are the hand
    // without a West picture, the "Grave" with its capital letter, the frame without pictures and
    // the unknown type 7.
    EXPECT_EQ(player.DecorativeItems.size(), 2u);
}

TEST_F(Table, OneOfferedSeatCanBeChosenAndTakenBack) {
    SitDown();
    auto& selector = The<PlayerSingleSelectorViewManager>();
    std::vector<int> told;
    // The indicator is set before the seats are highlighted, and the listener is added before the
    // first tap so that told has the whole story.
    selector.SetSelectorIndicator(PlayerSelectorAssetIdentifier::Doctor);
    selector.HighlightPlayersInSelection({2, 4, 7}, SelectionHighlightMode::HideOthers);
    selector.OnPlayerSelectionChanged.Add(&selector, [&](int player) {
        // The selector has to be up to date before it tells, since a listener may ask it back.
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
    // Choosing 7 replaces 2 with a single message, and a second tap on 7 takes the choice back,
    // which is told as nobody.
    EXPECT_EQ(told, (std::vector{2, 7, GameModel::kNobody}));

    selector.ResetSelection();
    TapSeat(4);
    // The reset itself tells nothing, and after it a tap on a seat is no longer a choice.
    EXPECT_EQ(told.size(), 3u);
    EXPECT_EQ(selector.GetSelectedPlayer(), GameModel::kNobody);
    EXPECT_EQ(At<PlayerInfoParentView>(3).GetNode().rect.scale.x, 1);
}

TEST_F(Table, SeatsComeBackFromAChoiceThatEndsAtOnce) {
    SitDown();
    auto& selector = The<PlayerSingleSelectorViewManager>();
    // There is no seat 99; such an id has to be passed over without harm to the rest.
    selector.HighlightPlayersInSelection({2, 99}, SelectionHighlightMode::HideOthers);
    // Just long enough for the other seats to have begun to shrink. The reset then has to win over
    // the animation under way.
    Settle(0.1);
    selector.ResetSelection();
    Settle(2);
    for (int seat = 0; seat < 10; ++seat)
        EXPECT_EQ(SizeOf(seat), 1) << seat;
}

TEST_F(Table, TheGameMasterAlwaysHasSomebodyChosen) {
    SitDown();
    // The own id is 0, so this turns the client into the game master after the seats were filled.
    The<GameModel>().GameMasterId = 0;
    auto& selector = The<GameMasterPlayerSelectorViewManager>();
    std::vector<int> told;
    selector.EnableSelection();
    The<GameModel>().EliminatedPlayers = {5};
    // Enabled a second time, now with player 5 out. The listener comes only afterwards, so the
    // choice made by enabling is not in told.
    selector.EnableSelection();
    selector.OnPlayerSelectionChanged.Add(&selector, [&](int player) { told.push_back(player); });
    selector.SelectPlayerById(3);
    selector.SelectPlayerById(3);  // told once
    // Choosing nobody is ignored here, unlike with the single selector: player 3 stays chosen.
    selector.SelectPlayerById(GameModel::kNobody);
    TapSeat(0);  // themselves: told, but not chosen
    TapSeat(5);  // out of the game
    EXPECT_EQ(told, (std::vector{3, 0}));
    EXPECT_EQ(selector.GetSelectedPlayer(), 3);
    selector.ResetSelection();
    TapSeat(4);
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(Table, ACountdownEndsOnceUnlessAnotherTakesItsPlace) {
    SitDown();
    auto& timers = The<PlayerTimerViewManager>();
    // Each countdown adds a number of its own, so the sum tells which of them have ended and how
    // often.
    int ends = 0;
    auto end = [&](int by) { return engine::Callback<void()>(&timers, [&ends, by] { ends += by; }); };
    timers.StartPlayerTimer(Now(), In(4), 2, end(1));
    Settle(2);
    Picture("countdown");
    // Replaces the first countdown 2 seconds in. At 5 seconds the first would have ended, at 4,
    // but ends is still 0; the second ends at 6 and brings it to 10.
    timers.StartPlayerTimer(Now(), In(4), 2, end(10));
    Settle(3);
    EXPECT_EQ(ends, 0);
    Settle(2);
    EXPECT_EQ(ends, 10);
    timers.StartPlayerTimer(Now(), In(1), 2, end(100));
    // Hiding a timer also cancels its end, so the 100 is not added.
    timers.HidePlayerTimer(2);
    timers.HidePlayerTimer(6);  // never had one
    Settle(2);
    EXPECT_EQ(ends, 10);
    timers.StartPlayerTimer(In(-5), In(-1), 3, end(1000));  // is over already
    // No time passes between: a countdown whose end is past calls back from within the start
    // itself.
    EXPECT_EQ(ends, 1010);
}

// Sets many states at once, mainly for the two pictures; the few checks cover the model and the
// hidden count.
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
    Seats().GetOrCreateView<BombAttachedToPlayerView>(7).Show();
    Seats().GetOrCreateView<NextPlayerView>(0).Show();
    Seats().GetOrCreateView<PlayerConnectionView>(3).SetDisconnected();
    Seats().GetOrCreateView<PlayerSilenceView>(7).Show();
    Seats().GetOrCreateView<PlayerVoiceIssueView>(8).Show();
    Seats().GetOrCreateView<PlayerRoleCosmeticView>(8).SetPlayerRoleCosmeticAsGodFather();
    Seats().GetOrCreateView<PlayerRoleCosmeticView>(1).SetPlayerRoleCosmeticAsNormalVavuz();
    At<PlayerNameView>(1).SetPlayerNameBackgroundAsVavuz();
    Settle(6);
    Picture("states");

    for (int seat = 1; seat < 10; ++seat)
        Seats().GetOrCreateView<OtherVoteView>(seat).ShowVote(0.5);
    Settle(1);
    Picture("hands");
    // Hidden with an animation, so the node is inactive only after a while.
    Seats().GetOrCreateView<PlayerVotesCountView>(2).Hide();
    Settle(1);
    EXPECT_FALSE(At<PlayerVotesCountView>(2).GetNode().Active());
}

TEST_F(Table, ACountThatFollowsAnotherAtOnceStays) {
    SitDown();
    auto& count = Seats().GetOrCreateView<PlayerVotesCountView>(2);
    count.Show().Forget();
    Settle(1);
    count.Hide();
    Settle(0.2);
    // Shown again 0.2 seconds into the hiding. The end of that hiding must not switch off the
    // count that has just come back.
    auto shown = count.Show();
    Settle(1.1);
    EXPECT_TRUE(shown.Done());
    EXPECT_TRUE(count.GetNode().Active());
}

TEST_F(Table, AGraveRisesOnceAndItsSeatStaysGrey) {
    SitDown();
    auto& eliminations = The<PlayerEliminationViewManager>();
    eliminations.Eliminate(4);
    eliminations.Eliminate(42);  // has no seat
    Settle(2.5);
    // A reference to the live position, so the later comparison reads where the grave is by then.
    auto& grave = At<PlayerEliminatedView>(4).GetNode().At("GraveContainer").rect.position;
    EXPECT_NEAR(grave.y, -25, 3);
    // A second elimination halfway must not start the rise anew: 2.7 seconds later the grave has
    // to be at its end.
    eliminations.Eliminate(4);
    // Neither another background nor speaking may paint over the plate of somebody who is out.
    At<PlayerNameView>(4).SetPlayerNameBackgroundAsVavuz();
    At<PlayerNameView>(4).SetSpeaking(true);
    Settle(2.7);
    EXPECT_EQ(grave, engine::Vec2());
    EXPECT_EQ(PlateOf(4), "name.out");
    // Looking up an unknown id must not add an empty player to the model.
    EXPECT_FALSE(The<GameModel>().Players.contains(42));
}

TEST_F(Table, ABombFlickersUntilItIsHidden) {
    SitDown();
    auto& bomb = Seats().CreateView<BombAttachedToPlayerView>(3);
    // Refers to the live alpha, so each check below reads its present value.
    const auto& light = PictureIn(bomb, "Content/BombLightImage").color.a;
    bomb.Show();
    Settle(1.25);
    EXPECT_NEAR(light, 0.5, 0.05);
    // The time is now 4.15 seconds after Show, and at the next check 5.85.
    Settle(2.9);
    EXPECT_LT(light, 0.2);  // in a burst; it would be at three quarters
    Settle(1.7);
    EXPECT_GT(light, 0.95);
    bomb.Hide();
    // A copy this time, to compare with the live value after 6 more seconds: a light that still
    // flickered would have moved.
    const auto last = light;
    Settle(6);
    EXPECT_EQ(light, last);
    EXPECT_EQ(bomb.GetNode().At("Content").rect.scale.x, 0);
}

TEST_F(Table, WhoIsOutMayLeave) {
    ServiceLocator::Register(engine::Make<ui::ToastController>());
    SitDown(3);
    // Somebody alive gets only a hint from the back key. The wait below lets it vanish, so the
    // next check can't mistake the old hint for a new one.
    PressBack();
    EXPECT_TRUE(Shows("تا زنده‌ای"));
    Picture("back_key");
    Settle(5);
    Tell(PlayerDeathResponse());
    PressBack();
    EXPECT_FALSE(Shows("تا زنده‌ای"));
    EXPECT_FALSE(Has("Exit"));  // the banner comes first
    Settle(4);
    Tap("Exit");
    Picture("exit");
    // Staying closes the question and keeps the button. The back key, pressed further down, does
    // the same.
    Tap("می‌مانم");
    EXPECT_TRUE(Has("Exit"));
    Tap("Exit");
    PressBack();
    EXPECT_FALSE(Shows("می‌روم"));
    Tap("Exit");
    Tap("می‌روم");
    // Stops the test if nothing was sent, because the next line reads the first request.
    ASSERT_EQ(Sent<ExitGameRequestModel>().size(), 1u);
    EXPECT_EQ(Sent<ExitGameRequestModel>()[0].requesterId, 3);
    // The stored match id is cleared as well, and the table's screen is gone.
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), "");
    EXPECT_FALSE(world.Find<MatchScreen>());
}

TEST_F(Table, TheWayOutEndsWithTheMatch) {
    SitDown();
    // Told again, a death brings no banner, so the button can be tapped at once.
    TellAgain(PlayerDeathResponse());
    Tap("Exit");
    // Has to take away both the button and the question that is open.
    The<UIStateCleaner>().CleanState<PlayerExitState>();
    Settle();
    EXPECT_FALSE(Has("Exit"));
    EXPECT_FALSE(Shows("می‌روم"));

    Tell(PlayerDeathResponse());
    // The button would follow the banner; the cleaning must also stop what is still waiting to
    // appear.
    The<UIStateCleaner>().CleanState<PlayerExitState>();  // while the banner is shown
    Settle(4);
    EXPECT_FALSE(Has("Exit"));
}

TEST_F(Table, DefendantsSpeakOneAfterAnother) {
    SitDown();
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(3)});
    Settle(2);
    Picture("defence");
    EXPECT_TRUE(At<PlayerSpeakView>(3).GetNode().Active());
    Tell(DefenseSpeakingTurnResponse{.TurnDto = Turn(0)});  // our own
    Settle(5);
    // The new turn has to end the mark of the speaker before.
    EXPECT_FALSE(At<PlayerSpeakView>(3).GetNode().Active());
    EXPECT_TRUE(Has("Button"));
    Picture("own_defence");
    auto old = Turn(5);
    // A turn that was over before the message came, as can happen after a lost link, must not mark
    // its speaker.
    old.TurnEndTime = In(-1);
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = old});
    EXPECT_FALSE(Seats().TryGetView<PlayerSpeakView>(5));
}

TEST_F(Table, AGavelLeavesTheNextSpeakersMarkFree) {
    SitDown();
    for (int seat : {2, 7}) {
        auto& mark = Seats().GetOrCreateView<NextPlayerView>(seat);
        mark.Show();
        // The place without a gavel, to which the mark has to return exactly.
        const double before = mark.GetNode().rect.position.x;
        mark.Hide();
        auto& gavel = Seats().GetOrCreateView<ProsecutionHammerView>(seat);
        gavel.Show();
        mark.Show();
        Settle();
        const double distance = std::abs(mark.GetNode().rect.position.x - gavel.GetNode().rect.position.x);
        // Half of both widths together is the least distance between the centres at which the two
        // don't overlap.
        EXPECT_GE(distance, (mark.GetNode().rect.Size().x + gavel.GetNode().rect.Size().x) / 2);
        gavel.GetNode().SetActive(false);
        // The mark takes its place anew when it is shown, so it is hidden and shown once more
        // after the gavel has gone.
        mark.Hide();
        mark.Show();
        EXPECT_EQ(mark.GetNode().rect.position.x, before);
    }
}

}  // namespace
}  // namespace match
