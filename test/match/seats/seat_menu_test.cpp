/*
 * Drives the menus on the seats of a running match with taps and server messages, and judges them
 * by what is on the screen and by what reached a fake HTTP server. The fixture registers the
 * request services and their default answers before it enters the match, and a test lays its own
 * answers over them with Once or On. Most tests then seat the players, open a menu or a report
 * form, tap through it and read the body of the last request. The last test does without HTTP and
 * works on mock services instead.
 */
#include "match/seats/menu/seat_menu.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/votes.h"

#include "engine/device/device.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/model/gameplay_states.h"
#include "match/seats/profile/in_game_profile_view.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/seats/shop/in_game_shop_entry.h"
#include "match/seats/tools/avatar_changer_tool.h"
#include "match/seats/tools/seat_service_mocks.h"
#include "match/seats/widgets/action_views.h"
#include "match/seats/widgets/identity_views.h"
#include "shop/in_game/in_game_shop_ports.h"
#include "social/friends/add_friend_requester_service.h"
#include "test/support/fake_http.h"
#include "test/support/match_test.h"
#include "test/support/reactions.h"
#include "ui/toasts/toasts.h"

using engine::Json;
using foundation::ServiceLocator;

namespace match {
namespace {

constexpr auto kFriendRequest = "/api/player/friendship/request/", kReport = "/api/report/";
// These texts are both what the fake server sends as the names of reasons and the labels that the
// tests tap, so the two can't drift apart.
constexpr auto kInsult = "توهین و بی احترامی", kLeaving = "ترک کردن بازی";

// The member http exists before the constructor body runs, so the answers can be registered there.
struct SeatMenus : test::MatchTest {
    SeatMenus() {
        test::AddMainServer();
        ServiceLocator::Register(engine::Make<account::PlayerProfileGetterRequesterImplementation>());
        ServiceLocator::Register(engine::Make<social::AddFriendRequesterImplementation>());
        ServiceLocator::Register(engine::Make<InGameReportOptionsGetterRequesterImplementation>());
        ServiceLocator::Register(engine::Make<InGameReportSubmitRequestImplementation>());
        http.On("GET", "/api/reason/?t=player", Reasons({{2, kInsult}, {1, kLeaving}, {6, kRoleClaimReason}}));
        http.On("GET", "/api/reason/?t=god", Reasons({{11, kUnfairReason}}));
        http.On("POST", kReport, Json::Object());
        test::SwitchReactionsOn();
        // Comes last, so that the services, the answers and the reactions are in place when the
        // match is entered.
        EnterMatch();
    }
    // Gives a reason an id that differs from its index: index 2 gets id 52. The report tests
    // expect 2 in the body, so a form that sent the id instead would fail them.
    static Json Reasons(const std::vector<std::pair<int, std::string>>& reasons) {
        Json list = Json::Array();
        for (auto& [index, name] : reasons)
            list.Add({{"id", 50 + index}, {"index", index}, {"name", name}});
        return list;
    }
    // The start is told again and not live, which seats everybody at once instead of one after
    // another. The day announcement then brings the table into a phase with menus.
    void SitDown() {
        TellAgain(StartMessage());
        TellAgain(DayAnnouncementResponse{.Day = 2});
        Settle(3);
    }
    // Adds the game master as the eleventh at the table, with logical id 10. Passing 10 for me
    // makes this client the game master. The id and the profile are both appended at the end, so
    // the two lists stay in step.
    void SitDownWithMaster(int me) {
        const auto start = StartMessage();
        GameMasterModeStartGameSuccessResponseModel led;
        led.playerLogicalId = me;
        led.gameMasterLogicalId = 10;
        led.allPlayerLogicalIds = start.allPlayerLogicalIds;
        led.allPlayerLogicalIds.push_back(10);
        led.profiles = start.profiles;
        led.profiles.push_back({.name = "گرداننده", .avatarId = "11", .sId = 110});
        TellAgain(led);
        Settle(3);
    }
    // Looks the object up at each call, so it also finds the new one after EnterMatch. The object
    // has to exist, because the pointer is dereferenced.
    template <class T> static T& The() { return *MatchObjects::TryFind<T>(); }
    // Gives null when the seat has no such view, which is how a test can tell that the own seat
    // carries no menu.
    template <class V> V* At(int seat) { return The<PlayerInfoVornViewFactory>().TryGetView<V>(seat); }
    void TapOn(VornView& view) {
        engine::Pointer::Tap(view.GetNode().At("Button"));
        Settle();
    }
    void OpenMenu(int seat) { TapOn(*At<PlayerContextMenuView>(seat)); }
    void OpenReport(int seat) {
        OpenMenu(seat);
        Tap("ReportButton");
    }
    void Speak(int seat) {
        TellAgain(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(seat, 300)});
        Settle();
    }
    // Counts the posts sent, whatever the answer; one whose answer is still delayed counts
    // already.
    std::size_t Reports() const { return http.Count("POST", kReport); }

    test::FakeHttp http;
};

TEST_F(SeatMenus, TheCardLiesOnTheScreenBesideItsSeatAndPointsAtIt) {
    SitDownWithMaster(0);
    // The own seat gets no menu, so the loop starts at 1. Seat 10 is the game master.
    EXPECT_EQ(At<PlayerContextMenuView>(0), nullptr);
    for (int seat = 1; seat <= 10; ++seat) {
        SCOPED_TRACE(seat);
        OpenMenu(seat);
        engine::Node& menu = world.Find<PlayerActionCardVornView>()->GetNode();
        const engine::Area card = menu.At("Panel").rect.WorldBounds(), screen = menu.rect.WorldBounds();
        const engine::Area face = At<AvatarIconView>(seat)->GetNode().rect.WorldBounds();
        // Two opposite corners inside the screen mean that the whole card is inside.
        EXPECT_TRUE(screen.Contains({card.x, card.y}) && screen.Contains({card.Right(), card.Top()}));
        EXPECT_FALSE(card.Overlaps(face));
        // The tail may stop short of the face, but by no more than a quarter of the face's width.
        EXPECT_TRUE(face.Grown(face.w / 4).Overlaps(menu.At("Panel/Tail").rect.WorldBounds()));
        // Takes pictures of seats 1, 4, 7 and 10 only.
        if (seat % 3 == 1) Picture("seat_menu_" + std::to_string(seat));
        engine::Pointer::Tap(*The<MatchScreen>().footer);  // beside the card
        Settle();
        // An assertion that stops the test, since a menu left open would spoil the check of the
        // next seat.
        ASSERT_FALSE(Has("ProfileButton"));
    }
}

// The same tap on a portrait has two uses: with a ping armed it picks the target, otherwise it
// opens the menu. The test walks through a speaking turn, a defence and a vote.
TEST_F(SeatMenus, PortraitsOpenTheMenuAtEachTurnUnlessAPingWaitsForItsTarget) {
    SitDown();
    Speak(0);
    Tap("ping.accuse");
    TapOn(*At<AvatarIconView>(3));
    // The ping went out with this one tap, and it stays armed afterwards, which is why the button
    // has to be tapped again below.
    EXPECT_EQ(Sent<PlayerPingRequest>().size(), 1u);
    EXPECT_FALSE(Has("ProfileButton"));

    Tap("ping.accuse");  // disarms it
    // The own portrait opens nothing, even with no ping armed.
    TapOn(*At<AvatarIconView>(0));
    EXPECT_FALSE(Has("ProfileButton"));
    TapOn(*At<AvatarIconView>(3));
    EXPECT_TRUE(Has("ProfileButton"));
    world.Find<PlayerActionCardVornView>()->ClosePopup();

    The<PlayerSingleSelectorViewManager>().ResetSelection();
    TellAgain(DefenseSpeakingTurnResponse{.TurnDto = Turn(4)});
    Settle();
    TapOn(*At<AvatarIconView>(7));
    EXPECT_TRUE(Has("ProfileButton"));

    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(3)}});  // from now on a raised hand needs the tap
    Settle();
    // The new phase leaves a menu that is already open where it is; only taps made from now on are
    // treated differently.
    EXPECT_TRUE(Has("ProfileButton"));
    world.Find<PlayerActionCardVornView>()->ClosePopup();
    Settle();
    TapOn(*At<AvatarIconView>(7));
    EXPECT_FALSE(Has("ProfileButton"));
}

TEST_F(SeatMenus, TheGameMastersTapOnAPortraitOpensNoMenu) {
    // This client is the game master itself, so its taps on portraits don't lead to the menu that
    // a player would get in the same speaking turn.
    SitDownWithMaster(10);
    Speak(2);
    TapOn(*At<AvatarIconView>(3));
    EXPECT_FALSE(Has("ProfileButton"));
}

TEST_F(SeatMenus, ASpectatorHasAMenuOnEverySeatButNoReport) {
    // Set before the start is told, so that the seats are laid out for a spectator.
    The<GameModel>().IsSpectator = true;
    SitDown();
    // Seat 0 would be the own seat of a player and have no menu; a spectator gets one there too.
    OpenMenu(0);
    EXPECT_TRUE(Has("ProfileButton"));
    EXPECT_FALSE(Has("ReportButton"));
}

TEST_F(SeatMenus, OnlyAnAcceptedFriendRequestIsRemembered) {
    // Once goes before On: the first request fails with 400, and later ones get the plain success.
    http.Once("POST", kFriendRequest, Json::Object(), 400);
    http.On("POST", kFriendRequest, Json::Object());
    SitDown();
    // The first round meets the failure and the second the success. The second can only tap the
    // button if the failure has left it in the menu.
    for (auto toast : {"با خطا همراه شد", "درخواست دوستی شما ارسال شد"}) {
        OpenMenu(2);
        Tap("AddFriendButton");
        EXPECT_TRUE(Shows(toast));
    }
    // The id goes out as a string, and it is the player's id 102, not the logical id 2 of the
    // seat.
    EXPECT_EQ(http.Last("POST", kFriendRequest).Body(), (Json{{"player_id", "102"}}));
    OpenMenu(2);
    EXPECT_TRUE(Shows("درخواست ارسال شد"));
    Picture("seat_menu_sent");

    // The bubble draws on the same memory as the menu: seat 2 has been asked and loses the button,
    // while seat 7 keeps it.
    The<SeatMenu>().ShowBubbleOption(2, InGameBubbleOptionPopupView::type);
    Settle();
    EXPECT_FALSE(Has("AddFriendButton"));
    The<SeatMenu>().ShowBubbleOption(7, InGameBubbleOptionPopupView::type);
    Picture("seat_bubble");
    EXPECT_TRUE(Has("AddFriendButton"));
}

TEST_F(SeatMenus, WhoIsAFriendAlreadyIsNotAskedAgain) {
    // A refusal by its status, but the code in the body makes it count as settled. The button
    // disappears, unlike after the bare 400 in the test above.
    http.On("POST", kFriendRequest, Json{{"code", "already_friend"}}, 409);
    SitDown();
    OpenMenu(2);
    Tap("AddFriendButton");
    EXPECT_TRUE(Shows("از قبل با هم دوست هستید"));
    OpenMenu(2);
    EXPECT_FALSE(Has("AddFriendButton"));
}

TEST_F(SeatMenus, TheProfileCardOpensOnceAndOnlyForAWholeProfile) {
    const Json profile{{"profile_name", "کاوه"},    {"avatar", Json{{"current", "3"}}},
                       {"zolvane_id", "ZUV-00102"}, {"cup", 1336},
                       {"city_wins", 19},           {"profile_theme", "gold"}};
    // Three answers in a row: a server error, a profile with nothing but a name, and a whole one
    // that takes 2 seconds. The first two have to end alike, in a message and without a card.
    http.Once("GET", "/api/player/102/", Json::Object(), 500);
    http.Once("GET", "/api/player/102/", {{"profile_name", "کاوه"}});
    http.On("GET", "/api/player/102/", {.body = profile.Text(), .delay = 2});
    SitDown();
    for (bool fails : {true, true, false}) {
        OpenMenu(2);
        Tap("ProfileButton");
        // The last round leaves the loop with its card still waiting for the answer, which is the
        // state checked next.
        if (!fails) continue;
        EXPECT_TRUE(Shows("دریافت نشد"));
        // Long enough for the failed card to go away by itself before the menu is opened again.
        Settle(4);
        EXPECT_EQ(world.Find<InGameProfileView>(), nullptr);
    }
    EXPECT_TRUE(Shows("کاوه")) << "the table knows the name";
    Picture("seat_profile_awaited");
    Settle(3);
    // The loaded profile has to fill the waiting card and not open a second one on top of it.
    EXPECT_EQ(The<MatchScreen>().popups->FindAll<InGameProfileView>().size(), 1u);
    // The 19 city wins, written in Persian digits.
    EXPECT_TRUE(Shows("۱۹"));
    Tap("ZolvaneIdButton");
    EXPECT_EQ(engine::Device::Get().Clipboard(), "ZUV-00102");
    Picture("seat_profile");
}

TEST_F(SeatMenus, AnIdThatAPlayerTypedStaysOneSegmentOfThePath) {
    // Answers whatever path was not registered, so the lookup ends with an empty profile and the
    // path can be read from the recorded call.
    http.others = test::FakeHttp::Script{.status = 404};
    auto lookup = engine::Make<account::PlayerProfileGetterWithOrganizationIdRequesterImplementation>();
    EXPECT_FALSE(Result(lookup->SendRequest("../7?x")).Profile);
    // The slash becomes %2F and the question mark %3F, so the typed text can neither climb to
    // another path nor begin a query.
    EXPECT_EQ(http.calls.back().path, "/api/player/retrieve_by_zolvane_id/..%2F7%3Fx/");
}

TEST_F(SeatMenus, AReportUsesUpItsReasonsAndStartsACooldownForThatPlayer) {
    SitDown();
    OpenReport(2);
    // The unfair reason comes from the list for the game master and has no place in a report on a
    // player.
    EXPECT_FALSE(Shows(kUnfairReason));
    world.Find<engine::TextInput>()->Set("  فحش داد ");
    Tap("Send");
    // A description alone is not enough; without a reason nothing is sent.
    EXPECT_EQ(Reports(), 0u);
    Tap(kInsult);
    Picture("seat_report");
    Tap("Send");
    // The description is trimmed, the reported id is a number here, and the reasons are a list of
    // indexes even when there is just one.
    EXPECT_EQ(http.Last("POST", kReport).Body(), (Json{{"description", "فحش داد"},
                                                       {"reported", 102},
                                                       {"match_uuid", id.Text()},
                                                       {"reason", engine::ToJson(std::vector{2})}}));
    const DateTime sentAt = Now() - foundation::TimeSpan(580);

    // The cooldown and the used reasons belong to the reported player, so seat 3 can be reported
    // for the same reason at once, and without a description.
    OpenReport(3);
    Tap(kInsult);
    Tap("Send");
    EXPECT_EQ(Reports(), 2u);
    EXPECT_EQ(http.Last("POST", kReport).Body()["description"], Json(""));

    OpenReport(2);
    // This reason was used up by the first report on seat 2, so the tap has no effect and the body
    // at the end holds only index 1.
    Tap(kInsult);
    Tap(kLeaving);
    // Runs to a fixed distance from the first report, so the seconds named in the toast don't
    // depend on how long the steps between took.
    RunUntil([&] { return Now() - sentAt > foundation::TimeSpan(12300); }, 20);
    Tap("Send");
    EXPECT_TRUE(Shows("تا ۸ ثانیه"));
    Picture("seat_report_cooldown");
    Settle(8);
    // The form has stayed open with its choice through the refusal, so a second tap is enough once
    // the 8 seconds are over.
    Tap("Send");
    EXPECT_EQ(Reports(), 3u);
    EXPECT_EQ(http.Last("POST", kReport).Body()["reason"], engine::ToJson(std::vector{1}));
}

TEST_F(SeatMenus, AHalfWrittenReportOutlivesItsForm) {
    foundation::SetData<foundation::ID>("7");
    SitDown();
    OpenReport(2);
    Tap(kInsult);
    world.Find<engine::TextInput>()->Set("فحش داد");
    // Nightfall closes the form while it is half written. The draft has to survive that.
    Tell(NightAnnouncementResponse{.StartTime = Now(), .EndTime = In(60), .NightNumber = 2});
    Settle();
    EXPECT_FALSE(world.Find<InGameReportView>()) << "it would lie over the seats to choose from";
    // Drafts are kept by player, so the form for seat 3 starts empty.
    OpenReport(3);
    EXPECT_FALSE(Shows("فحش داد"));
    world.Find<InGameReportView>()->ClosePopup();
    Settle();
    OpenReport(2);
    // Sent without choosing or typing again: both the reason and the text come from the draft.
    Tap("Send");
    EXPECT_EQ(http.Last("POST", kReport).Body()["description"], Json("فحش داد"));
    EXPECT_EQ(http.Last("POST", kReport).Body()["reason"], engine::ToJson(std::vector{2}));
    // A report that was accepted takes its draft with it.
    OpenReport(2);
    EXPECT_FALSE(Shows("فحش داد"));
}

TEST_F(SeatMenus, AReportInFlightLocksItsFormAndAFailedOneKeepsIt) {
    http.Once("POST", kReport, {.status = 500, .delay = 3});
    SitDown();
    OpenReport(2);
    Tap(kInsult);
    Tap("Send");
    // The answer is held back for 3 seconds, so this second tap falls into the wait and must not
    // post again.
    Tap("Send");
    EXPECT_EQ(Reports(), 1u);
    EXPECT_TRUE(RunUntil([&] { return Shows("گزارش شما با خطا همراه شد"); }));

    http.Once("POST", kReport, {.body = "{}", .delay = 3});
    // No reason is tapped again; the form has kept the one chosen before the failure.
    Tap("Send");
    // The form's state is cleaned while the request is under way. The player still has to learn of
    // the success, without the form coming back.
    The<UIStateCleaner>().CleanState<InGameReportState>();
    EXPECT_TRUE(RunUntil([&] { return Shows("با موفقیت"); }));
    EXPECT_EQ(world.Find<InGameReportView>(), nullptr);
}

TEST_F(SeatMenus, OpenAFormAtOnceAlsoWhenItsReasonsComeInAnotherPhase) {
    http.Once("GET", "/api/reason/?t=player", {.body = Reasons({{2, kInsult}}).Text(), .delay = 4});
    SitDown();
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(3)}});
    Settle();
    OpenReport(2);
    ASSERT_TRUE(world.Find<InGameReportView>());
    Picture("seat_report_awaited");
    // The next defendant's turn arrives while the reasons are still loading. The open form has to
    // outlast it and fill itself when they come after 4 seconds.
    Tell(DefenseVotePlayerTurnResponse{{.TurnDto = Turn(4)}});
    Settle(5);
    Tap(kInsult);
    Tap("Send");
    EXPECT_EQ(Reports(), 1u);
}

TEST_F(SeatMenus, AReportIsConfirmedThoughTheTableIsBuiltAnewAndIsNotSentTwice) {
    http.Once("POST", kReport, {.body = "{}", .delay = 12});
    SitDown();
    OpenReport(2);
    Tap(kInsult);
    Tap("Send");
    // Builds the table anew while the answer is still 12 seconds away, so what is known about the
    // report can't live in the table's own objects.
    EnterMatch();
    SitDown();
    OpenReport(2);
    Tap("Send");
    EXPECT_EQ(Reports(), 1u) << "it is still on its way";
    EXPECT_TRUE(RunUntil([&] { return Shows("با موفقیت"); }, 12));
    Settle();
    EXPECT_FALSE(world.Find<InGameReportView>());
    // The reason stays used up across the rebuilt table, so neither the tap nor Send leads to a
    // second post.
    OpenReport(2);
    Tap(kInsult);
    Tap("Send");
    EXPECT_EQ(Reports(), 1u) << "that reason has served";
}

TEST_F(SeatMenus, AReportIsAlsoConfirmedWhenItsAnswerComesBeforeTheTableIsBack) {
    ServiceLocator::Register(engine::Make<ui::ToastController>());
    foundation::SetData<foundation::GameServerNetworkConfigJson>(
        R"({"reconnect": {"enabled": true, "grace_period_seconds": 30}})");
    http.Once("POST", kReport, {.body = "{}", .delay = 3});
    SitDown();
    OpenReport(2);
    Tap(kInsult);
    Tap("Send");
    // Keeps the reconnect from succeeding, so that the answer, due after 3 seconds, arrives while
    // the table is away.
    server->canReconnect = false;
    EXPECT_TRUE(InMatchReconnect::TryStart("lost"));
    EXPECT_TRUE(RunUntil([&] { return Shows("با موفقیت"); }, 5));
    server->canReconnect = true;
    EXPECT_TRUE(RunUntil([&] { return InMatchReconnect::IsReloadingScene(); }, 1.5));
    // One short step into the reload; the toast has to be still there.
    loop.Run(0.1);
    EXPECT_TRUE(Shows("با موفقیت"));
}

TEST_F(SeatMenus, AClaimedRoleIsAskedForAndTheGameMasterHasAReasonOfHisOwn) {
    SitDownWithMaster(0);
    OpenReport(2);
    Tap(kRoleClaimReason);
    Tap(kLeaving);
    Tap("Send");
    // With the role reason among the chosen ones, Send only opens the question for the role. The
    // report goes out when a role is tapped.
    EXPECT_EQ(Reports(), 0u);
    EXPECT_TRUE(Shows("چه نقشی اطلاق شده است؟"));
    Picture("seat_report_role");
    Tap("کارآگاه");
    // The reasons are listed in the order they were tapped, 6 before 1, not sorted by index.
    EXPECT_EQ(http.Last("POST", kReport).Body()["reason"], engine::ToJson(std::vector{6, 1}));

    OpenReport(10);
    // A report on the game master offers reasons from both lists, but leaves out the one about a
    // claimed role.
    EXPECT_TRUE(Shows(kUnfairReason) && Shows(kInsult));
    EXPECT_FALSE(Shows(kRoleClaimReason));
}

TEST_F(SeatMenus, ReasonsThatFailedToLoadAreRequestedAgain) {
    http.Once("GET", "/api/reason/?t=player", {.body = "garbage"});
    SitDown();
    OpenReport(2);
    TakeErrors();
    EXPECT_TRUE(Shows("دریافت نشد"));
    Picture("seat_report_empty");
    // Nothing is tapped here: the form asks again by itself and fills in place.
    EXPECT_TRUE(RunUntil([&] { return Shows(kInsult); }, 3));
    EXPECT_FALSE(Shows("دریافت نشد"));
}

TEST_F(SeatMenus, TheShopHasAnIconAndShowsAPurchaseAfterARejoin) {
    struct Shop final : engine::Object, shop::InGameShopController {
        engine::Task<bool> GetFeatureAvailability() override { co_return true; }
        void OpenPopup() override { ++opened; }
        int opened = 0;
    };
    struct Purchase final : engine::Object, shop::InGameShopPurchaseResultHandler {
        // Adds 1 only while a result is pending, so shown stays at 1 over two rejoins only if the
        // result has been reset after the first.
        void TryShowPurchaseResult() override { shown += isPending; }
        void ResetPurchaseResult() override { isPending = false; }
        bool isPending = true;
        int shown = 0;
    };
    auto& shop = ServiceLocator::Register(engine::Make<Shop>());
    auto& purchase = ServiceLocator::Register(engine::Make<Purchase>());
    StartGame();
    Settle(10);
    // A live start shows no purchase; only a start that is told again does.
    EXPECT_EQ(purchase.shown, 0);
    SitDown();
    SitDown();
    EXPECT_EQ(purchase.shown, 1);
    TapOn(*world.Find<InGameShopIconVornView>());
    EXPECT_EQ(shop.opened, 1);
    Picture("shop_icon");

    // Asks the player to choose seat 2 or 5, which clears the seats of what covers them. The icon
    // has to remain and stay tappable.
    Tell(UseHealAbilityResponse{{.AvailablePlayers = {2, 5}}});
    Settle();
    TapOn(*world.Find<InGameShopIconVornView>());
    EXPECT_EQ(shop.opened, 2) << "a question about a seat takes away what lies over it, not the way to the shop";
}

using MadeUpTable = test::MatchTest;

TEST_F(MadeUpTable, SeatsItsPlayersAndServesTheirMenusWithoutAServer) {
    // Takes the place of the HTTP services, so neither a server address nor fake answers are set
    // up here.
    RegisterSeatServiceMocks();
    auto& tool = AvatarChangerTool::Get();
    tool.RejoinStartGame();
    Needs<PlayerInfoVornViewFactory> seats;
    EXPECT_EQ(seats->GetLogicalIdToSeatIdMapping().at(3), 0);
    // Kept to compare addresses later: a new avatar or name has to update the view in place and
    // not build another.
    const auto* avatar = &seats->GetView<AvatarIconView>(5);
    tool.SetAvatar(5, 20);
    AvatarChangerTool::Get().ChangePlayerName(5, "نام تازه");
    Settle(10);
    EXPECT_EQ(&seats->GetView<AvatarIconView>(5), avatar);
    EXPECT_EQ(Needs<GameModel>()->Players.at(5).AvatarId, "20");
    AvatarChangerTool::ShowPlayerSpeaking(9);
    Settle(2);
    Picture("made_up_table");
    EXPECT_TRUE(Shows("نام تازه") && Shows("رها صحبت"));

    // Opens the form directly, without a tap on a seat. Its reasons and its success come from the
    // mocks.
    Needs<InGameReportPresenter>()->Present(5).Forget();
    Settle();
    Tap("مغایرت سنی");
    Tap("Send");
    EXPECT_TRUE(Shows("با موفقیت"));
}

}  // namespace
}  // namespace match
