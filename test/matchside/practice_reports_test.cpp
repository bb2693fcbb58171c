/*
 * Checks how the practice server answers lookups, reports and friend requests, depending on whom
 * they name. The calls come from one signed-up player and run in order against the same server, so
 * a later one sees what an earlier one left. At the end the second player's inbox is read with
 * that player's own token.
 */
#include "test/support/practice_server.h"

using engine::Json;
using PracticeReports = test::PracticeTest;

TEST_F(PracticeReports, TheServerChecksWhomARequestNames) {
    const Json me = server.SignUp("first"), other = server.SignUp("second");
    const std::string token = me["credentials"]["access"].String();
    const std::string report = "POST /api/report/", befriend = "POST /api/player/friendship/request/";
    const auto reasons = [](int index) { return Json::Array({index}); };
    const struct {
        std::string call;
        Json body;
        int status;
    } cases[] = {
        {"GET /api/player/retrieve_by_zolvane_id/zuv-00102/", {}, 200},
        {"GET /api/player/retrieve_by_zolvane_id/ABC-00102/", {}, 404},
        {"GET /api/player/retrieve_by_zolvane_id/ZUV-/", {}, 404},
        {report, {{"reported", 102}, {"reason", reasons(2)}}, 200},
        {report, {{"reported", 102}, {"reason", reasons(77)}}, 400},
        {report, {{"reported", 102}}, 400},
        {report, {{"reported", me["id"]}, {"reason", reasons(2)}}, 400},
        {report, {{"reported", 987654}, {"reason", reasons(2)}}, 404},
        {befriend, {{"player_id", "102"}}, 200},
        {befriend, {{"player_id", "101"}}, 409},  // a friend already
        {befriend, {{"player_id", me["id"]}}, 400},
        {befriend, {{"mobile_number", "09120000000"}}, 404},
        {befriend, {{"mobile_number", ""}}, 400},
        {befriend, {{"zolvane_id", other["zolvane_id"]}}, 200},
        {befriend, {{"player_id", other["id"]}}, 200},
    };
    for (auto& [call, body, status] : cases)
        EXPECT_EQ(Ask(call, body, token).status, status) << call << body.Text();

    const Json received = Ask("GET /api/social/friendship/request/", {}, other["credentials"]["access"].String()).json;
    // Asking twice must leave a single request from the first player. The projection compares the
    // sender's id in each request.
    EXPECT_EQ(std::ranges::count(received.Items(), me["id"], [](auto& request) { return request["sender"]["id"]; }), 1);
}
