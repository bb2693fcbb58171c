/*
 * Plays through the feedback row and its popup as a player would, by taps, typing and the back
 * button, and checks the request sent, the analytics events and the pictures. The row is started
 * with a match and a configuration; a star or the open button leads to the popup, and submitting
 * there posts the choices. Tests that need another configuration change `config` before Begin,
 * which hands it to the row. The hand hint's counter outlives a row, so the fixture resets it.
 */
#include "matchside/feedback/match_feedback_star_row_view.h"

#include "foundation/analytics/analytics_services.h"
#include "foundation/data/data_manager.h"
#include "matchside/feedback/match_feedback_config_service.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "test/support/fake_http.h"
#include "test/support/fake_screen_keyboard.h"
#include "test/support/screen_test.h"

using foundation::ServiceLocator;

namespace matchside {
namespace {

struct FeedbackViews : test::ScreenTest {
    static constexpr auto kPath = "/api/feedback/feedback/";
    FeedbackViews() {
        ServiceLocator::Register(engine::Make<foundation::DataManager>());
        test::AddMainServer();
        http.On("POST", kPath, engine::Json::Object());
        MatchFeedbackHandHint::Reset();
        row.popupHolder = screen;
    }
    void Begin() {
        row.Begin("match-1", config, MatchFeedbackStarRowView::Mode::Live);
        Settle();
    }
    // Joins the arguments of the calls in the order they were made, so that one pattern can check
    // the sequence of events.
    std::string Events() const {
        std::string events;
        for (auto& call : analytics.Calls())
            events += call.arguments.Text();
        return events;
    }

    test::FakeHttp http;
    analytics::AnalyticsServices& analytics = ServiceLocator::Register(engine::Make<analytics::AnalyticsServices>());
    MatchFeedbackConfig config = MatchFeedbackConfig::CreateMock();
    MatchFeedbackStarRowView& row = engine::Templates::Build<MatchFeedbackStarRowView>(*screen);
};

TEST_F(FeedbackViews, SendsWhatWasChosenOnBothTabsOnce) {
    // The limit applies to the text as typed, before blanks are trimmed. Nine characters of the
    // input are a blank, three letters, a blank, three letters and a blank; the last word is cut
    // off, and trimming leaves the two words expected in the body.
    config.DescriptionMaxLength = 9;
    Begin();
    Picture("feedback_row");
    // With stars in the row, a tap on the title must not open the popup.
    engine::Pointer::Tap(*row.GetNode().Named("TitleText"));
    EXPECT_FALSE(Has("SubmitButton"));
    Tap("Star4");
    // The star alone is not enough to submit: the single post counted below is the later one.
    Tap("SubmitButton");  // nothing is chosen yet
    Tap("Option3");
    Tap("Option1");
    Tap("CommentInput");
    engine::Keyboard::Type(" خوب بود ولی");
    Picture("feedback_weak");
    Tap("StrongTab");
    Tap("Option8");
    Picture("feedback_strong");
    Tap("SubmitButton");
    // After a submission even a direct request to open the popup has no effect.
    row.OpenPopupNow();
    EXPECT_FALSE(Has("SubmitButton"));
    Picture("feedback_thanks");

    ASSERT_EQ(http.Count("POST", kPath), 1u);
    EXPECT_EQ(http.Last("POST", kPath).Body().Text(),
              R"({"match_uuid":"match-1","options":["fair_game","voice_issue","voting_issue"],)"
              R"("rating":4,"description":"خوب بود"})");
    EXPECT_THAT(Events(), testing::ContainsRegex("Feedback:Shown.*Feedback:Rated:4.*Feedback:Submitted"));
    // The popup going away after a submission must not be counted as the player closing it.
    EXPECT_THAT(Events(), testing::Not(testing::HasSubstr("Closed")));
}

TEST_F(FeedbackViews, ClosingKeepsTheChoicesAndShowsTheWayBack) {
    Begin();
    Tap("Star2");
    Tap("Option2");
    PressBack();
    EXPECT_THAT(Events(), testing::HasSubstr("MatchFeedback:Closed"));
    Picture("feedback_closed");
    // The hint in the row opens the popup again. Submitting without a new tap on an option shows
    // that the earlier choice was kept.
    engine::Pointer::Tap(*row.GetNode().Named("DetailsHintText"));
    Tap("SubmitButton");
    EXPECT_EQ(http.Last("POST", kPath).Body()["options"].Text(), R"(["connection_drops"])");
}

TEST_F(FeedbackViews, FollowsAConfigurationWithoutStarsCommentOrWeaknesses) {
    config.RatingEnabled = config.DescriptionEnabled = false;
    config.Options.Weakness.clear();
    // The added strengths follow those of the mock, so the first of them is Option9. They also
    // make the list long enough to need scrolling.
    for (auto slug : {"ninth", "tenth", "eleventh"})
        config.Options.Strength.push_back({.Slug = slug, .Title = slug});
    Begin();
    Picture("feedback_button");
    Tap("OpenButton");
    EXPECT_FALSE(Has("Star1") || Has("WeakTab") || Has("CommentInput"));
    EXPECT_TRUE(world.Find<engine::ScrollView>()->vertical);
    Tap("Option9");
    Picture("feedback_plain");
    Tap("SubmitButton");
    // Switched-off parts are missing from the body altogether, not sent as zero or empty text.
    EXPECT_EQ(http.Last("POST", kPath).Body().Text(), R"({"match_uuid":"match-1","options":["ninth"]})");
}

TEST_F(FeedbackViews, WhoComesBackToAResultIsNotAskedAgain) {
    ServiceLocator::Register(engine::Make<MatchFeedbackConfigService>());
    http.On("GET", "/api/feedback/configuration/", engine::ToJson(config));
    // Takes away the other reasons for the row's state: the daily limits are reset, and the row is
    // hidden first, so it is active afterwards only if Offer showed it.
    const auto isOffered = [&](const std::string& match) {
        MatchFeedbackDailyLimits::Reset();
        row.GetNode().SetActive(false);
        row.Offer(match);
        Settle();
        return row.GetNode().Active();
    };
    ASSERT_TRUE(isOffered("match-1"));
    Tap("Star4");
    Tap("Option1");
    Tap("SubmitButton");
    EXPECT_FALSE(isOffered("match-1"));
    EXPECT_TRUE(isOffered("match-2"));
}

TEST_F(FeedbackViews, MakesRoomForAnOnScreenKeyboard) {
    test::FakeScreenKeyboard::Install();
    Begin();
    Tap("Star3");
    // `panel` is a reference and follows the popup as it moves, while `rest` is a copy of the
    // height before typing.
    const auto& panel = world.Find<MatchFeedbackPopupView>()->GetNode().At("Panel").rect;
    const double rest = panel.position.y;
    Tap("CommentInput");
    engine::Keyboard::Type("صدا قطع می‌شد");
    EXPECT_FALSE(Has("Option1") || Has("WeakTab"));
    EXPECT_EQ(panel.position.y, rest + 420);
    Picture("feedback_typing");
    // Dropping the focus ends the typing, which must bring back the options and the tabs and lower
    // the panel by the same 420.
    engine::Keyboard::Focus(nullptr);
    Settle();
    EXPECT_TRUE(Has("Option1") && Has("WeakTab"));
    EXPECT_EQ(panel.position.y, rest);
}

TEST_F(FeedbackViews, TheHandComesWithEveryThirdRow) {
    // Each Begin counts as one showing, even on the same row: the hand comes with the first and
    // the fourth.
    for (bool hand : {true, false, false, true}) {
        Begin();
        EXPECT_EQ(row.GetNode().Named("Hand")->Active(), hand);
    }
}

}  // namespace
}  // namespace matchside
