// Options that jump between accounts and scenes.
#include "account/signin/scene/signup_and_signin_flow_controller.h"
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"
#include "foundation/devtools/dev_options.h"
#include "match/core/entry/leaving.h"
#include "match/transport/link/game_server_connection_service.h"

using namespace foundation;

namespace app {
namespace {

// Looks for the sign-in controller in the running world. On any screen without it, the option logs
// a warning and changes nothing.
void LoginDevGuest() {
    if (auto* signIn = engine::World::Get().Find<account::SignupAndSigninFlowController>())
        signIn->StartGuestFlow();
    else
        LogWarning("[DevGuestLogin] This works on the sign-in screen: sign out first.");
}

// Without a registered scene controller this does nothing and logs nothing.
void ToGamePlay() {
    if (auto* scenes = ServiceLocator::TryFind<SceneController>()) scenes->RequestToChangeSceneToGamePlay();
}

// Returns the client's own task, so whoever runs the option can wait for the disconnect to end.
engine::Task<> DisconnectGameServerSocket() {
    return ServiceLocator::Find<match::GameServerConnectionService>().GetClient().DisconnectAsync();
}

// An action may be a plain function or one that returns a task; both kinds stand in this table.
const devtools::DevelopmentOptionsDefinition kDevGuestLogin{
    "Features.Core.Lowlevel.DevGuestLogin",
    {
        {"Login", "Login Dev Guest", LoginDevGuest},
        {"Scene", "Go To GamePlay", ToGamePlay},
        {"Scene", "Go To Meta", match::MetaNavigator::NavigateToMeta},
        {"GameServer", "Disconnect GameServer", DisconnectGameServerSocket},
    }};

}  // namespace
}  // namespace app
