#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// The scenes that the game knows; they bear these names.
enum class Scenes {
    Intro,
    PhoneSignupVerification,
    SplashScreen,
    Meta,
    VidiDarodOvuridOdar,
    MainVavuzPhotonTest,
    PhotonSandbox,
    ServerAuthoritativeGameplay
};

/// How a match is left.
struct WayHome {
    bool mustWipeMatchId = false;  // there is nothing to return to
    bool autoStartMatch = false;   // the next search begins at once
};

/// The one way from scene to scene, for every feature: `Find<SceneController>().RequestToChangeSceneToMeta(false);`
///
/// The home scene is "Meta". A match that ends goes back there through one of the last three, which also refresh the
/// player's profile and end the match's session.
class SceneController : public Service {
public:
    virtual void RequestToChangeScene(const std::string& sceneName) = 0;
    /// The same as a task that is done when the scene has loaded. It also reloads the active scene.
    virtual engine::Task<> LoadSceneAsync(const std::string& sceneName);
    virtual void RequestToChangeSceneToMeta(bool autoStartMatch) = 0;
    virtual void RequestToChangeSlideToMetaHome(bool autoStartMatch) = 0;  // within the home scene
    virtual void RequestToEnterMetaFromStartup() = 0;                      // for the start-up alone

    // At once, without a curtain.
    virtual void RequestToChangeSceneToGamePlay() = 0;
    virtual void RequestToChangeSceneToIntro() = 0;  // restarts the start-up, with whoever is signed in then
    virtual void RequestToChangeSceneToSplashScreen() = 0;
    virtual void RequestToChangeSceneToSignupSigninFlow() = 0;

    virtual void ChangeSceneToMetaAfterGameplaySession(WayHome way) = 0;
    virtual void ChangeMetaNavigationToHome(WayHome way) = 0;
    virtual void ChangeSceneToMetaAfterGameplayPhoton(bool mustWipeMatchId) = 0;
};

/// Forgets the player wholly, as if the game was new here, and leads to the sign-up screen.
void WipeAllDataAndRestartTheGame();

}  // namespace foundation
