/*
 * Moves the game between scenes and ends a match on the way home. Ordinary changes run through
 * ChangeScene and LoadSceneAsync under a cover, a few go straight to the world, and the first
 * entry into the home scene has its own sequence in EnterMeta. The covered changes and EnterMeta
 * share _loadingSceneName, which turns away a second request for the same scene until
 * OnSceneLoaded clears it. At most one load is kept as preloaded, and StartLoad hands it over when
 * its scene is asked for.
 */
#include "app/scenes/application_manager_scene_controller.h"

#include "account/auth/user_account_manager.h"
#include "app/scenes/city_scene_loader.h"
#include "app/scenes/meta_entrance.h"
#include "app/scenes/startup_progress.h"
#include "engine/app/app.h"
#include "engine/kernel/enums.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "match/core/entry/leaving.h"
#include "seasons/pass/season_pass_currency_meta_presenter.h"
#include "ui/links/redirect_gate.h"
#include "ui/navigation/navigation_events.h"
#include "ui/navigation/pages_holder_and_navigator.h"

namespace app {

using namespace foundation;
using engine::NextFrame;
using engine::Task;
using engine::World;

namespace {

/// Every way out of a hosted match passes here; MetaNavigator does the same for the others.
void AnnounceLeavingMatch() {
    seasons::SeasonPassPostMatchRefresher::Refresh();
    Raise(match::LeavingMatch());
}

constexpr double kHeldProgress = 0.9;  // where a load stands until it may be activated

// For a home scene that is loaded anew, which starts at page 0 without a navigation handler. A
// slide home keeps the page index and so does not use this.
void ResetHomeState(bool autoStartMatch) {
    FlagsHolder::Get().MustFindMatchAutomatically = autoStartMatch;
    ui::PageStripState::Get().OnNavigatePage = {};
    ui::PageStripState::Get().currentPageIndex = 0;
}

std::optional<Scenes> SceneNamed(const std::string& name) {
    // Relies on ServerAuthoritativeGameplay being the last value of the enum: a scene added after
    // it would not be found.
    for (int i = 0; i <= int(Scenes::ServerAuthoritativeGameplay); ++i)
        if (engine::EnumName(Scenes(i)) == name) return Scenes(i);
    return {};
}

// Asks first and waits after, so a condition that already holds costs no frame. Running out of
// time ends the wait normally, and the caller is not told which of the two happened.
Task<> WaitFor(engine::Callback<bool()> ready, double seconds) {
    auto& clock = engine::Loop::Get().real;
    for (const double end = clock.now + seconds; !ready() && clock.now < end;)
        co_await NextFrame();
}

}  // namespace

ApplicationManagerSceneController::ApplicationManagerSceneController() {
    World::Get().sceneLoaded.Add(this, [this](std::string scene) { OnSceneLoaded(scene); });
}

void ApplicationManagerSceneController::OnSceneLoaded(const std::string& sceneName) {
    // Another scene that finishes meanwhile leaves the name alone, so the load still under way
    // keeps turning away repeated requests.
    if (_loadingSceneName == sceneName) _loadingSceneName.clear();
    StartupTimeline::Mark("Scene.Loaded." + sceneName);
    // The callbacks run before MetaSceneWasLoaded is raised, so its listeners come after them.
    RunSceneLoadActions(sceneName);
    if (sceneName != "Meta") return;
    StartupTimeline::Mark("Scene.MetaSceneWasLoaded");
    Raise(MetaSceneWasLoaded(), this);
}

void ApplicationManagerSceneController::RegisterCallbackForSceneLoad(engine::Callback<void()> callback, Scenes scene) {
    sceneLoadActions.emplace_back(scene, std::move(callback));
}

void ApplicationManagerSceneController::RegisterCallbackForAllScene(engine::Callback<void()> callback) {
    sceneLoadActions.emplace_back(std::nullopt, std::move(callback));
}

void ApplicationManagerSceneController::RunSceneLoadActions(const std::string& sceneName) {
    const auto loaded = SceneNamed(sceneName);
    // A scene outside the enum runs no callback, not even those registered for all scenes.
    if (!loaded) return;
    // Walks over a copy, because a callback may register another one and so move the vector's
    // contents. The new one first runs at the next load.
    for (auto& [scene, callback] : std::vector(sceneLoadActions))
        if (!scene || scene == loaded) engine::Guarded("callback of a scene load", callback);
}

void ApplicationManagerSceneController::RequestToPreloadScene(const std::string& sceneName) {
    if (IsSceneAlreadyActiveOrLoading(sceneName, false)) return;
    // If this scene is already held, StartLoad takes it out and the last line puts it back, so
    // asking twice starts no second load.
    auto load = StartLoad(sceneName);
    if (HasPreloadedScene()) _preloadedSceneOperation->allowActivation = true;  // of another scene
    load->allowActivation = false;
    _preloadedSceneOperation = std::move(load);
}

void ApplicationManagerSceneController::ActivatePreloadedScene() {
    // The name is copied because StartLoad moves the operation that owns it out of the member
    // while the change is still under way.
    if (HasPreloadedScene()) ChangeScene(std::string(_preloadedSceneOperation->name), false);
}

float ApplicationManagerSceneController::GetPreloadedSceneProgress() const {
    // A held load stops at 0.9, so 0.45 gives 0.5 and 0.9 gives 1. The cap matters once activation
    // takes progress further: 1.0 / 0.9 would be about 1.11.
    return HasPreloadedScene() ? float(std::min(1.0, _preloadedSceneOperation->progress / kHeldProgress)) : 0;
}

std::shared_ptr<engine::SceneLoad> ApplicationManagerSceneController::StartLoad(const std::string& sceneName) {
    if (HasPreloadedScene() && _preloadedSceneOperation->name == sceneName)
        return std::exchange(_preloadedSceneOperation, nullptr);
    return World::Get().Load(sceneName);
}

bool ApplicationManagerSceneController::IsSceneAlreadyActiveOrLoading(const std::string& sceneName,
                                                                      bool allowReload) const {
    // allowReload waives only the check against the active scene. With "Meta" active a reload is
    // let through, but not while a load of "Meta" is already under way.
    return (!allowReload && World::Get().ActiveScene() == sceneName) || _loadingSceneName == sceneName;
}

void ApplicationManagerSceneController::ChangeScene(const std::string& sceneName, bool allowReload) {
    if (IsSceneAlreadyActiveOrLoading(sceneName, allowReload)) return;
    // Checked before LoadSceneAsync notes the name: for a scene that never loads nothing would
    // clear it, and later requests would be turned away.
    if (World::Get().Knows(sceneName))
        LoadSceneAsync(sceneName).Forget();
    else
        engine::errorLog("[CitySceneLoader] Scene '" + sceneName + "' is not in the build settings.");
}

// Not a coroutine itself, so the name is noted during the call and a second request in the same
// frame is already refused. The reference to the name is not needed once the task is returned.
Task<> ApplicationManagerSceneController::LoadSceneAsync(const std::string& sceneName) {
    auto load = StartLoad(sceneName);
    _loadingSceneName = sceneName;
    return CitySceneLoader::CoverActivation(std::move(load));
}

// Goes past the cover, the preloaded scene and _loadingSceneName, so the check for a load under
// way does not apply to these changes.
void ApplicationManagerSceneController::ChangeAtOnce(Scenes scene) {
    const std::string name = engine::EnumName(scene);
    if (World::Get().Knows(name))
        World::Get().Load(name);
    else
        engine::errorLog("there is no scene '" + name + "'");
}

void ApplicationManagerSceneController::RequestToChangeSceneToMeta(bool autoStartMatch) {
    ResetHomeState(autoStartMatch);
    StartupTimeline::Mark("Scene.LoadScene.Meta.in");
    // Reloading is allowed, so the home scene is built anew even if it is the active one.
    ChangeScene("Meta", true);
}

void ApplicationManagerSceneController::RequestToChangeSlideToMetaHome(bool autoStartMatch) {
    // The strip stays, and must know its page to slide home in one step.
    FlagsHolder::Get().MustFindMatchAutomatically = autoStartMatch;
    ui::PageStripState::Get().OnNavigatePage = {};
    Popups().CloseAllClosablePopup();
    Raise(ui::ReturnToHomeEvent(), this);
}

void ApplicationManagerSceneController::RequestToEnterMetaFromStartup() {
    // Guards the reset as well: a repeated request must not wipe the home state while the scene is
    // loading, and EnterMeta does not check for itself.
    if (IsSceneAlreadyActiveOrLoading("Meta", false)) return;
    ResetHomeState(false);
    EnterMeta().Forget();
}

/// The bar runs full; then a picture of the loading screen covers the change of scenes, until the home screen is there
/// to be shown. No wait is without an end, and whatever fails on the way, the home scene comes.
Task<> ApplicationManagerSceneController::EnterMeta() {
    StartupTimeline::Mark("Scene.LoadScene.Meta.in");
    // Cleared before the load, so that the wait for the home screen further down is not met by a
    // value from an earlier visit.
    FlagsHolder::Get().IsMainMenuLoaded = false;
    MetaReadinessProbe::Reset();
    _loadingSceneName = "Meta";
    auto load = StartLoad("Meta");
    load->allowActivation = false;
    // Its destructor runs however the coroutine ends, by an exception too. It releases the scene,
    // which would otherwise stay held back, and removes the picture, which would otherwise stay on
    // top.
    struct End {
        ~End() {
            load->allowActivation = true;
            if (view) view->GetNode().Destroy();
        }
        std::shared_ptr<engine::SceneLoad> load;
        engine::Ref<SplashExitView> view;
    } end{load, nullptr};

    // Scales the held load to a full bar: 0.45 is reported as 0.5. The loop ends without reporting
    // the last value, hence the 1 after it.
    for (; load->progress < kHeldProgress; co_await NextFrame())
        StartupProgress::Get().ReportSceneLoad(float(load->progress / kHeldProgress));
    StartupProgress::Get().ReportSceneLoad(1);
    co_await WaitFor([] { return StartupProgress::Get().IsDisplayComplete(); }, StartupBarMaxWaitSeconds);
    // Fills the bar even if the wait above ran out after 1.5 seconds.
    StartupProgress::Get().ForceComplete();
    // Gives the full bar a frame to be drawn before the picture is taken.
    co_await NextFrame();
    StartupTimeline::Mark("Transition.BarComplete");
    // If the capture fails, end.view stays null: the scene still changes, but the wait for the
    // home screen and the reveal are skipped.
    try {
        end.view = &SplashExitView::Create(co_await engine::App::Capture());
        Popups().SetQueueBlocked(end.view.Get(), true);      // or the first popup would open below it
        ui::RedirectGate::Get().CloseWhileAlive(*end.view);  // that popup may be a question that comes before a link
        co_await NextFrame();  // which draws it for the first time; to activate the scene takes as long again
    } catch (const std::exception&) {
        engine::LogException("a picture of the loading screen");
    }
    load->allowActivation = true;
    while (!load->Done())
        co_await NextFrame();
    if (end.view) {
        // Keeps the picture up until the home screen reports itself loaded, for 5 seconds at most,
        // and then goes on regardless.
        co_await WaitFor([] { return FlagsHolder::Get().IsMainMenuLoaded; }, StartupRevealMaxWaitSeconds);
        co_await NextFrame();
        co_await NextFrame();
    }
    // Started while the picture still covers the scene, so that the entrance is under way when the
    // reveal begins.
    engine::Guarded("the home screen's entrance", MetaEntranceAnimation::Play);
    StartupTimeline::Mark("Transition.Reveal.in");
    if (end.view) co_await end.view->Reveal();
}

void ApplicationManagerSceneController::ChangeSceneToMetaAfterGameplaySession(WayHome way) {
    // Announced while the match port has not yet been told to terminate, so listeners still find
    // the match as it was. Only then is the match ended and the home scene requested.
    AnnounceLeavingMatch();
    EndMatch(way.mustWipeMatchId, Gameplay::Session);
    RequestToChangeSceneToMeta(way.autoStartMatch);
}

// Ends the match but loads no scene: the home scene stays and slides to its first page.
void ApplicationManagerSceneController::ChangeMetaNavigationToHome(WayHome way) {
    EndMatch(way.mustWipeMatchId, Gameplay::Session);
    RequestToChangeSlideToMetaHome(way.autoStartMatch);
}

void ApplicationManagerSceneController::ChangeSceneToMetaAfterGameplayPhoton(bool mustWipeMatchId) {
    AnnounceLeavingMatch();
    EndMatch(mustWipeMatchId, Gameplay::Photon);
    // This way home does not ask for another match, unlike the session one, which passes on the
    // caller's wish.
    RequestToChangeSceneToMeta(false);
}

/// The profile comes behind the curtain, since the server may take its time.
void ApplicationManagerSceneController::EndMatch(bool mustWipeMatchId, Gameplay gameplay) {
    ServiceLocator::Find<account::UserAccountManager>().GetThisUserProfile().Forget();
    // Without a registered port there is no match to terminate, and only the profile request and
    // the closing of popups remain.
    if (auto* match = ServiceLocator::TryFind<AbstractMetaGameplayPort>())
        engine::Guarded("the end of the match", [&] {
            if (gameplay == Gameplay::Photon)
                match->TerminateGameplayPhoton(mustWipeMatchId);
            else
                match->TerminateGameplaySession(mustWipeMatchId);
        });
    Popups().CloseAllClosablePopup();
}

}  // namespace app
