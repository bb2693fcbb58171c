#include "rewards/receiver/reward_presentation_presenter.h"
#include "rewards/receiver/reward_receiver_service.h"
#include "test/support/screen_test.h"

using namespace rewards;
using engine::Task;
using Phase = RewardPresentationPhase;

namespace {

/// Each step takes a second, and the one named `broken` fails.
struct FakeView final : RewardPresentationView {
    Task<> Step(std::string name, engine::Object&) {
        co_await engine::Seconds(1);
        if (name == broken) throw std::runtime_error(name);
    }
    Task<> ShowIntroAsync(RewardPresentationEntries, AnimationPlayback& p) override { return Step("intro", p); }
    Task<> MoveToCenterAsync(RewardInstanceId, AnimationPlayback& p) override { return Step("move", p); }
    Task<> EmphasizeAsync(RewardInstanceId, AnimationPlayback& p) override { return Step("emphasize", p); }
    Task<> FlyToDestinationAsync(RewardInstanceId, RewardDestinationId, AnimationPlayback& p) override {
        return Step("fly", p);
    }
    Task<> HideAsync(RewardInstanceId, AnimationPlayback& p) override { return Step("hide", p); }
    Task<> SettleAsync(RewardInstanceId, AnimationPlayback& p) override { return Step("settle", p); }
    Task<> CleanupAsync() override { return Step("cleanup", *this); }
    std::string broken;
};

struct Recorder final : RewardPresentationNotifier, RewardDestinationResolver, SessionInputBinder {
    void PresentationStarted(const RewardPresentationEntries&) override { heard += "start "; }
    void IntroCompleted() override { heard += "intro "; }
    void RewardCentering(const RewardInstanceId&) override { heard += "centre "; }
    void RewardArrived(const RewardInstanceId&, const RewardDestinationId& to) override { heard += to.Value + " "; }
    void RewardHidden(const RewardInstanceId&) override { heard += "hidden "; }
    void FastForwardStarted() override { heard += "hurry "; }
    void TransferCompleted() override { heard += "transferred "; }
    void PresentationEnded() override { heard += "end "; }
    void OutroCompleted() override { heard += "outro "; }
    bool TryResolve(const RewardDestinationId& destination) const override { return destination.Value == "coin"; }
    void Bind(std::shared_ptr<RewardPresentationSession>) override {}
    void Unbind() override {}
    std::string heard;
};

struct RewardPresenter : test::ScreenTest {
    RewardPresenter() {
        patience = 30;
        auto made = engine::Make<FakeView>();
        view = made.get();
        service = engine::Make<RewardReceiverService>(engine::Make<RewardPresentationPresenter>(
            RewardPresentationPresenter::Ports{std::move(made), recorder, recorder, recorder}));
    }
    std::shared_ptr<RewardPresentationSession> Show() {
        return service->Show(GrantedRewardsPresentation({{CurrencyRewardItem("coin", 5), RewardDestinationId("coin")},
                                                         {CurrencyRewardItem("gem", 1), RewardDestinationId("moon")}}));
    }
    bool Reaches(const RewardPresentationSession& session, Phase phase) {
        return RunUntil([&] { return session.Phase() == phase; });
    }

    std::shared_ptr<Recorder> recorder = std::make_shared<Recorder>();
    FakeView* view;
    engine::Own<RewardReceiverService> service;
};

TEST_F(RewardPresenter, TapsCountOnlyWhereTheyMeanSomething) {
    auto session = Show();
    session->Interact();
    session->Interact();
    Settle(10);
    EXPECT_EQ(session->Phase(), Phase::AwaitInteraction) << "taps in the intro are not kept";
    session->Interact();
    ASSERT_TRUE(Reaches(*session, Phase::Transfer));
    EXPECT_FALSE(session->IsFastForwarded());
    session->Interact();
    session->Interact();
    ASSERT_TRUE(Reaches(*session, Phase::Completed));
    EXPECT_TRUE(session->IsFastForwarded());
    EXPECT_EQ(recorder->heard, "start intro centre hurry coin centre hidden transferred end outro ");
}

TEST_F(RewardPresenter, AFailureOrCancellationEndsItsSessionAndTheNextStillPlays) {
    struct Case {
        std::string broken;
        std::optional<double> cancelAfter;  // seconds from the tap
        Phase outcome;
        std::string heard;
    };
    for (const Case& row :
         std::vector<Case>{{"fly", {}, Phase::Faulted, "start intro centre end "},
                           {"settle", {}, Phase::Faulted, "start intro centre coin centre hidden end "},
                           {"cleanup", {}, Phase::Faulted, "start intro centre coin centre hidden transferred end "},
                           {"", 0, Phase::Cancelled, "start intro end "},
                           {"cleanup", 3.5, Phase::Cancelled, "start intro centre coin centre end "}}) {
        SCOPED_TRACE(row.heard);
        recorder->heard.clear();
        view->broken = row.broken;
        auto first = Show();
        auto second = Show();
        ASSERT_TRUE(Reaches(*first, Phase::AwaitInteraction));
        EXPECT_EQ(service->Queue().PendingCount(), 1u);
        first->Interact();
        if (row.cancelAfter) {
            if (*row.cancelAfter > 0) Settle(*row.cancelAfter);
            first->Cancel();
        }
        ASSERT_TRUE(Reaches(*second, Phase::Intro));
        EXPECT_EQ(first->Phase(), row.outcome);
        EXPECT_ANY_THROW(first->Completion().await_resume());
        EXPECT_EQ(recorder->heard, row.heard + "start ");
        second->Cancel();
        ASSERT_TRUE(RunUntil([&] { return !service->Queue().IsProcessing(); }));
    }
}

TEST_F(RewardPresenter, OneThatIsCancelledWhileItWaitsIsSkipped) {
    auto first = Show();
    auto second = Show();
    second->Cancel();
    EXPECT_EQ(second->Phase(), Phase::Cancelled);
    first->Cancel();
    ASSERT_TRUE(RunUntil([&] { return !service->Queue().IsProcessing(); }));
    EXPECT_EQ(recorder->heard, "start end ");
}

TEST(RewardItems, RefuseWhatCannotBeShown) {
    using namespace std::chrono_literals;
    EXPECT_THROW(CurrencyRewardItem("coin", 0), std::out_of_range);
    EXPECT_THROW(CurrencyRewardItem(" ", 1), std::invalid_argument);
    EXPECT_THROW(LoanDurationAttribute(0ms), std::out_of_range);
    EXPECT_THROW(GrantedRewardsPresentation(std::vector<GrantedRewardPresentationItem>()), std::invalid_argument);
    EXPECT_THAT(
        [] { AssetRewardItem("7", AssetType::Avatar, {LoanDurationAttribute(1h), LoanDurationAttribute(2h)}); },
        testing::ThrowsMessage<std::invalid_argument>(testing::HasSubstr("two 'LoanDurationAttribute' entries")));
}

}  // namespace
