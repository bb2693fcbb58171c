#include "chat/runtime/left_conversations.h"
#include "chat/views/chat_input_bar_vorn_view.h"
#include "chat/views/chat_message_list_vorn_view.h"
#include "engine/link/socket_io.h"
#include "engine/view/button.h"
#include "engine/view/text_input.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "net/socket/socket_io_manager.h"
#include "practice/chat/conversation.h"
#include "practice/social/friends.h"
#include "practice/social/groups.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/direct/list/btn_private_chat.h"
#include "social/groups/chat/group_conversation.h"
#include "social/groups/group_screens.h"
#include "social/referral/popup_referral.h"
#include "test/support/home_test.h"
#include "ui/navigation/navigation_controller.h"

using namespace engine;

namespace {

using Lines = std::vector<std::string>;

/// Another player's device, on the social socket.
struct GroupMate final : Object {
    GroupMate(const std::string& address, const Json& account) {
        socket->received.Add(this, [this](const SocketIoPort::Message& message) {
            if (message.event == "get_chat__group") heard.push_back(message.arguments[0].Get("message", ""));
        });
        socket->Connect(address, {.query = {{"token", account["credentials"]["access"].String()}}});
        socket->Join("/social");
    }
    void Say(const std::string& text) { socket->Emit("chat", {Json{{"message", text}, {"room", "900"}}}, "/social"); }

    std::unique_ptr<SocketIoPort> socket = SocketIoPort::Make();
    Lines heard;
};

/// The whole game has the chat of Ali's group open. Ali is online, and so is a stranger.
class GroupChat : public test::HomeTest {
protected:
    void SetUp() override {
        server.Change("direct_chat.json", "first_conversations", Json::Array());
        ComeHome();
        ASSERT_TRUE(RunUntil([] { return Socket().Connected; }));
        practice::groups::Group group;
        group.id = 900;
        group.name = "Foxes";
        group.image = "1";
        group.members = {{.id = aliAccount["id"].Int(), .role = "owner"}, {.id = me}};
        practice::groups::SaveGroup(server, group);
        Tap("Chat");
        Tap("Group_900");
        ASSERT_TRUE(View());
    }
    static net::SocketIOManager& Socket() { return foundation::ServiceLocator::Find<net::SocketIOManager>(); }
    static social::CreateChatViewComponent* View() {
        return social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group);
    }
    static void Write(const std::string& text) {
        View()->GetNode().FindBelow<TextInput>()->Set(text);
        View()->OnSend();
    }
    /// The texts from top to bottom; a pending one ends in a question mark, one that failed in an exclamation mark.
    static Lines Shown() {
        Lines lines;
        for (auto* row : View()->GetNode().FindBelow<chat::ChatMessageListVornView>()->Rows())
            if (const auto& item = row->Item(); item.Kind == chat::ChatTimelineItemKind::Text)
                lines.push_back(item.Text + (item.IsPending ? "?" : item.IsFailed ? "!" : ""));
        return lines;
    }

    const Json aliAccount = server.SignUp("ali");
    Own<GroupMate> ali = Make<GroupMate>(server.Address(), aliAccount);
    Own<GroupMate> stranger = Make<GroupMate>(server.Address(), server.SignUp("stranger"));
};

TEST_F(GroupChat, TwoMembersTalkAndAStrangerNeitherHearsNorSpeaks) {
    Write("سلام <b>Ali</b> 🌙");
    EXPECT_EQ(Shown(), Lines{"سلام <b>Ali</b> 🌙?"});
    Settle();
    ali->Say("hello");
    stranger->Say("let me in");
    Settle();
    Write("same");
    Write("same");
    Settle();
    EXPECT_EQ(Shown(), (Lines{"سلام <b>Ali</b> 🌙", "hello", "same", "same"}));
    EXPECT_EQ(ali->heard, (Lines{"سلام <b>Ali</b> 🌙", "same", "same"}));
    EXPECT_TRUE(stranger->socket->Joined("/social"));
    EXPECT_EQ(stranger->heard, Lines());

    PressBack();
    ali->Say("still there?");
    Settle();
    EXPECT_EQ(social::groups::GroupManager::TryGet()->FindChat("900")->notSeenMessagesCount, 1);
    Tap("Group_900");
    EXPECT_EQ(Shown(), (Lines{"سلام <b>Ali</b> 🌙", "hello", "same", "same", "still there?"}));
}

TEST_F(GroupChat, WhatWasSaidWhileTheSocketWasDownShowsOnceItIsBack) {
    Write("before");
    Settle();
    Socket().DisconnectSocket();
    ali->Say("meanwhile");
    Write("not sent");
    Settle();
    EXPECT_EQ(Shown(), Lines{"before"});
    Socket().ConnectToSocket();
    Settle(2);
    View()->OnSend();  // the text has come back to the field
    Settle();
    EXPECT_EQ(Shown(), (Lines{"before", "meanwhile", "not sent"}));

    auto& hears = server.Space("/social").events["chat"];
    const auto hearing = std::exchange(hears, [](auto&, const auto&) { return Json(); });
    Write("hello");
    Settle();
    hears = hearing;
    Socket().DisconnectSocket();
    ali->Say("hello");
    Settle();
    Socket().ConnectToSocket();
    Settle(2);
    EXPECT_EQ(View()->GetNode().FindBelow<TextInput>()->Text(), "hello") << "only ali's has arrived";
}

TEST_F(GroupChat, ATextThatTakesLongIsNotGivenBack) {
    auto& events = server.Space("/social").events;
    std::vector<std::function<void()>> onTheirWay;
    for (const char* name : {"chat", "join_rooms"})
        events[name] = [&onTheirWay, real = events.at(name)](auto& member, const Json::List& arguments) {
            onTheirWay.push_back([=, &member] { real(member, arguments); });
            return Json();
        };
    Write("hello");
    Settle(40);
    EXPECT_EQ(Shown(), Lines{"hello?"});
    for (const auto& arrive : std::exchange(onTheirWay, {}))
        arrive();
    Settle(2);
    EXPECT_EQ(Shown(), Lines{"hello"});
    EXPECT_EQ(View()->GetNode().FindBelow<TextInput>()->Text(), "");
}

TEST_F(GroupChat, TheListTellsWhatWasSaidWhileTheSocketWasDownAndNotWhatWasRead) {
    const auto unread = [] {
        return social::groups::GroupManager::TryGet()->FindChat("900")->notSeenMessagesCount.value_or(0);
    };
    const auto missOne = [&](const std::string& text) {
        Socket().DisconnectSocket();
        ali->Say(text);
        Settle();
        Socket().ConnectToSocket();
        Settle(2);
    };
    missOne("read at once");
    EXPECT_EQ(Shown(), Lines{"read at once"});
    EXPECT_EQ(unread(), 0);
    PressBack();
    Settle();
    EXPECT_EQ(unread(), 0);

    missOne("for later");
    EXPECT_EQ(unread(), 1);
    EXPECT_TRUE(Says("for later"));
    Tap("Group_900");
    PressBack();
    missOne("and one more");
    EXPECT_EQ(unread(), 1);
}

TEST_F(GroupChat, AGroupThatIsTappedWhileTheSocketReconnectsOpensAndTheOthersAreBroughtUpToDate) {
    practice::groups::Group wolves;
    wolves.id = 901;
    wolves.name = "Wolves";
    wolves.image = "1";
    wolves.members = {{.id = aliAccount["id"].Int(), .role = "owner"}, {.id = me}};
    practice::groups::SaveGroup(server, wolves);
    for (const bool isTappedFirst : {true, false}) {
        PressBack();
        Socket().DisconnectSocket();
        const std::string text = isTappedFirst ? "meanwhile" : "and again";
        ali->socket->Emit("chat", {Json{{"message", text}, {"room", "901"}}}, "/social");
        Settle();
        server.Fail("GET /api/social/group/chat/summary/", practice::Fault::Parse("late 3 x1"));
        if (!isTappedFirst) Socket().ConnectToSocket();
        Tap("Group_900");
        if (isTappedFirst) Socket().ConnectToSocket();
        EXPECT_TRUE(RunUntil([] { return View() != nullptr; })) << text;
        Settle(2);
        const auto room = social::groups::GroupManager::TryGet()->FindChat("901");
        EXPECT_EQ(room && !room->messages.empty() ? room->lastMessage.message : "", text);
    }
}

TEST_F(GroupChat, ARoleStandsOnlyBesideAName) {
    for (const char* text : {"one", "two"})
        ali->Say(text);
    Settle();
    std::vector<bool> shown;
    for (auto* row : View()->GetNode().FindBelow<chat::ChatMessageListVornView>()->Rows())
        if (const Node* role = row->GetNode().Named("AdminText")) shown.push_back(role->Active());
    EXPECT_EQ(shown, (std::vector{true, false}));
    Picture("group_roles");
}

TEST_F(GroupChat, ATextThatCouldNotBeSentWaitsForTheNextVisit) {
    const auto written = [] { return View()->GetNode().FindBelow<TextInput>()->Text(); };
    Socket().DisconnectSocket();
    Write("first");
    EXPECT_EQ(written(), "first");
    PressBack();
    Socket().ConnectToSocket();
    Settle(2);
    Tap("Group_900");
    EXPECT_EQ(written(), "first");

    // One that was lost on the way is sent again in place of its failed copy.
    auto& hears = server.Space("/social").events["chat"];
    const auto hearing = std::exchange(hears, [](auto&, const auto&) { return Json(); });
    View()->OnSend();
    Settle();
    hears = hearing;
    Socket().DisconnectSocket();
    Settle();
    server.Fail("GET /api/social/group/chat", practice::Fault::Parse("404 x1"));  // by a proxy
    Socket().ConnectToSocket();
    Settle(5);
    EXPECT_EQ(Shown(), Lines{"first!"});
    View()->OnSend();
    Settle();
    EXPECT_EQ(Shown(), Lines{"first"});
}

TEST_F(GroupChat, WhatWasOnItsWayAsTheLinkBrokeComesBackAfterTheChatWasLeftUnlessItArrived) {
    practice::groups::Group wolves = practice::groups::LoadGroup(server, 900);
    wolves.id = 901;
    practice::groups::SaveGroup(server, wolves);
    const auto written = [] { return View()->GetNode().FindBelow<TextInput>()->Text(); };
    auto& hears = server.Space("/social").events["chat"];
    const auto hearing = hears;
    for (const bool isReopenedFirst : {false, true}) {
        int heard = 0;
        hears = [&](auto& sender, const auto& arguments) {
            if (++heard < 3) return Json();
            Socket().DisconnectSocket();  // the third arrives, but its answer doesn't
            return hearing(sender, arguments);
        };
        for (const char* text : {"one", "two", "three"})
            Write(text);
        ASSERT_TRUE(RunUntil([&] { return heard == 3; }));
        hears = hearing;
        PressBack();
        if (isReopenedFirst) {
            Tap("Group_900");
            EXPECT_EQ(Shown(), (Lines{"three", "one", "two", "three", "one?", "two?"}));
        }
        Socket().ConnectToSocket();
        Settle(2);
        if (!isReopenedFirst) {
            Tap("Group_901");
            EXPECT_EQ(written(), "");
            PressBack();
            Tap("Group_900");
        }
        for (const char* text : {"one", "two"}) {
            EXPECT_EQ(written(), text) << isReopenedFirst;
            View()->OnSend();
            Settle();
        }
        EXPECT_EQ(written(), "");
    }
    EXPECT_EQ(Shown(), (Lines{"three", "one", "two", "three", "one", "two"}));
    EXPECT_EQ(ali->heard, Shown());
}

TEST_F(GroupChat, OfWhatWasOnItsWayAsTheGameWasKilledOnlyWhatIsMissingComesBack) {
    const auto written = [] { return View()->GetNode().FindBelow<TextInput>()->Text(); };
    Write("hello");
    Settle();
    ali->Say("who is there?");
    Settle();
    auto& hears = server.Space("/social").events["chat"];
    const auto hearing = hears;
    int heard = 0;
    hears = [&](auto& sender, const auto& arguments) {
        if (++heard == 1) return Json();
        Socket().DisconnectSocket();  // the second arrives, but its answer doesn't
        return hearing(sender, arguments);
    };
    Write("hello");
    Write("it's me");
    ASSERT_TRUE(RunUntil([&] { return heard == 2; }));
    hears = hearing;
    Restart();
    ASSERT_TRUE(ComesHome());
    Settle(2);
    Tap("Chat");
    Tap("Group_900");
    ASSERT_TRUE(RunUntil([] { return View() != nullptr; }));
    EXPECT_EQ(Shown(), (Lines{"hello", "who is there?", "it's me"}));
    EXPECT_EQ(written(), "hello");
    View()->OnSend();
    Settle();
    EXPECT_EQ(written(), "");
}

TEST_F(GroupChat, AnotherGroupsChatIsLiveWhileATextOfTheOneBeforeIsOnItsWay) {
    practice::groups::Group wolves = practice::groups::LoadGroup(server, 900);
    wolves.id = 901;
    practice::groups::SaveGroup(server, wolves);
    auto& hears = server.Space("/social").events["chat"];
    const auto hearing = std::exchange(hears, [](auto&, const auto&) { return Json(); });
    Write("one");
    Settle();
    PressBack();
    hears = hearing;
    Tap("Group_901");
    ali->socket->Emit("chat", {Json{{"message", "hello"}, {"room", "901"}}}, "/social");
    Settle();
    Write("two");
    Settle();
    EXPECT_EQ(Shown(), (Lines{"hello", "two"}));
}

TEST_F(GroupChat, WhatIsOnItsWayAsTheAccountEndsIsNotTheNextOnes) {
    server.Space("/social").events["chat"] = [](auto&, const auto&) { return Json(); };
    Write("one");
    Settle();
    foundation::EndAccount();
    PressBack();
    Settle();
    using social::groups::GroupConversation;
    EXPECT_FALSE(chat::LeftConversations::Take<GroupConversation>(GroupConversation::NameFor("900")));
}

TEST_F(GroupChat, PrivateTextsThatCouldNotBeSentComeBackInOrderHoweverTheChatWasLeft) {
    const Json others[] = {aliAccount, server.SignUp("sara")};
    for (const Json& other : others) {
        practice::RequestFriendship(server, other["id"].Int(), me);
        practice::RequestFriendship(server, me, other["id"].Int());
    }
    const auto open = [&](const Json& other) {
        social::OpenPrivateChat({.PlayerId = other["id"].Text()});
        EXPECT_TRUE(RunUntil([&] {
            const auto* chat = social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social);
            return chat && chat->Id() == other["id"].Text();
        }));
        test::RunFor(2);
        return social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social)
            ->GetNode()
            .FindBelow<chat::ChatInputBarVornView>();
    };
    const std::string send = "POST /api/chat/conversations/{id}/messages/";
    server.Fail(send, {.status = 400});
    auto* input = open(aliAccount);
    for (const char* text : {"یک", "دو", "سه"}) {
        input->SetText(text);
        input->SendClicked.Raise();
    }
    Settle(2);
    EXPECT_EQ(input->CurrentText(), "یک");
    EXPECT_EQ(open(others[1])->CurrentText(), "");
    input = open(aliAccount);
    server.Heal();
    for (const char* text : {"یک", "دو", "سه"}) {
        EXPECT_EQ(input->CurrentText(), text);
        input->SendClicked.Raise();
        Settle();
    }
    EXPECT_EQ(input->CurrentText(), "");
}

TEST_F(GroupChat, AnUnreadPrivateMessageMarksTheFriendsButton) {
    practice::RequestFriendship(server, aliAccount["id"].Int(), me);
    practice::RequestFriendship(server, me, aliAccount["id"].Int());
    PressBack();
    Tap("Home");
    const auto mark = []() -> std::string {
        const Node* badge = World::Get().Find<ui::NavigationController>(true)->GetNode().Named("Unread");
        return badge && badge->Active() ? badge->FindBelow<Label>()->Text() : "";
    };
    Settle();
    EXPECT_EQ(mark(), "");
    server.Do([&] {
        practice::Conversation::Between(server, aliAccount["id"].Int(), me).Send({.clientId = "1", .body = "سلام"});
    });
    Settle(2);
    EXPECT_EQ(mark(), "۱");
    Picture("friends_unread");

    social::OpenPrivateChat({.PlayerId = aliAccount["id"].Text()});
    Settle(3);
    PressBack();
    Settle();
    EXPECT_EQ(mark(), "");
}

TEST_F(GroupChat, APrivateChatWithAMemberIsNotCoveredByOtherScreens) {
    practice::RequestFriendship(server, aliAccount["id"].Int(), me);
    practice::RequestFriendship(server, me, aliAccount["id"].Int());
    social::groups::ShowGroupProfile(900);
    social::Popup_Referral::Open();  // stands for any other feature's popup
    Settle();
    social::OpenPrivateChat({.PlayerId = aliAccount["id"].Text()});
    Settle(3);
    EXPECT_TRUE(social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social));
    EXPECT_FALSE(View());
    EXPECT_EQ(foundation::Popups().GetOpenPopupCount(), 0u);
    EXPECT_FALSE(Has("Bar/Background/Home"));
}

TEST_F(GroupChat, APrivateChatThatIsBeingOpenedOnTheServerIsNotAskedForAgain) {
    practice::RequestFriendship(server, aliAccount["id"].Int(), me);
    practice::RequestFriendship(server, me, aliAccount["id"].Int());
    server.Fail("POST /api/chat/conversations/", practice::Fault::Parse("late 5 x1"));
    social::OpenPrivateChat({.PlayerId = aliAccount["id"].Text()});
    Settle(2);
    auto& rooms = *engine::World::Get().Root().FindBelow<social::InitializeChatList_SocialService>();
    const auto second = rooms.OpenRoom(aliAccount["id"].Text());
    ASSERT_TRUE(second.Done());
    EXPECT_FALSE(second.await_resume());
    Settle(5);
    EXPECT_TRUE(social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social));
    EXPECT_TRUE(rooms.OpenRoom(aliAccount["id"].Text()).await_resume());
}

TEST_F(GroupChat, AnOwnPrivateMessageCanBeDeletedForOneSideOnly) {
    practice::RequestFriendship(server, aliAccount["id"].Int(), me);
    practice::RequestFriendship(server, me, aliAccount["id"].Int());
    social::OpenPrivateChat({.PlayerId = aliAccount["id"].Text()});
    Settle(3);
    auto& screen = social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social)->GetNode();
    auto& list = *screen.FindBelow<chat::ChatMessageListVornView>();
    screen.FindBelow<chat::ChatInputBarVornView>()->FocusInput();
    engine::Keyboard::Type("پشیمانم");
    engine::Keyboard::Press(engine::KeyHandler::Key::Enter);
    Settle(2);
    ASSERT_FALSE(list.Rows().empty());
    list.DeleteForMeClicked.Raise(list.Rows().back()->Item().ServerMessageId);
    EXPECT_TRUE(Says("این پیام فقط برای شما حذف شود؟"));
    Tap("confirm");
    EXPECT_TRUE(Says("پیام برای شما حذف شد."));
    EXPECT_TRUE(list.Rows().empty());
}

TEST_F(GroupChat, ItsHeaderAndProfileFollowWhatTheChatTells) {
    const auto lets = [&](const std::string& action, const char* player) {
        server.network.Send({.method = "POST",
                             .url = server.Address() + "/api/social/group/900/" + action + "/",
                             .headers = {{"Authorization", "Bearer " + aliAccount["credentials"]["access"].String()}},
                             .body = player},
                            {ali.get(), [](const HttpResponse&) {}});
    };
    server.Do([&] {
        practice::groups::Group group = practice::groups::LoadGroup(server, 900);
        group.applicants = {123};
        practice::groups::SaveGroup(server, group);
    });
    social::groups::ShowGroupProfile(900);
    Settle(2);
    EXPECT_FALSE(Has("Member_123"));
    lets("accept_join_request", R"({"requesting_player_id": "123"})");
    EXPECT_TRUE(RunUntil([&] { return Has("Member_123"); }, 5));
    lets("kick", R"({"player_id": 123})");
    EXPECT_TRUE(RunUntil([&] { return !Has("Member_123"); }, 5));
}

TEST_F(GroupChat, ItClosesWithAWordWhereverThePlayerLeftTheGroup) {
    const auto leave = [&] {
        server.Do([&] {
            practice::groups::Group group = practice::groups::LoadGroup(server, 900);
            std::erase_if(group.members, [&](auto& member) { return member.id == me; });
            practice::groups::SaveGroup(server, group);
        });
    };
    const practice::groups::Group before = practice::groups::LoadGroup(server, 900);
    const auto comeBack = [&] {
        practice::groups::SaveGroup(server, before);
        PressBack();
        Tap("Home");
        Tap("Chat");
        Tap("Group_900");
        ASSERT_TRUE(View());
    };
    const std::string notice = "دیگر عضو این گروه نیستی";
    Socket().DisconnectSocket();  // as the phone slept
    leave();
    Socket().ConnectToSocket();
    EXPECT_TRUE(Says(notice));
    Settle();
    EXPECT_FALSE(View());

    comeBack();
    leave();
    Write("is anybody there?");
    EXPECT_TRUE(RunUntil([] { return !View(); }, 20)) << "what is written there goes nowhere";
    EXPECT_TRUE(Says(notice));

    comeBack();
    server.network.Send({.method = "POST",
                         .url = server.Address() + "/api/social/group/900/leave/",
                         .headers = {{"Authorization", "Bearer " + foundation::Data<foundation::AccessToken>()}}},
                        {ali.get(), [](const HttpResponse&) {}});
    EXPECT_TRUE(RunUntil([] { return !View(); }, 5)) << "it was left on another phone";
}

TEST_F(GroupChat, WhatThePlayerWritesOnAnotherPhoneShowsToo) {
    const Json account{{"credentials", {{"access", foundation::Data<foundation::AccessToken>()}}}};
    const auto otherPhone = Make<GroupMate>(server.Address(), account);
    Settle();
    otherPhone->Say("from the other phone");
    Settle();
    Write("from here");
    Settle();
    EXPECT_EQ(Shown(), (Lines{"from the other phone", "from here"}));
}

TEST_F(GroupChat, ItClosesWithAWordWhenTheOwnerDeletesTheGroup) {
    server.network.Send({.method = "DELETE",
                         .url = server.Address() + "/api/social/group/900/",
                         .headers = {{"Authorization", "Bearer " + aliAccount["credentials"]["access"].String()}}},
                        {ali.get(), [](const HttpResponse&) {}});
    EXPECT_TRUE(Says("گروه حذف شد"));
    Settle();
    EXPECT_FALSE(View());
    EXPECT_FALSE(Has("Group_900"));
}

}  // namespace
