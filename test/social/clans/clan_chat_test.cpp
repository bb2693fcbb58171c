#include "chat/screen/chat_screen.h"
#include "chat/views/chat_message_list_vorn_view.h"
#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "practice/clans/clan_call.h"
#include "practice/clans/clan_chat_room.h"
#include "social/clans/chat/chat_feature_bootstrap.h"
#include "social/clans/chat/general_purpose_rest_chat_gateway.h"
#include "social/clans/chat/socket_io_clan_chat_client.h"
#include "test/social/clans/clans_test.h"
#include "ui/navigation/navigation_controller.h"

namespace social::clans {
namespace {

using engine::Json;
using test::RunFor;
using Lines = std::vector<std::string>;

/// The game is a member of a clan. Its owner is a second account, which speaks the protocol over links of its own.
class ClanChat : public test::ClansTest {
protected:
    void SetUp() override {
        ClansTest::SetUp();
        owner = server.SignUp("owner");
        server.players.Change(owner["id"].Int(), {{"profile_name", "رها"}});
        clan = Book().Found({.name = "یاران", .joinState = "close", .avatar = 1}, owner["id"].Int());
        membership = Book().AddMember(clan, OwnId()).id;
        OwnerSays("اول");
        ASSERT_EQ(Load(), ClanLoadResult::Loaded);
        RunFor(1);
        ASSERT_TRUE(Chat().IsOpen());
    }
    ChatFeatureRuntimeContext& Chat() { return *engine::World::Get().Find<ChatFeatureBootstrap>()->Context(); }

    /// The response's body; of a refusal, its code.
    Json Ask(const Json& account, const std::string& method, const std::string& path, Json body = Json::Object()) {
        std::optional<engine::HttpResponse> response;
        server.network.Send({.method = method,
                             .url = server.Address() + path,
                             .headers = {{"Authorization", "Bearer " + account["credentials"]["access"].String()}},
                             .body = body.Text()},
                            {link.get(), [&](const engine::HttpResponse& arrived) { response = arrived; }});
        EXPECT_TRUE(RunUntil([&] { return response.has_value(); }));
        const Json json = Json::Parse(response.value().body);
        return response->Ok() ? json : json["code"];
    }
    /// Gives the message's path.
    std::string OwnerSays(const std::string& text) {
        const Json body{{"message", text}, {"metadata", {{"client_message_id", text}}}};
        return "/api/clan/chat/" + Ask(owner, "POST", "/api/clan/chat/", body)["lookup_id"].String() + "/";
    }
    void Say(const std::string& text) { Await(Chat().SendTextInputPort.SendTextAsync({text}).Finished()); }
    /// Connects an account's own socket, whose messages go to `heard`.
    engine::Own<net::BestSocketIOClient> Listen(const Json& account, const std::string& socketToken) {
        const net::TextMap headers{{"authorization", account["credentials"]["access"].String()},
                                   {"additional_token", socketToken}};
        auto socket = engine::Make<net::BestSocketIOClient>(
            server.Address() + "/clan", net::BestSocketIOOptions{.HeaderProvider = [headers] { return headers; }});
        socket->On("message_created", {socket.get(), [this](const Json& event) {
                                           heard.push_back(event["message"]["message"].String());
                                       }});
        if (Await(socket->ConnectAsync()))
            socket->EmitAsync("join_room", Json{{"clan_id", practice::PublicClanId(clan)}});
        RunFor(0.2);
        return socket;
    }
    std::string SocketTokenOf(const Json& account) {
        return Ask(account, "GET", "/api/clan/socket-token/")["token"].String();
    }
    /// Drops the game's socket, which can't come back until the server is healed.
    void CutSocket() {
        server.Fail("GET /api/clan/socket-token/", {.status = 503});
        for (const auto& connection : std::vector(server.Space("/clan").members))
            if (connection->player == OwnId()) connection->Kick();
        RunFor(0.2);
    }

    Lines Shown() {
        Lines lines;
        for (const auto& message : Chat().Session.Timeline())
            lines.push_back(message.AsText() ? message.AsText()->Text
                                             : message.AsClanEvent()->Parameters.at("message"));
        return lines;
    }
    Lines Stored() {
        Lines lines;
        for (const auto& row : server.store.Run("SELECT body FROM clan_messages WHERE clan = ? ORDER BY id", {clan}))
            lines.push_back(row[0].String());
        return lines;
    }

    Json owner;
    std::int64_t clan = 0, membership = 0;
    Lines heard;
    engine::Own<engine::Object> link = engine::Make<engine::Object>();
};

TEST_F(ClanChat, WhoWritesWithoutEndIsHeldBack) {
    int refused = 0;
    for (int text = 0; text < 400; ++text)
        refused += Ask(owner, "POST", "/api/clan/chat/", {{"message", "!"}}) == Json("too_many_requests");
    EXPECT_GT(refused, 50);
}

TEST_F(ClanChat, TwoMembersTalkEditReactAndDeleteLive) {
    const int ownerId = int(owner["id"].Int());
    EXPECT_EQ(Chat().MembersPresence()->IsOnline(ownerId), false);
    const auto socket = Listen(owner, SocketTokenOf(owner));
    Say("سلام");
    const std::string typo = OwnerSays("علیگ");
    const std::string regret = OwnerSays("اشتباه");
    Ask(owner, "PATCH", typo, {{"message", "علیک"}});
    Ask(owner, "POST", typo + "react/", {{"reaction_type", "like"}});
    Ask(owner, "DELETE", regret);
    Ask(owner, "POST", fmt::format("/v1/api/clan/{}/change_join_state/", clan), {{"new_state", "open"}});
    RunFor(3);
    EXPECT_EQ(heard, (Lines{"سلام", "علیگ", "اشتباه"}));
    ASSERT_EQ(Shown(), (Lines{"اول", "سلام", "علیک", "نحوه دسترسی اتحاد تغییر کرد."}));
    EXPECT_EQ(Chat().MembersPresence()->IsOnline(ownerId), true);

    const chat::ChatMessage edited = Chat().Session.Timeline()[2];
    EXPECT_TRUE(edited.IsEdited);
    Chat().ReactInputPort->ReactAsync({*edited.ServerMessageId, "like"}).Forget();
    RunFor(1);
    EXPECT_EQ(Chat().Session.Timeline()[2].Reactions, chat::ChatMessageReactions({{"like", 2}}, "like"));

    const Lines live = Shown();
    Chat().Close();
    Chat().Open(int(clan));
    RunFor(1);
    EXPECT_EQ(Shown(), live);

    Chat().BeginEditing(Chat().Session.Timeline()[1].ServerMessageId->Value);
    server.Fail("PATCH /api/clan/chat/{id}/", practice::Fault::Parse("late 2 x1"));
    Chat().SubmitEditAsync("سلام!").Forget();
    RunFor(0.5);
    Say("دوم");
    Chat().CancelEditing();
    EXPECT_TRUE(Chat().BeginEditing(Chat().Session.Timeline().back().ServerMessageId->Value));
    RunFor(4);
    EXPECT_TRUE(Chat().IsEditing()) << "the answer was for the edit before";

    server.Fail("GET /api/clan/socket-token/", practice::Fault::Parse("late 2 x1"));
    Chat().Close();
    Chat().Open(int(clan));
    RunFor(0.5);
    Chat().Close();
    RunFor(5);
    EXPECT_EQ(std::ranges::count(server.Space("/clan").members, OwnId(), [](auto& one) { return one->player; }), 0);
}

TEST_F(ClanChat, WhatOthersChangeShowsOnThePageAndInTheMembersPresence) {
    Ask(owner, "POST", fmt::format("/v1/api/clan/{}/change_join_state/", clan), {{"new_state", "open"}});
    const Json newcomer = server.SignUp("newcomer");
    Ask(newcomer, "POST", fmt::format("/v1/api/clan/{}/join/", clan));
    const auto socket = Listen(newcomer, SocketTokenOf(newcomer));
    RunFor(4);
    EXPECT_EQ(Container<ClanContainer>().RetrieveClan()->members.size(), 3u);
    EXPECT_EQ(Chat().MembersPresence()->IsOnline(int(newcomer["id"].Int())), true);

    Ask(owner, "POST", fmt::format("/v1/api/clan/{}/transfer_ownership/", clan), {{"new_owner", membership}});
    RunFor(4);
    EXPECT_EQ(Container<UserMembershipContainer>().Role(), ClanRole::Leader);
}

TEST_F(ClanChat, ARemovedMemberLosesTheChatAtOnce) {
    Ask(owner, "POST", fmt::format("/v1/api/clan/member/{}/kick/", membership));
    RunFor(0.1);
    EXPECT_FALSE(Chat().IsOpen());
    EXPECT_TRUE(Says("شما از اتحاد اخراج شدید."));
    OwnerSays("رفت");
    RunFor(20, 0.1);
    EXPECT_EQ(Shown(), Lines{});
    EXPECT_TRUE(server.Space("/clan").members.empty());
    EXPECT_FALSE(Container<ClanContainer>().RetrieveClan());
}

TEST_F(ClanChat, ALoadThatBeganBeforeTheRemovalDoesNotBringTheClanBack) {
    server.Fail("GET /v1/api/clan/tag/", practice::Fault::Parse("late 3 x1"));
    ClanDataGetterRequesterService::Get().SendClanDataRequest();
    RunFor(1);
    server.Fail("GET /v1/api/clan/inventory/", {.status = 503});
    clanStates.clear();
    Ask(owner, "POST", fmt::format("/v1/api/clan/member/{}/kick/", membership));
    RunFor(4);
    EXPECT_EQ(clanStates, std::vector{false});
    EXPECT_FALSE(Chat().IsOpen());
}

TEST_F(ClanChat, ARemovalDuringAnOutageAndADisbandingCloseTheChatToo) {
    CutSocket();
    Ask(owner, "POST", fmt::format("/v1/api/clan/member/{}/kick/", membership));
    server.Heal();
    EXPECT_TRUE(RunUntil([&] { return !Chat().IsOpen(); }, 20));

    Book().AddMember(clan, OwnId());
    Load();
    RunFor(1);
    ASSERT_TRUE(Chat().IsOpen());
    Ask(owner, "POST", fmt::format("/v1/api/clan/{}/disband/", clan));
    EXPECT_TRUE(RunUntil([&] { return !Chat().IsOpen(); }, 5));
}

TEST_F(ClanChat, AChangeOfClansDuringAnOutageChangesTheRoom) {
    CutSocket();
    Book().RemoveMember(membership);
    owner = server.SignUp("second owner");
    clan = Book().Found({.name = "دیگران", .joinState = "close", .avatar = 1}, owner["id"].Int());
    Book().AddMember(clan, OwnId());
    server.Heal();
    Load();
    RunFor(5);
    OwnerSays("خوش آمدی");
    RunFor(1);
    EXPECT_EQ(Shown(), Lines{"خوش آمدی"});
}

TEST_F(ClanChat, NoMessageIsMissingAfterACutLink) {
    CutSocket();
    for (int number = 0; number < 70; ++number) {  // more than two pages, with own messages after the gap's beginning
        OwnerSays("پیام " + std::to_string(number));
        if (number % 25 == 3) Say("من " + std::to_string(number));
    }
    server.Heal();
    server.Fail("GET /api/clan/chat/", {.status = 500});
    ASSERT_TRUE(RunUntil([&] { return !server.Space("/clan").members.empty(); }, 20));
    RunFor(1);
    OwnerSays("زنده");
    server.Heal();
    RunFor(6, 0.1);
    EXPECT_EQ(Shown(), Stored());

    // The whole link, for longer than the socket's token lasts.
    server.network.SetOnline(false);
    RunFor(1);
    practice::ClanChatRoom(server, clan).Send({.sender = owner["id"].Int(), .clientId = "x", .text = "نبودی"});
    Pass(std::chrono::minutes(10));
    server.network.SetOnline(true);
    RunFor(20, 0.1);
    OwnerSays("برگشتی");
    RunFor(0.2);
    EXPECT_EQ(Shown(), Stored());
    EXPECT_EQ(Shown().size(), 77u);
}

TEST_F(ClanChat, ANightInTheBackgroundLeavesNoGap) {
    foundation::Popups().CloseAllPopups();  // a new player's welcome
    world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
    Settle(2);
    engine::App::paused.Raise(true);
    CutSocket();
    for (int number = 0; number < 45; ++number)  // more than a page
        OwnerSays("پیام " + std::to_string(number));
    server.Heal();
    engine::App::paused.Raise(false);
    RunFor(10, 0.1);
    OwnerSays("زنده");
    RunFor(0.2);
    EXPECT_EQ(Shown(), Stored());
}

TEST_F(ClanChat, OwnMessagesStayWhereTheHistoryIsSwitchedOff) {
    Chat().Close();
    foundation::ServiceLocator::Find<ClanChatActivationService>().SetActivationStates(true, false);
    Chat().Open(int(clan));
    Say("دوم");
    EXPECT_EQ(Shown(), Lines{"دوم"});
    Chat().Close();
    EXPECT_EQ(Shown(), Lines{});
}

TEST_F(ClanChat, WhatChangedWhileTheLinkWasCutIsUpdated) {
    const std::string typo = OwnerSays("علیگ"), regret = OwnerSays("اشتباه");
    RunFor(0.2);
    CutSocket();
    Ask(owner, "PATCH", typo, {{"message", "علیک"}});
    Ask(owner, "POST", typo + "react/", {{"reaction_type", "like"}});
    Ask(owner, "DELETE", regret);
    OwnerSays("بعد");
    EXPECT_EQ(Shown(), (Lines{"اول", "علیگ", "اشتباه"}));
    server.Heal();
    RunFor(20, 0.1);
    ASSERT_EQ(Shown(), (Lines{"اول", "علیک", "بعد"}));
    EXPECT_EQ(Chat().Session.Timeline()[1].Reactions, chat::ChatMessageReactions({{"like", 1}}, ""));
}

TEST_F(ClanChat, WhatIsSaidBeforeTheFirstConnectionIsNotMissed) {
    Chat().Close();
    server.Fail("GET /api/clan/socket-token/", {.status = 503});
    Chat().Open(int(clan));
    RunFor(0.5);
    OwnerSays("دوم");
    server.Heal();
    RunFor(4, 0.1);
    EXPECT_EQ(Shown(), (Lines{"اول", "دوم"}));
}

TEST_F(ClanChat, PagingPassesMoreNoticesInARowThanTheListShows) {
    Chat().Close();
    for (int number = 0; number < 100; ++number)
        Ask(owner, "POST", fmt::format("/v1/api/clan/{}/change_join_state/", clan),
            {{"new_state", number % 2 ? "close" : "open"}});
    Chat().Open(int(clan));
    foundation::Popups().CloseAllPopups();  // a new player's welcome
    world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
    Settle(2);
    auto& list = *engine::World::Get().Find<chat::ChatMessageListVornView>();
    const auto scroll = [&](double steps) {
        for (int turn = 0; turn < 8; ++turn) {
            engine::Pointer::Wheel({270, 500}, steps);
            Settle(0.5);
        }
    };
    scroll(100);
    EXPECT_EQ(Shown().size(), 101u);
    EXPECT_EQ(list.Rows()[1]->Item().Text, "اول");
    scroll(-100);
    EXPECT_EQ(list.Rows().back()->Item().ServerMessageId, Chat().Session.Timeline().back().ServerMessageId->Value);
}

TEST_F(ClanChat, WhatIsSentWhileAnotherMessageIsOutArrivesToo) {
    server.Fail("POST /api/clan/chat/", practice::Fault::Parse("late 2 x1"));
    const auto first = Chat().SendTypedTextAsync("دوم"), second = Chat().SendTypedTextAsync("سوم");
    RunFor(5);
    EXPECT_EQ(Stored(), (Lines{"اول", "دوم", "سوم"}));
    EXPECT_EQ(Shown(), Stored());

    server.Heal();
    for (const char* text : {"چهارم", "پنجم"})
        Say(text);
    const chat::ChatMessages all = Chat().Session.Timeline();
    Await(Chat().DeleteMessagesAsync({all[1], all[2]}, true).Finished());
    server.Fail("DELETE /api/clan/chat/{id}/", {.status = 403, .code = "access_denied"});
    Await(Chat().DeleteMessagesAsync({all[3], all[4]}, true).Finished());
    EXPECT_EQ(Chat().DeleteSelectedOutcome.Succeeded, 0) << "or a toast says that they are deleted";
}

TEST_F(ClanChat, ATextThatArrivedLeavesTheInputAgain) {
    foundation::Popups().CloseAllPopups();  // a new player's welcome
    world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
    Settle(2);
    auto& input = world.Find<chat::ChatScreen>()->InputBar();
    const auto sendAndLoseAllAnswers = [&](const std::string& text) {
        server.Fail("POST /api/clan/chat/", practice::Fault::Parse("drop x1"));
        server.Fail("GET /api/clan/chat/", {.status = 503});
        CutSocket();
        input.SetText(text);
        input.SendClicked.Raise();
        RunFor(2);
        EXPECT_EQ(input.CurrentText(), text);
    };
    sendAndLoseAllAnswers("دوم");
    server.Heal();
    RunFor(20, 0.1);
    EXPECT_EQ(input.CurrentText(), "");
    EXPECT_EQ(Shown(), (Lines{"اول", "دوم"}));

    sendAndLoseAllAnswers("سوم");
    server.Heal("POST /api/clan/chat/");
    input.SendClicked.Raise();  // before the game knows
    RunFor(1);
    EXPECT_EQ(Stored(), (Lines{"اول", "دوم", "سوم"}));
    server.Heal();
    RunFor(20, 0.1);
    EXPECT_EQ(Shown(), Stored());
    EXPECT_EQ(input.CurrentText(), "");

    sendAndLoseAllAnswers("چهارم");
    input.SetText("چهارم!");
    server.Heal();
    RunFor(20, 0.1);
    EXPECT_EQ(input.CurrentText(), "چهارم!") << "the player has gone on writing";
}

TEST_F(ClanChat, WhoIsOnAnotherPageIsToldThatATextWasNotSent) {
    foundation::Popups().CloseAllPopups();
    const auto goTo = [&](ui::GamePages page) {
        world.Find<ui::NavigationController>()->NavigateToPage(page);
        Settle(2);
    };
    goTo(ui::GamePages::CLAN);
    server.Fail("POST /api/clan/chat/", {.status = 400, .late = 4});
    world.Find<chat::ChatScreen>()->SendText("دوم");
    goTo(ui::GamePages::HOME);
    EXPECT_TRUE(Says("پیامت فرستاده نشد"));
}

TEST_F(ClanChat, ARefusedEditSaysWhy) {
    Say("دوم");
    server.Fail("PATCH /api/clan/chat/{id}/", {.status = 400, .code = "too_long", .detail = "متن خیلی بلند است"});
    ASSERT_TRUE(Chat().BeginEditing(Chat().Session.Timeline().back().ServerMessageId->Value));
    Chat().SubmitEditAsync("سوم").Forget();
    EXPECT_TRUE(Says("متن خیلی بلند است"));
}

TEST_F(ClanChat, ARefusedReportSaysWhy) {
    server.Fail("POST /api/clan/chat/{id}/report-chat/",
                {.status = 404, .code = "not_found", .detail = "چنین پیامی نیست"});
    Chat().ReportInputPort.ReportAsync(Chat().Session.Timeline().back()).Forget();
    EXPECT_TRUE(Says("چنین پیامی نیست"));
    EXPECT_FALSE(Shows("سرور پاسخ نمی‌دهد"));
}

TEST_F(ClanChat, ATextThatCouldNotBeSentOutlivesAMatchButStaysInItsClan) {
    foundation::Popups().CloseAllPopups();
    world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
    Settle(2);
    auto& input = world.Find<chat::ChatScreen>()->InputBar();
    server.Fail("POST /api/clan/chat/", {.status = 400});
    for (const char* text : {"دوم", "سوم"}) {
        input.SetText(text);
        input.SendClicked.Raise();
    }
    RunFor(2);
    for (int match = 0; match < 3; ++match) {
        EXPECT_EQ(input.CurrentText(), "دوم");
        ChatFeatureBootstrap::CloseForMatch();
        EXPECT_EQ(input.CurrentText(), "");
        ChatFeatureBootstrap::OpenActive(int(clan));
        RunFor(1);
    }

    Book().RemoveMember(membership);
    clan = Book().Found({.name = "دیگران", .joinState = "close", .avatar = 1}, server.SignUp("another")["id"].Int());
    Book().AddMember(clan, OwnId());
    Load();
    RunFor(2);
    EXPECT_EQ(input.CurrentText(), "");
}

TEST_F(ClanChat, WhatIsOnItsWayWhenAMatchBeginsComesBackOnlyIfItNeverArrived) {
    foundation::Popups().CloseAllPopups();
    world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN);
    Settle(2);
    auto& input = world.Find<chat::ChatScreen>()->InputBar();
    const auto sendAsAMatchBegins = [&](const Lines& texts) {
        for (const std::string& text : texts) {
            input.SetText(text);
            input.SendClicked.Raise();
        }
        ChatFeatureBootstrap::CloseForMatch();
        RunFor(3);
        server.Heal();
        ChatFeatureBootstrap::OpenActive(int(clan));
        RunFor(1);
    };
    server.Fail("POST /api/clan/chat/", practice::Fault::Parse("503"));
    sendAsAMatchBegins({"دوم", "سوم"});
    for (const char* text : {"دوم", "سوم"}) {
        EXPECT_EQ(input.CurrentText(), text);
        input.SendClicked.Raise();
        RunFor(1);
    }
    server.Fail("POST /api/clan/chat/", practice::Fault::Parse("drop"));
    sendAsAMatchBegins({"چهارم", "پنجم"});
    EXPECT_EQ(input.CurrentText(), "");
    EXPECT_EQ(Shown(), (Lines{"اول", "دوم", "سوم", "چهارم", "پنجم"}));
    EXPECT_EQ(Stored(), Shown());

    server.Fail("POST /api/clan/chat/", {.status = 503, .late = 9});
    Chat().SendTypedTextAsync("the game ends first").Forget();
    engine::World::Get().Find<ChatFeatureBootstrap>()->GetNode().Destroy();
    RunFor(1);
}

TEST_F(ClanChat, ARefusedTextIsToldWhy) {
    Chat().SendTypedTextAsync(std::string(1001, 'a')).Forget();
    EXPECT_TRUE(Says("متن خیلی بلند است"));
}

TEST_F(ClanChat, AReactionWhoseAnswerIsLostStays) {
    const auto mine = [&] { return Chat().Session.Timeline()[0].Reactions.Mine; };
    const auto react = [&](const std::string& reaction) {
        Chat().ReactInputPort->ReactAsync({*Chat().Session.Timeline()[0].ServerMessageId, reaction}).Forget();
    };
    const std::string call = "POST /api/clan/chat/{id}/react/";
    for (const char* fault : {"drop x1", "late 20 x1"}) {
        server.Fail(call, practice::Fault::Parse(fault));
        for (const char* expected : {"like", ""}) {
            react("like");
            RunFor(25, 0.1);
            EXPECT_EQ(mine(), expected) << fault;
        }
    }
    EXPECT_EQ(server.Calls(call).size(), 4u);

    for (const char* tapped : {"like", "like", "heart"})  // faster than the server
        react(tapped);
    RunFor(2);
    EXPECT_EQ(mine(), "heart");
    server.Fail(call, practice::Fault::Parse("503 x1"));
    react("heart");
    RunFor(10);
    EXPECT_EQ(mine(), "heart") << "it was not withdrawn";
    Chat().Close();
    Chat().Open(int(clan));
    RunFor(1);
    EXPECT_EQ(mine(), "heart") << "on the server, too";
}

TEST_F(ClanChat, WhatWasDoneThoughItsAnswerIsLostIsNoFailure) {
    const auto newest = [&] { return Chat().Session.Timeline().back(); };
    Say("سلام");
    for (const char* call :
         {"PATCH /api/clan/chat/{id}/", "DELETE /api/clan/chat/{id}/", "POST /api/clan/chat/{id}/report-chat/"})
        server.Fail(call, practice::Fault::Parse("late 20 x1"));
    ASSERT_TRUE(Chat().BeginEditing(newest().ServerMessageId->Value));
    Await(Chat().SubmitEditAsync("درود"));
    EXPECT_EQ(Shown().back(), "درود");
    EXPECT_EQ(Stored().back(), "درود");

    Chat().DeleteMessagesAsync({newest()}, true).Forget();
    EXPECT_TRUE(RunUntil([&] { return Shown().back() == "اول"; }, 30));
    EXPECT_EQ(Stored().back(), "اول");

    Chat().ReportInputPort.ReportAsync(newest()).Forget();
    EXPECT_TRUE(Says(engine::Texts::Get("chat.toast.reported")));
}

TEST_F(ClanChat, AQuoteLeadsToAMessageThatIsNotLoaded) {
    Chat().Close();
    Ask(owner, "POST", fmt::format("/v1/api/clan/{}/change_join_state/", clan), {{"new_state", "open"}});
    const std::string path = OwnerSays("اصل"), start = "/api/clan/chat/";
    const std::string id = path.substr(start.size(), path.size() - start.size() - 1);
    for (int number = 0; number < 45; ++number)
        OwnerSays("پیام " + std::to_string(number));
    Chat().Open(int(clan));
    RunFor(1);
    ASSERT_FALSE(Chat().FindConfirmed(id));
    EXPECT_TRUE(Await(Chat().EnsureReplyTargetAsync(id)));
    EXPECT_TRUE(Chat().FindConfirmed(id));
    EXPECT_FALSE(Await(Chat().EnsureReplyTargetAsync("no-such-message")));

    Chat().Close();
    Chat().Open(int(clan));
    RunFor(1);
    ASSERT_FALSE(Chat().FindConfirmed(id));
    server.Fail("GET /api/clan/chat/", practice::Fault::Parse("late 1 x2"));
    const auto quoted = Chat().EnsureReplyTargetAsync(id);
    RunFor(0.5);
    Chat().Close();
    RunFor(4);
    EXPECT_EQ(Shown(), Lines{}) << "the chat was left meanwhile";
}

TEST_F(ClanChat, TheServerChecksRights) {
    const Json stranger = server.SignUp("stranger"), member = server.SignUp("member");
    Book().AddMember(clan, member["id"].Int());
    const std::string message = OwnerSays("راز");
    EXPECT_EQ(OwnerSays("راز"), message) << "a repeated request stores nothing new";
    EXPECT_EQ(Ask(stranger, "GET", "/api/clan/chat/"), Json("not_in_clan"));
    EXPECT_FALSE(Listen(stranger, SocketTokenOf(owner))->IsConnected());
    EXPECT_EQ(Ask(member, "DELETE", message), Json("access_denied"));
    EXPECT_EQ(Ask(member, "PATCH", message, {{"message", "x"}}), Json("access_denied"));
    EXPECT_EQ(Ask(member, "POST", "/api/clan/chat/send-sticker/", {{"sticker_id", 120}}), Json("sticker_not_owned"));
    Ask(member, "POST", message + "report-chat/");
    EXPECT_EQ(Ask(member, "POST", message + "report-chat/"), Json("already_reported"));

    Book().AddMember(kOpenClan, stranger["id"].Int());
    const auto socket = Listen(stranger, SocketTokenOf(stranger));
    EXPECT_EQ(Ask(stranger, "POST", message + "react/", {{"reaction_type", "like"}}), Json("not_found"));
    OwnerSays("راز دوم");
    RunFor(0.2);
    EXPECT_EQ(heard, Lines{});
}

TEST_F(ClanChat, WhatCannotBeShownIsSkippedAndDoesNotEndThePage) {
    const auto send = [&](const char* event, const char* payload) {
        server.Push(OwnId(), event, Json::Parse(payload), "/clan");
    };
    for (const char* payload : {"null", "[]", "7", "{}", R"({"event_name": "message_created"})",
                                R"({"event_name": "message_created", "message": {"message_type": "text"}})"})
        for (const char* event : {"message_created", "message_deleted", "user_kicked", "clan_presence_update"})
            send(event, payload);
    send("message_created", R"([{"event_name": "message_created", "message":
        {"lookup_id": "a", "message_type": "text", "message": "  ", "sender": {"id": 5}}}])");
    send("tag_extended", R"({"event_name": "tag_extended", "metadata": {"id": 9, "notification_type": "tag_extended",
        "initiator": "رها", "metadata": {"extend_duration": 172799}}})");
    send("user_left", R"({"event_name": "user_left", "metadata": {"id": 10, "notification_type": "user_left"}})");
    RunFor(0.2);
    EXPECT_EQ(Shown(), (Lines{"اول", "ERRORRRRRR", "رها تگ را به مدت ۱ روز تمدید کرد."}));

    for (const char* text : {"دوم", "سوم", "چهارم"})
        OwnerSays(text);
    server.store.Run("UPDATE clan_messages SET type = 'poll' WHERE body = 'سوم'");
    const auto gateway = engine::Make<GeneralPurposeRestChatGateway>();
    const auto page = Await(gateway->LoadHistoryAsync(chat::ChatHistoryQuery::Newest({2, 10})));
    ASSERT_EQ(page.size(), 2u);
    EXPECT_EQ(page[0].AsText()->Text, "دوم");

    chat::UniqueChatClientMessageIdProvider ids;
    const auto history = engine::FromJson<ChatRestHistoryDto>(Json::Parse(R"({"results": [null,
        {"lookup_id": "2", "message_type": "text", "message": "no sender"},
        {"lookup_id": "1", "message_type": "text", "message": "sound", "sender": {"id": 5}}]})"));
    EXPECT_EQ(ChatRestMessageMapper(ids).Map(history, chat::ChatHistoryDirection::Previous).size(), 1u);
}

}  // namespace
}  // namespace social::clans
