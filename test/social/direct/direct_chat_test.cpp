/*
 * Runs the direct chat service against scripted HTTP answers, with 7 as the player's own account
 * and 103 as the peer of conversation 3. A test queues answers, where those from Once are used up
 * before the standing one from On, then calls a controller or raises a socket event, and lets time
 * pass with Await or Settle. Afterwards it counts the requests and looks at the timeline, the room
 * list or the unread total. Sends, edits of state and receipts are expected to outlive the open
 * chat, so several tests close the conversation or stop the service while an answer is still due.
 * The last tests cover helpers on their own: socket retries, typing, presence, older history, text
 * chunks and pooled rows.
 */
#include "chat/runtime/direct_chat_presence.h"
#include "engine/app/app.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "social/direct/older/older_chat_rows.h"
#include "social/direct/service/direct_chat_service.h"
#include "test/social/social_test.h"
#include "test/support/fake_socket_io.h"

namespace social {
namespace {

using engine::Json;
using Texts = std::vector<std::string>;

class DirectChat : public test::SocialTest {
protected:
    static constexpr auto kInbox = "/api/chat/conversations/", kMessages = "/api/chat/conversations/3/messages/",
                          kReceipts = "/api/chat/conversations/3/receipts/";

    // The fallback answer has to be in place before Start, because starting already sets requests
    // going. With it a test need script only the answers it cares about.
    DirectChat() {
        http.others = test::FakeHttp::Script{};
        service->Start();
    }
    // The sender decides whose message it is: 7 is the player, 103 the peer. Ids are single
    // letters in most tests because their order counts as age, so "a" is older than "b".
    static Json Message(const std::string& id, int sender) {
        return {{"id", id}, {"sender_id", sender}, {"message_type", "text"}, {"body", "text " + id}};
    }
    // A page holds one conversation whose peer is 100 plus its number, so page 3 brings peer 103,
    // two unread messages and "b" as the newest. Its cursor is "t" and "3", which a following
    // request has to send back.
    static Json FeedPage(int conversation, bool hasMore) {
        const Json entry{{"id", conversation},
                         {"peer", {{"id", 100 + conversation}, {"profile_name", "Sara"}}},
                         {"is_friend", true},
                         {"unread_count", 2},
                         {"last_message", Message("b", 100 + conversation)}};
        return {{"results", Json::Array({entry})},
                {"has_more", hasMore},
                {"next", {{"updated_after", "t"}, {"after_id", std::to_string(conversation)}}}};
    }
    // Builds the room by hand, so a chat can be opened without loading the inbox first. Calling it
    // again after CloseConversation shows what was kept of the conversation.
    SocialDirectChatController& OpenConversation() {
        ChatCache room("103", "Sara");
        room.conversationId = 3;
        return service->OpenConversation(room);
    }
    // Goes in through the socket, so the whole service sees the event. Tests that call Apply on a
    // controller reach that one chat alone.
    void Arrive(const std::string& type, const Json& message) {
        const Json event{{"type", type}, {"conversation_id", 3}, {"message", message}};
        service->Socket.ChatEventReceived.Raise(engine::FromJson<DirectChatEvent>(event));
    }

    // Must stand before the service, which is built with a reference to it and, being declared
    // later, is destroyed first.
    engine::Own<ChatManager> rooms = engine::Make<ChatManager>();
    engine::Own<DirectChatService> service = engine::Make<DirectChatService>(*rooms);
};

// One chat is used for all the cases, so each must use up its queued refusals exactly; one left
// over would answer the next case's first request.
TEST_F(DirectChat, ASendIsRetriedOnlyWhereThatCanHelp) {
    struct Case {
        std::vector<std::pair<int, std::string>> refusals;
        std::size_t requests;
        bool confirmed;
    };
    const std::pair<int, std::string> busy{503, ""}, conflict{409, "client_msg_id_conflict"};
    // A busy server or a 429 is tried up to four times in all: three refusals still end in
    // success, a fourth ends the send. A conflict over the client id gets one more try. Other
    // refusals, such as a missing reply target, would be the same again and get none.
    const std::vector<Case> cases{
        {{busy, {429, ""}, busy}, 4, true}, {{busy, busy, busy, busy}, 4, false},   {{conflict}, 2, true},
        {{conflict, conflict}, 2, false},   {{{400, "reply_not_found"}}, 1, false}, {{{403, "not_friends"}}, 1, false}};
    auto& chat = OpenConversation();
    for (const Case& test : cases) {
        http.calls.clear();
        // The id grows with the timeline, so the answer of one case is not taken for a message
        // confirmed in an earlier one.
        http.On("POST", kMessages, Message("m" + std::to_string(chat.Session.Timeline().size()), 7));
        for (const auto& [status, code] : test.refusals)
            http.Once("POST", kMessages, {{"code", code}}, status);
        Await(chat.SendTextAsync("hi"));
        EXPECT_EQ(http.Count("POST", kMessages), test.requests);
        EXPECT_EQ(chat.Session.Timeline().back().ServerMessageId.has_value(), test.confirmed);
    }
    // Relies on not_friends being the last case in the table; the explanation then begins with the
    // peer's name as the room gave it.
    EXPECT_TRUE(chat.ReadOnlyExplanation().starts_with("Sara "));
}

TEST_F(DirectChat, ALongTextShowsAtOnceAndGoesOutInOrderAfterTheScreenHasClosed) {
    auto& chat = OpenConversation();
    chat.Apply({.type = "message_created",
                .conversation_id = 3,
                .message = engine::FromJson<DirectChatMessageDto>(Message("a", 103))});
    // The reply belongs to the first part alone, which the list of sent texts below makes visible.
    ASSERT_TRUE(chat.BeginReply("a"));
    http.Once("POST", kMessages, {{"code", "busy"}}, 503);
    const auto sending = chat.SendLongTextAsync("aaabbbc", 3);
    // The message "a" and the parts "aaa", "bbb" and "c" make four, and they are there before any
    // request has been answered.
    EXPECT_EQ(chat.Session.Timeline().size(), 4u);
    service->CloseConversation(3);
    Await(sending);

    Texts sent;
    for (const auto& call : http.calls)
        if (call.path == kMessages) sent.push_back(call.Body().Get("body", "") + call.Body().Get("reply_to_id", ""));
    // Each entry is the body followed by the reply id. "aaa" with reply "a" gives "aaaa", twice
    // because of the 503, and "bbb" goes out only after that repeat, without a reply.
    EXPECT_EQ(sent, (Texts{"aaaa", "aaaa", "bbb", "c"}));
}

TEST_F(DirectChat, OfALongTextNothingFollowsAPartThatFailed) {
    auto& chat = OpenConversation();
    http.On("POST", kMessages, Message("a", 7));
    http.Once("POST", kMessages, {{"code", "invalid"}}, 400);
    // Both sends start before any answer. They share one queue, so waiting for the second covers
    // the first as well.
    const auto sending = chat.SendLongTextAsync("aaabbbc", 3), next = chat.SendTextAsync("another");
    Await(next);
    // One request is "aaa", refused with a 400 and therefore not repeated, the other is "another".
    // A failed part holds back the rest of its own text but not a separate message.
    EXPECT_EQ(http.Count("POST", kMessages), 2u);
    EXPECT_EQ(http.Last("POST", kMessages).Body()["body"], Json("another"));
    // Unsent parts come back one per call, oldest first. The field is emptied after each to make
    // room for the next.
    for (const char* part : {"aaa", "bbb", "c"}) {
        chat.ReturnUnsentText();
        EXPECT_EQ(chat.Written(), part);
        chat.Write("");
    }
}

TEST_F(DirectChat, EveryBatchIsDeletedAlthoughTheChatWasLeft) {
    const std::string kHide = std::string(kMessages) + "hide/";
    auto& chat = OpenConversation();
    DirectChatMessages messages;
    for (const char* id : {"a", "b", "c"})
        messages.push_back(engine::FromJson<DirectChatMessageDto>(Message(id, 103)));
    chat.ShowKept(messages);
    // The delay keeps an answer outstanding while the chat is closed and the service stopped
    // below.
    http.On("POST", kHide, {.body = "{}", .delay = 1});
    // With a limit of one, three messages need three requests, so a deletion that ended with the
    // chat would show in the count.
    chat.Configure({.hide_batch_limit = 1});
    const auto deleting = chat.FinishDeletingAsync(chat.Session.Timeline(), false);
    service->CloseConversation(3);
    service->Stop();
    Await(deleting);
    Settle(3);
    EXPECT_EQ(http.Count("POST", kHide), 3u);
}

TEST_F(DirectChat, AMessageThatComesWhileTheNewestPageIsOutStays) {
    auto& chat = OpenConversation();
    // This page was put together before "b" existed. Loading it has to merge with the timeline,
    // since replacing the timeline would lose "b".
    http.On("GET", kMessages, {.body = Json{{"results", Json::Array({Message("a", 103)})}}.Text(), .delay = 1});
    const auto loading = chat.LoadNewestAsync();
    chat.Apply({.type = "message_created",
                .conversation_id = 3,
                .message = engine::FromJson<DirectChatMessageDto>(Message("b", 103))});
    Await(loading);
    EXPECT_TRUE(chat.FindConfirmed("a"));
    EXPECT_TRUE(chat.FindConfirmed("b"));
    service->CloseConversation(3);
    EXPECT_EQ(OpenConversation().Session.Timeline().size(), 2u);  // before any response
}

TEST_F(DirectChat, NothingIsReadBeforeWhatWasMissedHasComeNorInTheBackground) {
    auto& chat = OpenConversation();
    // The chat counts as visible throughout, so what holds back the receipt is first the missing
    // page and later the paused app.
    chat.isOnScreen = [] { return true; };
    const auto arrive = [&](const char* id) {
        chat.Apply({.type = "message_created",
                    .conversation_id = 3,
                    .message = engine::FromJson<DirectChatMessageDto>(Message(id, 103))});
    };
    // Pages list the newest message first, hence "b" before "a".
    http.On("GET", kMessages, {{"results", Json::Array({Message("b", 103), Message("a", 103)})}});
    for (int failures = 0; failures < 2; ++failures)
        http.Once("GET", kMessages, {{"code", "busy"}}, 503);
    // Finished lets the test wait for the end of a load that fails, which is what the queued 503
    // brings about.
    Await(chat.LoadNewestAsync().Finished());
    arrive("c");
    Settle(2);
    // A receipt for "c" would also cover "a" and "b", because it marks everything up to that id as
    // read. It has to wait until the missed page is in.
    EXPECT_EQ(http.Count("POST", kReceipts), 0u) << "\"a\" and \"b\" were never shown";
    Settle(5);
    EXPECT_TRUE(chat.FindConfirmed("a"));
    // By now the page has been asked for again and has come, and a single receipt up to "c" covers
    // all three messages.
    EXPECT_EQ(http.Last("POST", kReceipts).Body().Get("read_up_to", ""), "c");

    engine::App::paused.Raise(true);
    arrive("d");
    Settle(2);
    // Still the one receipt from before: "d" arrived while the app was paused. It is sent after
    // the app resumes, without a further message to set it off.
    EXPECT_EQ(http.Count("POST", kReceipts), 1u);
    engine::App::paused.Raise(false);
    Settle(2);
    EXPECT_EQ(http.Last("POST", kReceipts).Body().Get("read_up_to", ""), "d");
}

TEST_F(DirectChat, TheInboxGoesOnWhereItFailedAndCountsEachMessageOnce) {
    http.Once("GET", kInbox, FeedPage(3, true));
    // The second page cannot be parsed, so the sync fails after the first page has already been
    // taken over.
    http.Once("GET", kInbox, {.body = "<html>"});
    EXPECT_FALSE(Await(service->Inbox.SyncAsync()));
    http.Once("GET", kInbox, FeedPage(4, false));
    EXPECT_TRUE(Await(service->Inbox.SyncAsync()));
    // The second sync carries on from the cursor of the page that got through. Two conversations
    // with two unread messages each give 4.
    EXPECT_EQ(http.Last("GET", kInbox).query, "updated_after=t&after_id=3");
    EXPECT_EQ(service->TotalUnread(), 4);

    // The first "c" counts and makes 5. Its repeat is a duplicate, and "a" is older than the
    // newest message, so neither changes the number or the preview.
    for (const char* id : {"c", "c", "a"})
        Arrive("message_created", Message(id, 103));
    EXPECT_EQ(service->TotalUnread(), 5);
    EXPECT_EQ(rooms->FindChat("103")->lastMessage.message, "text c");
    // Writing in a conversation implies having read it: the three unread messages of conversation
    // 3 go, and the two of conversation 4 stay.
    Arrive("message_created", Message("d", 7));
    EXPECT_EQ(service->TotalUnread(), 2);
    OpenConversation();
    Arrive("message_created", Message("e", 103));
    EXPECT_EQ(service->TotalUnread(), 2) << "it is being read";
    service->CloseConversation(3);
    Arrive("message_created", Message("f", 103));
    EXPECT_EQ(service->TotalUnread(), 3);

    // After a change of account the rooms and the cursor belong to somebody else. The sync has to
    // drop both and begin at the epoch.
    foundation::SetData<foundation::ID>("8");
    Await(service->Inbox.SyncAsync());
    EXPECT_TRUE(rooms->chatList.empty());
    EXPECT_TRUE(http.Last("GET", kInbox).query.starts_with("updated_after=1970"));
}

// Stopped first so that the scripts below meet a fresh Start, with no list loaded yet.
TEST_F(DirectChat, TheUnreadNumberStaysWhenTheFirstListOfANewPhoneFails) {
    service->Stop();
    http.On("GET", std::string(kInbox) + "summary/", {{"total_unread", 3}});
    http.Once("GET", std::string(kInbox) + "summary/", {{"code", "busy"}}, 503);
    http.Once("GET", kInbox, {{"code", "busy"}}, 503);
    service->Start();
    Settle(3);
    EXPECT_FALSE(Await(service->Inbox.SyncAsync()));
    // The 3 comes from the summary, which was repeated after its 503. Adding up the empty room
    // list would give 0, so a failed list must not replace the number.
    EXPECT_EQ(service->TotalUnread(), 3);
}

TEST_F(DirectChat, ALatePageOfTheListHidesNoNewerMessage) {
    http.On("GET", kInbox, FeedPage(3, false));
    Await(service->Inbox.SyncAsync());
    // This answer takes two seconds and still names "b" as the last message, while "c" arrives in
    // the meantime.
    http.Once("GET", kInbox, {.body = FeedPage(3, false).Text(), .delay = 2});
    const auto syncing = service->Inbox.SyncAsync();
    Json conversation = FeedPage(3, false)["results"][0];
    conversation.Set("last_message", Message("c", 103));
    // The single conversation, if asked for, already knows "c", so the late page is the one source
    // that could bring the old preview back.
    http.On("GET", std::string(kInbox) + "3/", conversation);
    Arrive("message_created", Message("c", 103));
    Await(syncing);
    Settle();
    EXPECT_EQ(rooms->FindChat("103")->lastMessage.message, "text c");
}

TEST_F(DirectChat, ReceiptsAreMergedAndRepeatedOnlyAfterAFailure) {
    http.Once("POST", kReceipts, {{"code", "busy"}}, 503);
    // Each round offers the same marks. They go out together, and "a" is swallowed by "b" because
    // a read mark does not move backwards.
    for (int round = 0; round < 3; ++round) {
        service->Receipts.MarkDelivered(3, "c");
        service->Receipts.MarkRead(3, "b");
        service->Receipts.MarkRead(3, "a");
        Settle(2);
    }
    // The refused request and one repeat. After that success the marks of a further round bring
    // nothing new and cost no request.
    EXPECT_EQ(http.Count("POST", kReceipts), 2u);
    EXPECT_EQ(http.Last("POST", kReceipts).Body(), (Json{{"delivered_up_to", "c"}, {"read_up_to", "b"}}));
}

TEST_F(DirectChat, WhatWasWrittenStillGoesOutAfterThePageWasLeft) {
    auto& chat = OpenConversation();
    http.Once("POST", kMessages, {{"code", "busy"}}, 503);
    http.On("POST", kMessages, Message("a", 7));
    const auto first = chat.SendTextAsync("hiccup"), second = chat.SendTextAsync("queued");
    service->CloseConversation(3);
    service->Stop();
    Await(second);
    // "hiccup" twice, because of the 503, and then "queued". Both were handed over before the chat
    // closed, so stopping the service does not cancel them.
    EXPECT_EQ(http.Count("POST", kMessages), 3u);

    // Replaces the standing answer, so "lost" uses up its attempts. With no chat open to take the
    // text back, it has to be there when the conversation is opened again.
    http.On("POST", kMessages, {{"code", "busy"}}, 503);
    service->Start();
    auto& again = OpenConversation();
    const auto lost = again.SendTextAsync("lost");
    service->CloseConversation(3);
    service->Stop();
    Await(lost);
    OpenConversation().ReturnUnsentText();
    EXPECT_EQ(OpenConversation().Written(), "lost");
}

TEST_F(DirectChat, TheLastReactionIsTheOneThatCounts) {
    auto& chat = OpenConversation();
    chat.ShowKept({engine::FromJson<DirectChatMessageDto>(Message("a", 103))});
    const std::string path = std::string(kMessages) + "a/reaction/";
    // The delay keeps "heart" on its way while "laugh" is chosen.
    http.On("PUT", path, {.body = "{}", .delay = 1});
    const auto heart = chat.ReactAsync("a", "heart"), laugh = chat.ReactAsync("a", "laugh");
    // Waiting for the first call is enough, as it is expected to end only after the later choice
    // has been sent too.
    Await(heart);
    EXPECT_EQ(http.Count("PUT", path), 2u);
    EXPECT_EQ(http.Last("PUT", path).Body()["reaction_type"], Json("laugh"));
    EXPECT_EQ(chat.FindConfirmed("a")->Reactions.Mine, "laugh");
}

TEST_F(DirectChat, AnAnswerThatWasOvertakenIsAskedForAgain) {
    const std::string path = std::string(kInbox) + "3/";
    Json conversation = FeedPage(3, false)["results"][0];
    http.On("GET", kInbox, FeedPage(3, false));
    Await(service->Inbox.SyncAsync());

    // The text is taken before "muted" is set below, so this slow answer carries the state from
    // before the change.
    http.Once("GET", path, {.body = conversation.Text(), .delay = 2});
    const auto refreshing = service->Inbox.RefreshAsync(3);
    conversation.Set("muted", true);
    http.On("POST", path + "mute/", conversation);
    http.On("GET", path, conversation);
    Await(service->SetMutedAsync(3, true));
    Await(refreshing);
    EXPECT_TRUE(rooms->FindChat("103")->muted);
    // The slow answer was overtaken by the mute and may not be applied. A second request fetches
    // the state that holds now.
    EXPECT_EQ(http.Count("GET", path), 2u);
}

TEST_F(DirectChat, AFloodOfEventsAsksTheServerOnlyNowAndThen) {
    const std::string path = std::string(kInbox) + "3/";
    http.On("GET", path, FeedPage(3, false)["results"][0]);
    // Without a message in the event, and with the conversation not yet in the list, the inbox has
    // to ask the server what is new.
    const DirectChatEvent news{.type = DirectChatEvent::MessageCreated, .conversation_id = 3};
    for (int i = 0; i < 200; ++i)
        service->Inbox.ApplyAsync(news).Forget();
    loop.Run(5, 0.1);
    EXPECT_TRUE(rooms->FindChat("103"));
    // Two hundred events share a few requests, yet the room must still turn up, so dropping the
    // events altogether would fail as well.
    EXPECT_LE(http.Count("GET", path), 4u);
}

TEST_F(DirectChat, WhatWasDoneThoughItsAnswerIsLostIsNoFailure) {
    auto& chat = OpenConversation();
    chat.ShowKept({engine::FromJson<DirectChatMessageDto>(Message("a", 7))});
    const std::string path = std::string(kMessages) + "a/";
    // The 502 leaves open whether the deletion took place. When the repeat says that the message
    // is not found, the goal is reached, and the message leaves the timeline.
    http.Once("DELETE", path, {.status = 502});
    http.On("DELETE", path, {{"code", "message_not_found"}}, 404);
    Await(chat.DeleteAsync(*chat.FindConfirmed("a")));
    EXPECT_FALSE(chat.FindConfirmed("a"));
}

TEST_F(DirectChat, AStoppedChatSendsNothingAndARefusalTurnsItsFeatureOff) {
    auto& chat = OpenConversation();
    http.Once("POST", kMessages, {{"code", "stickers_disabled"}}, 403);
    Await(chat.SendStickerAsync(0, "sticker_fox", "fox"));
    EXPECT_EQ(http.Last("POST", kMessages).Body()["sticker_id"], Json("sticker_fox"));
    // The refusal code is remembered in the configuration, so a feature the server has switched
    // off is not offered again.
    EXPECT_FALSE(service->Configuration.Current.stickers_enabled);

    service->Stop();
    Await(chat.SendTextAsync("hi"));
    // The one request is the sticker from above. A send begun after Stop fails at once, unlike one
    // that was already queued when the service stopped.
    EXPECT_EQ(http.Count("POST", kMessages), 1u);
    EXPECT_EQ(chat.Session.Timeline().back().DeliveryState, chat::ChatMessageDeliveryState::Failed);
}

TEST_F(DirectChat, ARefusedSocketWaitsLongerEachTimeUntilItIsGreetedOrClosed) {
    test::FakeSocketIo sockets;
    int opened = 0;
    // The address is asked for at each opening, which makes this counter a count of connection
    // attempts.
    const auto address = [&] {
        ++opened;
        return std::string("https://chat.example");
    };
    const auto socket = engine::Make<DirectChatSocket>(DirectChatSocket::TextProvider(rooms.get(), address),
                                                       DirectChatSocket::TextProvider());
    // Looks half a second before and half a second after the expected moment, so a retry that is
    // early, late or doubled is noticed.
    const auto expectRetryAfter = [&](double seconds) {
        const int before = opened;
        sockets.Last().Refuse("no");
        Settle(seconds - 0.5);
        EXPECT_EQ(opened, before) << seconds;
        Settle(1);
        EXPECT_EQ(opened, before + 1) << seconds;
    };
    socket->OpenAsync();
    // The wait doubles from 2 seconds and is capped: after 16 comes 30 instead of 32, and it stays
    // there.
    for (const double seconds : {2, 4, 8, 16, 30, 30})
        expectRetryAfter(seconds);
    sockets.Last().Accept();
    // The greeting ends the series of failures, so the next refusal waits 2 seconds again and not
    // 30.
    sockets.Last().Push("connected", {{"data", 7}});
    Settle();
    expectRetryAfter(2);

    sockets.Last().Accept();
    const int before = opened;
    sockets.Last().Lose("io server disconnect");
    // Asks for a new look right after the loss, which opens the socket without waiting. The four
    // seconds that follow would let a leftover retry timer open a second one.
    foundation::Raise(foundation::LookAgain());
    Settle(4);
    EXPECT_EQ(opened, before + 1) << "at once, and no second time";

    sockets.Last().Refuse("no");
    Settle();
    socket->Close();
    // Longer than the longest wait of 30 seconds, so a retry that survived Close would have fired
    // by now.
    Settle(40);
    EXPECT_TRUE(sockets.links.empty());
    TakeErrors();
}

TEST_F(DirectChat, TypingIsThrottledAndThePeersExpires) {
    Texts signals;
    DirectChatTyping typing(3, 103,
                            {rooms.get(), [&](const std::string& name, const Json&) { signals.push_back(name); }});
    // Events count only when they come from the peer. The next line shows that a conversation id
    // may also arrive as text.
    EXPECT_FALSE(typing.Apply("typing_start", {{"conversation_id", 3}, {"user_id", 104}}));
    EXPECT_TRUE(typing.Apply("typing_start", {{"conversation_id", "3"}, {"user_id", 103}}));
    // The text changes once a second up to second 10, yet that gives three start signals instead
    // of eleven, and one stop after the pause. The peer's sign, received once, is gone after five
    // seconds; second 5 itself is left open as the border.
    for (int second = 0; second < 16; ++second) {
        if (second <= 10) typing.TextChanged("a");
        typing.Tick();
        if (second != 5) EXPECT_EQ(typing.IsPeerTyping(), second < 5);
        Settle(1);
    }
    EXPECT_EQ(signals, (Texts{"typing_start", "typing_start", "typing_start", "typing_stop"}));
}

TEST_F(DirectChat, PresenceIsReadFromEveryLayout) {
    using chat::DirectChatPresence;
    // The id may stand under several names, as number or text, or be the key of a map, and the
    // entry may be wrapped or in a list with other players. In the last layout the entry for 3
    // must be passed over.
    for (const char* online :
         {R"({"player_id":7,"online":true})", R"({"user_id":"7","is_online":"True"})", R"({"id":7,"status":"online"})",
          R"({"7":{"online":true}})", R"({"data":{"results":{"7":true}}})",
          R"([{"id":3,"online":false},{"id":7,"online":true}])"})
        EXPECT_TRUE(DirectChatPresence::TryRead(Json::Parse(online), 7).value().online) << online;
    // An unknown status, a number as flag or an entry for another player gives no result, which is
    // different from reading the player as offline.
    for (const char* unread : {R"({"id":7,"status":"away"})", R"({"id":7,"online":1})", R"({"8":true})", "7", "null"})
        EXPECT_FALSE(DirectChatPresence::TryRead(Json::Parse(unread), 7)) << unread;
    const auto now = DirectChatNow();
    EXPECT_EQ(DirectChatPresence::Describe({false, now - std::chrono::hours(30)}, now), "آخرین بازدید دیروز");
}

TEST_F(DirectChat, LivePresenceOverlaysTheFriendsButForThoseInAMatch) {
    using Entry = SocialUsersDataStructure;
    SocialUsers friends{{.profile = {.ID = 1}, .serverStatus = Entry::kOffline},
                        {.profile = {.ID = 2}, .serverStatus = Entry::kInMatch},
                        {.profile = {.ID = 3}, .serverStatus = Entry::kOnline}};
    const auto shown = [&] {
        service->OverlayPresence(friends);
        return std::vector{friends[0].status, friends[1].status, friends[2].status};
    };
    int changes = 0;
    service->presenceChanged.Add(rooms.get(), [&] { ++changes; });
    // Friend 3 is left out on purpose, to see what the snapshot does to somebody who is not
    // watched.
    service->WatchPresence({1, 2});
    const Json snapshot{{"1", true}, {"2", false}, {"3", false}};
    for (int repeat = 0; repeat < 2; ++repeat)
        service->Socket.EventReceived.Raise("chat_presence_snapshot", snapshot);
    // The second snapshot equals the first, so listeners hear of one change.
    EXPECT_EQ(changes, 1);
    // Friend 1 turns from offline to online. Friend 2 stays in the match although the snapshot
    // says offline, and friend 3, who is not watched, keeps the server's status.
    EXPECT_EQ(shown(), (std::vector{1, 2, 1}));
    service->Socket.Disconnected.Raise();
    // Without a connection the live values are worthless, so friend 1 falls back to offline as the
    // server reported.
    EXPECT_EQ(shown(), (std::vector{0, 2, 1}));
}

TEST_F(DirectChat, ADenialIsRepeatedOnceAndSilenceEndsInAFailure) {
    const std::string mute = "/api/chat/conversations/3/mute/";
    const Json denial{{"code", "permission_denied"}};
    http.Once("POST", mute, denial, 403);
    EXPECT_TRUE(Await(service->SetMutedAsync(3, true)));
    http.On("POST", mute, denial, 403);
    EXPECT_FALSE(Await(service->SetMutedAsync(3, true)));
    // Two calls with two requests each: the first succeeds on its repeat, the second is denied
    // twice and gives up.
    EXPECT_EQ(http.Count("POST", mute), 4u);

    // Answers this slow never arrive in time, so the call must end through its own limits, within
    // the time allowed below.
    http.On("POST", mute, {.body = "{}", .delay = 60});
    const auto muting = service->SetMutedAsync(3, true);
    Settle(130);  // four attempts
    ASSERT_TRUE(muting.Done());
    EXPECT_FALSE(Await(muting));
    TakeErrors();
}

TEST_F(DirectChat, AConversationWithADeletedAccountIsReadOnly) {
    service->Inbox.Accept(engine::FromJson<DirectChatConversationDto>(
        Json{{"id", 3}, {"is_friend", true}, {"last_message", Message("a", 103)}}));
    // Without a peer there is no player id to file the room under, so it gets the negated
    // conversation id. It also counts as no friend, whatever is_friend says.
    const ChatRoom room = rooms->FindChat("-3");
    ASSERT_TRUE(room);
    ASSERT_TRUE(room->peerDeleted);
    ASSERT_FALSE(room->isFriend);
    auto& chat = service->OpenConversation(*room);
    chat.SetConversationState({.isFriend = room->isFriend, .peerDeleted = room->peerDeleted});
    Await(chat.SendTextAsync("hi"));
    EXPECT_EQ(http.Count("POST", kMessages), 0u);
    EXPECT_TRUE(Shows("این حساب حذف شده است."));
}

TEST_F(DirectChat, AConversationTellsWhoEndedTheFriendship) {
    const auto upsert = [&](bool isFriend) {
        service->Inbox.Accept(engine::FromJson<DirectChatConversationDto>(
            Json{{"id", 3}, {"is_friend", isFriend}, {"peer", {{"id", 103}, {"profile_name", "Ali"}}}}));
        return rooms->FindChat("103");
    };
    for (const bool iEndedIt : {false, true}) {
        // The flag is set after the friendship has been restored and must survive the next update
        // from the server, which does not carry it.
        upsert(true)->iEndedFriendship = iEndedIt;
        const ChatRoom room = upsert(false);
        auto& chat = service->OpenConversation(*room);
        chat.SetConversationState({.isFriend = room->isFriend, .iEndedFriendship = room->iEndedFriendship});
        // The searched words mean "you" as the object of the sentence, which appear when the peer
        // has removed the player.
        const bool blamesThePeer = chat.ReadOnlyExplanation().find("شما را") != std::string::npos;
        EXPECT_EQ(blamesThePeer, !iEndedIt) << chat.ReadOnlyExplanation();
    }
}

TEST_F(DirectChat, TheOlderHistoryNamesTheOtherSide) {
    const RequestToLoadOlderMessages query("103", "", RequestToLoadOlderMessages::directions::previous, 21);
    // The opponent is whichever side is not player 7: the receiver of "a" and the sender of "b".
    // The name stands in the first entry only and has to be kept.
    http.Once("GET", "/api/social/chat/list", Json::Parse(R"({"total_docs": 9, "result": [
        {"id": "a", "sender": {"id": 7}, "receiver": {"id": 103, "profile_name": "Sara"}},
        {"id": "b", "sender": {"id": 103}, "receiver": {"id": 7}}]})"));
    const auto history = Await(ListChats(query));
    ASSERT_TRUE(history);
    ASSERT_EQ(history->chatMessages.size(), 2u);
    EXPECT_EQ(history->opponent + history->opponentName, "103Sara");
    EXPECT_EQ(history->chatMessages[0].isMyMessage, true);
    EXPECT_EQ(history->chatMessages[1].isMyMessage, false);

    http.Once("GET", "/api/social/chat/list", Json::Object(), 500);
    EXPECT_FALSE(Await(ListChats(query)));
    TakeErrors();
}

TEST_F(DirectChat, ChunksEndAfterSpacesAndSplitNoCharacter) {
    EXPECT_EQ(DirectChatTextChunks::Split("abc defgh", 5), (Texts{"abc ", "defgh"}));
    // A break after the space would leave two of five characters, too short a piece, so the text
    // is cut at the limit. In the next case the space leaves three, which is enough.
    EXPECT_EQ(DirectChatTextChunks::Split("a bcdefgh", 5), (Texts{"a bcd", "efgh"}));
    EXPECT_EQ(DirectChatTextChunks::Split("ab cdefgh", 5), (Texts{"ab ", "cdefg", "h"}));
    // The limit counts characters and not bytes, so the emoji is one and shares its piece with a
    // letter. A text of spaces alone gives no piece at all.
    EXPECT_EQ(DirectChatTextChunks::Split("😀سلام", 2), (Texts{"😀س", "لا", "م"}));
    EXPECT_EQ(DirectChatTextChunks::Split("   ", 2), Texts());
}

TEST_F(DirectChat, OlderRowsArePooledAndReportOnlyAfterTheConfirmation) {
    ChatMessagePools pools(*screen);
    std::vector<engine::Ref<engine::Node>> rows;
    for (const char* id : {"1", "2", "3"}) {
        engine::Node& row = *rows.emplace_back(&pools.RentMessage("SocialChatMessageView", *screen));
        // The row was added just before, so a size of 1 marks the first row, and that one alone
        // shows a conflict.
        row.Find<BaseChatMessageView>()->Setup(
            {{.id = id, .message = "سلام"}, /*isRead=*/false, /*conflict=*/rows.size() == 1});
    }
    // Leaves the newest row in view. The first is destroyed instead of pooled, so its altered look
    // cannot turn up on another message, and the second goes to the pool.
    pools.TrimMessages(1);
    Picture("older_row");
    EXPECT_FALSE(rows[0]);  // it showed a conflict

    http.On("POST", "/api/social/chat/3/report/", {.status = 500});
    // The row with id 3 is the one left, so the tap and the report address belong to it. Nothing
    // is sent until the confirmation.
    Tap("ReportBtn");
    EXPECT_EQ(http.Count("POST", "/api/social/chat/3/report/"), 0u);
    Tap("confirm");
    EXPECT_TRUE(Shows("خطا در برقراری ارتباط با سرور"));
    EXPECT_EQ(&pools.RentMessage("SocialChatMessageView", *screen), rows[1].Get());
}

}  // namespace
}  // namespace social
