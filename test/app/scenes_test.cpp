/*
 * Checks what hides a scene change and when it lets go. With the curtain, a load is asked for, the
 * scene changes while it is covered, the load reports Done, and the curtain opens after some
 * smooth frames and then disappears. The preloading tests use the same scenes, since a preloaded
 * scene also comes in behind the curtain. The loading bar is fed through the one StartupProgress
 * behind Get(), and the view built from a template shows it. The last tests launch the game on a
 * server and see the parts work together.
 */
#include "app/scenes/application_manager_scene_controller.h"
#include "app/scenes/city_scene_loader.h"
#include "app/scenes/startup_progress.h"
#include "engine/device/texts.h"
#include "engine/draw/prepared_pictures.h"
#include "engine/kernel/resources.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/services/game_events.h"
#include "test/support/start_test.h"
#include "ui/popups/base_popup.h"

namespace app {
namespace {

using foundation::FlagsHolder;

// The scenes are defined with builders that add nothing, so the active scene's name is what tells
// the tests that a change has happened.
struct Curtain : test::ScreenTest {
    Curtain() {
        for (auto name : {"Meta", "Match", "Other"})
            world.Define(name, [](engine::Node&) {});
        foundation::InstallDiagnosticsDriver();
    }
    // Null once the loader is gone, which is how the tests recognise that the curtain has finished
    // opening.
    CitySceneLoader* Find() { return world.Find<CitySceneLoader>(); }
    /// Seconds until it holds, or -1.
    double TimeUntil(const std::function<bool()>& done, double most = 20) {
        // Time is read from the loop's own clock before and after, so the result is the loop time
        // that passed. A timeout gives -1, so a comparison with 0 checks that the condition came
        // in time.
        const double from = loop.real.now;
        return test::RunUntil(done, most) ? loop.real.now - from : -1;
    }
};

// After 0.4 seconds the old state must still stand, as the curtain isn't closed yet. The load then
// has 1.5 more seconds to finish.
TEST_F(Curtain, HidesTheChangeAndIsGoneAfterwards) {
    auto load = CitySceneLoader::LoadSceneAsync("Match");
    test::RunFor(0.4);
    EXPECT_EQ(world.ActiveScene(), "") << "not while one can see it";
    Picture("curtain");
    ASSERT_GE(TimeUntil([&] { return load.Done(); }, 1.5), 0);
    EXPECT_EQ(world.ActiveScene(), "Match");
    // The loader still exists at the moment of Done; it has only stopped covering. The opening is
    // still to come and is timed next.
    EXPECT_FALSE(Find()->IsCovering());
    // The point in 60. makes this a floating division. An integer count of 30 frames divided by 60
    // would give 0 instead of half a second.
    EXPECT_NEAR(TimeUntil([&] { return !Find(); }),
                CitySceneLoader::SmoothFramesBeforeOpening / 60. + CitySceneLoader::OpenSeconds, 0.1);
}

// A second load during the opening must turn the same curtain round, rather than put another on
// top of it.
TEST_F(Curtain, ClosesAgainForAnotherSceneWhileItOpens) {
    auto first = CitySceneLoader::LoadSceneAsync("Match");
    TimeUntil([&] { return first.Done(); });
    // Past the smooth frames and 0.2 seconds into the opening, so the curtain is partly open when
    // the next load comes.
    test::RunFor(CitySceneLoader::SmoothFramesBeforeOpening / 60. + 0.2);
    auto* curtain = Find();
    ASSERT_TRUE(curtain);
    auto second = CitySceneLoader::LoadSceneAsync("Other");
    // Covering is reported right after the call, before another frame has run.
    EXPECT_TRUE(curtain->IsCovering());
    test::RunFor(0.1);
    // The new scene has to wait until the curtain has closed again, so the old one is still active
    // after 0.1 seconds.
    EXPECT_EQ(world.ActiveScene(), "Match");
    TimeUntil([&] { return second.Done(); });
    // Compared by address: the curtain caught while opening also serves the second load.
    EXPECT_EQ(Find(), curtain);
    EXPECT_GE(TimeUntil([&] { return !Find(); }), 0);
    EXPECT_EQ(world.ActiveScene(), "Other");
}

// Each case gives the extra time that the curtain stays for the home screen: the whole menu
// timeout with nothing loaded, the content timeout with only the menu, and no extra time when all
// is there.
TEST_F(Curtain, WaitsForTheHomeScreenButNotForever) {
    struct Case {
        bool menu, content;
        double seconds;
    };
    for (auto [menu, content, seconds] : {Case{false, false, CitySceneLoader::MetaMainMenuTimeout},
                                          {true, false, CitySceneLoader::MetaContentTimeoutAfterMainMenu},
                                          {true, true, 0}}) {
        SCOPED_TRACE(seconds);
        auto load = CitySceneLoader::LoadSceneAsync("Meta");
        TimeUntil([&] { return load.Done(); });
        // Set in each round, false included, because the holder is shared and would otherwise keep
        // what was there before.
        FlagsHolder::Get().IsMainMenuLoaded = menu;
        if (content) {
            // The case without extra waiting gives all four notices. Nothing here takes them back,
            // so it stands last, after the cases that need the content to be missing.
            foundation::MetaReadinessProbe::NotifyMainMenuLoaded();
            foundation::MetaReadinessProbe::NotifyCtaInteractable();
            foundation::MetaReadinessProbe::NotifyTouchUnblocked();
            foundation::MetaReadinessProbe::NotifyHudPopulated();
        }
        EXPECT_NEAR(TimeUntil([&] { return !Find(); }),
                    seconds + CitySceneLoader::SmoothFramesBeforeOpening / 60. + CitySceneLoader::OpenSeconds, 0.15);
    }
}

TEST_F(Curtain, DoesntWaitLongForOtherPictures) {
    constexpr std::size_t kMany = 100;
    std::vector<std::string> art;
    // The names are relative to the art folder and have no extension: "art/cards/ace.png" becomes
    // "cards/ace".
    for (auto& file : engine::Resources::List("art"))
        art.push_back(std::filesystem::path(file).lexically_relative("art").replace_extension().string());
    // Expects at least kMany pictures in the folder, since resize would fill a shorter list up
    // with empty names.
    art.resize(kMany);
    engine::PreparePictures(art);
    auto load = CitySceneLoader::LoadSceneAsync("Match");
    constexpr int kFramesOfASecond = 60;
    // Counts frames instead of seconds: after 60 of them, with the pictures still asked for, the
    // curtain must be there.
    for (int frame = 0; frame < kFramesOfASecond; ++frame)
        loop.Frame();
    EXPECT_TRUE(Find());
}

TEST_F(Curtain, ASceneNeverStaysHeldBack) {
    auto load = CitySceneLoader::LoadSceneAsync("Match");
    test::RunFor(0.1);
    // At 0.1 seconds the curtain is still closing and the scene is held back. Destroying its node
    // takes away what would have let the scene through, so the load must be released on that path
    // too.
    Find()->GetNode().Destroy();
    EXPECT_LT(TimeUntil([&] { return load.Done(); }), 0.1);
    // A scene that was never defined comes out as an exception when the result is taken, not as a
    // load that never ends.
    EXPECT_THROW(Result(CitySceneLoader::LoadSceneAsync("nowhere")), std::runtime_error);
}

/// The loading screen's bar, which the start leads through its stages.
struct LoadingBar : test::ScreenTest {
    // The texts are waited for before the template is built, because the tests look for translated
    // lines on it.
    LoadingBar() {
        engine::Texts::Load();
        RunUntil(engine::Texts::Ready);
        view = &engine::Templates::Build("Loading_Screen", *screen);
    }
    // Reads the progress as displayed, which moves over time towards what was reported, so the
    // loop has to run first.
    double After(double seconds) {
        loop.Run(seconds);
        return StartupProgress::Get().DisplayedProgress;
    }
    // Belongs to the node tree under the screen. The tests switch it off and on to take the bar
    // away or start it afresh.
    engine::Node* view;
};

// A stage without news creeps up to its limit but not past it: 0.2 for the first and 0.55 for
// signing in, even after a minute.
TEST_F(LoadingBar, NearsTheEndOfEachStageAndNeverGoesBack) {
    EXPECT_LE(After(60), 0.2f);
    EXPECT_TRUE(Shows("وصل می‌شویم"));
    StartupProgress::Get().Report(StartupStage::LoadingData);
    StartupProgress::Get().Report(StartupStage::SigningIn);
    EXPECT_GT(After(1), 0.38);
    EXPECT_TRUE(Shows("میز را می‌چینیم"));
    EXPECT_LE(After(60), 0.55f);
    // Loading the scene fills the rest from 0.55 to 1, so a half gives 0.55 + 0.5 * 0.45 = 0.775.
    // The later 0.2 would mean 0.64 and is ignored, because the bar doesn't go back.
    StartupProgress::Get().ReportSceneLoad(0.5);
    StartupProgress::Get().ReportSceneLoad(0.2);
    EXPECT_NEAR(After(1), 0.775, 1e-3);
    EXPECT_TRUE(Shows("۷۷٪"));
    EXPECT_FALSE(StartupProgress::Get().IsDisplayComplete());
    StartupProgress::Get().ForceComplete();
    // Forced completion skips the gradual approach: a single frame brings exactly 1.
    EXPECT_EQ(After(1 / 60.), 1);
    Picture("loading");
    // Switched off before the reset. With no bar on the screen the display counts as complete,
    // even though the progress has just started again.
    view->SetActive(false);
    StartupProgress::Get().Reset();
    EXPECT_TRUE(StartupProgress::Get().IsDisplayComplete()) << "nobody waits for a bar that isn't there";
}

TEST_F(LoadingBar, SpeaksEnglishToo) {
    engine::Texts::SetLocale("en");
    loop.Run(0.1);
    EXPECT_FALSE(Shows("گرگ"));
    // Switching the view off and on starts it afresh in the new language, so the seconds below
    // count from here.
    view->SetActive(false);
    view->SetActive(true);
    loop.Run(1.5);
    EXPECT_TRUE(Shows("29 seconds left"));
    Picture("loading_english");
    // The waits add up to 1.5, 28.7 and 29.7 seconds. They land on 29, on 1, where the text must
    // use the singular, and after the countdown's end.
    loop.Run(27.2);
    EXPECT_TRUE(Shows("1 second left"));
    loop.Run(1);
    EXPECT_TRUE(Shows("Initializing."));
    // The locale is kept in Texts and not in the fixture, so it is set back for the tests that
    // look for Persian lines.
    engine::Texts::SetLocale("fa");
}

// Adds the controller to the curtain's scenes. It also serves as the owner under which the tests
// add their listeners.
struct Preloading : Curtain {
    engine::Own<ApplicationManagerSceneController> scenes = engine::Make<ApplicationManagerSceneController>();
};

// Match is activated directly and Other by an ordinary request for the same scene. Both must use
// the preloaded scene, which the count of two loads at the end proves.
TEST_F(Preloading, HoldsTheSceneBackUntilItIsActivatedOrAskedFor) {
    int loads = 0;
    world.sceneLoaded.Add(scenes.get(), [&](std::string) { ++loads; });
    for (const std::string scene : {"Match", "Other"}) {
        const std::string before = world.ActiveScene();
        scenes->RequestToPreloadScene(scene);
        EXPECT_FALSE(scenes->IsPreloadedSceneReady());
        // Repeating the request while the scene is loading must not start a second load.
        scenes->RequestToPreloadScene(scene);
        test::RunFor(1);
        EXPECT_TRUE(scenes->IsPreloadedSceneReady());
        EXPECT_EQ(world.ActiveScene(), before);

        if (scene == "Match")
            scenes->ActivatePreloadedScene();
        else
            scenes->RequestToChangeScene(scene);
        // The preload is given up at once, although the scene becomes active only after the
        // curtain has closed.
        EXPECT_FALSE(scenes->HasPreloadedScene());
        test::RunFor(0.2);
        EXPECT_EQ(world.ActiveScene(), before) << "not before the curtain has closed";
        test::RunFor(3);
        EXPECT_EQ(world.ActiveScene(), scene);
    }
    EXPECT_EQ(loads, 2);
}

// Only one scene is held back at a time: the second request lets Match become active, while Other
// gets ready and waits.
TEST_F(Preloading, AnotherPreloadLetsTheFirstOneActivate) {
    scenes->RequestToPreloadScene("Match");
    scenes->RequestToPreloadScene("Other");
    loop.Run(1);
    EXPECT_EQ(world.ActiveScene(), "Match");
    EXPECT_TRUE(scenes->IsPreloadedSceneReady());
}

TEST_F(Preloading, CallbacksRunForTheirScenesPastAFailure) {
    world.Define("Intro", [](engine::Node&) {});
    std::string calls;
    // Registered first and throws, so the callbacks after it show that one failure doesn't stop
    // the rest. It leaves one error.
    scenes->RegisterCallbackForSceneLoad([] { throw std::runtime_error("broken"); }, foundation::Scenes::Meta);
    scenes->RegisterCallbackForAllScene({scenes.get(), [&] { calls += "all "; }});
    scenes->RegisterCallbackForSceneLoad({scenes.get(), [&] { calls += "meta "; }}, foundation::Scenes::Meta);
    foundation::Listen<foundation::MetaSceneWasLoaded>(scenes.get(), [&] { calls += "event "; });
    for (auto scene : {"Meta", "Other", "Intro"}) {
        world.Load(scene);
        loop.Run(0.1);
    }
    // Meta gives "all meta event", Other gives "all" and Intro gives nothing. The callback for all
    // scenes runs before the one for Meta, and the event comes last.
    EXPECT_EQ(calls, "all meta event all ");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

// Match gets nothing but a holder for popups, which is enough for the game to enter it and leave
// it again.
struct SceneChange : test::StartTest {
    SceneChange() {
        world.Define("Match", [](engine::Node& root) { root.AddChild("Popups").Add<ui::PopupsCanvasHolderObject>(); });
    }
    foundation::SceneController& Scenes() { return foundation::ServiceLocator::Find<foundation::SceneController>(); }
};

TEST_F(SceneChange, TheLoadingScreenGivesWayToTheHomeScene) {
    Launch();
    ASSERT_TRUE(ComesHome());
    EXPECT_TRUE(StartupProgress::Get().IsForcedComplete);
    // Looked for among the lasting nodes and not under the scene's root, because it has to outlive
    // the change of scene that it covers.
    auto* cover = world.Lasting().Look("Splash exit crossfade");
    ASSERT_TRUE(cover) << "the home screen is there, but not seen yet";
    loop.Run(0.3);
    Picture("crossfade");
    EXPECT_TRUE(RunUntil([&] { return !world.Lasting().Look("Splash exit crossfade"); }, 2));
    EXPECT_TRUE(RunUntil([&] { return !world.Root().Look("MetaEntranceAnimation"); }, 3));
}

TEST_F(SceneChange, AMatchEndsAtHomeAtOnceEvenWithoutTheServer) {
    Launch();
    ASSERT_TRUE(ComesHome());
    loop.Run(2);
    Scenes().RequestToChangeScene("Meta");  // is there
    EXPECT_FALSE(world.Find<CitySceneLoader>());
    Scenes().RequestToChangeScene("Match");
    Scenes().RequestToChangeScene("Match");
    // Waits for the curtain to go as well, so that the way home starts from a finished change.
    ASSERT_TRUE(RunUntil([&] { return world.ActiveScene() == "Match" && !world.Find<CitySceneLoader>(); }));
    server.Fail("*", practice::Fault::Parse("late 14"));
    // The wish for another match is put into the shared flags at once, before the home scene is
    // active.
    Scenes().ChangeSceneToMetaAfterGameplaySession({.mustWipeMatchId = true, .autoStartMatch = true});
    EXPECT_TRUE(FlagsHolder::Get().MustFindMatchAutomatically);
    EXPECT_TRUE(RunUntil([] { return engine::World::Get().ActiveScene() == "Meta"; }, 3));
    ASSERT_TRUE(ComesHome());
    // Through the controller an unknown scene leaves one logged error and no exception, unlike a
    // direct load whose result is taken.
    Scenes().RequestToChangeScene("nowhere");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

}  // namespace
}  // namespace app
