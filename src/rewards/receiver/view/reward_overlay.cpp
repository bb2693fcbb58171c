/*
 * Puts the reward screen on the scene's popup canvas and leads taps to the session being
 * presented. The provider builds the root at the first Require and hands out the same one
 * afterwards; the binder finds the tap adapter on it and gives it the session. From then on a tap
 * or the back key hides the hint and calls Interact. Unbind merely lets go of the session, whereas
 * disabling the adapter cancels it.
 */
#include "rewards/receiver/view/reward_overlay.h"

#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/screens/back_key.h"
#include "ui/popups/base_popup.h"

using namespace engine;

namespace rewards {
namespace {

Node& FindPopupCanvas() {
    constexpr int kPopupCanvasHolderId = 0;
    const auto holders = World::Get().FindAll<ui::PopupsCanvasHolderObject>();
    if (holders.empty())
        throw RewardReceiverConfigurationException(
            "No popup canvas was found in the active scene. The reward receiver only presents in the meta scene.");
    // The holder with id 0 is preferred, and the first one found stands in for it. The check above
    // must come first, since an empty list has no front.
    const auto wanted = std::ranges::find(holders, kPopupCanvasHolderId, &ui::PopupsCanvasHolderObject::id);
    return (wanted == holders.end() ? holders.front() : *wanted)->GetNode();
}

}  // namespace

const TypeOf<VornRewardPresentationRootView> VornRewardPresentationRootView::type{
    "Features.RewardReceiver.VornRewardPresentationRootView",
    {Field("canvasGroup", &VornRewardPresentationRootView::canvasGroup),
     Field("content", &VornRewardPresentationRootView::content),
     Field("centerAnchor", &VornRewardPresentationRootView::centerAnchor),
     Field("tapCatcher", &VornRewardPresentationRootView::tapCatcher),
     Field("overlayLiftHost", &VornRewardPresentationRootView::overlayLiftHost),
     Field("text", &VornRewardPresentationRootView::text)}};

const TypeOf<RewardTapInputAdapter> RewardTapInputAdapter::type{"Features.RewardReceiver.RewardTapInputAdapter",
                                                                {Operation("OnTap", &RewardTapInputAdapter::OnTap)}};

void VornRewardPresentationRootView::Activate() {
    constexpr double kAlphaWhileLoading = 0.9;
    GetNode().MakeLast();  // above the popups that opened since the last presentation
    GetNode().SetActive(true);
    canvasGroup->alpha = kAlphaWhileLoading;
    // The hint is switched on every time, because the first tap of the last presentation switched
    // it off.
    text->SetActive(true);
}

// The node is kept for the next presentation, and Activate sets alpha and activity anew.
void VornRewardPresentationRootView::Deactivate() {
    canvasGroup->alpha = 0;
    GetNode().SetActive(false);
}

void RewardTapInputAdapter::OnCreate() {
    // The result tells whether the key press was used; without a session it is false and nothing
    // happens. It is read before OnTap because Interact may end the session and unbind it, which
    // would falsify the answer.
    const auto tap = [this] {
        const bool isPresenting = session_ != nullptr;
        if (isPresenting) OnTap();
        return isPresenting;
    };
    foundation::CloseOnBack(this, tap, foundation::BackKey::Layer::OverPopups);
}

void RewardTapInputAdapter::OnTap() {
    GetNode().FindAbove<VornRewardPresentationRootView>()->HideInteractionText();
    // A tap can arrive while nothing is bound; it then only hides the hint.
    if (session_) session_->Interact();
}

/// The scene ends under a session. Nobody could tap it any more, and it would hold up the queue for good.
void RewardTapInputAdapter::OnDisable() {
    // The member is emptied before Cancel runs, so a call back into this adapter finds no session.
    // The local pointer keeps the session alive until Cancel returns.
    if (auto session = std::exchange(session_, nullptr)) session->Cancel();
}

VornRewardPresentationRootView& PopupCanvasRewardRootProvider::Require() {
    // Builds only while no root is held, so repeated calls are cheap and never stack up screens.
    if (root_) return *root_;
    Node& node = Templates::Build(rootPrefab_, FindPopupCanvas());
    root_ = node.Find<VornRewardPresentationRootView>();
    if (!root_) {
        // The node is removed before the throw, so a wrong prefab leaves nothing on the canvas and
        // the next call starts afresh.
        node.Destroy();
        throw RewardReceiverConfigurationException(
            "The reward presentation root prefab has no 'VornRewardPresentationRootView' component.");
    }
    node.rect.Stretch();
    // The root starts switched off. Require alone doesn't show it; that takes Activate.
    root_->Deactivate();
    return *root_;
}

// May create the root as a side effect, and throws before the session is handed over if the tap
// catcher has no adapter.
void PopupCanvasSessionInputBinder::Bind(std::shared_ptr<RewardPresentationSession> session) {
    boundAdapter_ = rootProvider_->Require().tapCatcher->Find<RewardTapInputAdapter>();
    if (!boundAdapter_)
        throw RewardReceiverConfigurationException(
            "The reward presentation root has no 'RewardTapInputAdapter' on its tap catcher.");
    boundAdapter_->Bind(std::move(session));
}

// Goes by the remembered adapter instead of asking the provider, which might build a root just to
// unbind it. A second call does nothing.
void PopupCanvasSessionInputBinder::Unbind() {
    if (auto adapter = std::exchange(boundAdapter_, nullptr)) adapter->Unbind();
}

}  // namespace rewards
