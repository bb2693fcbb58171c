// What a hosted match counts, and the server's switch for emotes.
#include "foundation/analytics/micro_events.h"
#include "test/support/hosted_table_test.h"

namespace test {
namespace {

using foundation::Data;
using foundation::SetData;

struct HostedAnalyticsTest : HostedTableTest {
    template <class E> void Note(const std::string& name) {
        foundation::Listen<E>(listener.get(), [this, name] { heard.push_back(name); });
    }
    engine::Own<engine::Object> listener = engine::Make<engine::Object>();
    std::vector<std::string> heard;
};

TEST_F(HostedAnalyticsTest, AWholeMatchCountsItsStartItsWinnerAndItsLengthOnce) {
    Note<analytics::MatchStart>("start");
    Note<analytics::MatchWin>("win");
    Note<analytics::MatchLose>("lose");
    Note<analytics::MatchFinished>("finished");
    std::string length;
    foundation::Listen<analytics::MatchFinishedWithSpentTime>(
        listener.get(), [&](const analytics::MatchFinishedWithSpentTime& event) { length = event.CustomId; });
    SitDown(1, 5);
    ASSERT_TRUE(PlayUntil([&] { return Model().State() == hosted::GameStates::Finish; }));
    const bool won = Model().playerController.GetMe()->playerRoleModel.IsVavuz() == (Model().IsVavuzWon == 1);
    EXPECT_EQ(heard, (std::vector<std::string>{"start", won ? "win" : "lose", "finished"}));
    EXPECT_TRUE(length.ends_with("0Minutes")) << length;
    EXPECT_GE(Data<foundation::EndMatchTick>(), Data<foundation::StartMatchTick>());
}

TEST_F(HostedAnalyticsTest, TheFirstThreeMatchesOfEachDayAreCounted) {
    constexpr int kSecondsPerDay = 24 * 3600;
    Note<analytics::FirstMatchOfDay>("first");
    Note<analytics::SecondMatchOfDay>("second");
    Note<analytics::ThirdMatchOfDay>("third");
    for (int match = 1; match <= 5; ++match) {
        if (match == 5) SetData<foundation::LastGameTime>(Data<foundation::LastGameTime>() - kSecondsPerDay);
        SitDown(1, 4);
        ASSERT_TRUE(PlayUntil([&] { return Model().State() == hosted::GameStates::DaySpeaking; }));
    }
    EXPECT_EQ(heard, (std::vector<std::string>{"first", "second", "third", "first"}));
}

TEST_F(HostedAnalyticsTest, SeatsGetNoEmoteButtonWhileTheServerHasEmotesOff) {
    SetData<foundation::IsEmoteOptionActive>(false);
    SitDown(1, 4);
    ASSERT_TRUE(PlayUntil([&] { return Model().State() == hosted::GameStates::DaySpeaking; }));
    EXPECT_FALSE(Seat(1).emoteOption);
}

}  // namespace
}  // namespace test
