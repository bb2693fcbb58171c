/*
 * Checks the services that carry the application from one start to the next: build number, device
 * id, language, caches, timers, waiting features, delayed actions and the first session of a
 * player. Start plays a launch by clearing the service locator and registering fresh services, so
 * a value still found afterwards shows what outlives a launch. The time-based tests move the loop
 * by hand and look before and after a deadline.
 */
#include "engine/device/store.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/culture_provider.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/feature_level_cache_scheduler.h"
#include "foundation/application/global_vorn_behaviour.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/application/scene_controller.h"
#include "foundation/application/timer_scheduler.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/services/event_manager.h"
#include "foundation/settings/flags_holder.h"
#include "test/support/game_test.h"
#include "test/support/recording_device.h"

namespace foundation {
namespace {

using namespace std::chrono_literals;

// Feeds a start its build number: 42 gives version "1.42" and bundle version 42.
struct Build : Configurer<ApplicationMetaDataConfig> {
    explicit Build(int number) : number(number) {}
    void Configure(ApplicationMetaDataConfig& config) override {
        config.version = "1." + std::to_string(number);
        config.bundleVersion = number;
    }
    int number;
};

struct Application : test::GameTest {
    /// The game starts, as a build of that number.
    ApplicationMetaDataContainer& Start(int build = 41) {
        ServiceLocator::Clear();
        loop.Frame();
        ServiceLocator::Init();
        // Lowered before the container is made, so a raised flag afterwards comes from this start
        // and not from the one before.
        FlagsHolder::Get().ShowGameUpdatePopup = false;
        ServiceLocator::Register(engine::Make<ConfigurationManager>())
            .Register<ApplicationMetaDataConfig>(std::make_shared<Build>(build));
        ServiceLocator::Register(engine::Make<DataManager>());
        // Registered last, so that the configuration and the stored data are in place when the
        // container starts.
        return ServiceLocator::Register(engine::Make<ApplicationMetaDataContainer>());
    }
    test::RecordingDevice device;
};

TEST_F(Application, NoticesANewBuildOnce) {
    // The rows build on one another. The very first start counts as an update and notes its own
    // build, 41. Build 42 is then noticed once, with 41 as the last before it, and that number
    // stays when 42 starts again.
    struct {
        int build, lastBefore;
        bool update;
    } starts[] = {{41, 41, true}, {41, 41, false}, {42, 41, true}, {42, 41, false}};
    for (auto& start : starts) {
        EXPECT_EQ(Start(start.build).GetApplicationVersion(), "1." + std::to_string(start.build));
        EXPECT_EQ(Data<LastVersionBeforeUpdate>(), start.lastBefore);
        EXPECT_EQ(FlagsHolder::Get().ShowGameUpdatePopup, start.update);
    }
}

TEST_F(Application, AnotherStoreLeavesTheBuildWhatItIs) {
    auto& build = Start(41);
    ApplicationMetaDataConfig other;
    other.bundleVersion = 7;
    other.marketType = MarketType::Fallback;
    // Of the saved config the market type is taken over, while its bundle version 7 is ignored and
    // 41 stays.
    build.SaveConfig(other, false);
    EXPECT_EQ(build.GetMarketType(), MarketType::Fallback);
    EXPECT_EQ(build.GetBundleVersion(), 41);
}

TEST_F(Application, ADeviceWithoutAnIdKeepsItsFirst) {
    // With no usable id from the device, one of 36 characters is made and stored, as the second
    // start finds the same. A real id wins over it as soon as the device gives one.
    device.id = "n/a";
    const std::string id = Start().GetDeviceId();
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(Start().GetDeviceId(), id);
    device.id = "real";
    EXPECT_EQ(Start().GetDeviceId(), "real");
}

TEST_F(Application, TheLanguageIsChosenOnce) {
    Start();
    EXPECT_EQ(CultureProvider::GenerateAcceptLanguageHeader(), "fa, en");
    // A new time zone changes nothing while a language code is stored. Once that code is
    // overwritten with nothing, the choice is made again and now gives "en".
    device.time_zone = "Europe/Lisbon";
    EXPECT_EQ(CultureProvider::GetLanguage(), "fa");
    SetData<LanguageCode>("");
    EXPECT_EQ(CultureProvider::GetLanguage(), "en");
}

// Only two routes note where they lead, the one by name and the one to the sign-in flow; the rest
// do nothing. So went shows which way a wipe took.
struct NoScenes : engine::Object, SceneController {
    std::string went;
    void RequestToChangeScene(const std::string& name) override { went = name; }
    void RequestToChangeSceneToMeta(bool) override {}
    void RequestToChangeSlideToMetaHome(bool) override {}
    void RequestToEnterMetaFromStartup() override {}
    void RequestToChangeSceneToGamePlay() override {}
    void RequestToChangeSceneToIntro() override {}
    void RequestToChangeSceneToSplashScreen() override {}
    void RequestToChangeSceneToSignupSigninFlow() override { went = "PhoneSignupVerification"; }
    void ChangeSceneToMetaAfterGameplaySession(foundation::WayHome) override {}
    void ChangeMetaNavigationToHome(foundation::WayHome) override {}
    void ChangeSceneToMetaAfterGameplayPhoton(bool) override {}
};

TEST_F(Application, AWipeForgetsThePlayerButNotTheDevice) {
    Start();
    auto& scenes = ServiceLocator::Register(engine::Make<NoScenes>());
    SetData<AccessToken>("secret");
    SetData<ProfileName>("سارا");
    // A bare preference and not a data field, to show that the wipe also reaches keys that no
    // field owns.
    engine::Preferences::Set("of some feature", "text");
    ServiceLocator::Register(engine::Make<BasicEventManager>());
    WipeAllDataAndRestartTheGame();
    // The joined text is empty only if all three are.
    EXPECT_EQ(Data<AccessToken>() + Data<ProfileName>() + engine::Preferences::Text("of some feature"), "");
    EXPECT_EQ(Data<DeviceID>(), "test-device");
    EXPECT_EQ(scenes.went, "PhoneSignupVerification");
    // Another start makes a new data manager, so this shows that the player's data are gone from
    // storage and not just from memory.
    Start();
    EXPECT_EQ(Data<AccessToken>() + Data<ProfileName>(), "");
}

TEST_F(Application, AnswersAreKeptUntilTheirDeadline) {
    auto made = engine::Make<FeatureLevelCacheScheduler>();
    auto& cache = *made;
    auto copy = [&] { return cache.ShouldUseCachedDataAndIfYesIncludeDataInResponse("shop").value_or("none"); };
    EXPECT_EQ(copy(), "none");
    cache.ScheduleCacheWithATimespan(5min, "shop", "old");
    // The same key again replaces both text and deadline: 10 s hold from here, not the 5 min
    // above. After 9 s the copy is still given, at 10 s it no longer is.
    cache.ScheduleCacheWithATimespan(10s, "shop", R"({"a": 1})");
    loop.Run(9);
    EXPECT_EQ(copy(), R"({"a": 1})");
    loop.Run(1);
    EXPECT_EQ(copy(), "none");
}

TEST_F(Application, ATimerGoesOnAfterARestart) {
    std::vector<std::string> heard;
    auto done = [&](const char* name) {
        return TimerScheduler::Done(&world, [&heard, name] { heard.push_back(name); });
    };
    int ticks = 0;
    {
        auto timers = engine::Make<TimerScheduler>();
        // This scheduler is destroyed after 4 of the 10 s, so its callback must stay silent, and
        // the next scheduler finds about 6 s left.
        timers->StartATimerWithATimespan(10s, "gift", done("too early"));
        // A timer of no length is not kept for later, and its callback is not called either.
        timers->StartATimerWithATimespan(0s, "nothing", done("nothing"));
        loop.Run(4);
    }
    auto timers = engine::Make<TimerScheduler>();
    EXPECT_FALSE(timers->StartTimerIfItsCached("nothing", done("nothing")));
    // About 6 s are left, with 0.1 s of slack. After 5 s more the timer stands at 9 of 10 and
    // nothing is heard; another 3 s carry it past the end.
    EXPECT_TRUE(timers->StartTimerIfItsCached("gift", done("gift"), {&world, [&](TimeSpan rest) {
                                                                         ++ticks;
                                                                         EXPECT_LE(rest, 6100ms);
                                                                     }}));
    loop.Run(5);
    EXPECT_TRUE(heard.empty());
    loop.Run(3);
    EXPECT_EQ(heard, std::vector<std::string>{"gift"});
    EXPECT_GE(ticks, 6);
}

TEST_F(Application, FeaturesWaitForTheirData) {
    auto made = engine::Make<FeatureInitBufferService>();
    auto& buffer = *made;
    std::string ran;
    auto action = [&](char name) {
        return FeatureInitBufferService::Action(&world, [&ran, name] {
            // The name is added before the throw, so "ab" shows both that a ran and that its
            // failure did not keep b from running.
            ran += name;
            if (name == 'a') throw std::runtime_error("a");
        });
    };
    buffer.Register("offers", action('a'));
    buffer.Register("offers", action('b'));
    // An empty feature name does not become ready even when it is marked, and its action does not
    // run.
    buffer.Register("", action('x'));
    buffer.MarkReady("");
    EXPECT_FALSE(buffer.IsReady("") || buffer.IsReady("offers"));
    buffer.MarkReady("offers");
    EXPECT_EQ(ran, "ab");
    // Marking again repeats nothing, and an action registered after the mark runs at once: c is
    // added, a and b do not run a second time.
    buffer.MarkReady("offers");
    buffer.Register("offers", action('c'));
    EXPECT_EQ(ran, "abc");
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"offers: a"});
}

TEST_F(Application, PlainObjectsActLater) {
    ServiceLocator::Init();
    auto& behaviour = Add<GlobalVornBehaviour>();
    std::string ran;
    bool ready = false;
    auto note = [&](const char* what) { return GlobalVornBehaviour::Action(&world, [&ran, what] { ran += what; }); };
    // Even a delay of 0 waits for the next frame, so the caller can finish before its action runs.
    behaviour.ExecuteCoroutine(0, note("now "));
    behaviour.ExecuteCoroutine({&world, [&] { return ready; }}, note("ready "));
    behaviour.ExecuteCoroutine(1, note("later "));
    EXPECT_EQ(ran, "");
    loop.Frame();
    EXPECT_EQ(ran, "now ");
    // This carries the delayed action past its 1 s, while the conditional one waits on until ready
    // is true and another frame has passed.
    loop.Run(1.1);
    ready = true;
    loop.Frame();
    EXPECT_EQ(ran, "now later ready ");
    int frames = 0, steps = 0;
    behaviour.AppendUpdateAction({&world, [&] { ++frames; }});
    behaviour.AppendFixedUpdateAction({&world, [&] { ++steps; }});
    // Ten frames of 0.1 s call the update action ten times. The fixed one goes by a step of its
    // own and comes to about 50 calls in the same second, so several fall into one frame.
    loop.Run(1, 0.1);
    EXPECT_EQ(frames, 10);
    EXPECT_NEAR(steps, 50, 1);
}

struct PlayerSession : test::GameTest {};

TEST_F(PlayerSession, OffersWaitForTheFirstMatchOfANewPlayer) {
    auto& session = PlayerSessionSegment::Get();
    EXPECT_TRUE(session.CanShowPostFirstMatchPopups());
    // The first capture holds until Reset, so the player stays new for this session even though
    // the second call says otherwise.
    session.CaptureOnce(false);
    session.CaptureOnce(true);  // the name was given meanwhile
    session.OnMetaLoaded(false);
    EXPECT_TRUE(session.IsFtueSession() && !session.CanShowPostFirstMatchPopups());
    session.OnMetaLoaded(true);
    // A later load that does not come from a match leaves IsReturningFromMatch false, yet does not
    // take the permission for popups back.
    session.OnMetaLoaded(false);
    EXPECT_TRUE(session.IsFtueSession() && session.CanShowPostFirstMatchPopups() && !session.IsReturningFromMatch);
    session.Reset();
    session.CaptureOnce(true);
    EXPECT_TRUE(!session.IsFtueSession() && session.CanShowPostFirstMatchPopups());
}

}  // namespace
}  // namespace foundation
