/*
 * Checks what the static flow logger posts over HTTP and when it stays silent. A test stores the
 * settings and registers the logger, opens a record with one entry, asks for it to be sent, then
 * runs the loop and counts the posts. Install comes first because the active flag counts as it
 * stood at that point.
 */
#include "match/transport/flowlog/flow_logger.h"

#include <gmock/gmock.h>

#include "test/support/net_test.h"

using testing::HasSubstr;

namespace match {
namespace {

using State = FlowLogger::State;

struct FlowLog : test::NetTest {
    void Install(bool active) {
        foundation::SetData<foundation::MatchMakerLoggerActivate>(active);
        foundation::SetData<foundation::MatchMakerLoggerEndpoint>("https://log.example/flow");
        foundation::ServiceLocator::Register(engine::Make<FlowLogger>());
    }
    void Begin(const std::string& entry) {
        FlowLogger::ClearLogs();
        FlowLogger::ChangeState(State::RequestJoinMatch);
        FlowLogger::AddLogToState(FlowLogger::StepsName::JoinRequest, entry);
    }
    std::size_t Sent() {
        loop.Run(10);
        // A running total: two records sent one after the other give 1 and then 2, unless the
        // recorded calls are cleared in between.
        return http.Count("POST", "/flow");
    }
};

TEST_F(FlowLog, OneWayIntoAMatchIsPostedOnce) {
    Install(true);
    http.On("POST", "/flow", engine::Json::Object());
    FlowLogger::SendAndClearLogs();
    EXPECT_EQ(Sent(), 0u) << "no way into a match was begun";

    FlowLogger::SetMatchTicket("ticket-1");
    // An empty ticket must not wipe out the one already set; the body still has to carry ticket-1.
    FlowLogger::SetMatchTicket("");
    FlowLogger::SetGameServerSocketConnection({&Root(), [] { return true; }});
    Begin("first");
    FlowLogger::SendAndClearLogs();
    FlowLogger::SendAndClearLogs();
    FlowLogger::AddLogToState(FlowLogger::StepsName::JoinRequest, "too late");
    Begin("second");  // while the first is on its way
    ASSERT_EQ(Sent(), 1u);
    auto body = http.Last("POST", "/flow").Body();
    EXPECT_EQ(body["matchTicket"], "ticket-1");
    // Eight states are expected though Begin entered just one, so states without entries are
    // posted too.
    EXPECT_EQ(body["states"].Size(), 8u);
    auto& state = body["states"][2];
    EXPECT_EQ(state["stateName"], "RequestJoinMatch");
    ASSERT_EQ(state["stepParams"].Size(), 1u);
    EXPECT_EQ(state["stepParams"][0]["Key"], "[JoinRequest]");
    EXPECT_THAT(
        state["stepParams"][0]["Value"].String(),
        HasSubstr(
            "]\n[JoinRequest]\nfirst\n[NetworkStatus]\nGameServerSocketConnection: True\nMatchMakerSocketConnection: False\n"));
    FlowLogger::SendAndClearLogs();
    EXPECT_EQ(Sent(), 2u);
    EXPECT_THAT(http.Last("POST", "/flow").request.body, HasSubstr("second"));
}

TEST_F(FlowLog, OnlyWhatMayPassIsTriedAgain) {
    Install(true);
    struct {
        int status;
        std::size_t posts;
    } cases[] = {{504, 3}, {500, 1}};
    for (auto& c : cases) {
        // Without this the second case would count 3 + 1 = 4 posts instead of 1.
        http.calls.clear();
        http.On("POST", "/flow", engine::Json::Object(), c.status);
        Begin("x");
        FlowLogger::SendAndClearLogs();
        EXPECT_EQ(Sent(), c.posts) << c.status;
    }
}

TEST_F(FlowLog, OffItStaysOff) {
    Install(false);
    // Switching the flag on after the logger was made must not start it.
    foundation::SetData<foundation::MatchMakerLoggerActivate>(true);
    Begin("x");
    EXPECT_FALSE(FlowLogger::IsRecording());
    FlowLogger::SendAndClearLogs();
    EXPECT_EQ(Sent(), 0u);
}

}  // namespace
}  // namespace match
