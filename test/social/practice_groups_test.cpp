#include "test/support/practice_server.h"

using engine::Json;

namespace {

class PracticeGroups : public test::PracticeTest {
protected:
    /// Sara owns the group, Ali is an ordinary member, and the third has nothing to do with it.
    PracticeGroups() {
        server.Do([&] { server.players.Give(sara["id"].Int(), "gem", 120 - Gems(sara)); });
        group = As(sara, "POST ", {{"name", "Foxes"}, {"avatar_id", "1"}}).json["id"];
        As(sara, "POST {}/invite/", {{"zolvane_id", ali["zolvane_id"]}});
        As(ali, "POST {}/accept_invitation/");
    }
    /// The path begins below the groups' root, and {} stands for the group's id.
    Reply As(const Json& player, std::string call, const Json& body = Json::Object()) {
        call.insert(call.find(' ') + 1, "/api/social/group/");
        if (const auto place = call.find("{}"); place != call.npos) call.replace(place, 2, group.Text());
        return Ask(call, call.starts_with("POST") ? body : Json(), player["credentials"]["access"].String());
    }
    std::int64_t Gems(const Json& player) { return server.players.Amount(player["id"].Int(), "gem"); }
    static Json About(const Json& player) { return {{"player_id", player["id"]}}; }

    const Json sara = server.SignUp("a"), ali = server.SignUp("b"), third = server.SignUp("c");
    Json group;
};

TEST_F(PracticeGroups, NobodyReadsOrLeadsAGroupWithoutTheRight) {
    const Json body{{"player_id", sara["id"]}, {"group", group}, {"group_id", group}, {"name", "Mine"}};
    for (const char* call : {"GET chat?group_id={}", "GET {}/leaderboard/", "GET {}/donation/history/",
                             "GET chat/{}-1/report/", "POST donation/1/donate/", "POST {}/leave/"})
        EXPECT_EQ(As(third, call, body).status, 403) << call;
    for (const char* call :
         {"DELETE {}/", "POST {}/update_settings/", "POST {}/kick/", "POST {}/promote/", "POST {}/demote/",
          "POST {}/invite/", "POST {}/set_nickname/", "POST shop_package/5/buy/", "GET {}/received_join_request/",
          "POST {}/accept_join_request/", "POST {}/decline_join_request/", "DELETE chat/?message_ids=1&group_id={}"})
        EXPECT_EQ(As(ali, call, body).status, 403) << call;
    EXPECT_EQ(As(third, "POST {}/accept_invitation/").status, 404);
    EXPECT_EQ(As(third, "GET 5/").json["members"].Size(), 0u);  // hidden
    EXPECT_EQ(As(third, "GET 5/send_join_request/").status, 403);
}

TEST_F(PracticeGroups, AnAdminLetsInAndRemovesMembersButNotTheOwner) {
    As(sara, "POST {}/promote/", About(ali));
    EXPECT_EQ(As(third, "GET {}/send_join_request/").json["members_count"], Json(2));
    EXPECT_EQ(As(ali, "POST {}/accept_join_request/", {{"requesting_player_id", third["id"].Text()}}).status, 200);
    EXPECT_EQ(As(third, "GET chat?group_id={}").status, 200);
    EXPECT_EQ(As(ali, "POST {}/kick/", About(sara)).status, 403);
    EXPECT_EQ(As(ali, "POST {}/kick/", About(third)).status, 200);
    EXPECT_EQ(As(third, "GET chat?group_id={}").status, 403);
    EXPECT_EQ(As(sara, "DELETE {}/").status, 200);
    EXPECT_EQ(As(ali, "GET {}/").status, 404);
}

TEST_F(PracticeGroups, AnInvitedPlayerWhoAsksToJoinIsLetInOnce) {
    const auto ask = [&] { return As(third, "GET {}/send_join_request/"); };
    As(sara, "POST {}/update_settings/", {{"minimum_cup", 100}});
    EXPECT_EQ(ask().json["code"], Json("not_enough_cups"));
    As(sara, "POST {}/invite/", {{"zolvane_id", third["zolvane_id"]}});
    server.Change("group_rules.json", "type.members_limit", 2);
    EXPECT_EQ(ask().json["code"], Json("group_full"));
    server.Change("group_rules.json", "type.members_limit", 3);
    EXPECT_EQ(ask().json["members_count"], Json(3));

    As(sara, "POST {}/kick/", About(third));
    EXPECT_EQ(ask().json["code"], Json("not_enough_cups")) << "the invitation is used up";
}

TEST_F(PracticeGroups, GiftsPayForLevelsOptionsAndTheShop) {
    const Json ofGroup{{"group", group}, {"group_id", group}};
    const Json changes{{"is_searchable", true}, {"image", {{"current", "6"}}}};
    EXPECT_EQ(As(sara, "POST shop_package/6/buy/", ofGroup).status, 402);
    EXPECT_EQ(As(sara, "POST {}/update_settings/", {{"is_searchable", true}}).status, 403);
    EXPECT_EQ(As(sara, "POST donation/6/donate/", ofGroup).status, 200);
    EXPECT_NE(As(sara, "POST donation/1/donate/", ofGroup).status, 200);
    EXPECT_EQ(server.Do([&] { return Gems(sara); }), 0);

    EXPECT_EQ(As(sara, "POST {}/update_settings/", changes).status, 403);
    EXPECT_EQ(As(sara, "POST shop_package/16/buy/", ofGroup).status, 400);
    As(sara, "POST shop_package/6/buy/", ofGroup);
    As(sara, "POST shop_package/6/buy/", ofGroup);
    const Json after = As(sara, "POST {}/update_settings/", changes).json["group"];
    EXPECT_EQ(after["level"]["id"], Json(3));
    EXPECT_EQ(after["wallet"][0]["amount"], Json(100 + 20 + 30 - 30));  // the gift, two levels, one avatar
    EXPECT_EQ(As(third, "GET search/?name=fox").json["results"].Size(), 1u);
}

}  // namespace
