#pragma once
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"

namespace app {

class ApplicationManagerSceneController final : public engine::Object, public foundation::SceneController {
public:
    static constexpr double StartupBarMaxWaitSeconds = 1.5;
    static constexpr double StartupRevealMaxWaitSeconds = 5;

    ApplicationManagerSceneController();
    void RequestToChangeScene(const std::string& sceneName) override { ChangeScene(sceneName, false); }
    engine::Task<> LoadSceneAsync(const std::string& sceneName) override;
    void RequestToChangeSceneToMeta(bool autoStartMatch) override;
    void RequestToChangeSlideToMetaHome(bool autoStartMatch) override;
    void RequestToEnterMetaFromStartup() override;

    void RequestToChangeSceneToGamePlay() override { ChangeAtOnce(foundation::Scenes::ServerAuthoritativeGameplay); }
    void RequestToChangeSceneToIntro() override { ChangeAtOnce(foundation::Scenes::Intro); }
    void RequestToChangeSceneToSplashScreen() override { ChangeAtOnce(foundation::Scenes::SplashScreen); }
    void RequestToChangeSceneToSignupSigninFlow() override {
        ChangeAtOnce(foundation::Scenes::PhoneSignupVerification);
    }

    void ChangeSceneToMetaAfterGameplaySession(foundation::WayHome way) override;
    void ChangeMetaNavigationToHome(foundation::WayHome way) override;
    void ChangeSceneToMetaAfterGameplayPhoton(bool mustWipeMatchId) override;

    /// The callbacks run after each load of the scene, in the order of their registration.
    void RegisterCallbackForSceneLoad(engine::Callback<void()> callback, foundation::Scenes scene);
    void RegisterCallbackForAllScene(engine::Callback<void()> callback);

    /// Loads a scene and holds it back until it is activated or asked for.
    void RequestToPreloadScene(const std::string& sceneName);
    void ActivatePreloadedScene();
    bool HasPreloadedScene() const { return _preloadedSceneOperation != nullptr; }
    bool IsPreloadedSceneReady() const { return GetPreloadedSceneProgress() >= 1; }
    float GetPreloadedSceneProgress() const;  // 0 to 1

private:
    enum class Gameplay { Session, Photon };
    /// The preloaded scene if it is that one, or else a new load of it.
    std::shared_ptr<engine::SceneLoad> StartLoad(const std::string& sceneName);
    bool IsSceneAlreadyActiveOrLoading(const std::string& sceneName, bool allowReload) const;
    void ChangeScene(const std::string& sceneName, bool allowReload);
    void ChangeAtOnce(foundation::Scenes scene);
    engine::Task<> EnterMeta();
    void EndMatch(bool mustWipeMatchId, Gameplay gameplay);
    void OnSceneLoaded(const std::string& sceneName);
    void RunSceneLoadActions(const std::string& sceneName);

    std::string _loadingSceneName;  // until it has loaded
    std::shared_ptr<engine::SceneLoad> _preloadedSceneOperation;
    std::vector<std::pair<std::optional<foundation::Scenes>, engine::Callback<void()>>>
        sceneLoadActions;  // none: for all
};

}  // namespace app
