/*
 * Checks the popup queue by itself, then the manager that opens real pages on a canvas, and last
 * the queue of delayed commands. The Queue tests use a fake screen whose popups are only recorded
 * names, so that order, limits, blockers and turns can be read from a list. The Screens tests
 * replace the template source with tiny generated templates and look at the nodes below the
 * canvas. In both, closing a popup makes room for the next one, and waiting entries move on when
 * the queue is tried again, which the fake does by hand and the manager does as frames pass.
 */
#include "engine/kernel/template.h"
#include "engine/view/pointer.h"
#include "foundation/screens/back_key.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/screens/popup_queue.h"
#include "foundation/util/log.h"
#include "test/support/game_test.h"

using namespace foundation;
using engine::Json;

namespace {

using Names = std::vector<std::string>;

struct Popup_Offer : Page {
    static const engine::TypeOf<Popup_Offer> type;
};
struct Popup_BetterOffer : Popup_Offer {
    static const engine::TypeOf<Popup_BetterOffer> type;
};
struct Popup_Grade : Page {
    static const engine::TypeOf<Popup_Grade> type;
};
struct Popup_Empty : Page {
    static const engine::TypeOf<Popup_Empty> type;
};
struct Popup_Broken : Page {
    static const engine::TypeOf<Popup_Broken> type;
};
const engine::TypeOf<Popup_Offer> Popup_Offer::type{"Test.Popup_Offer", {engine::Base<Page>()}};
const engine::TypeOf<Popup_BetterOffer> Popup_BetterOffer::type{"Test.Popup_BetterOffer",
                                                                {engine::Base<Popup_Offer>()}};
const engine::TypeOf<Popup_Grade> Popup_Grade::type{"Test.Popup_Grade", {engine::Base<Page>()}};
const engine::TypeOf<Popup_Empty> Popup_Empty::type{"Test.Popup_Empty", {engine::Base<Page>()}};
const engine::TypeOf<Popup_Broken> Popup_Broken::type{"Test.Popup_Broken", {engine::Base<Page>()}};

/// A screen on which popups are only names.
struct FakeScreen : QueuedPopups {
    void Queue(const engine::Type& popup, int priority, bool unique = false, std::string group = "") {
        // The number is taken when the popup is requested, not when it opens, so the recorded
        // names tell which request was served. Requests that the queue refuses use up a number
        // too.
        EnqueuePopupRequest(
            popup, priority,
            [this, &popup, n = ++asked] {
                // Returning false tells the queue that nothing opened.
                if (!hasTemplates) return false;
                open = &popup;
                opened.push_back(fmt::format("{} {}", popup.ShortName(), n));
                return true;
            },
            unique, std::move(group));
    }
    bool AnyPopupOpen() override { return open; }
    bool IsPopupOpen(const engine::Type& popup) override { return open && open->Is(popup); }
    void Close() {
        // Has to come before the next attempt, because the queue doesn't open anything while
        // AnyPopupOpen is true.
        open = nullptr;
        TryOpenNextQueuedPopup();
    }

    const engine::Type* open = nullptr;
    bool hasTemplates = true;
    int asked = 0;
    Names opened;
};

struct Queue : test::GameTest {
    Queue() {
        logReader = [this](LogLevel, const std::string& line) { log.push_back(line); };
    }
    // The reader holds a pointer to this fixture, so it must not outlive it.
    ~Queue() override { logReader = nullptr; }
    FakeScreen screen;
    Names log;
};

TEST_F(Queue, OpensByPriorityThenByArrival) {
    screen.Queue(Popup_Offer::type, 50);
    // The first offer opens at once as nothing else is open, so these three have to wait. 1100
    // goes first as number 3, then the two of 500 in the order they came, 2 and 4.
    for (int priority : {500, 1100, 500})
        screen.Queue(Popup_Grade::type, priority);
    for (int i = 0; i < 3; ++i)
        screen.Close();
    EXPECT_EQ(screen.opened, (Names{"Popup_Offer 1", "Popup_Grade 3", "Popup_Grade 2", "Popup_Grade 4"}));
    EXPECT_FALSE(screen.HasQueuedPopups());
}

TEST_F(Queue, GateDropsNowAndLater) {
    screen.Queue(Popup_Offer::type, 1);
    screen.Queue(Popup_Grade::type, 400);
    // Removes the lines of the two requests, so that the log holds just those of the gate.
    log.clear();
    // A new gate is applied at once to what already waits: the grade is dropped here, and the next
    // request for one is refused on arrival.
    screen.SetQueueGate([](const engine::Type* popup) { return popup == &Popup_Offer::type; });
    screen.Queue(Popup_Grade::type, 400, false, "Offers");
    EXPECT_EQ(log, (Names{"[PopupQueue] drop Popup_Grade p=400 (gate)",
                          "[PopupQueue] drop Popup_Grade p=400 g=Offers (gate)"}));
    EXPECT_FALSE(screen.HasQueuedPopups());
    // Null takes the gate away; what it dropped doesn't come back.
    screen.SetQueueGate(nullptr);
    screen.Queue(Popup_Grade::type, 400);
    EXPECT_TRUE(screen.HasQueuedPopups());
}

TEST_F(Queue, GroupsHaveTheirLimit) {
    screen.SetQueueGroupLimit(PopupQueueGroups::Offers, 1);
    // The first offer opens and uses up the limit of 1, so numbers 2 and 3 are dropped and the
    // grade becomes number 4.
    for (int i = 0; i < 3; ++i)
        screen.Queue(Popup_Offer::type, 100, false, PopupQueueGroups::Offers);
    screen.Queue(Popup_Grade::type, 50);
    screen.Close();
    EXPECT_EQ(screen.opened, (Names{"Popup_Offer 1", "Popup_Grade 4"}));
    screen.Close();
    // The limit stays at 1, but counting starts again, so one more offer may open.
    screen.ResetQueueGroupCount(PopupQueueGroups::Offers);
    screen.Queue(Popup_Offer::type, 100, false, PopupQueueGroups::Offers);
    EXPECT_EQ(screen.opened.back(), "Popup_Offer 5");
}

TEST_F(Queue, UniqueCountsThoseThatWaitAndThoseOpen) {
    screen.Queue(Popup_BetterOffer::type, 1, true);
    screen.Queue(Popup_Offer::type, 1, true);  // an open popup counts as what it derives from
    screen.Queue(Popup_Grade::type, 1, true);
    // The grade before it is still waiting, so this second one is refused. Number 3 is therefore
    // the only grade that opens.
    screen.Queue(Popup_Grade::type, 1, true);
    for (int i = 0; i < 3; ++i)
        screen.Close();
    EXPECT_EQ(screen.opened, (Names{"Popup_BetterOffer 1", "Popup_Grade 3"}));
}

TEST_F(Queue, WaitsForBlockersAndForgetsThoseThatEnded) {
    auto flow = engine::Make<engine::Node>("flow");
    screen.SetQueueBlocked("not at home", true);
    // Blocking twice for one reason counts once, so a single release further down is enough to
    // lift it.
    screen.SetQueueBlocked("not at home", true);
    // An object can be the reason too; this block ends with the object's life and needs no
    // release.
    screen.SetQueueBlocked(flow.get(), true);
    screen.Queue(Popup_Grade::type, 1);
    screen.SetQueueBlocked("not at home", false);
    // The text reason is lifted, but the node still blocks.
    screen.TryOpenNextQueuedPopup();
    EXPECT_TRUE(screen.opened.empty());
    flow = nullptr;
    screen.TryOpenNextQueuedPopup();
    EXPECT_EQ(screen.opened.size(), 1u);
}

TEST_F(Queue, WaitsForWhoHoldsAnEarlierTurnButNotForLong) {
    // A held turn keeps back popups of its own priority and below. With 500 and 300 held, only the
    // offer of 600 may open; those of 400 and 200 have to wait.
    auto late = screen.HoldTurn(500);
    const auto hanging = screen.HoldTurn(300);
    screen.Queue(Popup_Grade::type, 200);
    screen.Queue(Popup_Grade::type, 400);
    screen.Queue(Popup_Offer::type, 600);
    EXPECT_EQ(screen.opened, Names{"Popup_Offer 3"});
    screen.Close();
    // The same priority as the held turn waits too.
    screen.Queue(Popup_Offer::type, 500);
    EXPECT_EQ(screen.opened.size(), 1u) << "who holds the turn may queue more";
    late = nullptr;
    // With the turn of 500 given back, the offer of 500 opens and then the grade of 400. The grade
    // of 200 is still behind the turn of 300.
    for (int i = 0; i < 3; ++i)
        screen.Close();
    EXPECT_EQ(screen.opened, (Names{"Popup_Offer 3", "Popup_Offer 4", "Popup_Grade 2"}));
    // The turn of 300 is never given back. It lapses after this time, so a holder that hangs can't
    // stop the queue for good.
    loop.Run(QueuedPopups::LongestTurnSeconds);
    screen.Close();
    EXPECT_EQ(screen.opened.back(), "Popup_Grade 1");
}

TEST_F(Queue, AnActionHoldsTheQueueUntilItIsDone) {
    auto feature = engine::Make<engine::Node>("feature");
    std::vector<std::function<void()>> done;
    // Keeps the callback instead of calling it, so that the test decides when each action is done.
    auto action = [&](std::function<void()> d) { done.push_back(d); };
    screen.EnqueueAction(1, {feature.get(), action});
    screen.Queue(Popup_Grade::type, 1);
    EXPECT_TRUE(screen.opened.empty());
    // Forgets the running action as well as the waiting grade, so the next action can start at
    // once.
    screen.ClearPopupQueue();
    screen.EnqueueAction(1, {feature.get(), action});
    screen.Queue(Popup_Grade::type, 1);
    // A late call must not end the action that is running now; otherwise the grade would open
    // below.
    done[0]();  // of an action that was forgotten
    screen.TryOpenNextQueuedPopup();
    EXPECT_TRUE(screen.opened.empty());
    done[1]();
    EXPECT_TRUE(screen.opened.empty()) << "the next one comes with the next frame";
    screen.TryOpenNextQueuedPopup();
    EXPECT_EQ(screen.opened.size(), 1u);

    screen.Close();
    screen.EnqueueAction(1, {feature.get(), action});
    screen.Queue(Popup_Grade::type, 1);
    // The owner goes away while its action is still running. No one will call done any more, so
    // the queue has to move on by itself.
    feature = nullptr;
    screen.TryOpenNextQueuedPopup();
    EXPECT_EQ(screen.opened.size(), 2u);
}

TEST_F(Queue, TriesTheNextWhenOneDoesNotOpen) {
    // Blocks the queue so that both entries wait before the first attempt.
    screen.SetQueueBlocked("all", true);
    screen.Queue(Popup_Offer::type, 2);
    // This action is done before its own call returns, which the queue has to cope with.
    screen.EnqueueAction(1, [](std::function<void()> done) { done(); });
    screen.SetQueueBlocked("all", false);
    screen.hasTemplates = false;
    // The offer can't open and is dropped, and the same call goes on to the action, so one attempt
    // empties the queue.
    screen.TryOpenNextQueuedPopup();
    EXPECT_FALSE(screen.HasQueuedPopups());
}

struct Manager : AbstractGameSpecificPopupAndStateManager {};

struct Screens : test::GameTest {
    Screens() {
        engine::Templates::Forget();
        // Makes a template with a component named after the page type. There are two exceptions:
        // one type throws, and one gets a template without its component.
        engine::Templates::houseStyle = [](const engine::Type& type) {
            if (&type == &Popup_Broken::type) throw std::runtime_error("torn");
            Json json{{"name", "body"}};
            if (&type != &Popup_Empty::type) json.Set(type.ShortName(), Json::Object());
            return json;
        };
        manager.canvas = &canvas;
    }
    ~Screens() override {
        engine::Templates::houseStyle = oldStyle;
        // Drops the templates built in the fake style, so that later tests don't get them.
        engine::Templates::Forget();
    }
    Names Shown() {
        Names names;
        for (auto& child : canvas.Children())
            names.push_back(child->name);
        return names;
    }
    // Member initializers run before the constructor's body, so this saves the style before it is
    // replaced there.
    decltype(engine::Templates::houseStyle) oldStyle = engine::Templates::houseStyle;
    // Sits on the lasting node and so survives a scene load, while the canvas below the root does
    // not.
    Manager& manager = world.Lasting().AddChild("manager").Add<Manager>();
    engine::Node& canvas = Root().AddChild("canvas");
};

TEST_F(Screens, PopupsStackAndCloseAfterTheirDelay) {
    auto* offer = manager.OpenPopup<Popup_Offer>();
    auto* rate = Popups().OpenPopup<Popup_Grade>();
    EXPECT_EQ(manager.CurrentPopup(), rate);
    EXPECT_EQ(manager.GetPopup<Popup_Offer>(), offer);
    EXPECT_EQ(Shown(), (Names{"Popup_Offer", "Popup_Grade"}));
    // A closed popup leaves the manager's stack at once, but its node stays for the delay: still
    // there after 0.4 seconds, gone after 0.6.
    rate->SetPreCloseDelay(0.5);
    rate->Close();
    EXPECT_EQ(manager.CurrentPopup(), offer);
    loop.Run(0.4);
    EXPECT_EQ(Shown().size(), 2u);
    loop.Run(0.2);
    EXPECT_EQ(Shown(), Names{"Popup_Offer"});
    offer->GetNode().Destroy();  // not through the manager
    // The manager finds out within a frame that a popup's node was destroyed behind its back.
    loop.Frame();
    EXPECT_EQ(manager.CurrentPopup(), nullptr);
}

TEST_F(Screens, APopupWithoutATemplateShowsInTheHouseStyle) {
    engine::Templates::houseStyle = oldStyle;
    EXPECT_NE(manager.OpenPopup<Popup_Grade>(), nullptr);
}

TEST_F(Screens, BackKeyAsksOnlyTheTop) {
    auto* offer = manager.OpenPopup<Popup_Offer>();
    auto* rate = manager.OpenPopup<Popup_Grade>();
    rate->DisableBackButton();
    engine::Keyboard::backPressed.Raise();
    // A popup that ignores the key still takes it; the offer below must not close in its place.
    EXPECT_EQ(manager.GetOpenPopupCount(), 2u);
    rate->EnableBackButton();
    engine::Keyboard::backPressed.Raise();
    EXPECT_EQ(manager.CurrentPopup(), offer);
}

TEST_F(Screens, TheBackKeyClosesWhatIsOnTopAlsoWhereThatIsNoPopup) {
    std::set<std::string> open{"panel", "menu", "prize"};
    const auto own = [&](const std::string& what, BackKey::Layer layer) {
        // Returns true only when something was closed; false leaves the press to others. The name
        // is copied because the parameter refers to a temporary that is gone when the key is
        // pressed.
        CloseOnBack(&manager, [&open, what] { return open.erase(what) > 0; }, layer);
    };
    own("panel", BackKey::Layer::Screen);
    own("menu", BackKey::Layer::Screen);
    own("prize", BackKey::Layer::OverPopups);
    manager.OpenPopup<Popup_Offer>();
    const auto press = [&] {
        engine::Keyboard::backPressed.Raise();
        // One popup and three other things are open, so the sum starts at 4 and each press has to
        // lower it by exactly one.
        return manager.GetOpenPopupCount() + open.size();
    };
    EXPECT_EQ(press(), 3u);
    EXPECT_FALSE(open.contains("prize"));
    EXPECT_EQ(press(), 2u);
    EXPECT_FALSE(manager.CurrentPopup());
    EXPECT_EQ(press(), 1u);
    EXPECT_TRUE(open.contains("panel")) << "the newest goes first";
    EXPECT_EQ(press(), 0u);
    EXPECT_TRUE(BackKey::Get().WasUsed());
    manager.OpenState<Popup_Offer>();
    // The handlers are still registered but have nothing left to close, so the press goes unused.
    press();
    EXPECT_FALSE(BackKey::Get().WasUsed()) << "the page may have it";
}

TEST_F(Screens, ClosingTwiceLeavesThePageBelow) {
    manager.OpenState<Popup_Offer>();
    manager.OpenState<Popup_BetterOffer>();
    auto* rate = manager.OpenPopup<Popup_Grade>();
    rate->SetPreCloseDelay(1);
    rate->Close();
    // The popup is already closing; a second call must not go on to close the page beneath it.
    rate->Close();
    EXPECT_EQ(manager.CurrentState()->GetType(), &Popup_BetterOffer::type);
    manager.CurrentState()->Close();
    EXPECT_EQ(manager.CurrentState()->GetType(), &Popup_Offer::type);
    auto* last = manager.CurrentState();
    // The last page can't be closed, since nothing would be left to show.
    last->Close();
    EXPECT_EQ(manager.CurrentState(), last);
    // Outlasts the closing delay of one second, so that the popup's node is gone as well.
    loop.Run(2);
    EXPECT_EQ(Shown(), Names{"Popup_Offer"});
}

TEST_F(Screens, WhatCannotBeMadeLeavesNothingBehind) {
    auto* state = manager.OpenState<Popup_Offer>();
    EXPECT_EQ(manager.OpenPopup<Popup_Broken>(), nullptr);
    EXPECT_EQ(manager.OpenPopup<Popup_Empty>(), nullptr);
    EXPECT_EQ(manager.OpenState<Popup_Broken>(), nullptr);
    EXPECT_EQ(manager.CurrentState(), state);
    // A template that throws and one without the component both give null and a logged error, for
    // popups and pages alike, and the current page stays.
    EXPECT_EQ(TakeErrors(),
              (Names{"GameManager could not find Popup_Broken: torn",
                     "GameManager: instantiated prefab 'Popup_Empty' has no component of type Popup_Empty",
                     "GameManager could not find Popup_Broken: torn"}));
    // Gives the half-made instance a frame to disappear.
    loop.Frame();
    EXPECT_EQ(Shown(), Names{"Popup_Offer"});
    EXPECT_EQ(manager.CurrentPopup(), nullptr);
    // A type that isn't a page is a mistake of the caller, so it is thrown instead of logged.
    EXPECT_THROW(manager.OpenPopupUntyped(PrimitiveGameManager::type), std::invalid_argument);
}

TEST_F(Screens, CloseAllKeepsWhatMustStay) {
    manager.OpenPopup<Popup_Offer>();
    auto* loading = manager.OpenPopup<Popup_Grade>();
    loading->canForceClose = false;
    manager.EnqueuePopup<Popup_Offer>(1);
    // Spares the popup that can't be forced to close, and the queue.
    manager.CloseAllClosablePopup();
    EXPECT_EQ(manager.GetOpenPopupCount(), 1u);
    EXPECT_TRUE(manager.HasQueuedPopups());
    // Closes even that popup and empties the queue.
    manager.CloseAllPopups();
    loop.Frame();
    EXPECT_EQ(Shown(), Names{});
    EXPECT_FALSE(manager.HasQueuedPopups());
}

TEST_F(Screens, QueuedPopupsOpenFrameByFrameAndAreSetUpByWhoeverStillLives) {
    auto feature = engine::Make<engine::Node>("feature"), gone = engine::Make<engine::Node>("gone");
    Popup_Grade* setUp = nullptr;
    auto* first = manager.OpenPopup<Popup_Offer>();
    manager.EnqueuePopup<Popup_Offer>(2, {gone.get(), [](Popup_Offer&) { ADD_FAILURE(); }});
    manager.EnqueuePopup<Popup_Grade>(1, {feature.get(), [&](Popup_Grade& rate) { setUp = &rate; }});
    // The offer would come first with its higher priority, but its owner is gone. It is passed
    // over, and the grade opens within the same frame once the first popup has closed.
    gone = nullptr;
    loop.Frame();
    EXPECT_EQ(setUp, nullptr);
    first->Close();
    loop.Frame();
    EXPECT_NE(setUp, nullptr);
    EXPECT_EQ(manager.CurrentPopup(), setUp);
}

TEST_F(Screens, AQueuedPopupNeedsNoSetUpAndAnUntypedOneMayHaveOne) {
    manager.EnqueuePopup<Popup_Offer>(2, {}, true);
    Page* setUp = nullptr;
    // For a type known only at run time the callback gets a plain Page; the cast below shows that
    // it is the grade.
    manager.EnqueuePopup(Popup_Grade::type, 1, {&Root(), [&](Page& page) { setUp = &page; }});
    loop.Frame();
    ASSERT_NE(manager.GetPopup<Popup_Offer>(), nullptr);
    manager.CurrentPopup()->Close();
    loop.Frame();
    EXPECT_NE(dynamic_cast<Popup_Grade*>(setUp), nullptr);
}

TEST_F(Screens, ASceneLoadEndsPopupsAndQueueAndANewCanvasTakesThoseThatWaited) {
    world.Define("Meta", [](engine::Node&) {});
    manager.OpenPopup<Popup_Offer>();
    manager.EnqueuePopup<Popup_Grade>(1);
    world.Load("Meta");
    // The load ends the open popup, and the waiting grade must not open in the new scene.
    loop.Run(0.1);
    EXPECT_EQ(manager.CurrentPopup(), nullptr);
    EXPECT_FALSE(manager.HasQueuedPopups());

    // The old canvas went with its scene. The popup is made all the same and waits until a new
    // canvas is set, below which it is moved within a frame.
    auto* early = manager.OpenPopup<Popup_Grade>();
    loop.Frame();
    auto& fresh = Root().AddChild("canvas");
    manager.canvas = &fresh;
    loop.Frame();
    EXPECT_EQ(early->GetNode().Parent(), &fresh);
}

TEST_F(Screens, DelayedCommandsWaitForPopups) {
    Add<PopupQueue>();
    int calls = 0;
    auto* offer = manager.OpenPopup<Popup_Offer>();
    PopupQueue::Add(1, {&Root(), [&] { ++calls; }});
    PopupQueue::Add(0, {&Root(), [&] { ++calls; }});
    loop.Run(3);
    EXPECT_EQ(calls, 0);
    offer->Close();
    // Commands run only when about a second has passed without a popup: none at 0.9 seconds after
    // closing, both at 1.1.
    loop.Run(0.9);
    EXPECT_EQ(calls, 0);
    loop.Run(0.2);
    EXPECT_EQ(calls, 2);
}

}  // namespace
