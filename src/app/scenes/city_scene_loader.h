#pragma once
#include "app/scenes/velvet_curtain_image.h"
#include "engine/kernel/world.h"
#include "ui/loading/curtain.h"

namespace app {

/// Changes scenes behind a curtain: it closes, the scene changes, and when that runs smoothly the curtain opens and is
/// gone.
class CitySceneLoader final : public engine::Component {
public:
    static const engine::TypeOf<CitySceneLoader> type;
    static constexpr double CloseSeconds = 0.45, OpenSeconds = 0.42, MaxAnimationStep = 0.05;
    static constexpr double MetaContentTimeoutAfterMainMenu = 5, MetaMainMenuTimeout = 8;
    static constexpr double SmoothFrameSeconds = 1 / 24., SmoothFramesTimeout = 3;
    static constexpr int SmoothFramesBeforeOpening = 20;

    /// Done when the scene has loaded. Throws when there is none of that name.
    static engine::Task<> LoadSceneAsync(std::string sceneName);
    /// The same for a load that has begun, such as a preload whose activation is held back.
    static engine::Task<> CoverActivation(std::shared_ptr<engine::SceneLoad> load);
    bool IsCovering() const { return phase <= Phase::Settling; }

    void OnCreate() override;
    void AfterFrame(double) override;
    void OnDestroy() override { ReleaseHeld(); }

private:
    enum class Phase { Closing, Settling, Holding, Opening };
    /// Edges are shares of the screen's width.
    struct Panel {
        engine::Ref<VelvetCurtainImage> Image;
        double OpenLeft = 0, ClosedLeft = 0, ClosingFrom = 0, Left = 0;
        double Hem = 0, HemVelocity = 0, Swing = 0;
        bool Settled() const;
        void Move(double to, double step, double screenWidth);
    };

    void Cover(std::shared_ptr<engine::SceneLoad> load);
    void Enter(Phase next) {
        phase = next;
        phaseTime = 0;
    }
    void SetCoverage(double coverage, double step);
    void ReleaseHeld();
    bool MayOpen(double frameSeconds);
    bool IsHomeContentReady(double now);

    engine::Ref<VelvetCurtainImage> left, right;
    ui::Curtain::Hold closed_ = ui::Curtain::Get().Close();
    std::array<Panel, 2> panels_;
    Phase phase = Phase::Closing;
    double phaseTime = 0, lastFrame_ = 0;
    std::shared_ptr<engine::SceneLoad> destination;
    std::vector<std::shared_ptr<engine::SceneLoad>> heldActivations;           // until nobody sees it
    double activatedAt = -1, mainMenuLoadedAt = -1, smoothWaitStartedAt = -1;  // -1: not yet
    int smoothFrames = 0;
};

}  // namespace app
