#pragma once
#include "engine/view/graphics.h"
#include "engine/view/slider.h"

namespace app {

/// The bar of the loading screen, with what is being done and how far it is. It creeps on while the start waits for the
/// server.
class SplashLoadingFooter final : public engine::Component {
public:
    static const engine::TypeOf<SplashLoadingFooter> type;
    static constexpr double CreepSeconds = 2.5, WaitingSpeed = 0.6, SceneLoadSpeed = 1.6, MaxStepSeconds = 0.1;
    static constexpr const char* DefaultPercentFormat = "{0}%";  // for a language that has none

    void OnEnable() override;
    void OnFrame(double) override;
    void OnDisable() override;

private:
    double Target(double step);
    void Show();

    engine::Ref<engine::ProgressBar> fill;
    engine::Ref<engine::Node> head;
    engine::Ref<engine::Graphic> headFlame;
    engine::Ref<engine::Label> statusLabel, percentLabel;
    std::string percentText, connectingText, signingInText, loadingDataText, enteringGameText;  // keys
    double dotInterval = 0.4;

    double creep = 0, displayed = 0, lastFrame_ = 0;
};

/// For players who read English: a countdown that calms, and then dots.
class SplashLoadingCountdownText final : public engine::Component {
public:
    static const engine::TypeOf<SplashLoadingCountdownText> type;
    void OnEnable() override { WhileEnabled(Run()).Forget(); }

private:
    engine::Task<> Run();
    engine::Ref<engine::Label> label;
    std::string localeCode = "en", englishTitle = "Loading", countdownFormat = "{0} seconds left...",
                countdownFormatSingular = "{0} second left...", initializingText = "Initializing";
    double countdownSeconds = 30, dotInterval = 0.4;
    int maxDots = 3;
};

/// Says which version this is.
class SplashScreenSceneManager final : public engine::Component {
public:
    static const engine::TypeOf<SplashScreenSceneManager> type;
    void OnStart() override;

private:
    engine::Ref<engine::Label> versionText;
};

}  // namespace app
