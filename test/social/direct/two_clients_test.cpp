#include "practice/social/friends.h"
#include "social/direct/conversation/social_direct_chat_controller.h"
#include "social/direct/service/direct_chat_socket.h"
#include "test/support/account_test.h"
#include "test/support/practice_server.h"

namespace social {
namespace {

using engine::Json;
using engine::Task;
using Texts = std::vector<std::string>;

/// One player's link to the practice server, which loses some requests and some responses.
struct LossyApi final : DirectChatApi {
    LossyApi(test::PracticeServer& server, std::string token) : server(server), token(std::move(token)) {}

    Task<std::string> Send(Method method, std::string path, Json body) override {
        if (isCut || IsLost()) throw ToException(0, "the request was lost");
        engine::Completion<engine::HttpResponse> arrival;
        server.network.Send({.method = engine::EnumName(method),
                             .url = server.Address() + "/api/chat/" + path,
                             .headers = {{"Authorization", "Bearer " + token}},
                             .body = body.Text()},
                            {this, [arrival](const engine::HttpResponse& response) { arrival.Set(response); }});
        const auto response = co_await arrival.Result();
        if (isCut || IsLost()) throw ToException(0, "the response was lost");
        if (!response.Ok()) throw ToException(response.status, response.body);
        co_return response.body;
    }
    bool IsLost() { return int(chance() % 100) < lossPercent; }

    test::PracticeServer& server;
    std::string token;
    std::mt19937 chance{7};
    int lossPercent = 0;
    bool isCut = false;
};

/// A running game with one conversation open, wired as the screen wires it.
struct ChatClient final : chat::ChatObject {
    ChatClient(test::PracticeServer& server, const Json& player, int conversationId)
        : api(server, player["credentials"]["access"].String()),
          chat(conversationId, {.me = {int(player["id"].Int()), "me"}}, api, receipts) {
        chat.isOnScreen = [] { return true; };
        socket.ChatEventReceived.Add(&chat, &SocialDirectChatController::Apply);
        socket.ResyncRequired.Add(this, [this] { WarnOnFailure(chat.CatchUpAsync(), "not caught up").Forget(); });
        socket.OpenAsync();
    }
    Texts Shown(chat::ChatMessageDeliveryState state = chat::ChatMessageDeliveryState::Confirmed) const {
        Texts texts;
        for (const auto& message : chat.Session.Timeline())
            if (message.DeliveryState == state) texts.push_back(message.AsText()->Text);
        return texts;
    }
    std::string IdOf(std::size_t index) const { return chat.Session.Timeline().at(index).ServerMessageId->Value; }

    LossyApi api;
    DirectChatReceipts receipts{api};
    DirectChatSocket socket{{this, [this] { return api.server.Address(); }}, {this, [this] { return api.token; }}};
    SocialDirectChatController chat;
};

class TwoClients : public test::AccountTest {
protected:
    TwoClients() {
        practice::RequestFriendship(server, saraAccount["id"].Int(), aliAccount["id"].Int());
        practice::RequestFriendship(server, aliAccount["id"].Int(), saraAccount["id"].Int());
        LossyApi api(server, saraAccount["credentials"]["access"].String());
        conversationId = Await(api.OpenConversationAsync(int(aliAccount["id"].Int())))->id;
        sara = Start(saraAccount);
        ali = Start(aliAccount);
        test::RunFor(1);
    }
    engine::Own<ChatClient> Start(const Json& account) {
        return engine::Make<ChatClient>(server, account, conversationId);
    }
    template <class T> T Await(const Task<T>& task) {
        EXPECT_TRUE(RunUntil([&] { return task.Done(); }, 60));
        return task.await_resume();
    }
    template <class T> std::string RefusalOf(const Task<T>& task) {
        try {
            Await(task);
        } catch (const DirectChatApiException& refusal) {
            return refusal.Code;
        }
        return "accepted";
    }
    Texts Stored() {
        Texts texts;
        for (auto& row : server.store.Run("SELECT body FROM direct_messages WHERE conversation = ? AND NOT deleted"
                                          " ORDER BY id",
                                          {conversationId}))
            texts.push_back(row[0].String());
        return texts;
    }

    test::PracticeServer server;
    const Json saraAccount = server.SignUp("a"), aliAccount = server.SignUp("b");
    int conversationId = 0;
    engine::Own<ChatClient> sara, ali;
};

TEST_F(TwoClients, AThousandMessagesStandOnceAndInOrderWhileLinksFail) {
    constexpr int kEach = 500, kKilledAt = 300;
    constexpr double kFrame = 0.1;
    using enum chat::ChatMessageDeliveryState;
    sara->api.lossPercent = 8;
    ali->api.lossPercent = 8;
    for (int number = 0; number < kEach; ++number) {
        sara->chat.SendTextAsync("s" + std::to_string(1000 + number)).Forget();
        ali->chat.SendTextAsync("a" + std::to_string(1000 + number)).Forget();
        test::RunFor(0.8, kFrame);
        sara->api.isCut = number >= 100 && number < 130;  // for longer than the retries last
        server.network.SetOnline(number % 90 != 50);
        if (number % 70 == 20) ali->socket.Close();
        if (number % 70 == 30) ali->socket.OpenAsync();
        if (number == kKilledAt) ali = Start(aliAccount);
    }
    sara->api.lossPercent = 0;
    ali->api.lossPercent = 0;
    test::RunFor(120, kFrame);
    server.network.SetOnline(false);
    test::RunFor(1, kFrame);
    server.network.SetOnline(true);
    test::RunFor(40, kFrame);

    const Texts stored = Stored();
    EXPECT_GT(stored.size(), 950u);
    for (const char sender : {'s', 'a'}) {
        Texts sent;
        std::ranges::copy_if(stored, std::back_inserter(sent), [&](auto& text) { return text[0] == sender; });
        EXPECT_EQ(std::ranges::adjacent_find(sent, std::greater_equal()), sent.end()) << "twice, or out of order";
    }
    const Texts newest = sara->Shown(), afterRestart = ali->Shown();
    ASSERT_GT(newest.size(), SocialDirectChatController::MaxTimelineItems - 20u);
    EXPECT_EQ(newest, Texts(stored.end() - std::ssize(newest), stored.end()));
    ASSERT_GT(afterRestart.size(), 2u * (kEach - kKilledAt) - 10);
    EXPECT_EQ(afterRestart, Texts(stored.end() - std::ssize(afterRestart), stored.end()));

    Texts lost;
    for (int number = 0; number < kEach; ++number)
        if (const std::string text = "s" + std::to_string(1000 + number); !std::ranges::count(stored, text))
            lost.push_back(text);
    EXPECT_FALSE(lost.empty());
    EXPECT_EQ(sara->Shown(Failed), lost);
    EXPECT_EQ(sara->Shown(Pending), Texts());
}

TEST_F(TwoClients, WhatChangedWhileASocketWasDownIsCaughtUp) {
    for (int number = 0; number < 40; ++number)
        Await(sara->chat.SendTextAsync("m" + std::to_string(number)));
    ali = Start(aliAccount);  // has the newest 30
    test::RunFor(2);
    EXPECT_EQ(sara->chat.ReceiptOf(sara->chat.Session.Timeline().back()), chat::ChatMessageReceipt::Read);

    ali->socket.Close();
    for (const std::size_t index : {0, 39}) {
        ASSERT_TRUE(sara->chat.BeginEditing(sara->IdOf(index)));
        Await(sara->chat.SubmitEditAsync("edited"));
    }
    Await(sara->chat.ReactAsync(sara->IdOf(39), "heart"));
    Await(sara->chat.DeleteForEveryoneAsync({sara->IdOf(20), sara->IdOf(21), sara->IdOf(20)}, 1));
    ali->socket.OpenAsync();
    ASSERT_TRUE(RunUntil([&] { return ali->socket.IsConnected(); }));
    test::RunFor(1);

    const Texts stored = Stored();
    EXPECT_EQ(ali->Shown(), Texts(stored.begin() + 10, stored.end()));  // the old edit has not come to the end
    const auto& last = ali->chat.Session.Timeline().back();
    EXPECT_TRUE(last.IsEdited);
    EXPECT_EQ(last.Reactions, chat::ChatMessageReactions({{"heart", 1}}, ""));
}

TEST_F(TwoClients, AQuoteFarBackLoadsItsPageWithoutHidingAGap) {
    for (int number = 0; number < 100; ++number)
        Await(sara->chat.SendTextAsync("m" + std::to_string(number)));
    ali = Start(aliAccount);
    test::RunFor(1);
    ASSERT_TRUE(Await(ali->chat.EnsureReplyTargetAsync(sara->IdOf(3))));
    for (int pages = 0; pages < 10 && ali->chat.Session.HasNewerMessagesAvailable(); ++pages)
        Await(ali->chat.LoadPageAsync(*ali->chat.Session.TryGetNewestConfirmedMessageId(),
                                      chat::ChatHistoryDirection::Next));
    const Texts stored = Stored();
    EXPECT_EQ(ali->Shown(), Texts(stored.begin() + 3, stored.end()));
}

TEST_F(TwoClients, TheInboxAlsoComesByPages) {
    const auto all = Await(sara->api.GetConversationsAsync({100}))->results;
    ASSERT_GT(all.size(), 2u);
    std::vector<int> ids;
    std::string cursor;
    do {
        const auto page = Await(sara->api.GetConversationsAsync({.limit = 2, .cursor = cursor, .ascending = true}));
        for (const auto& conversation : page->results)
            ids.insert(ids.begin(), conversation.id);
        cursor = page->next;
    } while (!cursor.empty() && ids.size() <= all.size());
    EXPECT_TRUE(std::ranges::equal(ids, all, {}, {}, &DirectChatConversationDto::id));
}

TEST_F(TwoClients, TheServerChecksEveryRight) {
    Await(sara->chat.SendTextAsync("private"));
    const std::string id = sara->IdOf(0);
    const DirectChatOutgoingMessage text{"one", "text", "hello"};
    LossyApi stranger(server, server.SignUp("c")["credentials"]["access"].String());
    EXPECT_EQ(RefusalOf(stranger.GetMessagesAsync(conversationId, {30})), "conversation_not_found");
    EXPECT_EQ(RefusalOf(stranger.SendMessageAsync(conversationId, text)), "conversation_not_found");
    EXPECT_EQ(RefusalOf(stranger.OpenConversationAsync(int(saraAccount["id"].Int()))), "not_friends");
    const int ownConversation = Await(stranger.OpenConversationAsync(106))->id;
    EXPECT_EQ(RefusalOf(stranger.SetReactionAsync(ownConversation, id, "like")), "message_not_found");
    EXPECT_EQ(RefusalOf(stranger.SendMessageAsync(ownConversation, {"two", "text", "hi", "", "", id})),
              "reply_not_found");

    EXPECT_EQ(RefusalOf(ali->api.EditMessageAsync(conversationId, id, "forged")), "not_sender");
    EXPECT_EQ(RefusalOf(ali->api.DeleteMessagesAsync(conversationId, {id})), "not_sender");
    EXPECT_EQ(RefusalOf(ali->api.SendMessageAsync(conversationId, {"3", "sticker", "", "sticker_cry"})),
              "sticker_not_owned");
    EXPECT_EQ(RefusalOf(ali->api.SendMessageAsync(conversationId, {"4", "text", std::string(1001, 'x')})), "too_long");
    EXPECT_EQ(RefusalOf(sara->api.ReportMessageAsync(conversationId, id, "abuse", "")), "cannot_report_own");
    EXPECT_EQ(RefusalOf(ali->api.ReportMessageAsync(conversationId, id, "abuse", "")), "accepted");
    EXPECT_EQ(RefusalOf(ali->api.ReportMessageAsync(conversationId, id, "abuse", "")), "already_reported");

    Await(ali->chat.DeleteForMeAsync({id}, 0));
    EXPECT_TRUE(Await(ali->api.GetMessagesAsync(conversationId, {30}))->results.empty());
    EXPECT_EQ(sara->Shown(), Texts{"private"});
}

}  // namespace
}  // namespace social
