/*
 * Checks small components that scene templates configure: delayed events, named delegations,
 * animation events and a scroll reset. A Gong on a parent node records which operations were run
 * on it, in order. Most tests put the component on a child node, fill its event field from JSON as
 * a template would, drive it directly or by an operation text, and read the Gong's record. Time
 * passes only when the test runs the loop.
 */
#include "foundation/scene/scene_components.h"

#include "foundation/scene/attributes.h"
#include "foundation/scene/scrollbar_reset_position_handler.h"
#include "foundation/scene/type_utilities.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

struct Gong : engine::Component {
    static const engine::TypeOf<Gong> type;
    std::string rung;
    void Ding() { rung += "ding "; }
    void Dong() { rung += "dong "; }
};
// The names given here are what event texts such as "Ding" refer to.
const engine::TypeOf<Gong> Gong::type{"Test.Gong",
                                      {engine::Operation("Ding", &Gong::Ding), engine::Operation("Dong", &Gong::Dong)}};

struct SceneComponents : test::GameTest {
    // The component sits on a child of the bell, so an operation named without a path has to be
    // found on the parent.
    template <class T> T& AddBelowBell(const char* field, const char* json) {
        T& component = bell.GetNode().AddChild("child").template Add<T>();
        T::type.FindField(field)->Set(component, engine::Json::Parse(json));
        return component;
    }
    Gong& bell = Add<Gong>("bell");
};

TEST_F(SceneComponents, ADelayRestartsFromZeroAndCanBeStopped) {
    auto& delay = AddBelowBell<DelayHandler>("timeoutEvent", R"(["Ding"])");
    delay.duration = 5;
    delay.StartTimer(3);
    loop.Run(2);
    // Without an argument the timer takes its duration of 5, which the earlier 3 didn't change.
    // The old timer would have rung one second from now; the new one is still silent after 4.9.
    delay.StartTimer();
    loop.Run(4.9);
    EXPECT_EQ(bell.rung, "");
    loop.Run(0.2);
    EXPECT_EQ(bell.rung, "ding ");
    engine::RunOperation(delay.GetNode(), "StartTimer(0.5)");
    loop.Run(0.6);
    // Compares the two rings so far and puts back a single one, so the last check shows that the
    // stopped timer added nothing.
    EXPECT_EQ(std::exchange(bell.rung, "ding "), "ding ding ");
    delay.StartTimer();
    delay.StopTimer();
    loop.Run(10);
    EXPECT_EQ(bell.rung, "ding ");
}

TEST_F(SceneComponents, DelegationsRunInOrderAlsoAfterABrokenOne) {
    auto& other = Add<Gong>("other");
    // Two entries share the name "a" and run in list order. The path climbs from the child past
    // the bell to its sibling "other".
    auto& delegator = AddBelowBell<VornEventDelegator>(
        "delegations", R"([["a", ["Dong"]], ["b", ["Missing", "../../other:Ding"]], ["a", ["Ding"]]])");
    delegator.Delegate("a");
    // Names are matched with their case, so this runs nothing.
    delegator.Delegate("A");
    EXPECT_EQ(bell.rung + other.rung, "dong ding ");
    delegator.DelegateAll();
    // "Missing" fails first in the same entry, yet the operation after it still runs.
    EXPECT_EQ(other.rung, "ding ");
    bell.rung.clear();
    engine::RunOperation(delegator.GetNode(), "VornEventDelegator.Delegate(a)");
    SceneEvent{{"child:Delegate(a)"}}.Raise(bell.GetNode());
    EXPECT_EQ(bell.rung, "dong ding dong ding ") << "a template may name the argument";
    // An argument that the operation doesn't take is thrown to the caller, so the one logged error
    // below is that of "Missing".
    EXPECT_ANY_THROW(engine::RunOperation(delegator.GetNode(), "DelegateAll(a)"));
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(SceneComponents, AnimationsPlayByNameAndTheirEventsRunOperations) {
    engine::Node& node = bell.GetNode();
    auto& animation = node.Add<engine::Animation>();
    auto& player = node.Add<VornAnimationPlayer>();
    // Maps the animation's event "hit" to the operation "Ding" on the same node.
    node.Add<VornAnimatorEventHandler>().animationEvents = {{"hit", {{"Ding"}}}};
    auto clip = std::make_shared<engine::Clip>();
    clip->seconds = 1;
    player.Play(clip, "swing");
    EXPECT_EQ(animation.Current(), "swing");
    animation.event.Raise("hit");
    EXPECT_EQ(bell.rung, "ding ");
    // Removing the clip that is playing also stops it, and its name can't be played afterwards.
    player.RemoveClip("swing");
    EXPECT_FALSE(animation.Playing());
    EXPECT_ANY_THROW(player.Play("swing"));
}

TEST_F(SceneComponents, AListIsScrolledToItsTopTwice) {
    engine::Node &list = Root().AddChild("list"), &content = list.AddChild("content");
    list.rect.SetSize({100, 100});
    content.rect.SetSize({100, 1000});
    auto& view = list.Add<engine::ScrollView>();
    view.content = &content;
    list.Add<ScrollbarResetPositionHandler>().scrollRect = &view;
    // Each round moves the view to the middle and gives the handler two frames. It returns the
    // view to the top, which is 1, in the first two rounds and leaves it at 0.5 in the third.
    for (double expected : {1.0, 1.0, 0.5}) {
        view.SetVertical(0.5);
        loop.Frame();
        loop.Frame();
        EXPECT_NEAR(view.Vertical(), expected, 0.001);
    }
    EXPECT_EQ(TypeUtilities::FindTypesOf(ScrollbarResetPositionHandler::type).size(), 2u);
}

TEST(Attributes, OneTypeBecomesAListOfOne) {
    // A single type is accepted where a list is stored, and the other two arguments are kept as
    // given.
    TypeAttribute attribute(Gong::type, true, TypeNameMode::FullName);
    EXPECT_EQ(attribute.types, TypeAttribute::Types{&Gong::type});
    EXPECT_TRUE(attribute.includeAbstracts);
    EXPECT_EQ(attribute.typeNameMode, TypeNameMode::FullName);
}

}  // namespace
}  // namespace foundation
