/*
 * Checks the service locator, the configuration manager and the event manager that is registered
 * with it. Services are registered either as owned objects or by a pointer to something a scene
 * owns, and are looked up by type. The tests follow how registrations end: singly, by type, with
 * their scene, or together in Clear. The event tests build on the same fixture and record the
 * names of the listeners in the order they were called.
 */
#include "engine/device/store.h"
#include "engine/kernel/resources.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/service_installer.h"
#include "test/support/game_test.h"

using namespace foundation;
using engine::Make;

namespace {

struct Services : test::GameTest {
    Services() { ServiceLocator::Init(); }
};

struct Till : engine::Object, Service {
    explicit Till(std::vector<std::string>* ended = nullptr, std::string name = "") : ended(ended), name(name) {}
    // Notes the end of a till when a list was given; that list has to outlive the till.
    void OnRetire() override {
        if (ended) ended->push_back(name);
    }
    std::vector<std::string>* ended;
    std::string name;
};
struct CoinTill : Till {
    using Till::Till;
};
struct TillOnWall : engine::Component, Service {};

TEST_F(Services, TheFirstMatchWins) {
    auto& till = ServiceLocator::Register(Make<Till>());
    auto& coins = ServiceLocator::Register(Make<CoinTill>());
    EXPECT_EQ(&ServiceLocator::Find<Till>(), &till);
    EXPECT_EQ(&ServiceLocator::Find<CoinTill>(), &coins);
    // Lookups match derived types too, in order of registration, so the coin till is the second
    // Till.
    EXPECT_EQ(ServiceLocator::FindAll<Till>(), (std::vector<Till*>{&till, &coins}));

    ServiceLocator::UnRegister<Till>();
    EXPECT_FALSE(till.Alive());
    EXPECT_EQ(&ServiceLocator::Find<Till>(), &coins) << "a remembered answer must not outlive a change";
    ServiceLocator::Register(Make<Till>());
    // Takes the coin till along, since it is a Till as well.
    ServiceLocator::UnRegisterAll<Till>();
    EXPECT_TRUE(ServiceLocator::FindAll<Till>().empty());
    try {
        ServiceLocator::Find<CoinTill>();
        ADD_FAILURE() << "there is none to find";
    } catch (const ServiceNotFound& e) {
        EXPECT_NE(std::string(e.what()).find("CoinTill' could not be found."), std::string::npos) << e.what();
    }
}

TEST_F(Services, TwoRegistrationsOfOneObjectEndOneByOne) {
    auto& till = ServiceLocator::Register(Make<Till>());
    // Adds a second registration for the same object, which then lives until both have ended.
    ServiceLocator::Register(&till);
    EXPECT_EQ(ServiceLocator::FindAll<Till>().size(), 2u);
    ServiceLocator::UnRegister<Till>();
    EXPECT_EQ(ServiceLocator::TryFind<Till>(), &till);
    ServiceLocator::UnRegister<Till>();
    EXPECT_FALSE(till.Alive());
}

TEST_F(Services, ASceneObjectLeavesWithItsScene) {
    auto& old = Add<TillOnWall>();
    ServiceLocator::Register(&old);
    EXPECT_EQ(ServiceLocator::TryFind<TillOnWall>(), &old);
    old.GetNode().Destroy();
    // The destroyed node goes within a frame, and its registration with it.
    loop.Frame();
    EXPECT_EQ(ServiceLocator::TryFind<TillOnWall>(), nullptr);
    auto& next = Add<TillOnWall>();
    ServiceLocator::Register(&next);
    EXPECT_EQ(&ServiceLocator::Find<TillOnWall>(), &next);
    ServiceLocator::Clear();
    EXPECT_THROW(ServiceLocator::Find<TillOnWall>(), engine::NullReference)
        << "it lives, but nobody registered it any more";
}

TEST_F(Services, EndInReverseOrderAndStartEmpty) {
    std::vector<std::string> ended;
    ServiceLocator::Register(Make<Till>(&ended, "first"));
    // Starting a second time keeps what is registered: the first till isn't ended until Clear,
    // after the second one.
    ServiceLocator::Init();
    ServiceLocator::Register(Make<Till>(&ended, "second"));
    ServiceLocator::Clear();
    EXPECT_EQ(ended, (std::vector<std::string>{"second", "first"}));
    EXPECT_FALSE(ServiceLocator::IsInited());
    // After Clear the locator itself is missing, hence another error than the one for a service
    // that isn't found.
    EXPECT_THROW(ServiceLocator::Find<Till>(), engine::NullReference);
    // The installer works without a call to Init before it.
    SingleServiceInstaller<Till>().Install();
    EXPECT_EQ(ServiceLocator::FindAll<Till>().size(), 1u);
}

struct Lamp {
    int watts = 0;
    std::string color = "white";
    FIELDS(watts, color)
};

TEST_F(Services, ConfigurationComesFromTheLatestConfigurer) {
    auto& manager = ServiceLocator::Register(Make<ConfigurationManager>());
    Lamp lamp;
    EXPECT_THROW(manager.Configure(lamp), std::runtime_error);
    EXPECT_EQ(manager.RemoveConfigurer<Lamp>(), nullptr);

    auto first = std::make_shared<DynamicConfigurer<Lamp>>(), second = std::make_shared<DynamicConfigurer<Lamp>>();
    first->AddConfigAction([](Lamp& l) { l.watts = 1; });
    // A failing action is logged and the next one still runs, so the lamp gets 2 watts and there
    // is one error.
    second->AddConfigAction([](Lamp&) { throw std::runtime_error("no power"); });
    second->AddConfigAction([](Lamp& l) { l.watts = 2; });
    manager.Register<Lamp>(first);
    // Replaces the first configurer. Removing it later leaves none, as the first doesn't come
    // back.
    manager.Register<Lamp>(second);
    manager.Configure(lamp);
    EXPECT_EQ(lamp.watts, 2);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(manager.RemoveConfigurer<Lamp>(), second);
    EXPECT_FALSE(manager.Contains<Lamp>());
}

TEST_F(Services, ConfigurationFilesOfTheBuild) {
    auto root = engine::Folders::Cache();
    // The name "lamp" stands for configuration/lamp.json below a resource root, so the cache
    // folder is made one.
    engine::WriteFileSafely(root / "configuration/lamp.json", R"({"watts": 60})");
    engine::WriteFileSafely(root / "configuration/broken.json", R"({"watts": )");
    engine::Resources::AddRoot(root);
    Lamp lamp;
    FileConfigurer<Lamp>("lamp").Configure(lamp);
    EXPECT_EQ(lamp.watts, 60);
    // A field that the file doesn't mention keeps its value.
    EXPECT_EQ(lamp.color, "white");
    EXPECT_THROW(FileConfigurer<Lamp>("broken").Configure(lamp), engine::JsonError);
    EXPECT_THROW(FileConfigurer<Lamp>("none").Configure(lamp), std::runtime_error);
}

struct Rang : GameEvent {
    int times = 1;
};
// Carries a fixed name and is still a Rang to its listeners.
struct Counted : NamedEvent<"Features.Global.MicroEvents.Counted", Rang> {};

struct Ear : engine::Object, EventListener {
    explicit Ear(std::vector<std::string>* heard, std::string name = "",
                 std::function<void(const GameEvent&)> then = nullptr)
        : heard(heard), name(name), then(then) {}
    void OnEvent(const GameEvent& event, engine::Object*) override {
        heard->push_back(name);
        if (then) then(event);
    }
    std::vector<std::string>* heard;
    std::string name;
    std::function<void(const GameEvent&)> then;
};
struct LeftEar : Ear {
    using Ear::Ear;
};
struct RightEar : Ear {
    using Ear::Ear;
};

struct Events : Services {
    // The base class has already called Init when this member is set up.
    EventManager& bus = ServiceLocator::Register(Make<BasicEventManager>());
    std::vector<std::string> heard;
    // Hands over what was heard and empties the list, so each check sees only the newest events.
    std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    using Names = std::vector<std::string>;
};

TEST_F(Events, OneListenerOfAClassAsLongAsItLives) {
    auto first = Make<Ear>(&heard, "first"), second = Make<Ear>(&heard, "second");
    auto derived = Make<LeftEar>(&heard, "derived");
    for (Ear* ear : {first.get(), second.get(), static_cast<Ear*>(derived.get())})
        bus.Register(ear);
    // Another listener of exactly this class is alive, so the second is refused. The derived one
    // counts as a class of its own.
    EXPECT_FALSE(bus.Has(second.get()));
    Raise(Rang());
    EXPECT_EQ(Heard(), (Names{"first", "derived"}));

    // Its death frees the place of its class. The second ear can now register and comes after the
    // derived one.
    first = nullptr;  // without a farewell
    bus.Register(second.get());
    Raise(Rang());
    EXPECT_EQ(Heard(), (Names{"derived", "second"}));
    bus.UnRegister(second.get());
    // Taking away a listener that is no longer registered does nothing.
    bus.UnRegister(second.get());
    Raise(Rang());
    EXPECT_EQ(Heard(), Names{"derived"});
    bus.Register(nullptr);
    EXPECT_EQ(TakeErrors(), Names{"[BasicEventManager]: Attempted to Register a NULL EventListener"});
}

TEST_F(Events, DeliveryRunsOverACopyAndInnerEventsComeFirst) {
    engine::Own<RightEar> late = Make<RightEar>(&heard, "late");
    // Declared before the callback that refers to it, and filled afterwards.
    engine::Own<LeftEar> left;
    auto first = Make<Ear>(&heard, "first", [&](const GameEvent& event) {
        bus.Register(late.get());
        bus.UnRegister(left.get());
        // Only the outer event raises another; without the check this would never end.
        if (auto* rang = event.As<Rang>(); rang && rang->times == 1) {
            Rang again;
            again.times = 2;
            Raise(again);
        }
        throw std::runtime_error("deaf");
    });
    left = Make<LeftEar>(&heard, "left");
    bus.Register(first.get());
    bus.Register(left.get());
    Raise(Rang());
    // The inner event goes to "first" and the newly added "late". Then the outer one goes on over
    // its copy, where "left" is still listed though it was removed meanwhile.
    EXPECT_EQ(Heard(), (Names{"first", "first", "late", "left"}));
    // The first listener throws once for each event, and neither failure stops the delivery.
    EXPECT_EQ(TakeErrors(), (Names{"event listener: deaf", "event listener: deaf"}));
}

TEST_F(Events, NamesStayWhateverTheClassIsCalled) {
    Counted counted;
    // Goes through the base class, to show that the name belongs to the event object and not to
    // the type it is seen as.
    const GameEvent& event = counted;
    EXPECT_EQ(event.FullName(), "Features.Global.MicroEvents.Counted");
    EXPECT_EQ(Counted::kFullName, "Features.Global.MicroEvents.Counted");
    EXPECT_TRUE(event.As<Rang>());
}

}  // namespace
