/*
 * Sets up the game's root object and then follows the scenes. Creation installs all services
 * between two writes of IsGameSetupAndReady and announces success afterwards. From then on each
 * scene load adjusts the gate or block on the popup queue, remembers the scene's name for the next
 * load, and looks up the canvas for popups again.
 */
#include "app/root/application_manager.h"

#include "app/root/install_list.h"
#include "engine/kernel/world.h"
#include "engine/view/canvas.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "settings/devtools/development_console_initializers.h"
#include "ui/popups/base_popup.h"

namespace app {

using namespace foundation;

const engine::TypeOf<ApplicationManager> ApplicationManager::type{"Manager.ApplicationManager", {}};

void ApplicationManager::OnCreate() {
    StartupTimeline::Begin("App.Awake");
    FlagsHolder::Get().IsGameSetupAndReady = false;
    AbstractGameSpecificPopupAndStateManager::OnCreate();
    AssignCanvases();
    ServiceLocator::Init();
    StartupTimeline::Mark("App.ServiceLocator");
    // Comes before InstallServices, so that a service can find this manager while it is being
    // made.
    ServiceLocator::Register(this);
    InstallServices(GetNode(), server);
    GetNode().AddChild("DevelopmentConsole").Add<devtools::CofigurableDevelopmentConsoleInitilizer>().Init();
    // Set before the event is raised, so that its listeners already read true.
    FlagsHolder::Get().IsGameSetupAndReady = true;
    Raise(GameFeaturesSetupSuccess(), this);
    StartupTimeline::End("App.Awake");
}

bool ApplicationManager::IsGameplayScene(const std::string& sceneName) {
    // Lists what is not a match: a scene whose name is missing here is treated as gameplay. The
    // empty name is what previousSceneName holds before the first load.
    return !sceneName.empty() && sceneName != "SplashScreen" && sceneName != "Meta" &&
           sceneName != "PhoneSignupVerification" && sceneName != "Intro";
}

bool ApplicationManager::IsFirstRunPopup(const engine::Type* popup) {
    return popup && popup->ShortName() == "Popup_EnterName";
}

/// In a new player's first session only the entry of a name may open by itself, until a match was played.
void ApplicationManager::OnSceneLoaded(const std::string& scene) {
    if (scene == "Meta") {
        PlayerSessionSegment::Get().CaptureOnce(!Data<ProfileName>().empty());
        // previousSceneName still names the scene before this one, since it is overwritten only at
        // the end. Coming from "ServerAuthoritativeGameplay" passes true, coming from "Intro"
        // passes false.
        PlayerSessionSegment::Get().OnMetaLoaded(IsGameplayScene(previousSceneName));
        SetQueueGate(PlayerSessionSegment::Get().CanShowPostFirstMatchPopups() ? Gate() : IsFirstRunPopup);
    } else if (!IsGameplayScene(scene)) {
        // A match scene enters neither branch, so the gate and the session segment outlast it and
        // are still there when the home scene returns.
        SetQueueBlocked(NotOnHomeQueueBlocker, false);
        PlayerSessionSegment::Get().Reset();
        FlagsHolder::Get().IsMainMenuLoaded = false;
        SetQueueGate({});
    }
    previousSceneName = scene;
    AssignCanvases();
}

void ApplicationManager::AssignCanvases() {
    ForgetPopups();
    auto* holder = engine::World::Get().Find<ui::PopupsCanvasHolderObject>(true);
    if (!holder) LogWarning("the scene has no canvas for popups");
    // Without a holder the canvas becomes null, so no pointer to the former scene's node is kept.
    canvas = holder ? &holder->GetNode() : nullptr;
}

}  // namespace app
