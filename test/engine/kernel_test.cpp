#include <random>
#include <thread>

#include "engine/kernel/decode_budget.h"
#include "engine/kernel/record.h"
#include "engine/kernel/sender_budget.h"
#include "engine/kernel/template.h"
#include "test/support/game_test.h"
#include "test/support/slow_decoding.h"

using namespace engine;

namespace {

using Kernel = test::GameTest;

struct Knob : Component {
    static const TypeOf<Knob> type;
    Event<> clicked;
    bool interactable = true;
    void Click() {
        if (interactable) clicked.Raise();
    }
};
const TypeOf<Knob> Knob::type{"Test.Knob", {Field("interactable", &Knob::interactable)}};

struct Words : Component {
    static const TypeOf<Words> type;
    std::string text;
};
const TypeOf<Words> Words::type{"Test.Words", {Field("text", &Words::text)}};

struct Question : Component {
    static const TypeOf<Question> type;
    void Close() { GetNode().Destroy(close_delay); }
    double close_delay = 0;
};
const TypeOf<Question> Question::type{
    "Test.Question", {Field("closeDelay", &Question::close_delay), Operation("Close", &Question::Close)}};

struct YesNo : Question {
    static const TypeOf<YesNo> type;
    Task<bool> Answer() const { return answer.Result(); }
    void OnCreate() override {
        if (title) title->text = question;
        yes->clicked.Add(this, [this] { Choose(true); });
        no->clicked.Add(this, [this] { Choose(false); });
    }
    void Choose(bool isYes) {
        answer.Set(isYes);
        Close();
    }
    Ref<Knob> yes, no;
    Ref<Words> title;
    std::string question = "Sure?";
    Completion<bool> answer;
};
const TypeOf<YesNo> YesNo::type{"Test.YesNo",
                                {Base<Question>(), Field("yes", &YesNo::yes), Field("no", &YesNo::no),
                                 Optional("title", &YesNo::title), Field("question", &YesNo::question)}};

struct Reply {
    int status = 0;
    std::string body;
};
struct Server : Object {  // answers come whenever they like
    Task<Reply> Get(std::string path) {
        Completion<Reply> answer;
        pending.push_back({path, answer});
        return answer.Result();
    }
    std::vector<std::pair<std::string, Completion<Reply>>> pending;
};
struct WalletChanged {
    int coins;
};
struct WalletView : Component {
    Ref<Server> server;
    Ref<Words> coins;
    Event<WalletChanged>* bus = nullptr;
    int shown = 0;
    void OnEnable() override {
        bus->Add(&WhileEnabled(), [this](WalletChanged e) { Show(std::to_string(e.coins)); });
        WhileEnabled(Blink()).Forget();
    }
    Task<> Refresh() {
        auto reply = server->Get("/wallet");
        if (co_await WhenAny(reply, RealSeconds(15)) == 1) {
            Show("offline");
            co_return;
        }
        Show((co_await reply).body);  // never reached when this view is gone
    }
    void Show(std::string text) {
        coins->text = std::move(text);
        ++shown;
    }
    Task<> Blink() {
        while (true) {
            co_await Seconds(0.5);
            ++shown;
        }
    }
};

struct Tracer : Component {
    static inline std::string log;
    bool after = false;
    ~Tracer() override { log += "~"; }

private:
    void OnCreate() override { log += "C"; }
    void OnEnable() override { log += "E"; }
    void OnStart() override { log += "S"; }
    void OnFrame(double) override { log += "f"; }
    void AfterFrame(double) override { log += "a"; }
    void OnDisable() override { log += "D"; }
    void OnDestroy() override { log += "X"; }
};

struct Guard {
    int* count;
    explicit Guard(int* c) : count(c) { ++*count; }
    ~Guard() { --*count; }
};

struct Worker : Component {
    int steps = 0, held = 0;
    std::string text = std::string(100, 'x');
    Task<> Tick(double every) {
        Guard g(&held);
        while (true) {
            co_await Seconds(every);
            ++steps;
            text += "y";
        }
    }
    Task<int> Slow(int value) {
        Guard g(&held);
        co_await Seconds(1);
        co_return value + int(text.size());
    }
    Task<> Fail() {
        co_await NextFrame();
        throw std::runtime_error("broken");
    }
    Task<> StopMyself() {
        Guard g(&held);
        co_await NextFrame();
        GetNode().Destroy();
        co_await EndOfFrame();
        text += "z";
        co_await NextFrame();
        ++steps;
    }
};

}  // namespace

TEST_F(Kernel, CallbacksComeInOrderAndHandlesReadNull) {
    Tracer::log.clear();
    Ref<Tracer> t = &Add<Tracer>();
    loop.Frame();
    t->GetNode().SetActive(false);
    loop.Frame();
    t->GetNode().SetActive(true);
    t->GetNode().SetActive(false);
    t->GetNode().SetActive(true);
    loop.Frame();
    t->GetNode().Destroy();
    EXPECT_TRUE(t);
    loop.Frame();
    EXPECT_TRUE(!t && t == nullptr);
    EXPECT_EQ(Tracer::log, "CESfaDEDEfafaDX~");
    try {
        (void)t->after;
        EXPECT_TRUE(false);
    } catch (const NullReference& e) {
        EXPECT_TRUE(std::string(e.what()).find("Tracer") != std::string::npos);
    }
}

TEST_F(Kernel, DestroyAfterSecondsUsesGameTime) {
    Ref<Tracer> t = &Add<Tracer>();
    loop.time_scale = 0.5;
    t->GetNode().Destroy(1);
    loop.Run(1.9);
    EXPECT_TRUE(t);
    loop.Run(0.2);
    EXPECT_FALSE(t);
}

TEST_F(Kernel, LateCallbacksAreDropped) {
    auto& worker = Add<Worker>();
    Callback<void(int)> late(&worker, [&worker](int n) { worker.steps += n; });
    Callback<void()> free([] {});
    late(2);
    EXPECT_EQ(worker.steps, 2);
    worker.GetNode().Destroy();
    loop.Frame();
    late(3);
    free();
    EXPECT_FALSE(late.Alive());
    auto& other = Add<Worker>();
    auto watch = [](Worker& me) -> Task<int> {
        co_await Until({&me, [&me] { return me.steps == 3; }});
        co_return me.steps;
    }(other);
    loop.Frame();
    other.steps = 3;
    EXPECT_FALSE(watch.Done());
    loop.Frame();
    ASSERT_TRUE(watch.Done());
    EXPECT_EQ(watch.await_resume(), 3);
}

TEST_F(Kernel, RoutinesEndWithTheirObject) {
    auto& worker = Add<Worker>();
    Ref<Worker> ref = &worker;
    worker.Tick(0.1).Forget();
    auto slow = worker.Slow(1);
    loop.Run(0.55);
    EXPECT_EQ(worker.steps, 5);
    EXPECT_EQ(worker.held, 2);
    worker.GetNode().Destroy();
    loop.Frame();
    EXPECT_FALSE(ref);
    EXPECT_TRUE(slow.Done());
    auto reader = [](Task<int> t) -> Task<std::string> {
        try {
            co_await t;
        } catch (const Cancelled&) {
            co_return "cancelled";
        }
        co_return "value";
    }(slow);
    loop.Frame();
    EXPECT_TRUE(reader.Done());
    auto& other = Add<Worker>();
    other.StopMyself().Forget();
    loop.Run(0.2);
    EXPECT_TRUE(errors.empty());
}

TEST_F(Kernel, TimedRoutineStopsWhenDisabled) {
    auto& worker = Add<Worker>();
    worker.WhileEnabled(worker.Tick(0.1)).Forget();
    loop.Run(0.35);
    worker.GetNode().SetActive(false);
    loop.Run(1);
    EXPECT_EQ(worker.steps, 3);
    EXPECT_EQ(worker.held, 0);
    worker.GetNode().SetActive(true);
    worker.WhileEnabled(worker.Tick(0.1)).Forget();
    loop.Run(0.35);
    EXPECT_EQ(worker.steps, 6);
}

TEST_F(Kernel, ErrorsNobodyAwaitsAreLoggedOnce) {
    auto& worker = Add<Worker>();
    worker.Fail().Forget();
    loop.Run(0.1);
    EXPECT_TRUE(errors.size() == 1 && errors[0].find("broken") != std::string::npos);
    auto caught = [](Worker& me) -> Task<bool> {
        try {
            co_await me.Fail();
        } catch (const std::runtime_error&) {
            co_return true;
        }
        co_return false;
    }(worker);
    loop.Run(0.1);
    EXPECT_TRUE(caught.Done());
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(Kernel, CompletionFirstAnswerWinsAndNoneIsLost) {
    Completion<std::string> answer;
    auto first = answer.Result();
    auto read = [](Task<std::string> t) -> Task<bool> {
        co_await t;
        co_return Loop::OnMainThread();
    }(first);
    std::thread([answer] {
        EXPECT_TRUE(answer.Set(std::string("from a thread")));
        EXPECT_FALSE(answer.Set(std::string("late")));
    }).join();
    EXPECT_FALSE(first.Done());
    loop.Frame();
    EXPECT_TRUE(first.Done());
    ASSERT_TRUE(read.Done());
    EXPECT_TRUE(read.await_resume());

    // The one who should answer dies: the asker hears it.
    auto& worker = Add<Worker>();
    auto asked = [&] {
        Completion<int> c;
        Callback<void()> late(&worker, [c] { c.Set(1); });
        worker.GetNode().Destroy();
        loop.Frame();
        late();
        return c.Result();
    }();
    EXPECT_TRUE(asked.Done());
}

TEST(Quitting, AnAnswerThatIsStillAwaitedMayOutliveTheLoop) {
    std::optional<Completion<int>> request(std::in_place);
    const auto answer = request->Result();
    {
        Loop loop;
        [](Task<int> t) -> Task<> { co_await t; }(answer).Forget();
    }
    request.reset();
    EXPECT_THROW(answer.await_resume(), Cancelled);
}

TEST_F(Kernel, WhenAnyAndWhenAll) {
    auto& worker = Add<Worker>();
    Completion<int> never;
    auto which = [](Task<int> slow, Task<int> never) -> Task<std::size_t> {
        std::size_t a = co_await WhenAny(never, Seconds(0.2), slow);
        std::size_t b = co_await WhenAny(never, slow, Seconds(5));
        co_return a * 10 + b;
    }(worker.Slow(1), never.Result());
    auto all = WhenAll(std::vector{worker.Slow(1), worker.Slow(2)});
    auto sum = [](Task<std::vector<int>> t) -> Task<int> {
        auto v = co_await t;
        co_return v[0] + v[1];
    }(all);
    loop.Run(1.1);
    ASSERT_TRUE(which.Done());
    EXPECT_EQ(which.await_resume(), 11);
    ASSERT_TRUE(sum.Done());
    EXPECT_EQ(sum.await_resume(), 203);
}

TEST_F(Kernel, LoserOfARaceDoesNotWakeLaterWaits) {
    Completion<int> loser;
    auto race = [](Task<int> loser) -> Task<double> {
        co_await WhenAny(loser, Seconds(0.1));
        co_await Seconds(1);
        co_return Loop::Get().game.now;
    }(loser.Result());
    loop.Run(0.5);
    loser.Set(1);
    loop.Run(0.2);
    EXPECT_FALSE(race.Done());
    loop.Run(0.5);
    EXPECT_TRUE(race.Done());
}

TEST_F(Kernel, ObjectMayDropItselfWhileItRuns) {
    struct Session : Object {
        Own<Session>* owner;
        std::string text = std::string(100, 'x');
        explicit Session(Own<Session>* o) : owner(o) {}
        void Close() {
            *owner = nullptr;
            text += "closed";
        }
        Task<> Run() {
            std::string local = text;
            co_await NextFrame();
            Close();
            text += local;
            co_await NextFrame();
            std::abort();
        }
    };
    Own<Session> session = Make<Session>(&session);
    Ref<Session> ref = session.get();
    Event<> event;
    event.Add(session.get(), &Session::Close);
    event.Raise();
    EXPECT_FALSE(session);
    EXPECT_FALSE(ref);
    session = Make<Session>(&session);
    session->Run().Forget();
    loop.Run(0.1);
    EXPECT_FALSE(session);
    EXPECT_TRUE(errors.empty());
}

TEST_F(Kernel, LongChainsNeedNoStack) {
    struct Deep : Object {
        Task<int> One() { co_return 1; }
        Task<int> Wait() {
            co_await NextFrame();
            co_return 1;
        }
        Task<int> Many(int n) {
            int sum = 0;
            for (int i = 0; i < n; ++i)
                sum += co_await One();
            co_return sum;
        }
        Task<int> Down(int n) {
            if (n == 0) co_return co_await Wait();
            int below = co_await Down(n - 1);
            co_return below + 1;
        }
    };
    auto deep = Make<Deep>();
    auto many = deep->Many(300000);
    ASSERT_TRUE(many.Done());
    EXPECT_EQ(many.await_resume(), 300000);
    auto down = deep->Down(2000);
    loop.Frame();
    loop.Frame();
    ASSERT_TRUE(down.Done());
    EXPECT_EQ(down.await_resume(), 2001);
}

TEST_F(Kernel, EventDeliverySurvivesChanges) {
    Event<int> event;
    std::string heard;
    auto& a = Add<Worker>();
    auto& b = Add<Worker>();
    auto session = Make<Worker>();
    event.Add(&a, [&](int) {
        heard += "a";
        event.Remove(&a);
        event.Remove(&b);
        session = nullptr;
        event.Add(&b, [&](int) { heard += "n"; });
        throw std::runtime_error("one bad listener");
    });
    event.Add(&b, [&](int) { heard += "b"; });
    event.Add(session.get(), [&](int) { heard += "!"; });
    event.Raise(1);
    EXPECT_EQ(heard, "ab");
    EXPECT_EQ(TakeErrors().size(), 1u);
    event.Raise(1);
    EXPECT_EQ(heard, "abn");
    for (int i = 0; i < 1000; ++i) {
        auto gone = Make<Worker>();
        event.Add(gone.get(), [](int) {});
    }
    EXPECT_LT(event.Size(), 10u);  // the dead do not pile up
}

static const char* kConfirm = R"({"name": "Confirm",
  "YesNo": {"yes": "Panel/Yes", "title": "Title", "question": "Leave?", "closeDelay": 0.3},
  "children": [{"name": "Title", "Test.Words": {}},
    {"name": "Panel", "children": [{"name": "Yes", "Knob": {}}, {"name": "No", "Knob": {}}]}]})";

TEST_F(Kernel, TemplateBuildsCopiesAndExplainsFaults) {
    Node& popup = Template::Parse(kConfirm).Build(Root());
    Node& copy = Copy(popup, Root());
    auto answer = popup.Find<YesNo>()->Answer();
    auto other = copy.Find<YesNo>()->Answer();
    EXPECT_EQ(copy.At("Title").Find<Words>()->text, "Leave?");
    copy.At("Panel/No").Find<Knob>()->Click();
    EXPECT_TRUE(other.Done());
    EXPECT_FALSE(answer.Done());
    Ref<Node> p = &popup, c = &copy;
    loop.Run(0.5);
    EXPECT_TRUE(p);
    EXPECT_FALSE(c);
    RunOperation(popup.At("Panel/Yes"), "Question.Close");
    loop.Run(0.5);
    EXPECT_FALSE(p);
    EXPECT_TRUE(answer.Done());

    struct {
        const char* from;
        const char* to;
        const char* message;
    } faults[] = {
        {"\"No\"", "\"Nay\"", "node 'Confirm', YesNo: field 'no' is not set"},
        {"question", "qestion", "node 'Confirm', YesNo has no field 'qestion'"},
        {"Panel/Yes", "Panel/Yep", "node 'Confirm', YesNo.yes: no node 'Panel/Yep' under 'Confirm'"},
        {"Panel/Yes", "Title", "node 'Confirm', YesNo.yes: node 'Confirm/Title' has no "},
        {"Test.Words", "Test.Wrods", "node 'Confirm/Title': no component class 'Test.Wrods'"},
        {"0.3", "\"x\"", "node 'Confirm', YesNo.closeDelay: "},
    };
    for (auto& f : faults) {
        std::string text = kConfirm, got;
        text.replace(text.find(f.from), std::string(f.from).size(), f.to);
        try {
            Template::Parse(text).Build(Root());
        } catch (const std::exception& e) {
            got = e.what();
        }
        EXPECT_EQ(got.rfind(f.message, 0), 0u) << got;
    }
}

TEST_F(Kernel, LateAnswersReachOnlyTheLiving) {
    for (bool gone : {false, true})
        for (double answerAfter : {1.0, 20.0}) {
            auto server = Make<Server>();
            Event<WalletChanged> bus;
            Node& node = Root().AddChild("wallet");
            auto& label = node.Add<Words>();
            node.SetActive(false);
            Ref<WalletView> view = &node.Add<WalletView>();
            view->server = server.get();
            view->coins = &label;
            view->bus = &bus;
            node.SetActive(true);
            auto refreshed = view->Refresh();
            if (gone) node.Destroy(0.5);
            loop.Run(answerAfter);
            server->pending[0].second.Set(Reply{200, "12"});
            loop.Frame();
            EXPECT_TRUE(refreshed.Done());
            EXPECT_EQ(bool(view), !gone);
            EXPECT_TRUE(errors.empty());
            if (view) EXPECT_TRUE(view->coins->text == (answerAfter > 15 ? "offline" : "12"));
            bus.Raise({5});
            if (view) EXPECT_TRUE(view->coins->text == "5");
        }
}

// Many random lives at once; the sanitizers are the judge.
TEST_F(Kernel, Storm) {
    std::mt19937 random(7);
    auto pick = [&](int n) { return int(random() % unsigned(n)); };
    Event<int> event;
    std::vector<Ref<Worker>> workers;
    std::vector<Task<int>> results;
    std::vector<Completion<int>> open;
    std::vector<Callback<void(int)>> late;
    for (int step = 0; step < 20000; ++step) {
        Ref<Worker> any = workers.empty() ? nullptr : workers[pick(int(workers.size()))];
        switch (pick(12)) {
        case 0:
        case 1: workers.push_back(&(any && pick(2) ? any->GetNode() : Root()).AddChild("n").Add<Worker>()); break;
        case 2:
            if (any) any->GetNode().Destroy(pick(3) * 0.05);
            break;
        case 3:
            if (any) any->Tick(0.01 * pick(5)).Forget();
            break;
        case 4:
            if (any) results.push_back(any->Slow(pick(9)));
            break;
        case 5:
            if (any)
                event.Add(any.Get(), [me = any.Get(), this, n = pick(9)](int) {
                    ++me->steps;
                    me->text += "e";
                    if (n == 0) me->GetNode().Destroy();
                    if (n == 1) Root().AddChild("x").Add<Worker>();
                });
            break;
        case 6: event.Raise(1); break;
        case 7:
            if (any) any->GetNode().SetActive(pick(2));
            break;
        case 8: {
            open.emplace_back();
            auto t = open.back().Result();
            if (any)
                [](Worker& me, Task<int> t) -> Task<> {
                    Guard g(&me.held);
                    int got = co_await t;
                    me.steps += got;
                    me.text += "c";
                }(*any, t)
                                                   .Forget();
            if (open.size() > 20) {
                open[pick(20)].Set(1);
                open.erase(open.begin() + pick(20));
            }
            break;
        }
        case 9:
            if (any) late.emplace_back(any.Get(), [me = any.Get()](int n) { me->steps += n; });
            if (!late.empty()) late[pick(int(late.size()))](1);
            break;
        case 10:
            if (!results.empty()) {
                auto& r = results[pick(int(results.size()))];
                if (pick(2))
                    r.Stop();
                else if (any)
                    [](Worker& me, Task<int> r) -> Task<> {
                        std::size_t n = co_await WhenAny(r, Seconds(0.1));
                        me.steps += int(n);
                    }(*any, r)
                                                       .Forget();
            }
            break;
        default: loop.Frame(0.02);
        }
        if (step % 5000 == 4999) world.Clear();
        if (results.size() > 200) results.clear();
    }
}

TEST_F(Kernel, RectanglesFollowAnchorsAndKnowTheirPlaceInTheWorld) {
    Node& parent = Root().AddChild("parent");
    parent.rect.sizeDelta = {400, 200};
    parent.rect.position = {100, 50};
    Node& child = parent.AddChild("child");
    child.rect.Stretch(10, 20, 30, 40);
    EXPECT_EQ(child.rect.Size(), (Vec2{360, 140}));
    EXPECT_EQ(child.rect.WorldBounds(), (Area{-90, -30, 360, 140}));
    child.rect.anchorMin = child.rect.anchorMax = {1, 1};
    child.rect.SetSize({50, 50});
    child.rect.pivot = {1, 1};
    child.rect.position = {-5, -5};
    EXPECT_EQ(child.rect.WorldCorners()[2], (Vec2{295, 145}));
    parent.rect.rotation = 90;
    parent.rect.scale = {2, 2};
    Vec2 corner = child.rect.WorldCorners()[2];
    EXPECT_NEAR(corner.x, 100 - 190, 1e-9);
    EXPECT_NEAR(corner.y, 50 + 390, 1e-9);
    Vec2 back = child.rect.FromWorld(corner);
    EXPECT_NEAR(back.Length(), 0, 1e-9);
    Node& other = Root().AddChild("other");
    child.MoveTo(other, true);
    EXPECT_NEAR((child.rect.WorldPosition() - corner).Length(), 0, 1e-9);
}

TEST_F(Kernel, ChildrenChangeOrderAndParent) {
    Node& list = Root().AddChild("list");
    for (const char* name : {"a", "b", "c", "d"})
        list.AddChild(name);
    auto order = [&] {
        std::string all;
        for (auto& child : list.Children())
            all += child->name;
        return all;
    };
    list.At("d").MakeFirst();
    list.At("a").MakeLast();
    list.At("b").SetIndex(2);
    EXPECT_EQ(order(), "dcba");
    EXPECT_THROW(list.MoveTo(list.At("a")), std::runtime_error);
    Tracer::log.clear();
    Node& off = Root().AddChild("off");
    off.SetActive(false);
    list.At("b").Add<Tracer>();
    list.At("b").MoveTo(off);
    EXPECT_EQ(Tracer::log, "CED");
    EXPECT_EQ(order(), "dca");
}

template <class T> Task<std::vector<T>> AwaitTwice(Task<T> task) {
    std::vector<T> results;
    results.push_back(co_await task);
    results.push_back(co_await task);
    co_return results;
}

template <class T> Task<T> Immediately(T value) { co_return std::move(value); }

TEST_F(Kernel, AKeptTaskGivesItsValueToEveryAwait) {
    auto both = AwaitTwice(Immediately<std::string>("kept"));
    ASSERT_TRUE(both.Done());
    EXPECT_EQ(both.await_resume(), (std::vector<std::string>{"kept", "kept"}));
}

struct Loader : Object {
    std::optional<Task<std::string>> loading;
    Task<std::string> Load() { co_return co_await *loading; }
};

TEST_F(Kernel, AMemberMayLetGoOfTheTaskThatSomebodyAwaits) {
    const auto loader = Make<Loader>();
    Completion<std::string> first;
    loader->loading = first.Result();
    const auto load = loader->Load();
    loader->loading = Immediately<std::string>("second");
    loader->loading.reset();
    first.Set(std::string("first"));
    loop.Frame();
    ASSERT_TRUE(load.Done());
    EXPECT_EQ(load.await_resume(), "first");
}

TEST_F(Kernel, AResultThatCannotBeCopiedIsGivenOnceAndThenThrows) {
    auto task = Immediately(std::make_unique<int>(7));
    EXPECT_EQ(*task.await_resume(), 7);
    EXPECT_THROW(task.await_resume(), std::logic_error);
}

TEST_F(Kernel, AListenerOfSceneUnloadedMaySearchTheWorldAndAddToIt) {
    for (const char* name : {"one", "two", "three"})
        world.Define(name, [](Node& root) { root.AddChild("words").Add<Words>(); });
    std::vector<std::size_t> left;
    Own<Object> listener = Make<Object>();
    world.sceneUnloaded.Add(listener.get(), [&](const std::string&) {
        left.push_back(world.FindAll<Words>().size());
        Root().AddChild("note");
    });
    world.Load("one");
    world.Load("two", true);
    loop.Run(0.1);
    world.Load("three");
    loop.Run(0.1);
    world.Clear();
    EXPECT_EQ(left, (std::vector<std::size_t>{1, 0, 0}));
}

TEST_F(Kernel, AnOldSceneIsGoneBeforeTheNewOneIsMade) {
    Tracer::log.clear();
    for (const char* name : {"one", "two"})
        world.Define(name, [name](Node& root) {
            Tracer::log += name;
            root.AddChild("t").Add<Tracer>();
        });
    EXPECT_THROW(world.Load("three"), std::runtime_error);
    world.Load("one");
    loop.Run(0.1);
    EXPECT_EQ(Tracer::log.substr(0, 6), "oneCES");
    Tracer::log.clear();
    Node& lasting = Root().AddChild("lasting");
    world.Keep(lasting);
    auto load = world.Load("two");
    load->allowActivation = false;
    loop.Run(0.1);
    EXPECT_EQ(load->progress, 0.9);
    EXPECT_EQ(world.ActiveScene(), "one");
    Tracer::log.clear();
    load->allowActivation = true;
    loop.Run(0.1);
    EXPECT_TRUE(load->Done());
    EXPECT_EQ(Tracer::log.substr(0, 10), "faDXtwoCE~") << Tracer::log;
    EXPECT_EQ(world.Lasting().Children().size(), 1u);
    world.Load("one", true);
    loop.Run(0.1);
    EXPECT_TRUE(world.Loaded("one"));
    EXPECT_EQ(world.ActiveScene(), "two");
    world.SetActive("one");
    world.Unload("two");
    loop.Run(0.1);
    EXPECT_FALSE(world.Loaded("two"));
    EXPECT_EQ(world.ActiveScene(), "one");
}

TEST_F(Kernel, TemplatesBuildOnOthers) {
    Node& node =
        Template::Parse(
            R"({"name": "a", "Words": {"text": "old"}, "children": [{"name": "b", "Words": {}}, {"name": "c"}]})")
            .Build(Root());
    EXPECT_EQ(node.Find<Words>()->text, "old");
    EXPECT_THROW(Template::Parse(R"({"name": "x", "template": "NoSuchTemplate"})").Build(Root()), std::runtime_error);
}

enum class Suit { Clubs, Hearts = 3 };
struct Card {
    int value = 0;
    Suit suit = Suit::Clubs;
    FIELDS(value, suit)
};
struct Hand {
    std::string owner;
    std::vector<Card> cards;
    std::optional<Card> last;
    std::map<std::string, double> odds;
    FIELDS(owner, cards, last, odds)
};

TEST(DecodeBudgetTest, IsSharedByAllThatIsDecodedWithinIt) {
    constexpr std::size_t kMost = DecodeBudget::MaxBytes / 2;
    DecodeBudget::Take(3 * kMost);  // nobody limits it
    {
        const DecodeBudget pack;
        for (int picture = 0; picture < 2; ++picture) {
            const DecodeBudget own;
            DecodeBudget::Take(kMost);
        }
        EXPECT_FALSE(pack.IsExceeded());
        EXPECT_THROW(DecodeBudget::Take(1), OverBudget);
        EXPECT_THROW(DecodeBudget::CheckTime(), OverBudget) << "a decoder that goes on gets no further";
        EXPECT_TRUE(pack.IsExceeded());
    }
    const DecodeBudget next;
    EXPECT_TRUE(DecodeBudget::TryTake(kMost));
}

TEST(DecodeBudgetTest, WhoNeverLooksAtTheTimeIsFoundOutAtTheEnd) {
    const test::SlowDecoding slow;
    const DecodeBudget budget;
    EXPECT_FALSE(budget.IsExceeded());
    while (threadClock() < 60) {}
    EXPECT_TRUE(budget.IsExceeded());
}

TEST(SenderBudgetTest, HoldsABurstAndRefillsByTime) {
    SenderBudget budget{{.most = 10, .perSecond = 2}};
    const auto taken = [&](double now, double cost, int times) {
        int count = 0;
        while (times-- > 0)
            count += budget.Take(now, cost);
        return count;
    };
    EXPECT_EQ(taken(1000, 1, 50), 10);
    EXPECT_EQ(taken(1001, 1, 50), 2);
    EXPECT_EQ(taken(9000, 4, 50), 2) << "it never holds more than its most";
    EXPECT_EQ(taken(500, 1, 50), 2) << "the clock was set back";
    EXPECT_EQ(taken(501, 1, 50), 2);
    EXPECT_EQ(taken(600, 30, 50), 1) << "more than it ever holds";
    EXPECT_EQ(taken(609, 1, 50), 0) << "which is still paid off";
    EXPECT_EQ(taken(611, 1, 50), 2);
}

TEST(JsonTest, ASmallTextCanNotTakeAllMemory) {
    std::string zeros = "[0";
    while (zeros.size() < 8 << 20)
        zeros += ",0,0,0,0";
    EXPECT_FALSE(Json::TryParse(zeros + "]"));
    EXPECT_TRUE(Json::TryParse("[0]"));
}

TEST(JsonTest, RecordsGoThereAndBack) {
    Hand hand{.owner = "سارا \"۷\"", .cards = {{7, Suit::Hearts}, {2}}, .odds = {{"win", 0.25}}};
    std::string text = ToJson(hand).Text();
    EXPECT_EQ(
        text,
        R"({"owner":"سارا \"۷\"","cards":[{"value":7,"suit":3},{"value":2,"suit":0}],"last":null,"odds":{"win":0.25}})");
    Hand back = FromJson<Hand>(Json::Parse(text));
    EXPECT_EQ(ToJson(back), ToJson(hand));
    EXPECT_THROW(FromJson<Hand>(Json::Parse(R"({"cards":[{"value":"x"}]})")), JsonError);
    for (const char* bad : {"", "{", "[1,]", "{\"a\":1}x", "nul"})
        EXPECT_FALSE(Json::TryParse(bad)) << bad;
    EXPECT_EQ(EnumName(Suit::Hearts), "Hearts");
    EXPECT_EQ(EnumValue<Suit>("Hearts"), Suit::Hearts);
    EXPECT_FALSE(EnumValue<Suit>("Spades"));
}
