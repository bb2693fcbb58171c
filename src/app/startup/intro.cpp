/*
 * Takes the game from its first frames to the loading screen. IntroBootstrap reads the texts,
 * makes the ApplicationManager if there is none and then wakes the scene's nodes, while
 * IntroSceneManager raises the opening events and hands scene changes to the scene controller.
 * IntroSceneManagerSub and IntroLogoOverlay each hold a logo for a minimum time, then fade to
 * black and clear it away once what comes next is there.
 */
#include "app/startup/intro.h"

#include "app/root/application_manager.h"
#include "app/scenes/application_manager_scene_controller.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/game_events.h"
#include "settings/locale/locale_services.h"
#include "ui/texts/localized_text.h"

using namespace engine;

namespace app {

const TypeOf<IntroBootstrap> IntroBootstrap::type{
    "Features.Intro.IntroBootstrap",
    {Field("orderedFeatureRoots", &IntroBootstrap::orderedFeatureRoots),
     Field("introSceneManagerRoot", &IntroBootstrap::introSceneManagerRoot)}};
const TypeOf<IntroSceneManager> IntroSceneManager::type{
    "Features.Intro.IntroSceneManager",
    {Optional("loadingOverlay", &IntroSceneManager::loadingOverlay),
     Operation("StartMetaLoading", &IntroSceneManager::StartMetaLoading),
     Operation("ActivateMeta", &IntroSceneManager::ActivateMeta)}};
// ShowLogo tests loading before use, but uses background and blackImage untested, so a scene has
// to set those two.
const TypeOf<IntroSceneManagerSub> IntroSceneManagerSub::type{
    "Features.Intro.IntroSceneManagerSub",
    {Field("introSceneName", &IntroSceneManagerSub::introSceneName),
     Field("minimumSplashSeconds", &IntroSceneManagerSub::minimumSplashSeconds),
     Field("logoFadeSeconds", &IntroSceneManagerSub::logoFadeSeconds),
     Optional("loading", &IntroSceneManagerSub::loading), Field("background", &IntroSceneManagerSub::background),
     Field("blackImage", &IntroSceneManagerSub::blackImage)}};
const TypeOf<IntroLogoOverlay> IntroLogoOverlay::type{
    "Features.Intro.IntroLogoOverlay",
    {Optional("loadingOverlay", &IntroLogoOverlay::loadingOverlay), Field("background", &IntroLogoOverlay::background),
     Field("blackImage", &IntroLogoOverlay::blackImage),
     Field("minimumSplashSeconds", &IntroLogoOverlay::minimumSplashSeconds),
     Field("logoFadeSeconds", &IntroLogoOverlay::logoFadeSeconds)}};

namespace {

const devtools::DevelopmentOptionsDefinition kIntroOptions{
    "Features.Intro.IntroDevOptions",
    {{"Start-up", "Restart With Lead-In Scene", [] { World::Get().Load("SubIntro"); }}}};

ApplicationManagerSceneController& Scenes() {
    return foundation::ServiceLocator::Find<ApplicationManagerSceneController>();
}

/// Goes on without texts rather than not at all. Every build has the shared words: without them, no table was read.
Task<> LoadTexts(std::string caller) {
    // If the lead-in scene has read the texts already, the later call from IntroBootstrap neither
    // loads nor waits.
    if (!Texts::Ready()) Texts::Load();
    while (!Texts::Ready())
        co_await NextFrame();
    if (!Texts::Has(ui::GeneralStaticTexts::Confirm.Key()))
        errorLog("[" + caller + "] Localization init failed; continuing with fallback text.");
}

}  // namespace

void IntroBootstrap::OnCreate() { Begin().StopWith(*this); }

Task<> IntroBootstrap::Begin() {
    // Started before the frames are counted and awaited after them, so the two waits overlap:
    // texts that take 5 frames hold this up for about 5, not 8.
    auto texts = LoadTexts("IntroBootstrap");
    // The first frames draw the scene; to make the game takes as long as one of them.
    constexpr int kDrawingFrames = 3;
    for (int i = 0; i < kDrawingFrames; ++i)
        co_await NextFrame();
    co_await texts;
    World& world = World::Get();
    if (!world.Find<ApplicationManager>()) {
        settings::RestrictionServiceInstaller().Install();  // selects the locale before anything shows a text
        world.Lasting().AddChild("ApplicationManager").Add<ApplicationManager>();
    }
    for (auto& root : orderedFeatureRoots)
        if (root) root->SetActive(true);
    // Last, so that what this node starts finds the ApplicationManager and the feature roots in
    // place.
    introSceneManagerRoot->SetActive(true);
}

void IntroSceneManager::OnStart() {
    foundation::StartupTimeline::Mark("Intro.Start");
    if (loadingOverlay) loadingOverlay->SetActive(true);
    foundation::Raise(foundation::GameOpened_GameStartupEvent(), this);
    foundation::Raise(analytics::IntroPageFunnel(), this);
    analytics::FtueFunnel::OnGameOpened();
    // The stored flag lets the event through once; later starts find it set.
    if (!foundation::Data<foundation::FirstAppOpen>()) {
        foundation::Raise(analytics::FirstAppOpenHappened(), this);
        foundation::SetData<foundation::FirstAppOpen>(true);
    }
    foundation::Raise(analytics::SplashLoadingFunnel(), this);
}

void IntroSceneManager::StartMetaLoading() { Scenes().RequestToPreloadScene("Meta"); }

void IntroSceneManager::ActivateMeta() {
    // Without an earlier preload the change of scene is requested directly, so StartMetaLoading is
    // not a precondition.
    if (Scenes().HasPreloadedScene())
        Scenes().ActivatePreloadedScene();
    else
        Scenes().RequestToChangeSceneToMeta(false);
}

void IntroSceneManagerSub::OnStart() { ShowLogo().Forget(); }

Task<> IntroSceneManagerSub::ShowLogo() {
    co_await LoadTexts("IntroSceneManagerSub");
    settings::RestrictionServiceInstaller().Install();
    // Loading runs under the logo. With the default times the fades and the pause take 0.5 + 1 +
    // 0.5 = 2 s; a load of 3 s holds the black picture until it is done.
    auto intro = LoadIntro();
    co_await Tween::Fade(*blackImage, 0, logoFadeSeconds).Finished();
    co_await Seconds(minimumSplashSeconds);
    co_await Tween::Fade(*blackImage, 1, logoFadeSeconds).Finished();
    co_await intro;
    // Switched on while black still covers the screen, so it is there when the black goes.
    if (loading) loading->SetActive(true);
    blackImage->GetNode().SetActive(false);
    background->SetActive(false);
    // Comes last, as the steps above still use this component's members.
    World::Get().Unload("SubIntro");
}

Task<> IntroSceneManagerSub::LoadIntro() {
    constexpr bool kBesideThisScene = true;
    const auto introSceneLoad = World::Get().Load(introSceneName, kBesideThisScene);
    while (!introSceneLoad->Done())
        co_await NextFrame();
    World::Get().SetActive(introSceneName);
}

void IntroLogoOverlay::OnStart() { Show().StopWith(*this); }

Task<> IntroLogoOverlay::Show() {
    // With the defaults the fade begins after 1.5 s at the earliest and ends at 2 s.
    co_await RealSeconds(minimumSplashSeconds + logoFadeSeconds);
    // Without a loadingOverlay there is nothing to wait for; with one, the logo stays until that
    // node is active.
    while (loadingOverlay && !loadingOverlay->Active())
        co_await NextFrame();
    co_await Tween::Fade(*blackImage, 1, logoFadeSeconds).Finished();
    background->SetActive(false);
    blackImage->GetNode().SetActive(false);
    GetNode().SetActive(false);  // with the sponsor's picture
}

}  // namespace app
