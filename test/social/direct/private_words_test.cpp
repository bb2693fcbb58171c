/*
 * Plays the whole game against a practice server to see that words typed in a private chat are
 * neither lost nor sent twice. The setup befriends Ali, opens the chat and sends a first message,
 * so a test starts with one confirmed row. From there it sets faults on a route with Fail, types,
 * leaves or restarts, and lifts the faults with Heal. What the player would see is then compared:
 * the input field, the rows, the notices and the chat list. Opening, leaving and restarting
 * replace the view, so it is looked up anew each time.
 */
#include "chat/screen/chat_screen.h"
#include "chat/views/chat_input_bar_vorn_view.h"
#include "chat/views/chat_message_list_vorn_view.h"
#include "foundation/application/look_again.h"
#include "foundation/services/service_locator.h"
#include "inbox/taps/notification_tap_router.h"
#include "practice/chat/conversation.h"
#include "practice/social/friends.h"
#include "social/chats/chat_facades.h"
#include "social/chats/social_manager.h"
#include "social/direct/service/direct_chat_service.h"
#include "test/support/home_test.h"
#include "ui/links/redirect_gate.h"

using practice::Fault;

namespace {

/// The whole game has the private chat with Ali open.
class PrivateWords : public test::HomeTest {
protected:
    static constexpr auto kSend = "POST /api/chat/conversations/{id}/messages/",
                          kEdit = "PATCH /api/chat/conversations/{id}/messages/{message}/",
                          kFriends = "GET /api/social/friendship/";

    void SetUp() override {
        // Removes the prepared conversations, so the list holds none but the one with Ali.
        server.Change("direct_chat.json", "first_conversations", engine::Json::Array());
        ComeHome();
        // A request from each side makes the two friends, with no invitation left to accept.
        practice::RequestFriendship(server, ali, me);
        practice::RequestFriendship(server, me, ali);
        OpenChat();
        Send("سلام");
        // A bare text without a mark means that the server has confirmed it, so later edits and
        // replies have a message id to refer to.
        ASSERT_TRUE(RunUntil([&] { return Rows() == Lines{"سلام"}; }));
    }
    using Lines = std::vector<std::string>;

    // Gives null when no chat is open, but still finds one that is closing. Input and List use it
    // unchecked and therefore need an open chat.
    static social::CreateChatViewComponent* View() {
        return social::CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social);
    }
    chat::ChatInputBarVornView& Input() { return *View()->GetNode().FindBelow<chat::ChatInputBarVornView>(); }
    static chat::ChatMessageListVornView& List() {
        return *View()->GetNode().FindBelow<chat::ChatMessageListVornView>();
    }
    // Waits for a view that is not closing, since one left a moment ago may still be found, and
    // then gives the messages time to load.
    void OpenChat() {
        ASSERT_TRUE(RunUntil([] { return ui::RedirectGate::Get().IsPlayerFree(); })) << "at home after a start";
        social::OpenPrivateChat({.PlayerId = std::to_string(ali)});
        ASSERT_TRUE(RunUntil([] { return View() && !View()->IsClosing(); }));
        Settle(2);
    }
    // Returns only once the view is gone, so a following OpenChat cannot mistake the old view for
    // a new one.
    void LeaveChat() {
        View()->OnBack();
        ASSERT_TRUE(RunUntil([] { return !View(); }));
    }
    void ComeBack() {
        Restart();
        ASSERT_TRUE(ComesHome());
        OpenChat();
    }
    void Send(const std::string& text) {
        Input().SetText(text);
        Tap("SendButton");
    }
    /// A pending text ends in a question mark, one that failed in an exclamation mark.
    static Lines Rows() {
        Lines lines;
        for (auto* row : List().Rows())
            if (const auto& item = row->Item(); item.Kind == chat::ChatTimelineItemKind::Text)
                lines.push_back(item.Text + (item.IsPending ? "?" : item.IsFailed ? "!" : ""));
        return lines;
    }
    void TapNotification() {
        std::int64_t conversation = 0;
        // The server's data is read inside Do, and the id is carried out of it for the payload.
        server.Do([&] { conversation = practice::Conversation::Between(server, me, ali).id; });
        inbox::NotificationTapRouter::Get().Tapped(
            {{"type", "chat_message"}, {"conversation_id", std::to_string(conversation)}}, "", "push");
    }

    // Signs Ali up while the fixture is built, so the id is there when SetUp needs it.
    const std::int64_t ali = server.SignUp("ali")["id"].Int();
};

TEST_F(PrivateWords, AreThereAgainAfterLeavingAndAfterARestart) {
    // The draft is a reply, so the text and its target must both be kept. Leaving tests the
    // running game, ComeBack what was stored.
    List().ReplyClicked.Raise(List().Rows().back()->Item().ServerMessageId);
    Input().SetText("ادامه دارد");
    LeaveChat();
    OpenChat();
    EXPECT_EQ(Input().CurrentText(), "ادامه دارد");
    ComeBack();
    EXPECT_EQ(Input().CurrentText(), "ادامه دارد");
    EXPECT_TRUE(Input().IsReplyShown());
    Tap("SendButton");
    Settle(2);
    ComeBack();
    // Once sent, the draft must also be gone from what was stored, or a restart would offer it
    // again.
    EXPECT_EQ(Input().CurrentText(), "");
}

TEST_F(PrivateWords, ThatHaveNotGotThroughComeBackAfterARestart) {
    server.Fail(kSend, {.status = 503});
    Send("یک");
    Send("دو");
    Restart();
    // Heals only after the restart, so neither text can get through before the game is killed.
    server.Heal();
    ASSERT_TRUE(ComesHome());
    OpenChat();
    // The texts are not sent by themselves. The older one is put in the field, and sending it
    // makes room for the next.
    for (const char* text : {"یک", "دو"}) {
        EXPECT_EQ(Input().CurrentText(), text);
        Tap("SendButton");
        Settle(1);
    }
    EXPECT_EQ(Rows(), (Lines{"سلام", "یک", "دو"}));
    EXPECT_EQ(Input().CurrentText(), "");
}

TEST_F(PrivateWords, ThatCameBackGoOutOneAfterTheOtherByTheEnterKey) {
    server.Fail(kSend, {.status = 400, .late = 2});
    Send("یک");
    Send("دو");
    // The two refusals take two seconds each and come one after the other, so five seconds cover
    // both.
    Settle(5);
    server.Heal();
    Input().FocusInput();
    // No tap lies between the two presses, so the field must keep its focus when the next text is
    // put in.
    for (int text = 0; text < 2; ++text) {
        engine::Keyboard::Press(engine::KeyHandler::Key::Enter);
        Settle(1);
    }
    EXPECT_EQ(Rows(), (Lines{"سلام", "یک", "دو"}));
}

TEST_F(PrivateWords, ThatArrivedAsTheGameWasKilledAreNotCalledUnsent) {
    for (const bool arrives : {true, false}) {
        // With the socket open, the message could come back over it and be confirmed before the
        // restart.
        social::DirectChatService::TryGet()->Socket.Close();
        // In the first round the message reaches the server and only the answer is late; in the
        // second it is refused. The game cannot tell them apart when it is killed and has to find
        // out afterwards.
        server.Fail(kSend, {.status = arrives ? 0 : 503, .late = 20});
        Send("رسید؟");
        Restart();
        server.Heal();
        ASSERT_TRUE(ComesHome());
        ASSERT_TRUE(RunUntil([] { return ui::RedirectGate::Get().IsPlayerFree(); }));
        Tap("Friends");
        Tap("Chats Tab");
        Settle(2);
        // The list is looked at before the chat is opened, so it must know the outcome by itself.
        EXPECT_EQ(Shows("فرستاده نشد"), !arrives);
        OpenChat();
        EXPECT_EQ(Input().CurrentText(), arrives ? "" : "رسید؟");
    }
}

TEST_F(PrivateWords, ThatFailAfterLeavingAreToldAndMarkedInTheList) {
    server.Fail(kSend, {.status = 400, .late = 2});
    // The refusal takes two seconds, which leaves time to close the chat first. The failure then
    // has no field to return to and is told by a notice and a mark in the list.
    Send("نرسید");
    LeaveChat();
    Tap("Chats Tab");
    EXPECT_TRUE(Says("پیامت فرستاده نشد"));
    EXPECT_TRUE(Says("فرستاده نشد: نرسید"));
    Picture("unsent_in_the_list");
    server.Heal();
    OpenChat();
    Tap("SendButton");
    Settle(1);
    LeaveChat();
    Settle(1);
    // Sending the text from the reopened chat clears the mark.
    EXPECT_FALSE(Shows("فرستاده نشد"));
}

TEST_F(PrivateWords, ToSomebodyWhoHasEndedTheFriendshipAreNotUnsentForGood) {
    server.Fail(kSend, {.status = 403, .code = "not_friends", .late = 2});
    // The friendship ends on the server before the message goes out, so the refusal is final and
    // the mark "not sent" would never go away.
    practice::EndFriendship(server, ali, me);
    Send("نرسید");
    LeaveChat();
    EXPECT_TRUE(RunUntil([&] { return !Has("Friend_" + std::to_string(ali)); }, 5));
    Tap("Chats Tab");
    Settle(1);
    EXPECT_FALSE(Shows("فرستاده نشد: نرسید"));
}

TEST_F(PrivateWords, TypedWhileAnEditIsSavedStay) {
    const std::string id = List().Rows().back()->Item().ServerMessageId;
    for (const bool isRefused : {false, true}) {
        // A status of 0 lets the edit through, two seconds late. The single refusal of the second
        // round leaves the way free for the later try.
        server.Fail(kEdit, {.status = isRefused ? 403 : 0, .late = 2, .times = 1});
        List().EditClicked.Raise(id);
        Input().SetText(isRefused ? "سلام علی" : "سلام!");
        Tap("SendButton");
        EXPECT_EQ(Input().CurrentText(), "");
        Input().SetText("چطوری");
        Settle(3);
        // The field was emptied on saving and belongs to the new text. Neither a success nor a
        // refusal of the edit may overwrite it.
        EXPECT_EQ(Input().CurrentText(), "چطوری") << isRefused;
        Input().SetText("");
    }
    Send("خوبم");
    Settle(1);
    EXPECT_EQ(Input().CurrentText(), "سلام علی") << "the refused edit comes back when there is room";
    Tap("SendButton");
    Settle(1);
    // Two rows and not three: the returned text is still an edit and changes the first message.
    EXPECT_EQ(Rows(), (Lines{"سلام علی", "خوبم"}));
}

TEST_F(PrivateWords, OfAnEditComeBackAsAnEditAfterARestart) {
    // First the edit is merely typed, then it is already being sent when the game stops. The texts
    // differ, so the second round cannot pass on the result of the first.
    for (const bool isOnItsWay : {false, true}) {
        const std::string text = isOnItsWay ? "سلام علی جان" : "سلام علی";
        server.Fail(kEdit, {.status = 503});
        List().EditClicked.Raise(List().Rows().back()->Item().ServerMessageId);
        Input().SetText(text);
        if (isOnItsWay) Tap("SendButton");
        Restart();
        server.Heal();
        ASSERT_TRUE(ComesHome());
        OpenChat();
        EXPECT_EQ(Input().CurrentText(), text);
        Tap("SendButton");
        Settle(1);
        EXPECT_EQ(Rows(), Lines{text});
    }
}

TEST_F(PrivateWords, OfAnEditFarBackComeBackAsAnEditAfterARestart) {
    List().EditClicked.Raise(List().Rows().back()->Item().ServerMessageId);
    Input().SetText("سلام علی");
    // The new messages push the edited one off the page that loads after the restart, so the edit
    // has to remember its target without a row for it.
    server.Do([&] {
        for (int i = 0; i < 40; ++i)  // more than a page
            practice::Conversation::Between(server, ali, me).Send({.clientId = std::to_string(i), .body = "خوبی؟"});
    });
    ComeBack();
    EXPECT_EQ(Input().CurrentText(), "سلام علی");
    EXPECT_TRUE(Input().IsReplyShown()) << "above it stands what it edits";
    Tap("SendButton");
    Settle(1);
    server.Do([&] {
        const auto conversation = practice::Conversation::Between(server, me, ali);
        // Asks the server for the oldest message, because its row is not among those on screen.
        EXPECT_EQ(conversation.Message(conversation.Page(0, true, 1).front())["body"], "سلام علی");
    });
}

TEST_F(PrivateWords, OfAnEditFarBackThatARemovedFriendMayNotSaveStay) {
    server.Fail(kEdit, {.status = 403, .code = "not_friends", .late = 3});
    List().EditClicked.Raise(List().Rows().back()->Item().ServerMessageId);
    Input().SetText("سلام علی");
    Tap("SendButton");
    server.Do([&] {
        for (int i = 0; i < 40; ++i)
            practice::Conversation::Between(server, ali, me).Send({.clientId = std::to_string(i), .body = "خوبی؟"});
    });
    // Loads the newest page while the refusal is still due, so that it meets a timeline in which
    // the edited message may no longer be found.
    View()->GetNode().FindBelow<chat::ChatScreen>()->LoadNewest();
    Settle(10);
    LeaveChat();
    server.Heal();
    OpenChat();
    EXPECT_EQ(Input().CurrentText(), "سلام علی");
}

TEST_F(PrivateWords, AreKeptWhenTheServerSaysThatThereAreTooMany) {
    server.Fail(kSend, {.status = 429});
    Send("خوبی؟");
    // A 429 is tried again before the send gives up, which is why the notice gets up to 15
    // seconds.
    EXPECT_TRUE(RunUntil([&] { return Shows("درخواست‌های زیادی"); }, 15));
    EXPECT_EQ(Input().CurrentText(), "خوبی؟");
}

TEST_F(PrivateWords, ThatTheServerRefusesComeBackWithItsReason) {
    server.Fail(kSend, {.status = 400, .code = "too_long", .detail = "متن خیلی بلند است"});
    Send("خوبی؟");
    // The server's own reason has to be shown, and the text returned so that it can be shortened.
    EXPECT_TRUE(Says("متن خیلی بلند است"));
    EXPECT_EQ(Input().CurrentText(), "خوبی؟");
}

TEST_F(PrivateWords, ThatCannotBeReportedSayWhy) {
    server.Fail("POST /api/chat/conversations/{id}/messages/{message}/report/",
                {.status = 404, .code = "message_not_found", .detail = "چنین پیامی نیست"});
    server.Do([&] { practice::Conversation::Between(server, ali, me).Send({.clientId = "1", .body = "زشت"}); });
    ASSERT_TRUE(RunUntil([] { return Rows().back() == "زشت"; }));
    List().ReportClicked.Raise(List().Rows().back()->Item().ServerMessageId);
    Tap("توهین و آزار");
    EXPECT_TRUE(Says("چنین پیامی نیست"));
    // The server did answer, so the general notice that it does not respond would be misleading.
    EXPECT_FALSE(Shows("سرور پاسخ نمی‌دهد"));
}

TEST_F(PrivateWords, OfYesterdayAreNotCalledTodays) {
    const auto passADay = [&] {
        // Moves the clock on by 86,400,000 milliseconds. The seconds after it give the screens
        // time to notice the new day.
        epoch += std::chrono::milliseconds(std::chrono::days(1)).count();
        Settle(11);
    };
    // The first row is the day's heading, not a message.
    const auto day = [] { return List().Rows().front()->Item().Text; };
    EXPECT_EQ(day(), "امروز");
    passADay();
    EXPECT_EQ(day(), "دیروز");

    Send("صبح بخیر");
    Settle(1);
    LeaveChat();
    Tap("Chats Tab");
    const std::string room = "Room_" + std::to_string(ali);
    // Holds on to the label itself, so the time must change in the list that is already open,
    // without building it anew.
    const auto& time = *engine::World::Get().Root().Named(room)->Named("Time")->Find<engine::Label>();
    const std::string today = time.Text();
    passADay();
    EXPECT_NE(time.Text(), today);
}

TEST_F(PrivateWords, CanBeReadSoonAfterAnOutage) {
    LeaveChat();
    server.network.SetOnline(false);
    Settle(2);
    Tap("Friends Tab");
    Tap("Chats Tab");
    EXPECT_TRUE(Shows("وصل نیستی"));
    server.network.SetOnline(true);
    // Opening the chat after the outage has to show that the connection is back, so that the
    // notice in the list goes within a second.
    OpenChat();
    LeaveChat();
    Settle(1);
    EXPECT_FALSE(Shows("وصل نیستی"));
}

TEST_F(PrivateWords, ThatAnEditCoversShowAgainWhenItIsGivenUp) {
    // Two texts compete for one field: the draft lies beneath the edit, and both have to outlast
    // leaving the chat.
    Input().SetText("نصفه");
    List().EditClicked.Raise(List().Rows().back()->Item().ServerMessageId);
    Input().SetText("سلام علی");
    LeaveChat();
    OpenChat();
    EXPECT_EQ(Input().CurrentText(), "سلام علی");
    Input().ReplyCancelled.Raise();
    EXPECT_EQ(Input().CurrentText(), "نصفه");
}

TEST_F(PrivateWords, StayOpenWhileTheFriendsCannotBeLoaded) {
    LeaveChat();
    Tap("Chats Tab");
    server.Fail(kFriends, {.status = 503});
    // Opens the chat from the list while the friends cannot be loaded. Not knowing them must not
    // be taken for the friendship having ended.
    Tap("Room_" + std::to_string(ali));
    Settle(15);
    ASSERT_TRUE(View());
    // Repeated looks invite new requests. The count below must then stay low for a minute, so
    // failures may not turn into a constant stream of questions.
    for (int look = 0; look < 10; ++look) {
        foundation::Raise(foundation::LookAgain());
        Settle(1);
    }
    const auto asked = server.Calls(kFriends).size();
    Settle(60);
    EXPECT_LT(server.Calls(kFriends).size(), asked + 10);
    LeaveChat();
    OpenChat();  // as from the friend's row
    Send("هنوز اینجام");
    Settle(1);
    EXPECT_EQ(Rows().back(), "هنوز اینجام");
}

TEST_F(PrivateWords, StayInSightWhenTheNotificationOfTheirOwnChatIsTapped) {
    Input().SetText("نصفه");
    // The chat is already open, so the tap may neither rebuild it nor lose the half-written text.
    TapNotification();
    Settle(3);
    ASSERT_TRUE(View());
    EXPECT_FALSE(Has("Bar/Background/Home")) << "it would cover the field";
    EXPECT_EQ(Input().CurrentText(), "نصفه");

    // One that is just closing opens anew, and lives.
    View()->OnBack();
    // Comes straight after the back step, while the old view is still closing. Reusing that view
    // would leave the player with none, so a new one has to open with the draft in it.
    TapNotification();
    ASSERT_TRUE(RunUntil([] { return View() && !View()->IsClosing(); }));
    Settle(2);
    EXPECT_EQ(Input().CurrentText(), "نصفه");
    Tap("SendButton");
    Settle(1);
    EXPECT_EQ(Rows().back(), "نصفه");
}

}  // namespace
