#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "rewards/receiver/reward_presentation_presenter.h"

namespace rewards {

struct RewardReceiverConfigurationException : std::runtime_error {
    using runtime_error::runtime_error;
};

/// The dimmed screen that hosts one presentation at a time. It is kept, switched off, between presentations.
class VornRewardPresentationRootView final : public engine::Component {
public:
    static const engine::TypeOf<VornRewardPresentationRootView> type;
    void Activate();
    void Deactivate();
    /// Hides the hint that asks for a tap.
    void HideInteractionText() { text->SetActive(false); }

    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::Node> content, centerAnchor, tapCatcher, overlayLiftHost;

private:
    engine::Ref<engine::Node> text;
};

/// Turns taps on the overlay into Interact() of the bound session.
class RewardTapInputAdapter final : public engine::Component {
public:
    static const engine::TypeOf<RewardTapInputAdapter> type;
    void Bind(std::shared_ptr<RewardPresentationSession> session) { session_ = std::move(session); }
    void Unbind() { session_ = nullptr; }
    void OnCreate() override;

private:
    void OnTap();
    void OnDisable() override;

    std::shared_ptr<RewardPresentationSession> session_;
};

/// Creates the overlay on the scene's popup canvas when it is first needed there.
class PopupCanvasRewardRootProvider {
public:
    explicit PopupCanvasRewardRootProvider(std::string rootPrefab) : rootPrefab_(std::move(rootPrefab)) {}
    VornRewardPresentationRootView* Current() const { return root_.Get(); }
    VornRewardPresentationRootView& Require();

private:
    std::string rootPrefab_;
    engine::Ref<VornRewardPresentationRootView> root_;
};

class PopupCanvasSessionInputBinder final : public SessionInputBinder {
public:
    explicit PopupCanvasSessionInputBinder(std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider)
        : rootProvider_(std::move(rootProvider)) {}
    void Bind(std::shared_ptr<RewardPresentationSession> session) override;
    void Unbind() override;

private:
    std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider_;
    engine::Ref<RewardTapInputAdapter> boundAdapter_;
};

}  // namespace rewards
