#include "engine/motion/tween.h"

#include "engine/view/widgets.h"
#include "test/support/game_test.h"

namespace {
using namespace engine;

struct TweenTest : test::GameTest {
    Node& AddNode(const char* name = "card") { return Root().AddChild(name); }
    auto Note(const char* what) {
        return [this, what] { heard += what; };
    }
    std::string heard;
};

TEST_F(TweenTest, EveryEaseBeginsAndEndsInPlaceAndItsHalvesMirror) {
    for (Ease ease : EnumAll<Ease>()) {
        SCOPED_TRACE(EnumName(ease));
        const bool flash = ease >= Ease::InFlash;
        EXPECT_NEAR(Eased(ease, 0), 0, 1e-12);
        EXPECT_DOUBLE_EQ(Eased(ease, 1), flash ? 0 : 1);  // two flashes end in the dark
        EXPECT_NEAR(Eased(ease, 1e-7), 0, 0.01);          // no jump at either end
        EXPECT_NEAR(Eased(ease, 1 - 1e-7), flash ? 0 : 1, 0.01);
        if (flash || ease == Ease::Linear) continue;
        const int form = (int(ease) - 1) % 3;
        for (double t : {0.1, 0.35, 0.8}) {
            if (form == 0) EXPECT_NEAR(Eased(ease, t), 1 - Eased(Ease(int(ease) + 1), 1 - t), 1e-12);
            if (form == 2) EXPECT_NEAR(Eased(ease, t), 1 - Eased(ease, 1 - t), 1e-9);
        }
        if (form == 2) EXPECT_NEAR(Eased(ease, 0.5), 0.5, 1e-9);
    }
    struct {
        Ease ease;
        double time, share;
    } known[] = {
        {Ease::InQuad, 0.5, 0.25},
        {Ease::OutCubic, 0.5, 0.875},
        {Ease::InOutQuad, 0.25, 0.125},
        {Ease::InSine, 1 / 3., 1 - std::sqrt(3) / 2},
        {Ease::OutBounce, 1 / 2.75, 1},
        {Ease::OutBounce, 1.5 / 2.75, 0.75},
        {Ease::OutCirc, 0.5, std::sqrt(0.75)},
        {Ease::InExpo, 0.9, 0.5},
    };
    for (auto& k : known)
        EXPECT_NEAR(Eased(k.ease, k.time), k.share, 1e-9) << EnumName(k.ease);
    EXPECT_GT(Eased(Ease::OutBack, 0.6, 4), Eased(Ease::OutBack, 0.6));  // more overshoot swings further
    EXPECT_GT(Eased(Ease::OutBack, 0.6), 1);
    EXPECT_DOUBLE_EQ(Eased(Ease::OutFlash, 1, 3), 1);
}

TEST_F(TweenTest, GoesFromWhereThingsAreWhenTheDelayIsOverExactlyToTheEnd) {
    Node& node = AddNode();
    auto move = Tween::Move(node, {10.1, 20.3}, 0.5).SetDelay(0.5);
    node.rect.position = {4, 4};
    loop.Run(0.25);
    node.rect.position = {0.1, 0.3};
    loop.Run(0.25);
    EXPECT_EQ(node.rect.position, (Vec2{0.1, 0.3}));
    loop.Run(0.25);
    EXPECT_NEAR(node.rect.position.x, 5.1, 1e-9);
    EXPECT_TRUE(Tween::Moves(node));
    loop.Run(0.25);
    EXPECT_EQ(node.rect.position, (Vec2{10.1, 20.3}));  // to the last bit
    EXPECT_TRUE(move.Completed());
    EXPECT_FALSE(move.Running() || Tween::Moves(node));
}

TEST_F(TweenTest, MovesEachValueOfANode) {
    Node& frame = AddNode("frame");
    frame.rect.scale = {2, 2};
    frame.rect.position = {100, 0};
    Node& node = frame.AddChild("node");
    node.rect.anchorMin = node.rect.anchorMax = {0, 0};
    Tween::MoveLocal(node, {5, 6}, 0.1);
    loop.Run(0.1);
    EXPECT_EQ(node.rect.LocalPosition(), (Vec2{5, 6}));
    Tween::MoveWorld(node, {10, 20}, 0.1);
    loop.Run(0.1);
    EXPECT_NEAR(node.rect.WorldPosition().x, 10, 1e-9);
    Tween::MoveX(node, 7, 0.1);
    Tween::MoveY(node, 8, 0.1);
    loop.Run(0.1);
    EXPECT_EQ(node.rect.position, (Vec2{7, 8}));
    Tween::Size(node, {30, 40}, 0.1);
    loop.Run(0.1);
    EXPECT_EQ(node.rect.Size(), (Vec2{30, 40}));
    Tween::Turn(node, 720, 0.2);
    loop.Run(0.1);
    EXPECT_NEAR(node.rect.rotation, 360, 1e-6);
    loop.Run(0.1);
    Tween::TurnBy(node, -360, 0.1).SetLoops(3, Rounds::Onward);
    loop.Run(0.3);
    EXPECT_NEAR(node.rect.rotation, -360, 1e-6);
    node.rect.position = {};
    Tween::Jump(node, {20, 0}, 50, 2, 0.4);
    loop.Run(0.1);
    EXPECT_NEAR(node.rect.position.y, 50, 1e-6);
    loop.Run(0.1);
    EXPECT_NEAR(node.rect.position.x, 10, 1e-6);
    EXPECT_NEAR(node.rect.position.y, 0, 1e-6);
    loop.Run(0.2);
    double shown = 0;
    Tween::Number(node, 100, 200, 0.2, [&](double now) { shown = now; });
    loop.Run(0.1);
    EXPECT_NEAR(shown, 150, 1e-6);
}

TEST_F(TweenTest, MovesWhatComponentsShow) {
    auto& image = AddNode().Add<Image>();
    auto& group = AddNode().Add<CanvasGroup>();
    Tween::Tint(image, Color{0, 0, 0, 0.5}, 0.1);
    loop.Run(0.1);
    EXPECT_EQ(image.color, (Color{0, 0, 0, 0.5}));
    Tween::Fade(image, 0.2, 0.1);
    Tween::Fade(group, 0.3, 0.1);
    Tween::FadeRender(image, 0.4, 0.1);
    Tween::FillTo(image, 0.6, 0.1);
    EXPECT_TRUE(Tween::Moves(image));
    loop.Run(0.1);
    EXPECT_EQ(image.color.a, 0.2);
    EXPECT_EQ(group.alpha, 0.3);
    EXPECT_EQ(image.render_alpha, 0.4);
    EXPECT_EQ(image.amount, 0.6);
    EXPECT_THROW(Tween::FillTo(group, 1, 1), std::invalid_argument);

    auto& list = AddNode("list").Add<ScrollView>();
    list.content = &list.GetNode().AddChild("content");
    list.content->rect.SetSize({100, 500});
    list.SetNormalized({0, 1});
    Tween::Scroll(list, {0, 0}, 0.2);
    loop.Run(0.1);
    EXPECT_NEAR(list.Vertical(), 0.5, 0.02);
    loop.Run(0.1);
    EXPECT_NEAR(list.Vertical(), 0, 1e-6);
}

TEST_F(TweenTest, APathGoesThroughItsPointsAtAnEvenPace) {
    Node& node = AddNode();
    Tween::Path(node, {{100, 0}, {100, 300}}, 4);
    std::vector<Vec2> way;
    for (int i = 0; i < 240; ++i) {
        loop.Frame();
        way.push_back(node.rect.position);
    }
    auto nearest = [&](Vec2 p) {
        double d = 1e9;
        for (auto w : way)
            d = std::min(d, (w - p).Length());
        return d;
    };
    EXPECT_LT(nearest({100, 0}), 2);
    EXPECT_EQ(way.back(), (Vec2{100, 300}));
    const double step = (way[11] - way[10]).Length();
    for (std::size_t i = 1; i < way.size(); ++i)
        EXPECT_NEAR((way[i] - way[i - 1]).Length(), step, step * 0.1) << i;
}

TEST_F(TweenTest, PunchAndShakeLeaveNothingBehindWhateverElseMovesTheNode) {
    Node& node = AddNode();
    node.rect.scale = {0.7, 0.7};
    Tween::PunchScale(node, {0.2, 0.2}, 0.5);
    loop.Run(0.1);
    Tween::PunchScale(node, {0.2, 0.2}, 0.3);  // a second tap
    Tween::Move(node, {300, 0}, 0.5);
    auto shake = Tween::ShakePosition(node, 20, 1);
    double widest = 0, furthest = 0;
    for (int i = 0; i < 30; ++i) {
        loop.Frame();
        widest = std::max(widest, node.rect.scale.x);
        furthest = std::max(furthest, std::abs(node.rect.position.y));
    }
    EXPECT_GT(widest, 0.74);
    EXPECT_GT(furthest, 3);
    EXPECT_LE(furthest, 20);
    EXPECT_EQ(node.rect.scale.x, 0.7);
    loop.Frame();
    EXPECT_NE(node.rect.position, (Vec2{300, 0}));
    shake.Kill();
    EXPECT_EQ(node.rect.position, (Vec2{300, 0}));
}

TEST_F(TweenTest, Loops) {
    Node& node = AddNode();
    struct {
        Rounds kind;
        int rounds;
        double atQuarterTwo, end;
    } table[] = {
        {Rounds::Restart, 3, 2.5, 10},
        {Rounds::BackAndForth, 3, 7.5, 10},
        {Rounds::BackAndForth, 2, 7.5, 0},
        {Rounds::Onward, 3, 12.5, 30},
    };
    for (auto& row : table) {
        node.rect.rotation = 0;
        auto turn = Tween::Turn(node, 10, 1).SetLoops(row.rounds, row.kind);
        loop.Run(1.25);
        EXPECT_NEAR(node.rect.rotation, row.atQuarterTwo, 1e-6);
        loop.Run(row.rounds - 1.25);
        EXPECT_NEAR(node.rect.rotation, row.end, 1e-9);
        EXPECT_TRUE(turn.Completed());
    }
    node.rect.rotation = 0;
    auto endless = Tween::Turn(node, 10, 1).SetLoops(-1, Rounds::BackAndForth);
    loop.Run(100.5);
    EXPECT_TRUE(endless.Running());
    endless.Kill(true);  // a pulse comes to rest where it began
    EXPECT_EQ(node.rect.rotation, 0);
    EXPECT_TRUE(endless.Completed());
}

TEST_F(TweenTest, ClocksSpeedPauseAndRestart) {
    Node& game = AddNode();
    Node& real = AddNode();
    Node& fast = AddNode();
    auto a = Tween::MoveX(game, 10, 1);
    Tween::MoveX(real, 10, 1).SetRealTime();
    Tween::MoveX(fast, 10, 1).SetSpeed(2);
    loop.Run(0.25);
    EXPECT_NEAR(fast.rect.position.x, 5, 1e-6);
    loop.time_scale = 0;
    loop.Run(0.25);
    EXPECT_NEAR(game.rect.position.x, 2.5, 1e-6);
    EXPECT_NEAR(real.rect.position.x, 5, 1e-6);
    loop.time_scale = 1;
    a.Pause();
    loop.Run(3);
    EXPECT_NEAR(game.rect.position.x, 2.5, 1e-6);
    a.Resume();
    loop.Run(0.25);
    EXPECT_NEAR(game.rect.position.x, 5, 1e-6);
    loop.Run(1);
    EXPECT_TRUE(a.Completed());
    game.rect.position.x = 99;
    a.Restart();
    EXPECT_EQ(game.rect.position.x, 0);  // where it first began
    EXPECT_FALSE(a.Completed());
    loop.Run(1);
    EXPECT_EQ(game.rect.position.x, 10);
    a.Rewind();
    loop.Run(1);
    EXPECT_EQ(game.rect.position.x, 0);
}

TEST_F(TweenTest, FromShowsTheOtherEndAtOnce) {
    Node& node = AddNode();
    Tween::Scale(node, {0, 0}, 0.5).SetFrom().SetDelay(0.5);
    EXPECT_EQ(node.rect.scale, (Vec2{0, 0}));
    loop.Run(0.75);
    EXPECT_NEAR(node.rect.scale.x, 0.5, 1e-6);
    loop.Run(0.25);
    EXPECT_EQ(node.rect.scale, (Vec2{1, 1}));
}

TEST_F(TweenTest, CompletedAndKilledAreToldApart) {
    Node& node = AddNode();
    Tween tween;
    auto start = [&] {
        heard.clear();
        node.rect.position = {};
        tween = Tween::MoveX(node, 10, 1).SetId("slide");
        tween.OnComplete(&Root(), Note("complete ")).OnKill(&Root(), Note("kill ")).OnEnd(&Root(), Note("end"));
        loop.Run(0.5);
    };
    start();
    loop.Run(0.5);
    EXPECT_EQ(heard, "complete end");
    start();
    EXPECT_EQ(Tween::Kill(node), 1);
    EXPECT_EQ(heard, "kill end");
    EXPECT_NEAR(node.rect.position.x, 5, 1e-6);
    EXPECT_FALSE(tween.Completed());
    EXPECT_EQ(Tween::Kill(node), 0);
    start();
    EXPECT_EQ(Tween::Kill("slide", true), 1);
    EXPECT_EQ(heard, "complete end");
    EXPECT_EQ(node.rect.position.x, 10);
    start();
    loop.Run(5);
    tween.Kill();
    EXPECT_EQ(heard, "complete end");  // once
    EXPECT_EQ(Tween::Kill(""), 0);
}

TEST_F(TweenTest, EndsWithItsTargetOrOwnerEvenInMidFrame) {
    Node& node = AddNode();
    Node& owner = AddNode();
    auto bound = Tween::MoveX(node, 10, 1).Bind(owner).OnKill(&Root(), Note("bound "));
    auto suicide = Tween::Steps(node, 1, [&](double share) {
        if (share > 0.5) node.Destroy();
    });
    suicide.OnKill(&Root(), Note("own")).OnStep(&node, Note("."));
    loop.Run(0.25);
    owner.Destroy();  // gone at the end of the next frame
    loop.Run(0.25);
    EXPECT_EQ(std::exchange(heard, ""), std::string(16, '.') + "bound " + std::string(14, '.'));
    EXPECT_NEAR(node.rect.position.x, 2.5, 0.2);
    loop.Run(0.1);
    EXPECT_EQ(heard, ".own");
    EXPECT_FALSE(suicide.Running() || suicide.Completed() || bound.Running());
}

TEST_F(TweenTest, CallsMayKillAndRestartTheirOwnMotion) {
    Node& node = AddNode();
    Tween again = Tween::MoveX(node, 10, 0.5);
    again.OnComplete(&node, [&] {
        if ((heard += "x").size() < 3) again.Restart();
    });
    loop.Run(2);
    EXPECT_EQ(heard, "xxx");
    Tween shortLived = Tween::MoveX(node, 0, 1);
    shortLived.OnStep(&node, [&] { shortLived.Kill(); }).OnComplete(&node, Note("never"));
    loop.Run(2);
    EXPECT_NEAR(node.rect.position.x, 10, 0.2);
    Tween::MoveX(node, 0, 1).OnStep(&node, [&] { Tween::Kill(node, true); });  // jumps to its end from its first step
    loop.Run(0.1);
    EXPECT_EQ(node.rect.position.x, 0);
    EXPECT_EQ(heard, "xxx");
}

TEST_F(TweenTest, AFailureEndsOnlyItsOwnMotion) {
    Node& node = AddNode();
    auto bad = Tween::Steps(node, 1, [](double) { throw std::runtime_error("no such picture"); });
    Tween::MoveX(node, 10, 0.1);
    loop.Run(0.1);
    EXPECT_EQ(node.rect.position.x, 10);
    EXPECT_FALSE(bad.Running());
    ASSERT_EQ(TakeErrors().size(), 1u);
}

Task<> ShowNode(Node& node, std::shared_ptr<std::string> heard) {
    auto in = Tween::Scale(node, {2, 2}, 0.5);
    co_await in.Finished();
    *heard += in.Completed() ? "shown " : "cut ";
    co_await Tween().Finished();  // nothing to wait for
    co_await Sequence().Finished();
    *heard += "done";
}

TEST_F(TweenTest, RoutinesAwaitTheEndAndGoOnAfterAKill) {
    for (bool kill : {false, true}) {
        Node& node = AddNode();
        auto heard = std::make_shared<std::string>();
        ShowNode(node, heard).Forget();
        loop.Run(0.25);
        if (kill) Tween::Kill(node);
        loop.Run(0.3);
        EXPECT_EQ(*heard, kill ? "cut done" : "shown done");
    }
}

TEST_F(TweenTest, ASequenceRunsItsPartsAndCallsAtTheirTimes) {
    Node& a = AddNode();
    Node& b = AddNode();
    auto whole = Sequence()
                     .Append(Tween::MoveX(a, 10, 1))
                     .Join(Tween::MoveX(b, 10, 0.5).SetDelay(0.25))
                     .Call(&a, Note("1"))
                     .AppendWait(0.5)
                     .Join(Tween::MoveY(b, 7, 0.25))
                     .Append(Tween::MoveX(a, 30, 0.5))
                     .Insert(0.5, Tween::Scale(a, {3, 3}, 0.5))
                     .CallAt(0.25, &a, Note("0"))
                     .Call(&a, Note("2"));
    EXPECT_DOUBLE_EQ(whole.Length(), 2);
    struct {
        double until, ax, bx, by, scale;
        const char* heard;
    } table[] = {
        {0.2, 2, 0, 0, 1, ""},      {0.5, 5, 5, 0, 1, "0"},     {0.75, 7.5, 10, 0, 2, "0"}, {1, 10, 10, 0, 3, "01"},
        {1.25, 10, 10, 7, 3, "01"}, {1.75, 20, 10, 7, 3, "01"}, {2, 30, 10, 7, 3, "012"},
    };
    for (auto& row : table) {
        SCOPED_TRACE(row.until);
        loop.Run(row.until - loop.real.now);
        EXPECT_NEAR(a.rect.position.x, row.ax, 1e-6);
        EXPECT_NEAR(b.rect.position.x, row.bx, 1e-6);
        EXPECT_NEAR(b.rect.position.y, row.by, 1e-6);
        EXPECT_NEAR(a.rect.scale.x, row.scale, 1e-6);
        EXPECT_EQ(heard, row.heard);
    }
    EXPECT_TRUE(whole.Completed());
}

TEST_F(TweenTest, AHitchSkipsNoCallAndKeepsTheOrder) {
    Node& node = AddNode();
    auto say = [&] { heard += std::to_string(int(node.rect.position.x)) + " "; };
    Sequence()
        .Append(Tween::MoveX(node, 10, 0.2))
        .Call(&node, say)
        .Append(Tween::MoveX(node, 20, 0.2))
        .Call(&node, say)
        .OnComplete(&node, Note("end"));
    loop.Frame(9);
    EXPECT_EQ(heard, "10 20 end");
}

TEST_F(TweenTest, SequencesLoop) {
    Node& node = AddNode();
    struct {
        Rounds kind;
        double thirdQuarter, end;
        const char* heard;
    } table[] = {
        {Rounds::Restart, 5, 30, "ab ab "},
        {Rounds::BackAndForth, 20, 0, "ab "},
        {Rounds::Onward, 35, 60, "ab ab "},
    };
    for (auto& row : table) {
        SCOPED_TRACE(EnumName(row.kind));
        node.rect.position = {};
        heard.clear();
        auto loops = Sequence()
                         .Append(Tween::MoveX(node, 10, 0.5))
                         .Call(&node, Note("a"))
                         .Append(Tween::MoveX(node, 30, 0.5))
                         .Call(&node, Note("b "))
                         .SetLoops(2, row.kind);
        loop.Run(1.25);
        EXPECT_NEAR(node.rect.position.x, row.thirdQuarter, 1e-6);
        loop.Run(0.75);
        EXPECT_NEAR(node.rect.position.x, row.end, 1e-6);
        EXPECT_EQ(heard, row.heard);
        EXPECT_TRUE(loops.Completed());
    }
}

TEST_F(TweenTest, AKilledSequenceStopsWithItsPartsAndCalls) {
    Node& a = AddNode();
    Node& b = AddNode();
    Tween part = Tween::MoveX(a, 10, 1);
    auto hide = Sequence().Append(part).Append(Tween::MoveX(b, 10, 1)).Call(&Root(), Note("hidden"));
    part.OnKill(&a, Note("part "));
    loop.Run(0.5);
    EXPECT_EQ(Tween::Kill(a), 1);
    loop.Run(0.75);
    EXPECT_NEAR(a.rect.position.x, 5, 1e-6);
    EXPECT_TRUE(hide.Running());  // b is still to be moved
    EXPECT_TRUE(Tween::Moves(b));
    Tween::Kill(b);
    EXPECT_FALSE(hide.Running());
    loop.Run(2);
    EXPECT_EQ(heard, "part ");
    auto jump = Sequence(b).Append(Tween::MoveX(a, 50, 1)).Call(&Root(), Note("called"));
    EXPECT_EQ(Tween::Kill(b, true), 1);
    EXPECT_EQ(a.rect.position.x, 50);
    EXPECT_EQ(heard, "part called");
}

TEST_F(TweenTest, AnEndlessSequenceStopsInItsPauseTooAndCanBeStartedAgain) {
    Node& node = AddNode();
    Tween pulse = Sequence().Append(Tween::PunchScale(node, {0.2, 0.2}, 0.3)).AppendWait(2).SetLoops(-1);
    loop.Run(3.3);
    EXPECT_EQ(Tween::Kill(node), 1);
    EXPECT_FALSE(pulse.Running());
    pulse.Restart();
    loop.Run(0.05);
    EXPECT_NE(node.rect.scale.x, 1);
    node.Destroy();
    loop.Run(3);
    EXPECT_FALSE(pulse.Running());  // no more than a round after all that it moved is gone
}

TEST_F(TweenTest, ASequenceGoesOnWithoutWhatDied) {
    Node& coin = AddNode();
    Sequence()
        .Append(Tween::MoveX(coin, 10, 0.5))
        .Call(&coin, [&] { coin.Destroy(); })
        .AppendWait(0.5)
        .Call(&Root(), Note("counted"));
    loop.Run(1);
    EXPECT_EQ(heard, "counted");
}

TEST_F(TweenTest, SequencesInSequencesAndLateParts) {
    Node& node = AddNode();
    Sequence inner;
    inner.Append(Tween::MoveX(node, 10, 0.25)).Append(Tween::MoveX(node, 0, 0.25)).SetLoops(2);
    Sequence outer;
    outer.AppendWait(0.5).Append(inner).Call(&node, Note("first "));
    loop.Run(0.5 + 0.75);
    EXPECT_NEAR(node.rect.position.x, 10, 1e-6);
    loop.Run(2);
    EXPECT_EQ(heard, "first ");
    outer.Append(Tween::MoveX(node, 40, 0.5)).Call(&node, Note("second"));
    loop.Run(0.25);
    EXPECT_NEAR(node.rect.position.x, 20, 1e-6);
    loop.Run(0.25);
    EXPECT_EQ(heard, "first second");
}

}  // namespace
