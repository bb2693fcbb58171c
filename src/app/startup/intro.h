#pragma once
#include "engine/view/graphics.h"

namespace app {

/// Begins the game: as soon as the texts are read, it makes the root of the game and then wakes what the scene holds,
/// one after another.
class IntroBootstrap final : public engine::Component {
public:
    static const engine::TypeOf<IntroBootstrap> type;
    void OnCreate() override;  // the texts are read while the first frame is drawn

private:
    engine::Task<> Begin();
    std::vector<engine::Ref<engine::Node>> orderedFeatureRoots;
    engine::Ref<engine::Node> introSceneManagerRoot;  // last
};

/// Opens the start-up and shows the loading screen.
class IntroSceneManager final : public engine::Component {
public:
    static const engine::TypeOf<IntroSceneManager> type;
    void OnStart() override;

    // Operations for the scene's template.
    void StartMetaLoading();  // preloads the home scene
    void ActivateMeta();

private:
    engine::Ref<engine::Node> loadingOverlay;
};

/// Runs the lead-in scene "SubIntro", with which a build may begin: it shows the logo while the intro loads beside it.
class IntroSceneManagerSub final : public engine::Component {
public:
    static const engine::TypeOf<IntroSceneManagerSub> type;
    void OnStart() override;

private:
    engine::Task<> ShowLogo();
    engine::Task<> LoadIntro();

    std::string introSceneName = "Intro";
    double minimumSplashSeconds = 1;
    double logoFadeSeconds = 0.5;
    engine::Ref<engine::Node> loading;
    engine::Ref<engine::Node> background;
    engine::Ref<engine::Graphic> blackImage;
};

/// The logo covers the screen for a time, and until the loading screen is there.
class IntroLogoOverlay final : public engine::Component {
public:
    static const engine::TypeOf<IntroLogoOverlay> type;
    void OnStart() override;

private:
    engine::Task<> Show();
    engine::Ref<engine::Node> loadingOverlay, background;
    engine::Ref<engine::Graphic> blackImage;
    double minimumSplashSeconds = 1, logoFadeSeconds = 0.5;
};

}  // namespace app
