/*
 * Checks how events raised with Raise reach the callbacks added with Listen. The fixture registers
 * an event manager with the service locator, through which events are then delivered. The tests
 * count or spell out what was heard, so that both the set of receivers and their order show.
 */
#include "foundation/services/event_manager.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

struct Bell : GameEvent {
    int times = 0;
};
// Raised in place of a Bell to show that listeners for a base event also hear derived ones.
struct LoudBell : Bell {};
struct Knock : GameEvent {};

struct Ear : engine::Object {
    void OnBell(const Bell& bell) { heard += bell.times; }
    void OnKnock() { heard += 100; }
    int heard = 0;
};

struct Listening : test::GameTest {
    Listening() {
        ServiceLocator::Init();
        ServiceLocator::Register(engine::Make<BasicEventManager>());
    }
};

TEST_F(Listening, EachObjectOfAClassHearsItsEventsWhileItLives) {
    auto first = engine::Make<Ear>();
    auto second = engine::Make<Ear>();
    Listen<Bell>(first.get(), &Ear::OnBell);
    Listen<Bell>(second.get(), &Ear::OnBell);
    Listen<Knock>(second.get(), &Ear::OnKnock);
    LoudBell bell;
    bell.times = 3;
    Raise(bell);
    Raise(Knock());
    EXPECT_EQ(first->heard, 3);
    // The bell adds 3 and the knock 100; after the first ear retires, another bell makes this 106.
    EXPECT_EQ(second->heard, 103);

    first->Retire();
    Raise(bell);
    EXPECT_EQ(first->heard, 3);
    EXPECT_EQ(second->heard, 106);
}

TEST_F(Listening, CallbacksAndListenersFollowTheSameRules) {
    struct Listener : engine::Object, EventListener {
        void OnEvent(const GameEvent&, engine::Object*) override { *order += "L"; }
        std::string* order;
    };
    std::string order;
    auto listener = engine::Make<Listener>();
    listener->order = &order;
    Listen<Knock>(&Root(), [&] {
        order += "a";
        Listen<Knock>(&Root(), [&] { order += "n"; });
        throw std::runtime_error("broken");
    });
    ServiceLocator::Find<EventManager>().Register(listener.get());
    Listen<Knock>(&Root(), [&](const Knock&) { order += "b"; });

    Raise(Knock());
    EXPECT_EQ(order, "aLb") << "in order, past a failure, and without the one that was added meanwhile";
    Raise(Knock());
    // The first round added one "n", which is heard last here. The "n" added during this round has
    // to wait for the next.
    EXPECT_EQ(order, "aLbaLbn");
    EXPECT_EQ(TakeErrors().size(), 2u);
}

}  // namespace
}  // namespace foundation
