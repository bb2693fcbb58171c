#include "test/support/practice_server.h"

using engine::Json;

namespace {

class PracticeFriends : public test::PracticeTest {
protected:
    Reply As(const Json& player, const std::string& call, const Json& body = Json::Object()) {
        return Ask(call, call.starts_with("GET") ? Json() : body, player["credentials"]["access"].String());
    }
    int Befriend(const Json& from, const Json& to) {
        return As(from, "POST /api/player/friendship/request/", {{"zolvane_id", to["zolvane_id"]}}).status;
    }
    bool Lists(const Json& player, const Json& other) {
        const Json friends = As(player, "GET /api/social/friendship/").json;
        return std::ranges::any_of(friends.Items(), [&](const Json& card) { return card["id"] == other["id"]; });
    }
    std::string NewestRequestOf(const Json& player) {
        const Json requests = As(player, "GET /api/social/friendship/request/").json;
        return "POST /api/social/friendship/request/" + requests.Items().back()["id"].Text();
    }

    const Json sara = server.SignUp("a"), ali = server.SignUp("b"), third = server.SignUp("c");
};

TEST_F(PracticeFriends, OnlyTheAddresseeAcceptsAndBothSidesFollow) {
    EXPECT_EQ(Befriend(sara, ali), 200);
    const std::string accept = NewestRequestOf(ali) + "/accept/";
    EXPECT_EQ(As(sara, accept).status, 404);
    EXPECT_EQ(As(third, accept).status, 404);
    EXPECT_EQ(As(ali, accept).json["second_player"]["id"], sara["id"]);
    EXPECT_EQ(As(ali, accept).status, 404);
    EXPECT_TRUE(Lists(sara, ali) && Lists(ali, sara));
    EXPECT_EQ(Befriend(ali, sara), 409);

    EXPECT_EQ(As(sara, "POST /api/player/unfriend/", {{"player_id", ali["id"]}}).status, 200);
    EXPECT_FALSE(Lists(sara, ali) || Lists(ali, sara));
    EXPECT_EQ(As(ali, "POST /api/player/unfriend/", {{"player_id", sara["id"]}}).json["code"],
              Json("friendship_not_found"));
}

TEST_F(PracticeFriends, AnIgnoredRequestIsGoneAndTwoWhoAskEachOtherAreFriends) {
    Befriend(sara, ali);
    const std::string request = NewestRequestOf(ali);
    As(ali, request + "/ignore/");
    EXPECT_EQ(As(ali, request + "/accept/").status, 404);
    Befriend(sara, ali);
    Befriend(ali, sara);
    EXPECT_TRUE(Lists(sara, ali));

    server.Change("friends.json", "friend_limit", 9);
    Befriend(third, ali);
    EXPECT_EQ(As(ali, NewestRequestOf(ali) + "/accept/").json["code"], Json("you_have_reach_friend_limit"));
}

TEST_F(PracticeFriends, TheOlderChatTellsOfTheSameConversations) {
    Befriend(sara, ali);
    Befriend(ali, sara);
    const std::string chat = "/api/social/chat/", messages = "/api/chat/conversations/";
    const Json id = As(sara, "POST " + messages, {{"player_id", ali["id"]}}).json["id"];
    As(sara, "POST " + messages + id.Text() + "/messages/",
       {{"client_msg_id", "1"}, {"message_type", "text"}, {"body", "hello"}});
    const auto list = [&](const Json& player, const Json& with) {
        return As(player, "GET " + chat + "list?contact=" + with["id"].Text() + "&offset=&limit=21").json["result"];
    };
    const auto countUnread = [&] {
        int count = 0;
        const Json summary = As(ali, "GET " + chat + "summary/").json;
        for (const Json& entry : summary.Items())
            if (entry["sender"]["id"] == sara["id"]) count += entry["count"].Int();
        return count;
    };
    ASSERT_EQ(list(ali, sara).Size(), 1u);
    const Json message = list(ali, sara)[0];
    EXPECT_EQ(message["message"], Json("hello"));
    EXPECT_EQ(message["receiver"]["id"], ali["id"]);
    EXPECT_EQ(list(third, sara).Size(), 0u);
    EXPECT_EQ(countUnread(), 1);
    EXPECT_EQ(As(third, "POST " + chat + "read/", {{"messages", Json::Array({message["id"]})}}).status, 404);
    As(ali, "POST " + chat + "read/", {{"messages", Json::Array({message["id"]})}});
    EXPECT_EQ(countUnread(), 0);
    EXPECT_TRUE(list(sara, ali)[0]["is_read"].Bool());

    const std::string report = "POST " + chat + message["id"].String() + "/report/";
    EXPECT_EQ(As(ali, report).json["Chat"]["reported"]["id"], sara["id"]);
    EXPECT_EQ(As(sara, report).status, 400);
    As(ali, "DELETE " + chat + "delete_conversation/?contact=" + sara["id"].Text());
    EXPECT_EQ(list(ali, sara).Size(), 0u);
    EXPECT_EQ(list(sara, ali).Size(), 1u);
}

TEST_F(PracticeFriends, AReferralPaysBothOnce) {
    const auto use = [&](const Json& player, const Json& code) {
        return As(player, "POST /api/player/referral/use/", {{"referral_code", code}}).status;
    };
    const auto coins = [&](const Json& player) {
        return server.Do([&] { return server.players.Amount(player["id"].Int(), "coin"); });
    };
    EXPECT_EQ(use(ali, "ZUV-0"), 404);
    EXPECT_EQ(use(ali, ali["zolvane_id"]), 400);
    EXPECT_EQ(use(ali, sara["zolvane_id"]), 200);
    EXPECT_EQ(use(ali, third["zolvane_id"]), 409);
    EXPECT_EQ(use(sara, ali["zolvane_id"]), 400);
    EXPECT_EQ(coins(ali) - coins(third), 300);
    EXPECT_EQ(coins(sara) - coins(third), 200);
    const Json steps = As(sara, "GET /api/player/referral/rewards/").json;
    EXPECT_EQ(steps[0]["invited"]["id"], ali["id"]);
    EXPECT_TRUE(steps[1]["invited"].IsNull());
}

}  // namespace
