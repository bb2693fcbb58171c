/*
 * Tests how match feedback is posted, retried, kept for later and offered, with a fake HTTP server
 * and a simulated clock. The sender posts and reacts to the status and code of the response; some
 * refusals also change what the configuration service and the daily limits report, and the gate
 * reads those to decide whether to offer feedback. The daily limits are static state, so the
 * fixture resets them for each test. Requests progress only while the loop runs, which is why
 * sends are followed by a run of some seconds.
 */
#include "matchside/feedback/match_feedback_sender.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/date_time.h"
#include "matchside/feedback/match_feedback_config_service.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "test/support/net_test.h"

using engine::Json;

namespace matchside {
namespace {

constexpr auto kFeedbackPath = "/api/feedback/feedback/", kFeedbackConfigPath = "/api/feedback/configuration/";

struct FeedbackSender : test::NetTest {
    FeedbackSender() {
        http.On("GET", kFeedbackConfigPath, engine::ToJson(MatchFeedbackConfig::CreateMock()));
        MatchFeedbackDailyLimits::Reset();
    }
    /// The whole seconds at which it was posted, while the server always responds like this.
    std::vector<int> PostTimes(test::FakeHttp::Script response) {
        http.calls.clear();
        http.On("POST", kFeedbackPath, response);
        const double start = loop.real.now;
        std::vector<int> times;
        MatchFeedbackSender::Send({.MatchUuid = "m", .Options = {"a", "b"}});
        // The condition stays false on purpose, so the run lasts the full 60 seconds and catches
        // late retries as well as missing ones. Each poll adds at most one time. The 0.2 keeps a
        // post just short of a whole second from being cut down: 1.9 gives 2.
        RunUntil(
            [&] {
                if (http.Count("POST", kFeedbackPath) > times.size()) times.push_back(int(loop.real.now - start + 0.2));
                return false;
            },
            60);
        TakeErrors();
        return times;
    }
    // Members are built before the constructor body sets the response. That works because building
    // the service fetches nothing; loading starts with EnsureLoaded or WhenLoaded.
    MatchFeedbackConfigService& service =
        foundation::ServiceLocator::Register(engine::Make<MatchFeedbackConfigService>());
};

TEST_F(FeedbackSender, RetriesAsTheResponseAllows) {
    // A 503 is retried after 2, 5 and 15 seconds, giving 0, 2, 7 and 22, and then dropped. A
    // cooldown without `retry_after` is retried every 2 seconds, also three times. A refusal over
    // invalid options is repeated at once without them, but only if it names some and others
    // remain: naming both "a" and "b" leaves nothing to send.
    const std::pair<test::FakeHttp::Script, std::vector<int>> rows[] = {
        {{201, "{}"}, {0}},
        {{503, "down"}, {0, 2, 7, 22}},
        {{429, R"({"code":"cooldown","retry_after":4.2})"}, {0, 6, 12, 18}},
        {{429, R"({"code":"cooldown"})"}, {0, 2, 4, 6}},
        {{400, R"({"code":"invalid_option","invalid":["a","b"]})"}, {0}},
        {{400, R"({"code":"invalid_option","invalid":[]})"}, {0}},
        {{400, "<html>"}, {0}},
        {{400, R"({"code":"invalid_option","invalid":["a",null]})"}, {0, 0}},
    };
    for (auto& [response, times] : rows) {
        EXPECT_EQ(PostTimes(response), times) << response.body;
        foundation::EndAccount();  // or one without an answer would be sent again
    }
    // This is the second post of the last row: "a" was removed, and the null in the list was
    // ignored.
    EXPECT_EQ(http.Last("POST", kFeedbackPath).Body().Text(), R"({"match_uuid":"m","options":["b"]})");
}

TEST_F(FeedbackSender, RefusalsCloseTheGate) {
    service.EnsureLoaded();
    test::RunFor(1);
    // The gate must be open at first, or finding it closed below would prove nothing.
    ASSERT_TRUE(MatchFeedbackGate::ConfigToShow(service.Config()));
    PostTimes({429, R"({"code":"daily_limit_reached"})"});
    EXPECT_FALSE(MatchFeedbackGate::ConfigToShow(service.Config()));

    MatchFeedbackDailyLimits::Reset();
    // From here a fetch brings no usable configuration, so the disabled state read below comes
    // from the refusal itself.
    http.On("GET", kFeedbackConfigPath, {.body = "garbage"});
    PostTimes({403, R"({"code":"feedback_disabled"})"});
    EXPECT_FALSE(service.Config().value().IsEnabled);
}

TEST_F(FeedbackSender, IsNotRetriedForTheNextAccount) {
    http.On("POST", kFeedbackPath, Json::Object(), 503);
    MatchFeedbackSender::Send({.MatchUuid = "m"});
    // One second is before the first retry, due at 2. The 30 seconds after the account's end cover
    // all the times at which a retry would have come.
    test::RunFor(1);
    foundation::EndAccount();
    test::RunFor(30);
    EXPECT_EQ(http.Count("POST", kFeedbackPath), 1u);
    TakeErrors();
}

TEST_F(FeedbackSender, WhatHadNoAnswerIsSentAtTheNextStart) {
    foundation::SetData<foundation::ID>("7");
    http.On("POST", kFeedbackPath, {.fault = engine::HttpResponse::Fault::Unreachable});
    MatchFeedbackSender::Send({.MatchUuid = "m", .Rating = 4, .Description = "خوب بود"});
    test::RunFor(300);
    foundation::EndAccount();
    // The same id is set again after the account has ended, as when the same player returns.
    foundation::SetData<foundation::ID>("7");
    http.On("POST", kFeedbackPath, Json::Object());
    // The first start delivers the kept feedback. The second must find nothing, since an answered
    // post is no longer kept.
    for (int start = 0; start < 2; ++start) {
        http.calls.clear();
        EXPECT_TRUE(Await(MatchFeedbackSender::SendUnsent()));
        test::RunFor(1);
        EXPECT_EQ(http.Count("POST", kFeedbackPath), start == 0 ? 1u : 0u);
        if (start == 0) EXPECT_EQ(http.Last("POST", kFeedbackPath).Body()["description"], Json("خوب بود"));
    }
    TakeErrors();
}

TEST_F(FeedbackSender, WaitersShareOneFetchAndHearOfItsFailure) {
    http.Once("GET", kFeedbackConfigPath, Json::Object(), 500);
    std::vector<bool> loaded;
    const auto wait = [&] { service.WhenLoaded({&service, [&](auto& config) { loaded.push_back(bool(config)); }}); };
    wait();
    wait();
    test::RunFor(1);
    wait();
    test::RunFor(1);
    wait();
    // The first two waiters share the failed fetch and both hear false. The third starts a new
    // fetch, which succeeds. The fourth is answered within the call, as the loop does not run
    // again before this check.
    EXPECT_EQ(loaded, (std::vector{false, false, true, true}));
    EXPECT_EQ(http.Count("GET", kFeedbackConfigPath), 2u);
    TakeErrors();
}

TEST_F(FeedbackSender, TheGateReadsTheConfiguration) {
    const std::string options = R"("options":{"weakness":[null,{"slug":"a"}]})";
    // The first row shows that `is_enabled` and one usable option are enough, and that a null
    // among the options is skipped. Each later row breaks one condition; a slug of blanks does not
    // count as an option.
    const std::pair<std::string, bool> rows[] = {
        {options, true},
        {options + R"(,"eligible_statuses":[2])", false},
        {options + R"(,"eligible_statuses":null)", false},
        {options + R"(,"daily_auto_show_limit":0)", false},
        {R"("options":{"strength":[{"slug":" "}]})", false},
        {R"("options":null)", false},
    };
    for (auto& [members, offered] : rows) {
        const std::optional config = MatchFeedbackConfig::Parse(R"({"is_enabled":true,)" + members + "}");
        EXPECT_EQ(MatchFeedbackGate::ConfigToShow(config) != nullptr, offered) << members;
    }
}

TEST_F(FeedbackSender, TheDayChangesAtMidnightInTehran) {
    // Tehran is 3:30 ahead of UTC, so this is 23:59:50 on 21 March there. Eleven seconds later it
    // is 00:00:01 on the 22nd, and the count starts again at 1 instead of reaching 3.
    epoch = foundation::ParseDateTime("2026-03-21T20:29:50Z")->time_since_epoch().count();
    MatchFeedbackDailyLimits::CountShown();
    MatchFeedbackDailyLimits::CountShown();
    EXPECT_EQ(MatchFeedbackDailyLimits::ShownToday(), 2);
    test::RunFor(11);
    EXPECT_EQ(MatchFeedbackDailyLimits::Today(), "2026-03-22");
    MatchFeedbackDailyLimits::CountShown();
    EXPECT_EQ(MatchFeedbackDailyLimits::ShownToday(), 1);
}

}  // namespace
}  // namespace matchside
