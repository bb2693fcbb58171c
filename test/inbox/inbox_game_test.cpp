#include "account/user/user_model_container.h"
#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/loan_avatar_inventory.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/reminders_switch.h"
#include "foundation/util/utility.h"
#include "inbox/device/notification_tray.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "inbox/messages/message_actions.h"
#include "inbox/reminders/mobile_offline_notification.h"
#include "inbox/reminders/offline_notification_handler.h"
#include "inbox/reminders/offline_notification_sources.h"
#include "inbox/screens/advance_inbox_popup_flow_service.h"
#include "inbox/screens/popup_advance_inbox.h"
#include "inbox/screens/popup_advance_inbox_news.h"
#include "inbox/taps/notification_tap_router.h"
#include "practice/chat/conversation.h"
#include "practice/clans/clan_book.h"
#include "practice/inbox/inbox.h"
#include "practice/social/friends.h"
#include "rewards/result/popup_reward_result.h"
#include "shop/pages/starterpack/starter_pack_registry.h"
#include "social/api/social_server_manager.h"
#include "social/chats/chat_facades.h"
#include "social/clans/model/containers.h"
#include "social/clans/registries.h"
#include "test/support/home_test.h"
#include "test/support/shipped_data.h"
#include "ui/links/deep_link_manager.h"
#include "ui/navigation/navigation_controller.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace inbox {
namespace {

using namespace foundation;
using practice::Fault;

class InboxGameTest : public test::HomeTest {
protected:
    static constexpr auto kList = "GET /api/advanced-inbox/", kPopups = "GET /api/advanced-inbox/popups/",
                          kRegister = "POST /api/fcm/";

    void Start() {
        ComeHome();
        Settle(2);
    }
    static AdvanceInboxRepositoryService& Repository() { return AdvanceInboxRepositoryService::Get(); }
    static NotificationTray& Tray() { return NotificationTray::Get(); }
    void Push(const std::string& type) {
        server.Do([&] { practice::SendPush(server, me, {type, "title", "body"}); });
        Settle(2);
    }
    void ShowPopups() {
        Popups().CloseAllPopups();
        ServiceLocator::Find<AdvanceInboxPopupFlowService>().ShowPendingPopups({&world, [this] { ++completions; }});
    }
    int completions = 0;
};

TEST_F(InboxGameTest, WhereNoAnswerComesTheStoredCopyShowsAtOnceAndCanBeLeft) {
    Start();
    ASSERT_TRUE(Result(Repository().RefreshFirstPage()));
    Popups().CloseAllPopups();
    server.Fail(kList, Fault::Parse("late 100"));
    auto& inbox = Popups().OpenPopup<Popup_AdvanceInbox>()->Setup({});
    Settle(1);
    EXPECT_TRUE(inbox.GetNode().Named("news:1"));
    EXPECT_TRUE(Says(engine::Texts::Get("inbox.stored_copy")));
    inbox.Back();
    EXPECT_TRUE(RunUntil([] { return !Popups().CurrentPopup(); }, 3));
}

TEST_F(InboxGameTest, TheOfflineCopyServesAfterThreeFailuresAndEndsWithTheAccount) {
    Start();
    ASSERT_TRUE(Result(Repository().RefreshFirstPage()));
    ASSERT_TRUE(Repository().HasMorePages());
    server.Fail(kList, Fault::Parse("late 2 x1"));
    auto late = Repository().LoadNextPage();
    Settle(0.5);
    ASSERT_TRUE(Result(Repository().RefreshFirstPage()));
    const std::size_t count = Repository().Messages().size();
    Result(late);
    EXPECT_EQ(Repository().Messages().size(), count) << "a page of the old list";
    Repository().DismissMessage(*Repository().FindMessage("news:1"));

    server.Fail(kList, Fault::Parse("garbage"));
    EXPECT_TRUE(Result(Repository().RefreshFirstPage()));
    EXPECT_EQ(server.Calls(kList).size(), 6u);
    EXPECT_TRUE(Repository().IsShowingCachedData());
    EXPECT_FALSE(Repository().HasMorePages());
    EXPECT_EQ(Repository().Messages().size(), 5u);

    EndAccount();
    EXPECT_TRUE(Repository().Messages().empty());
    EXPECT_EQ(Repository().UnreadCount(), 0);
    EXPECT_EQ(Data<AdvanceInboxCache>() + Data<AdvanceInboxDismissedMessages>(), "");
}

TEST_F(InboxGameTest, TheListCanBeRefreshedLater) {
    Start();
    auto& list = Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Settle(1);
    const std::size_t calls = server.Calls(kList).size();
    list.RefreshDelayed(2);
    Settle(1);
    EXPECT_EQ(server.Calls(kList).size(), calls);
    Settle(2);
    EXPECT_EQ(server.Calls(kList).size(), calls + 1);
}

TEST_F(InboxGameTest, ARewardIsClaimedAndTheCodeBesideItStays) {
    server.Change("inbox.json", "messages.3.prize", engine::Json{{"coin", 7}});
    server.Change("inbox.json", "messages.3.age_hours", 0);
    Start();
    const auto coins = [this] { return server.players.Amount(me, "coin"); };
    const auto before = coins();
    Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Settle(1);
    EXPECT_FALSE(Has("CopyButton"));
    Popups().CurrentPopup()->GetNode().Named("news:4")->Named("ClaimButton")->Find<engine::Button>()->Click();
    EXPECT_TRUE(RunUntil([&] { return coins() == before + 7; }));
    ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<rewards::Popup_RewardResult>(); }));
    Popups().GetPopup<rewards::Popup_RewardResult>()->Close();
    Settle(1);
    EXPECT_TRUE(Has("CopyButton"));
    Popups().GetPopup<Popup_AdvanceInbox>()->Refresh();
    Settle(2);
    EXPECT_TRUE(Has("CopyButton"));
}

TEST_F(InboxGameTest, EverythingWrittenCanBeRead) {
    const std::string last = "تا پایان هفته.";
    std::string text;
    for (int i = 0; i < 12; ++i)
        text += "فقط برای بازیکنان تازه. ";
    server.Change("inbox.json", "messages.3.body", text + last);  // of a gift code
    server.Change("inbox.json", "messages.7.body", text + last);
    Start();
    auto& inbox = Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Settle(1);
    EXPECT_TRUE(Shows(last));

    const auto& list = *inbox.GetNode().FindBelow<ui::ListView>();
    list.scroll->SetVertical(0);
    Settle(1);
    list.scroll->SetVertical(0);
    engine::Node& lowest = *inbox.GetNode().Named("news:8");
    lowest.Named("MoreOptionSection")->Find<engine::Button>()->Click();
    Settle(1);
    const auto lowerEdge = [](const engine::Node& node) { return LocalToScreen(node, {0, node.rect.Local().y}).y; };
    EXPECT_GE(lowerEdge(lowest) + 1, lowerEdge(list.scroll->GetNode())) << "it opened below what can be seen";
}

TEST_F(InboxGameTest, ANewMessageLeavesOpenWhatThePlayerReads) {
    Start();
    auto& inbox = Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Settle(1);
    inbox.GetNode().Named("news:1")->Named("MoreOptionSection")->Find<engine::Button>()->Click();
    Settle(1);
    const std::string end = "بقیه‌اش را خودت یاد می‌گیری";
    EXPECT_TRUE(Shows(end));
    server.Do([&] { practice::RequestFriendship(server, 140, me); });
    EXPECT_TRUE(Says("به شما درخواست دوستی داده است"));
    EXPECT_TRUE(Shows(end));
}

TEST_F(InboxGameTest, WhatIsTappedInTheStoredCopyEndsBeforeTheNewListShows) {
    server.Change("inbox.json", "messages.3.prize", engine::Json{{"coin", 7}});
    server.Change("inbox.json", "messages.3.age_hours", 0);
    Start();
    ASSERT_TRUE(Result(Repository().RefreshFirstPage()));
    Popups().CloseAllPopups();
    server.Fail(kList, Fault::Parse("late 1 x1"));
    server.Fail("POST /api/advanced-inbox/{source}/{id}/claim/", Fault::Parse("late 3 x1"));
    Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Popups().CurrentPopup()->GetNode().Named("news:4")->Named("ClaimButton")->Find<engine::Button>()->Click();
    ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<rewards::Popup_RewardResult>(); }));
    Popups().GetPopup<rewards::Popup_RewardResult>()->Close();
    Settle(2);
    EXPECT_TRUE(Has("CopyButton")) << "not the button for the prize again";
}

TEST_F(InboxGameTest, ThePopupFlowCompletesOnceHoweverItEnds) {
    Start();
    server.Change("inbox.json", "popups", true);
    server.Fail(kPopups, Fault::Parse("late 12"));
    ShowPopups();
    Settle(10.5);
    EXPECT_EQ(completions, 1);
    Settle(3);
    EXPECT_FALSE(Popups().GetPopup<Popup_AdvanceInboxNews>()) << "a late response opens nothing";

    server.Heal();
    server.Change("inbox.json", "messages.2.client_config.url", "{http}/pictures/never.png");
    ShowPopups();
    ASSERT_TRUE(Says("ماه کامل"));
    Settle(11);
    EXPECT_EQ(completions, 1) << "it waits for the player";
    Popups().CloseAllPopups();
    Settle();
    EXPECT_EQ(completions, 2);

    ShowPopups();
    Settle();
    EXPECT_EQ(completions, 3) << "a popup is shown once";
}

TEST_F(InboxGameTest, ARewardTakenInTheInboxIsNotOfferedAgainBehindIt) {
    Start();
    server.Change("inbox.json", "popups", true);
    ShowPopups();
    Popups().OpenPopup<Popup_AdvanceInbox>()->Setup();
    Settle(2);
    Popups().CurrentPopup()->GetNode().Named("news:3")->Named("ClaimButton")->Find<engine::Button>()->Click();
    ASSERT_TRUE(RunUntil([] { return Popups().GetPopup<rewards::Popup_RewardResult>(); }));
    Popups().CloseAllPopups();
    Settle(2);
    EXPECT_FALSE(Popups().GetPopup<Popup_AdvanceInboxNews>());
    EXPECT_EQ(completions, 1);
}

TEST_F(InboxGameTest, RemindersFireOnlyWhileThePlayerIsAway) {
    Start();
    engine::App::paused.Raise(true);
    EXPECT_EQ(Tray().Scheduled().size(), 4u);
    epoch += std::chrono::milliseconds(std::chrono::days(2)).count();
    Settle();
    ASSERT_EQ(Tray().Shown().size(), 1u);
    EXPECT_TRUE(Tray().Shown()[0].text.starts_with("🌙"));
    EXPECT_EQ(engine::Make<NotificationTray>()->Scheduled().size(), 3u) << "the rest is stored";
    engine::App::paused.Raise(false);
    EXPECT_TRUE(Tray().Scheduled().empty());

    OfflineNotificationHandler::Get().SetOnPauseSource("broken",
                                                       [](DateTime) -> Candidates { throw std::exception(); });
    engine::App::paused.Raise(true);
    EXPECT_EQ(Tray().Scheduled().size(), 4u);
    RemindersSwitch::Set(false);
    EXPECT_TRUE(Tray().Scheduled().empty());
    RemindersSwitch::Set(true);
    EXPECT_EQ(Tray().Scheduled().size(), 4u);
    LocalNotificationServerSwitch::Apply(false);
    engine::App::paused.Raise(true);
    EXPECT_TRUE(Tray().Scheduled().empty());
}

TEST_F(InboxGameTest, ALeaderIsRemindedOfTheTagWithoutOpeningTheClan) {
    Start();
    practice::ClanBook clans(server);
    const std::int64_t clan = clans.Found({.name = "یاران", .joinState = "open", .avatar = 1}, me);
    clans.Save(practice::ClanTagRecord{0, clan, "YAR", clans.NowSeconds() + 10 * 24 * 60 * 60});
    EXPECT_TRUE(Result(ServiceLocator::Find<account::UserModelContainer>().SendUserDataGetterRequest()));
    const auto countReminders = [] {
        const auto candidates = OfflineNotificationHandler::Get().CandidatesOnPause(Utility::GetDateTimeUtc());
        return std::ranges::count(candidates, int(Reminder::ClanTag), [](auto& one) { return int(one.Priority); });
    };
    EXPECT_TRUE(RunUntil([&] { return countReminders() == 2; }));
}

TEST_F(InboxGameTest, TheFeaturesRemindOfWhatIsAboutToEnd) {
    using namespace std::chrono_literals;
    namespace clans = social::clans;
    test::UseShippedData(server, "prizes.json");
    Start();
    const DateTime now = Utility::GetDateTimeUtc();
    const auto midnight = std::chrono::floor<std::chrono::days>(now) + 120h;
    SetData<AvatarWithExpirationInventory>(engine::ToJson(std::vector<LoanAvatarInventory>{
        {"101", FormatDateTime(midnight + 9h)}, {"102", FormatDateTime(midnight + 7h)}}));
    clans::ClanTag tag;
    tag.name = "YAR";
    tag.expirationTime = now + 240h;
    clans::Container<clans::ClanTagContainer>().InitializeTag(tag);
    shop::StarterPackDeadlinesChanged starterPack;
    starterPack.deadlines = {now + 5h};
    Raise(starterPack);

    std::multimap<Reminder, DateTime> times;
    for (auto& candidate : OfflineNotificationHandler::Get().CandidatesOnPause(now))
        times.emplace(Reminder(candidate.Priority), candidate.FireTimeUtc);
    EXPECT_EQ(times, (decltype(times){
                         {Reminder::StarterPack, now + 3h},
                         {Reminder::BorrowedItem, midnight - 17h},
                         {Reminder::DailyReward, NotificationRules::DailyRewardReady(
                                                     now, {}, OfflineNotificationSources::LoadPlayHours().at(0))}}))
        << "a clan's tag concerns only its leader";

    const auto season = OfflineNotificationSources::SeasonEnding({now + 96h, 3, 6, 10});
    ASSERT_EQ(season.size(), 2u);
    EXPECT_NE(season[0].Message.find("۳ جایزه منتظرته و فقط ۲ روز"), std::string::npos);
    engine::Texts::SetLocale("en");
    const std::string lastDay = OfflineNotificationSources::SeasonEnding({now + 96h, 3, 6, 10})[1].Message;
    engine::Texts::SetLocale("fa");
    EXPECT_NE(lastDay.find("3 rewards are waiting, and only 1 day is left"), std::string::npos);
}

TEST_F(InboxGameTest, AnInvitationIsFollowedOnceAndOnlyTheLatestTapCounts) {
    Start();
    std::vector<std::string> lobbies;
    ui::DeepLinkManager::Get().Serve(
        ui::DeepLinkType::JoinLobby,
        {&world, [&](const ui::DeepLink&) { lobbies.push_back(Data<OpenedUsingLobbyDeepLink>()); }});
    auto& router = NotificationTapRouter::Get();
    router.Tapped({{"type", "match_invitation"}, {"lobby_id", "4"}}, "push:a", "push");
    for (int time = 0; time < 2; ++time) {
        router.Tapped({{"type", "match_invitation"}, {"lobby_id", "5"}}, "push:b", "push");
        Settle(3);
    }
    EXPECT_EQ(lobbies, std::vector<std::string>{"5"});
}

TEST_F(InboxGameTest, NewsWaitWhileATapLeadsElsewhere) {
    Start();
    server.Change("inbox.json", "popups", true);
    Restart();
    ASSERT_TRUE(
        RunUntil([] { return ServiceLocator::IsInited() && ServiceLocator::TryFind<NotificationTapRouter>(); }));
    NotificationTapRouter::Get().Tapped({{"type", "friend_request"}}, "", "push");
    ASSERT_TRUE(ComesHome());
    Settle(6);
    EXPECT_EQ(ui::PageStripState::Get().currentPageIndex, int(ui::GamePages::SOCIAL));
    EXPECT_FALSE(Popups().CurrentPopup());
    EXPECT_EQ(Data<AdvanceInboxShownPopups>(), "") << "they don't count as read";
    world.Find<ui::NavigationController>(true)->NavigateToPage(ui::GamePages::HOME);
    EXPECT_TRUE(Says("ماه کامل"));
}

TEST_F(InboxGameTest, ATapFindsAConversationFarDownTheList) {
    Start();
    std::int64_t oldest = 0;
    server.Do([&] {
        for (std::int64_t peer = 120; peer <= 140; ++peer) {  // the list builds fewer rows
            if (practice::AreFriends(server, me, peer)) continue;
            practice::RequestFriendship(server, peer, me);
            practice::RequestFriendship(server, me, peer);
            auto conversation = practice::Conversation::Between(server, peer, me);
            conversation.Send({.clientId = "first", .body = fmt::format("Hello from {}", peer)});
            if (oldest == 0) oldest = conversation.id;
        }
    });
    NotificationTapRouter::Get().Tapped({{"type", "chat_message"}, {"conversation_id", std::to_string(oldest)}}, "",
                                        "push");
    ASSERT_TRUE(RunUntil([&] { return social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social); }));
    EXPECT_TRUE(Says("Hello from"));
}

TEST_F(InboxGameTest, AnAnsweredFriendRequestLeavesTheBadgeWhereverItIsAnswered) {
    Start();
    const int before = Repository().UnreadCount();
    const auto ask = [&](std::int64_t peer) {
        server.Do([&] { practice::RequestFriendship(server, peer, me); });
        Settle(1);
    };
    ask(140);
    ask(141);
    EXPECT_EQ(Repository().UnreadCount(), before + 2);

    auto& friends = social::SocialServerManager::Get();
    const auto idOf = [&](int peer) {
        const auto requests = Result(friends.GetFriendRequests());
        return std::ranges::find(*requests, peer, [](auto& request) { return request.profile.ID; })->id;
    };
    Result(friends.AcceptFriendRequest(idOf(140), 140));
    Settle(1);
    EXPECT_EQ(Repository().UnreadCount(), before + 1);
    Result(friends.IgnoreFriendRequest(idOf(141)));
    Settle(1);
    EXPECT_EQ(Repository().UnreadCount(), before);
    ask(141);
    EXPECT_EQ(Repository().UnreadCount(), before + 1) << "only the new request counts";
}

TEST_F(InboxGameTest, NewsWithoutEndAskOnceASecond) {
    Start();
    const auto asked = [this] { return server.Calls("GET /api/advanced-inbox/unread-count/").size(); };
    const auto before = asked();
    for (int times = 0; times < 50; ++times) {
        server.Do([&] { server.Push(me, "friend_request_received", {{"message", "سلام"}}); });
        Settle(0.1);
    }
    EXPECT_GE(asked(), before + 5);
    EXPECT_LE(asked(), before + 7);
}

TEST_F(InboxGameTest, AFriendRequestThatWasReadAndAnsweredElsewhereAsksNoMore) {
    Start();
    const auto asks = [&] {
        Result(Repository().RefreshFirstPage());
        return std::ranges::count(Repository().Messages(), InboxMessageType::FriendRequest,
                                  [](const auto& each) { return each->Type; });
    };
    practice::RequestFriendship(server, 140, me);
    EXPECT_EQ(asks(), 1);
    practice::RequestFriendship(server, me, 140);
    EXPECT_TRUE(Says("درخواست دوستی‌ات را پذیرفت"))
        << "who asks last isn't left with a request that was sent";
    EXPECT_EQ(asks(), 0);
}

TEST_F(InboxGameTest, AFriendRequestIsAcceptedThoughTheAnswerIsLost) {
    Start();
    practice::RequestFriendship(server, 140, std::stoll(Data<ID>()));
    ASSERT_TRUE(Result(Repository().RefreshFirstPage()));
    const auto message = std::ranges::find(Repository().Messages(), InboxMessageType::FriendRequest,
                                           [](const auto& each) { return each->Type; });
    server.Fail("POST /api/social/friendship/request/{id}/accept/", Fault::Parse("drop x1"));
    EXPECT_TRUE(Result(AdvanceInboxMessageActionController::Execute(*message)).dismiss);
    EXPECT_TRUE(Says("درخواست دوستی پذیرفته شد"));
    EXPECT_EQ(std::ranges::count(Data<Friends>(), 140), 1);
}

TEST_F(InboxGameTest, ARegistrationIsRetriedTwiceAndNotRepeatedAfterARestart) {
    server.Fail(kRegister, Fault::Parse("500 broken"));
    Start();
    test::RunFor(150, 0.1);
    EXPECT_EQ(server.Calls(kRegister).size(), 3u);
    server.Heal();
    for (int run = 0; run < 2; ++run) {
        Restart();
        ASSERT_TRUE(ComesHome());
        Settle(2);
        EXPECT_EQ(server.Calls(kRegister).size(), 4u);
    }
    EXPECT_EQ(log.find(Data<FCMToken>()), std::string::npos);
}

TEST_F(InboxGameTest, ATokenThatAnotherPlayerHoldsIsReplacedAndPushesFollow) {
    Start();
    const std::string first = Data<FCMToken>();
    server.Do([&] { server.store.Set(0, "push devices", {{first, 999}}); });
    SetData<FCMTokenPlayer>("");
    Raise(GameIsLoadedAndReady());
    Settle(2);
    EXPECT_NE(Data<FCMToken>(), first);

    Push("friend_request");
    EXPECT_TRUE(Tray().Shown().empty()) << "the game is in use";
    engine::App::focused.Raise(false);
    Push("friend_request");
    EXPECT_EQ(Tray().Shown().size(), 1u);
}

TEST_F(InboxGameTest, AnAccountThatIsReplacedEndsItsPushesWithItsOwnToken) {
    Start();
    EndAccount();
    Settle();
    const auto last = server.Calls(kRegister).back();
    EXPECT_EQ(last.body["active"], engine::Json(false));
    EXPECT_EQ(last.player, me);
    EXPECT_EQ(server.store.Get(0, "push devices").Size(), 0u);
}

TEST_F(InboxGameTest, EachSignOutEndsThePushesAndEachSignInBeginsThem) {
    Start();
    engine::App::focused.Raise(false);
    const std::string access = Data<AccessToken>(), player = Data<UUID>();
    for (const char* fault : {"", "", "503 busy x1", "drop x1", "503 busy late 100 x1"}) {
        Push("friend_request");
        EXPECT_EQ(Tray().Shown().size(), 1u) << fault;
        Tray().ClearShown();

        if (*fault) server.Fail(kRegister, Fault::Parse(fault));
        Raise(UserLogout());
        EndAccount();
        Settle(2);
        Push("friend_request");
        EXPECT_TRUE(Tray().Shown().empty()) << "nobody is signed in";

        // The next player signs in on the device, whose token the server still has under another's name.
        server.Do([&] { server.store.Set(0, "push devices", {{engine::Secrets::Get("push_token"), 999}}); });
        SetData<AccessToken>(access);
        SetData<UUID>(player);
        Raise(GameIsLoadedAndReady());
        Settle(2);
    }
}

class InboxNewsPopup : public test::ScreenTest {};

TEST_F(InboxNewsPopup, PutsItsPictureWhereTheArtLeavesAPlace) {
    auto& popup = Open<Popup_AdvanceInboxNews>();
    popup.type.FindField("usePsdPhotoPlacement")->Set(popup, true);
    popup.Setup(std::make_shared<InboxMessage>(), {});
    EXPECT_EQ(popup.GetNode().Named("Image")->rect.Size(), engine::Vec2(192, 233));
}

}  // namespace
}  // namespace inbox
