#include "app/scenes/city_scene_loader.h"

#include "engine/draw/prepared_pictures.h"
#include "engine/kernel/template.h"
#include "foundation/diagnostics/probes.h"
#include "foundation/settings/flags_holder.h"
#include "match/core/views/role_views.h"
#include "shop/install.h"
#include "ui/util/first_frames.h"

namespace app {

using namespace engine;
using foundation::FlagsHolder;
using foundation::MetaReadinessProbe;

const TypeOf<CitySceneLoader> CitySceneLoader::type{
    "Features.SceneTransition.CitySceneLoader",
    {Field("left", &CitySceneLoader::left), Field("right", &CitySceneLoader::right)}};

namespace {

constexpr double kPanelWidth = 0.601, kEdgeMargin = 0.1,
                 kOpenClearance = 0.15;  // a little wider than its half, and beyond the edge
constexpr double kHemStiffness = 120, kHemDamping = 9, kMaxHemSwing = 0.09, kSpringStep = 1 / 240.;
constexpr double kSettledSwing = 0.01, kSettleTimeout = 0.5;

double Smoothest(double t) { return t * t * t * (t * (6 * t - 15) + 10); }

Task<> PrepareCurtain() {
    constexpr double kLongestWait = 0.5;  // many other pictures may come first
    const auto timeout = RealSeconds(kLongestWait);
    ui::PreparePicturesOf("CitySceneLoader");
    while (!ArePicturesPrepared() && !timeout.Done())
        co_await NextFrame();
}

}  // namespace

Task<> CitySceneLoader::LoadSceneAsync(std::string sceneName) { return CoverActivation(World::Get().Load(sceneName)); }

Task<> CitySceneLoader::CoverActivation(std::shared_ptr<SceneLoad> load) {
    World& world = World::Get();
    const auto closed = ui::Curtain::Get().Close();  // before it is drawn: the old scene is about to end
    load->allowActivation = false;
    if (load->name == "Meta") {
        FlagsHolder::Get().IsMainMenuLoaded = false;
        MetaReadinessProbe::Reset();
    }
    if (!world.Find<CitySceneLoader>()) {
        // The curtain and the home page find memory where a match has left its drawings. Fresh memory is slow.
        if (load->name == "Meta") TrimRasters(0);
        co_await PrepareCurtain().Finished();
    }
    load->allowActivation = true;  // unless the curtain holds it back
    auto* curtain = world.Find<CitySceneLoader>();
    if (!curtain) Guarded("the curtain", [&] { curtain = &Templates::Build<CitySceneLoader>(world.Lasting()); });
    if (curtain) curtain->Cover(load);
    while (!load->Done())
        co_await NextFrame();
}

void CitySceneLoader::OnCreate() {
    lastFrame_ = Loop::Get().real.now;
    panels_[0] = {.Image = left,
                  .OpenLeft = -kPanelWidth - kOpenClearance,
                  .ClosedLeft = -kEdgeMargin,
                  .ClosingFrom = -kPanelWidth};
    panels_[1] = {
        .Image = right, .OpenLeft = 1 + kOpenClearance, .ClosedLeft = 1 + kEdgeMargin - kPanelWidth, .ClosingFrom = 1};
    for (Panel& panel : panels_)
        panel.Left = panel.Hem = panel.ClosingFrom;
    SetCoverage(0, 0);
    for (Panel& panel : panels_)
        panel.Image->Weave().Forget();
}

/// A curtain that opens closes again from where it is.
void CitySceneLoader::Cover(std::shared_ptr<SceneLoad> load) {
    if (load->name == "Meta") {
        // A long match may have pushed them out of the cache.
        ui::PreparePicturesOf("Meta");
        shop::PreparePicturesOfHome();
    } else {
        match::RoleMedalView::PreparePictures();
    }
    destination = load;
    activatedAt = mainMenuLoadedAt = smoothWaitStartedAt = -1;
    smoothFrames = 0;
    if (phase == Phase::Opening) {
        Enter(Phase::Closing);
        for (Panel& panel : panels_)
            panel.ClosingFrom = panel.Left;
    }
    if (phase == Phase::Holding) return;
    load->allowActivation = false;
    heldActivations.push_back(std::move(load));
}

void CitySceneLoader::ReleaseHeld() {
    for (auto& load : std::exchange(heldActivations, {}))
        load->allowActivation = true;
}

void CitySceneLoader::AfterFrame(double) {
    if (!left->IsWoven() || !right->IsWoven()) return;
    const double now = Loop::Get().real.now, seconds = now - std::exchange(lastFrame_, now),
                 step = std::min(seconds, MaxAnimationStep);
    phaseTime += step;
    const double share = std::min(1., phaseTime / (phase == Phase::Opening ? OpenSeconds : CloseSeconds));
    switch (phase) {
    case Phase::Closing:
        SetCoverage(Smoothest(share), step);
        if (share >= 1) Enter(Phase::Settling);
        break;
    case Phase::Settling:
        SetCoverage(1, step);
        if ((panels_[0].Settled() && panels_[1].Settled()) || phaseTime >= kSettleTimeout) {
            Enter(Phase::Holding);
            ReleaseHeld();
        }
        break;
    case Phase::Holding:
        SetCoverage(1, step);
        if (MayOpen(seconds)) Enter(Phase::Opening);
        break;
    case Phase::Opening:
        SetCoverage(1 - Smoothest(share), step);
        if (share >= 1) GetNode().Destroy();
        break;
    }
}

/// The first frames of a scene are slow; nobody needs to see them.
bool CitySceneLoader::MayOpen(double frameSeconds) {
    if (!destination) return true;
    if (!destination->Done()) return false;
    const double now = Loop::Get().real.now;
    if (activatedAt < 0) {
        activatedAt = now;
        return false;
    }
    if (destination->name == "Meta" && !IsHomeContentReady(now)) return false;
    if (smoothWaitStartedAt < 0) smoothWaitStartedAt = now;
    smoothFrames = frameSeconds <= SmoothFrameSeconds ? smoothFrames + 1 : 0;
    return smoothFrames >= SmoothFramesBeforeOpening || now - smoothWaitStartedAt >= SmoothFramesTimeout;
}

bool CitySceneLoader::IsHomeContentReady(double now) {
    if (MetaReadinessProbe::IsContentReady()) return true;
    if (!FlagsHolder::Get().IsMainMenuLoaded) return now - activatedAt >= MetaMainMenuTimeout;
    if (mainMenuLoadedAt < 0) mainMenuLoadedAt = now;
    return now - mainMenuLoadedAt >= MetaContentTimeoutAfterMainMenu;
}

void CitySceneLoader::SetCoverage(double coverage, double step) {
    for (Panel& panel : panels_) {
        const double from = phase == Phase::Opening ? panel.OpenLeft : panel.ClosingFrom;
        panel.Move(from + (panel.ClosedLeft - from) * coverage, step, GetNode().rect.Size().x);
    }
}

bool CitySceneLoader::Panel::Settled() const { return std::abs(Swing) < kSettledSwing && std::abs(HemVelocity) < 0.04; }

/// The hem follows the rod as if a spring held it.
void CitySceneLoader::Panel::Move(double to, double step, double screenWidth) {
    const double from = std::exchange(Left, to);
    Image->GetNode().rect.anchorMin = {to, 0};
    Image->GetNode().rect.anchorMax = {to + kPanelWidth, 1};
    const int parts = std::max(1, int(std::ceil(step / kSpringStep)));
    const double h = step / parts;
    for (int part = 1; part <= parts; ++part) {
        const double target = from + (to - from) * part / parts;
        HemVelocity += h * ((target - Hem) * kHemStiffness - HemVelocity * kHemDamping);
        Hem += h * HemVelocity;
    }
    Swing = std::tanh((Hem - to) / kMaxHemSwing) * kMaxHemSwing;
    Image->SetSwing(Swing * screenWidth);
}

}  // namespace app
