/*
 * Checks when a screen asks for its data again: on a look-again signal, on coming back into view,
 * after a failure and on a direct Ask. Screen counts its questions and copies truth into shown,
 * and the loop mostly runs long enough for an answer to take its second.
 */
#include "foundation/application/keep_current.h"

#include "foundation/application/look_again.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

struct Screen final : engine::Component {
    void OnCreate() override { question = &KeepCurrent(*this, {this, &Screen::Load}); }
    engine::Task<bool> Load() {
        ++asked;
        // Noted before the wait, so switching isServing meanwhile does not change an answer
        // already under way; truth is read after it.
        const bool answers = isServing;
        co_await engine::RealSeconds(1);
        if (answers) shown = truth;
        co_return answers;
    }
    engine::Ref<CurrentQuestion> question;
    int asked = 0, truth = 1, shown = 0;
    bool isServing = true;
};

struct KeepingCurrent : test::GameTest {
    KeepingCurrent() {
        ServiceLocator::Init();
        ServiceLocator::Register(engine::Make<BasicEventManager>());
    }
    void LookAgainNow() {
        LookAgainSignal::Get().Request();
        // The pause of the signal, one second for the answer and one to spare.
        loop.Run(LookAgainSignal::kPauseSeconds + 2);
    }
    // Initialised before the constructor's body, so the screen is added before the event manager
    // is registered.
    Screen& screen = engine::World::Get().Root().AddChild("Screen").Add<Screen>();
};

TEST_F(KeepingCurrent, ShowsWhatIsTrueNowWheneverItIsLookedAt) {
    loop.Run(2);
    EXPECT_EQ(screen.shown, 1);
    screen.truth = 2;
    LookAgainNow();
    EXPECT_EQ(screen.shown, 2);

    screen.GetNode().SetActive(false);
    const int asked = screen.asked;
    screen.truth = 3;
    LookAgainNow();
    EXPECT_EQ(screen.asked, asked) << "nobody looks";
    // Coming back into view makes up for the missed signal with a single question.
    screen.GetNode().SetActive(true);
    loop.Run(2);
    EXPECT_EQ(screen.shown, 3);

    screen.GetNode().SetActive(false);
    screen.GetNode().SetActive(true);
    loop.Run(2);
    EXPECT_EQ(screen.asked, asked + 1) << "a quick look back asks nothing";
}

TEST_F(KeepingCurrent, AsksUntilAServerThatFailsAnswers) {
    screen.isServing = false;
    loop.Run(300);
    EXPECT_GT(screen.asked, 10);
    EXPECT_LT(screen.asked, 25) << "with growing pauses";
    screen.isServing = true;
    // These 40 s have to cover the pause reached by then and the answer; after that success ends
    // the asking.
    loop.Run(40);
    EXPECT_EQ(screen.shown, 1);
    const int asked = screen.asked;
    loop.Run(300);
    EXPECT_EQ(screen.asked, asked);
}

TEST_F(KeepingCurrent, AsksAgainAfterAnAnswerThatIsOldWhenItComes) {
    loop.Run(0.5);
    EXPECT_EQ(screen.asked, 1);
    screen.truth = 2;
    // Both calls fall while the first question is still out, 0.5 s into its 1 s, and together add
    // one more: 2 in all, not 3.
    screen.question->Ask();
    screen.question->Ask();
    loop.Run(3);
    EXPECT_EQ(screen.shown, 2);
    EXPECT_EQ(screen.asked, 2);
}

}  // namespace
}  // namespace foundation
