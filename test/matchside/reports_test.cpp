/*
 * Tests the reporting of players, the table of ban levels and the request to rate the app, on a
 * home screen with a practice server. The report manager builds a list of reasons for a seat,
 * sends the chosen ones and remembers them for the match; it also opens the ban table. The rating
 * handler decides by the number of wins when to ask, and the popup's buttons change its later
 * answers. Much of this rests on stored values, which the tests set or remove to reach a given
 * state.
 */
#include <gmock/gmock.h>

#include "foundation/analytics/micro_events.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "matchside/opinion/popup_rate_app.h"
#include "matchside/opinion/rate_app_handler.h"
#include "matchside/reports/popup_ban_informations.h"
#include "matchside/reports/report_manager.h"
#include "test/support/home_test.h"
#include "test/support/recording_device.h"

using namespace foundation;
using engine::Json;
using testing::ElementsAre;

namespace matchside {
namespace {

struct Reports : test::HomeTest {
    void SetUp() override { ComeHome(); }
    static ReportManager& Manager() { return ServiceLocator::Find<ReportManager>(); }
    static bool CanReport(int seat, ReportCode code) {
        // This also starts a new report in the manager, against the given seat and player 101. The
        // code has to be one of the listed reasons.
        return std::ranges::find(Manager().CreateNewReport({seat, 101}), code, &ReportReasonDataModel::code)->canSelect;
    }
    test::RecordingDevice device;
};

TEST_F(Reports, ADurationIsShownInItsLargestUnit) {
    // Only whole units of the largest kind are shown: two and a half days give "2 days", and 45
    // days give "1 month", while 30 days are still days. Under a minute, or when the text cannot
    // be read, a dash is shown.
    const std::pair<const char*, const char*> cases[] = {
        {"2 12:00:00", "۲ روز"},  {"30 00:00:00", "۳۰ روز"}, {"45 00:00:00", "۱ ماه"}, {"05:30:00", "۵ ساعت"},
        {"00:20:00", "۲۰ دقیقه"}, {"00:00:30", "-"},         {"for ever", "-"},        {"", "-"}};
    for (auto [duration, text] : cases)
        EXPECT_EQ(BanTableRow::SimplifiedDate(duration), text) << duration;
}

TEST_F(Reports, AReasonServesOnceAgainstASeatInEachMatch) {
    std::vector<std::string> events;
    Listen<analytics::ReportReason>(&Root(),
                                    [&](const analytics::ReportReason& event) { events.push_back(event.CustomId); });
    // Stored reports that cannot be parsed count as none, so the reason can still be chosen.
    SetData<ReportedPlayersRole>("{broken");
    SetData<LastMatchID>("first.nakama-node-1");
    EXPECT_TRUE(CanReport(4, ReportCode::WrongAge));
    // The model does not say who is reported. The 101 in the request comes from the report that
    // CanReport created just before.
    const ReportDataModel report{.message = "کودک است", .approvedReasons = {6, 3}, .unprovenReasons = {6}};
    Manager().SaveReasonList(report);
    EXPECT_THAT(events, ElementsAre("WrongAge", "CorrectRoleExpose", "WrongRoleExpose"));
    EXPECT_TRUE(Result(Manager().SendData(report)));
    // The match id is sent without the part after the dot. Reason 6 is both approved and unproven,
    // which gives it two events, but it goes to the server once.
    EXPECT_EQ(server.Calls("POST /api/report/").back().body,
              Json::Parse(R"({"description": "کودک است", "reported": 101, "match_uuid": "first", "reason": [6, 3]})"));

    // The same player at another seat can still be reported for this reason, so the block goes by
    // seat. Another reason at seat 4 stays open too.
    EXPECT_TRUE(CanReport(5, ReportCode::WrongAge));
    EXPECT_TRUE(CanReport(4, ReportCode::Insult));
    EXPECT_FALSE(CanReport(4, ReportCode::WrongAge));
    EXPECT_TRUE(std::ranges::all_of(Manager().CreateNewCancelledMatchReport(), &ReportReasonDataModel::canSelect));
    SetData<LastMatchID>("second");
    EXPECT_TRUE(CanReport(4, ReportCode::WrongAge));
}

TEST_F(Reports, TheBanTableOpensByItselfOnceAfterTheFirstWin) {
    Popups().SetQueueGate({});  // as after the first match
    // No win is too early, the first win opens the table, and at the second it has already been
    // shown.
    for (auto [wins, opens] : {std::pair(0, false), {1, true}, {2, false}}) {
        Popups().CloseAllPopups();  // others may open by themselves, too
        SetData<PlayerWinsAsVavuz>(wins);
        Manager().ShowBanPopupIFHasNotShowedYet();
        Settle();
        auto* popup = Popups().GetPopup<Popup_BanInformations>();
        ASSERT_EQ(popup != nullptr, opens) << wins << log;
        if (!popup) continue;
        EXPECT_TRUE(Shows("۶ ماه"));  // the last of five levels
        EXPECT_FALSE(Shows("۳۰ روز"));
        popup->Close();
        Settle();
    }
}

TEST_F(Reports, TheReasonsAreCachedUntilTheServerChangesThem) {
    Restart();
    ASSERT_TRUE(ComesHome());
    // Coming home in SetUp and again after the restart took one request together.
    EXPECT_EQ(server.Calls("GET /api/reason/").size(), 1u);
    EXPECT_EQ(Manager().GetReasonsList().at(0).punishmentlevel.at(0).block_duration, "02:00:00");
    server.Change("report_reasons.json", "0.name", "ناسزا");
    Restart();
    ASSERT_TRUE(ComesHome());
    EXPECT_EQ(Manager().GetReasonsList().at(0).title, "ناسزا");
}

using Rating = Reports;

TEST_F(Rating, IsAskedForOnceAtEachMilestoneOfWins) {
    auto& handler = ServiceLocator::Find<RateAppHandler>();
    std::vector<int> asked;
    // Zero comes first so that the handler's first check finds no wins. The repeated 1 must not
    // ask again, since it was tagged the first time.
    for (int wins : {0, 1, 1, 2, 3, 6, 20, 29, 30, 99}) {
        if (!handler.MustShowRatePopupForWins(wins)) continue;
        handler.TagMilestonePrompted(wins);
        asked.push_back(wins);
    }
    EXPECT_THAT(asked, ElementsAre(1, 3, 20, 30));
}

TEST_F(Rating, IsAskedForAtTheFirstCheckOfWhoHasWinsAlready) {
    foundation::EndAccount();
    auto& handler = ServiceLocator::Find<RateAppHandler>();
    // Nothing is tagged here. The same count does not ask twice, but the next win does, because
    // the question is still open.
    for (auto [wins, isAsked] : {std::pair(20, true), {20, false}, {21, true}})
        EXPECT_EQ(handler.MustShowRatePopupForWins(wins), isAsked) << wins;
}

TEST_F(Rating, OnlyLaterLetsItComeAgain) {
    auto& handler = ServiceLocator::Find<RateAppHandler>();
    // The first check is spent on zero wins, since it treats wins that are already there in its
    // own way, as the test above shows.
    handler.MustShowRatePopupForWins(0);
    for (int wins = 0; std::string button : {"Later", "Never", "Now"}) {
        // Without this, the answer stored by one button would decide the result of the next.
        engine::Preferences::Remove("has_rated_before");
        Popups().OpenPopup<Popup_RateApp>();
        Picture("rate_app");
        Tap(button);
        EXPECT_EQ(handler.MustShowRatePopupForWins(++wins), button == "Later");
        EXPECT_EQ(device.links.size(), button == "Now" ? 1u : 0u);
    }
}

}  // namespace
}  // namespace matchside
