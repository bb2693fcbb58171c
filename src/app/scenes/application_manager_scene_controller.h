#pragma once
#include "engine/kernel/world.h"
#include "foundation/application/scene_controller.h"

namespace app {

class ApplicationManagerSceneController final : public engine::Object, public foundation::SceneController {
public:
    static constexpr double StartupBarMaxWaitSeconds = 1.5, StartupRevealMaxWaitSeconds = 5;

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

    void ChangeSceneToMetaAfterGameplaySession(bool mustWipeMatchId, bool autoStartMatch) override;
    void ChangeMetaNavigationToHome(bool mustWipeMatchId, bool autoStartMatch) override;
    void ChangeSceneToMetaAfterGameplayPhoton(bool mustWipeMatchId) override;

private:
    bool IsSceneAlreadyActiveOrLoading(const std::string& sceneName, bool allowReload) const;
    void ChangeScene(const std::string& sceneName, bool allowReload);
    void ChangeAtOnce(foundation::Scenes scene);
    engine::Task<> EnterMeta();
    engine::Task<> EndMatch(bool mustWipeMatchId, bool older, engine::Callback<void()> leave);
    void OnSceneLoaded(const std::string& sceneName);

    std::string _loadingSceneName;  // until it stands
};

}  // namespace app
