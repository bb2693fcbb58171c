/*
 * Plays the shop's animators on one node and checks how each play ends, when the node moves or
 * rests, and what pose it is left in. The fixture owns that node, and its helpers attach an
 * animator, put a task's end into a word, and watch for motion while the loop runs. Watching uses
 * up loop time, so checks in a row form a timeline and cannot be reordered without changing their
 * meaning.
 */
#include "engine/view/canvas.h"
#include "shop/package/views/decoration_animators.h"
#include "shop/package/views/view_animators.h"
#include "test/support/game_test.h"

namespace shop {
namespace {

class ShopAnimators : public test::GameTest {
protected:
    template <class T> T& AddAimed() {
        auto& animator = node.Add<T>();
        animator.target = &node;
        return animator;
    }
    // Done() is asked first, since an unfinished task has no result to give. Cancellation arrives
    // as an exception from await_resume and becomes a word like the other ends; an exception of
    // another type still fails the test.
    static std::string OutcomeOf(const engine::Task<bool>& task) {
        if (!task.Done()) return "pending";
        try {
            return task.await_resume() ? "true" : "false";
        } catch (const engine::Cancelled&) {
            return "cancelled";
        }
    }
    /// Whether the node's scale or position changes at some time within the next `seconds`.
    bool Moves(double seconds) {
        const auto scale = node.rect.scale;
        const auto position = node.rect.position;
        bool moved = false;
        // Goes on to the end even after motion was seen, so a call takes the same time either way.
        // Each frame is compared with the starting pose, which also catches a move that has
        // returned by the end.
        for (const double end = loop.real.now + seconds; loop.real.now < end;) {
            loop.Frame();
            moved |= (node.rect.scale - scale).Length() + (node.rect.position - position).Length() > 1e-6;
        }
        return moved;
    }

    engine::Node& node = Root().AddChild("view");
};

TEST_F(ShopAnimators, EachKindEndsInItsOwnWay) {
    struct Case {
        ViewAnimator& animator;
        // How an undisturbed play stands after three seconds.
        const char* played;
        // How a play stands once another play replaces it or StopAnimation cuts it off.
        const char* stopped;
    };
    // The punch is still pending after three seconds because it repeats. A stopped stumble stays
    // pending too, until its animator is destroyed.
    const Case cases[] = {{AddAimed<OpeningAnimator>(), "true", "cancelled"},
                          {AddAimed<PunchingAnimator>(), "pending", "cancelled"},
                          {AddAimed<ReavilngItemAnimator>(), "true", "false"},
                          {AddAimed<StumblingAnimator>(), "true", "pending"}};
    for (auto& [animator, played, stopped] : cases) {
        SCOPED_TRACE(animator.GetType()->fullName);
        const auto replaced = animator.PlayAnimation();
        const auto whole = animator.PlayAnimation();
        loop.Run(3);
        EXPECT_EQ(OutcomeOf(replaced), stopped);
        EXPECT_EQ(OutcomeOf(whole), played);
        EXPECT_NEAR(node.rect.scale.x, 1, 1e-6);

        const auto cut = animator.PlayAnimation();
        EXPECT_TRUE(Moves(0.04));
        animator.StopAnimation();
        // Measured from the pose at the stop, so the node may rest halfway through a move.
        EXPECT_FALSE(Moves(3));
        EXPECT_EQ(OutcomeOf(cut), stopped);

        animator.Destroy();
        loop.Run(0.1);
        EXPECT_TRUE(cut.Done());
        // The cases share the node, and a cut may have left it out of shape for the next one.
        node.rect.scale = {1, 1};
        node.rect.position = {};
    }
}

TEST_F(ShopAnimators, AnOpeningPlaysOnItsOwnNodeWhenEnabledAndWithoutATargetIsOverAtOnce) {
    // Inactive at first, so that playOnEnable is set before the node is enabled.
    node.SetActive(false);
    auto& opening = node.Add<OpeningAnimator>();
    opening.playOnEnable = true;
    EXPECT_EQ(OutcomeOf(opening.PlayAnimation()), "true");
    EXPECT_EQ(node.rect.scale.x, 1);

    node.SetActive(true);
    // No frame has run since SetActive, so enabling itself must put the scale at 0.
    EXPECT_EQ(node.rect.scale.x, 0);
    loop.Run(1);
    EXPECT_NEAR(node.rect.scale.x, 1, 1e-6);
}

TEST_F(ShopAnimators, APunchRestsAndComesAgain) {
    AddAimed<PunchingAnimator>().PlayAnimation().Forget();
    // Motion falls within the first 0.3 seconds, rest lasts until about 1.2, and the next punch
    // shows before 1.4.
    EXPECT_TRUE(Moves(0.3));
    EXPECT_FALSE(Moves(0.9));
    EXPECT_TRUE(Moves(0.2));
}

TEST_F(ShopAnimators, TheNextItemMayStartWhileThisOneStillHops) {
    auto& group = node.Add<engine::CanvasGroup>();
    auto& reveal = AddAimed<ReavilngItemAnimator>();
    EXPECT_EQ(group.alpha, 0);
    // The hop is relative to where the node stands when played: y goes from 40 to above 50 and
    // back to 40.
    node.rect.position = {5, 40};
    const auto revealed = reveal.PlayAnimation();
    loop.Run(0.15);
    EXPECT_EQ(OutcomeOf(revealed), "true");
    EXPECT_GT(node.rect.position.y, 50);
    loop.Run(0.5);
    EXPECT_NEAR(node.rect.position.y, 40, 1e-6);
    EXPECT_EQ(group.alpha, 1);
}

TEST_F(ShopAnimators, ARotationRestsRepeatsAndStopsWithItsNode) {
    node.Add<RotateAnimator>();
    loop.Run(2.5);
    // After 2.5 seconds one whole turn is done and resting; at 4 seconds the next is about half
    // done.
    EXPECT_NEAR(node.rect.rotation, 360, 1e-6);
    loop.Run(1.5);
    EXPECT_NEAR(std::fmod(node.rect.rotation, 360), 180, 5);

    node.SetActive(false);
    const double stoppedAt = node.rect.rotation;
    loop.Run(0.5);
    EXPECT_EQ(node.rect.rotation, stoppedAt);
}

TEST_F(ShopAnimators, ASwingTakesTheShortWayAndComesBack) {
    node.rect.rotation = 350;
    node.Add<SwingAnimator>();
    loop.Run(1);
    // 405 is 45 degrees reached by going up 55 from 350, not down 305.
    EXPECT_NEAR(node.rect.rotation, 405, 1);
    loop.Run(1);
    EXPECT_NEAR(node.rect.rotation, 350, 1);
}

TEST_F(ShopAnimators, TheThirdCardsBadgeStartsAfterTwoSeconds) {
    auto& list = Root().AddChild("list");
    list.AddChild("first");
    list.AddChild("second");
    // The badge sits two levels below the third child, yet moves the fixture's node, which is
    // outside the list.
    auto& badge = list.AddChild("third").AddChild("corner").AddChild("badge").Add<CurrencyBadgeAnimation>();
    badge.animationTarget = &node;
    EXPECT_FALSE(Moves(1.9));
    EXPECT_TRUE(Moves(0.45));
    EXPECT_TRUE(Moves(0.5));
    badge.Stop();
    EXPECT_FALSE(Moves(2));
}

}  // namespace
}  // namespace shop
