/*
 * Takes a new player from the name form to the reward and on to the highlighted start button. What
 * is still to come is kept by SignupRewardFlow, which is asked again before each step.
 * ShowRewardAndStart runs at the start if something is pending, and when SignupProfileSaved
 * arrives. It holds the popup queue, which a tap on the start button or the end of this component
 * releases.
 */
#include "account/progress/first_steps.h"

#include "account/progress/signup_reward_flow.h"
#include "account/signin/popup_enter_name.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "ui/links/redirect_gate.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/navigation/navigation_events.h"
#include "ui/navigation/pages_holder_and_navigator.h"

using namespace foundation;
using Flow = account::SignupRewardFlow;

namespace account {

const engine::TypeOf<FirstSteps> FirstSteps::type{"Features.MainPage.FirstSteps",
                                                  {engine::Field("start", &FirstSteps::start)}};

void FirstSteps::OnStart() {
    start->clicked.Add(this, [this] {
        // The listener stays on the button for good, so ordinary taps must leave here without
        // touching the flow.
        if (!Flow::IsForcedStartPending()) return;
        if (highlight_) highlight_->Dispose();
        Flow::OnForcedStartTapped();
    });
    Listen<ui::PageWasChangedEvent>(this, &FirstSteps::ShowLightOnlyAtHome);
    Listen<SignupProfileSaved>(this, [this] { ShowRewardAndStart().Forget(); });
    // The flow is active only when the profile has a name, so this line and the next don't both
    // act.
    if (Flow::IsActive()) ShowRewardAndStart().Forget();
    if (Data<ProfileName>().empty()) AskForProfile();
}

void FirstSteps::AskForProfile() {
    Popups().EnqueuePopup<Popup_EnterName>(PopupQueuePriority::EnterName,
                                           {this,
                                            [this](Popup_EnterName&) {
                                                if (Data<IsThisUsersFirstGameplaySession>() == 1)
                                                    Raise(analytics::NameAndRulesFunnel(), this);
                                                analytics::FtueFunnel::OnProfileFormShown();
                                            }},
                                           true);
}

engine::Task<> FirstSteps::ShowRewardAndStart() {
    // The old value tells whether a run is still waiting somewhere below; a second call then
    // leaves at once and can't show the reward twice.
    if (std::exchange(isRunning_, true)) co_return;
    Flow::HoldPopupQueue(true);
    while (!FlagsHolder::Get().IsMainMenuLoaded)
        co_await engine::NextFrame();
    if (Flow::IsRewardPending()) {
        // The gate stays closed as long as this object lives, which is to the end of the block,
        // after ShowReward.
        const auto reward = engine::Make<engine::Object>();
        ui::RedirectGate::Get().CloseWhileAlive(*reward);  // an invitation's coins would be shown as part of it
        co_await Flow::ShowReward();
    }
    if (Flow::IsForcedStartPending()) {
        while (!start->GetNode().Active())
            co_await engine::NextFrame();
        auto* hud = dynamic_cast<engine::Component*>(ServiceLocator::TryFind<ui::MetaHUDController>());
        // The dim goes on the root canvas of the HUD, if there is one, and otherwise on that of
        // the button.
        engine::Canvas& front = engine::CanvasOf(hud ? hud->GetNode() : start->GetNode())->Root();
        highlight_ = &ForcedStartHighlight::Show(start->GetNode(), front.GetNode());
        // The player may have changed pages before the highlight existed, and that event had
        // nothing to hide.
        ShowLightOnlyAtHome();
        Flow::OnStartHighlighted();
    }
    isRunning_ = false;
}

/// A tapped notification may lead a new player to another page, which the light would leave in the dark.
void FirstSteps::ShowLightOnlyAtHome() {
    const bool isHome = ui::PageStripState::Get().currentPageIndex == int(ui::GamePages::HOME);
    if (highlight_) highlight_->GetNode().SetActive(isHome);
}

void FirstSteps::OnDestroy() {
    if (highlight_) highlight_->Dispose();
    // Without this, a page that goes away in the middle of the flow would leave the queue blocked.
    Flow::HoldPopupQueue(false);
}

}  // namespace account
