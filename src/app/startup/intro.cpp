#include "app/startup/intro.h"

#include "app/root/application_manager.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "engine/motion/tween.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/game_events.h"
#include "settings/locale/locale_services.h"

using namespace engine;

namespace app {

const TypeOf<IntroBootstrap> IntroBootstrap::type{
    "Features.Intro.IntroBootstrap",
    {Field("orderedFeatureRoots", &IntroBootstrap::orderedFeatureRoots),
     Field("introSceneManagerRoot", &IntroBootstrap::introSceneManagerRoot)}};
const TypeOf<IntroSceneManager> IntroSceneManager::type{
    "Features.Intro.IntroSceneManager", {Optional("loadingOverlay", &IntroSceneManager::loadingOverlay)}};
const TypeOf<IntroLogoOverlay> IntroLogoOverlay::type{
    "Features.Intro.IntroLogoOverlay",
    {Optional("loadingOverlay", &IntroLogoOverlay::loadingOverlay), Field("background", &IntroLogoOverlay::background),
     Field("blackImage", &IntroLogoOverlay::blackImage),
     Field("minimumSplashSeconds", &IntroLogoOverlay::minimumSplashSeconds),
     Field("logoFadeSeconds", &IntroLogoOverlay::logoFadeSeconds)}};

void IntroBootstrap::OnStart() { Begin().StopWith(*this); }

Task<> IntroBootstrap::Begin() {
    if (!engine::Texts::Ready()) engine::Texts::Load();
    do
        co_await NextFrame();
    while (!engine::Texts::Ready());
    World& world = World::Get();
    if (!world.Find<ApplicationManager>()) {
        settings::RestrictionServiceInstaller().Install();  // selects the locale before anything shows a text
        world.Lasting().AddChild("ApplicationManager").Add<ApplicationManager>();
    }
    for (auto& root : orderedFeatureRoots)
        if (root) root->SetActive(true);
    introSceneManagerRoot->SetActive(true);
}

void IntroSceneManager::OnStart() {
    foundation::StartupTimeline::Mark("Intro.Start");
    if (loadingOverlay) loadingOverlay->SetActive(true);
    foundation::Raise(foundation::GameOpened_GameStartupEvent(), this);
    foundation::Raise(analytics::IntroPageFunnel(), this);
    analytics::FtueFunnel::OnGameOpened();
    if (!foundation::Data<foundation::FirstAppOpen>()) {
        foundation::Raise(analytics::FirstAppOpenHappened(), this);
        foundation::SetData<foundation::FirstAppOpen>(true);
    }
    foundation::Raise(analytics::SplashLoadingFunnel(), this);
}

void IntroLogoOverlay::OnStart() { Show().StopWith(*this); }

Task<> IntroLogoOverlay::Show() {
    co_await RealSeconds(minimumSplashSeconds + logoFadeSeconds);
    while (loadingOverlay && !loadingOverlay->Active())
        co_await NextFrame();
    auto fade = Tween::Fade(*blackImage, 1, logoFadeSeconds);
    co_await fade.Finished();
    background->SetActive(false);
    blackImage->GetNode().SetActive(false);
}

}  // namespace app
