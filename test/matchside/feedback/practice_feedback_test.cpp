/*
 * Checks the rules by which the practice server accepts match feedback, and the order in which it
 * applies them. The posts share one account and one store, so each expectation depends on the
 * posts before it.
 */
#include "test/support/practice_server.h"

using engine::Json;
using PracticeFeedback = test::PracticeTest;

TEST_F(PracticeFeedback, TheServerTakesOneFeedbackForAMatchThatWasPlayed) {
    const Json me = server.SignUp();
    server.Do([&] {
        for (auto match : {"a", "b", "c"})
            server.store.Set(me["id"].Int(), std::string("finished ") + match, server.Now());
        // A finish time of 0 lies far in the past, so this match is known but its window is over.
        server.store.Set(me["id"].Int(), "finished old", 0);
    });
    const auto post = [&](const std::string& match, const char* option = "fair_game", int rating = 5) {
        const Json body{{"match_uuid", match}, {"options", Json::Array({option})}, {"rating", rating}};
        return Ask("POST /api/feedback/feedback/", body, me["credentials"]["access"].String()).json;
    };
    EXPECT_EQ(post("foreign").Get("code", ""), "match_not_found");
    EXPECT_EQ(post("old").Get("code", ""), "window_expired");
    EXPECT_EQ(post("a", "fair_game", 6).Get("code", ""), "invalid_rating");
    EXPECT_EQ(post("a", "gone")["invalid"].Text(), R"(["gone"])");
    // The refused posts before this one started no cooldown and did not use up the match.
    EXPECT_EQ(post("a"), Json::Object());
    // The repeat is recognised before the cooldown, which is already running from the accepted
    // post.
    EXPECT_EQ(post("a").Get("code", ""), "already_submitted");
    EXPECT_NEAR(post("b").Get("retry_after", 0.0), 30, 1);
    test::RunFor(31);
    EXPECT_EQ(post("b"), Json::Object());
    server.Change("feedback.json", "daily_submit_limit", 2);
    // "a" and "b" have used up the two. The limit wins over the cooldown from "b", and below the
    // switch wins over the limit.
    EXPECT_EQ(post("c").Get("code", ""), "daily_limit_reached");
    server.Change("feedback.json", "is_enabled", false);
    EXPECT_EQ(post("c").Get("code", ""), "feedback_disabled");
}
