/*
 * Asks for the player's age range and saves the answer. AskIfUnknown opens the popup and waits on
 * it; the buttons, once Unlock has freed them, end that wait through Press. The save then runs
 * behind a loading overlay for a limited time.
 */
#include "account/signin/popup_age_consent.h"

#include "account/auth/profile_requests.h"
#include "engine/device/texts.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "ui/loading/loading_overlay.h"

using engine::Task;

namespace account {

const engine::TypeOf<Popup_AgeConsent> Popup_AgeConsent::type{
    "Features.Authentication.Popup_AgeConsent",
    {engine::Base<ui::BasePopup>(), engine::Field("secondsToWait", &Popup_AgeConsent::secondsToWait),
     engine::Field("yesButton", &Popup_AgeConsent::yesButton), engine::Field("noButton", &Popup_AgeConsent::noButton)}};

void Popup_AgeConsent::OnCreate() {
    isBackgroundClickable = false;
    BasePopup::OnCreate();
    DisableBackButton();
    foundation::Raise(analytics::AgeRangePopupFunnel(), this);
    yesButton->clicked.Add(this, [this] { Press(2); });
    noButton->clicked.Add(this, [this] { Press(1); });
    // Both buttons start locked, and Unlock frees them after secondsToWait, which is 2 unless it
    // is set otherwise.
    yesButton->interactable = noButton->interactable = false;
    WhileEnabled(Unlock()).Forget();
}

Task<> Popup_AgeConsent::Unlock() {
    co_await engine::Seconds(secondsToWait);
    yesButton->interactable = noButton->interactable = true;
}

void Popup_AgeConsent::Press(int answer) {
    // Closing begins before the answer is given, so whoever waits for it goes on with the popup
    // already on its way out.
    Close({}, 0.1f);
    Give(answer);
}

namespace {

struct AgeQuestion final : foundation::StateService<AgeQuestion> {
    foundation::PerAccount<bool> isAnswered;
};

}  // namespace

Task<> Popup_AgeConsent::AskIfUnknown() {
    // An answer given in this run or a known code other than 0 is enough to skip the question.
    if (*AgeQuestion::Get().isAnswered || foundation::Data<foundation::AgeClassificationCode>() != 0) co_return;
    const int age = co_await foundation::Popups().OpenPopup<Popup_AgeConsent>()->Answer();
    // Nothing is marked or sent without an answer, so the next call asks again.
    if (age == 0) co_return;
    *AgeQuestion::Get().isAnswered = true;
    constexpr double kLongestWait = 5;  // a server that doesn't answer keeps nobody from a match
    ui::Loading loading(engine::Texts::Get("busy.saving"));
    const auto saved = SaveProfileChanges({{"age_range", age}}, net::WhoWaits::Nobody);
    // Whichever ends first ends the wait: a reply after 1 second lets the player go on then, and
    // without one it takes 5. The result isn't looked at, and the question already counts as
    // answered, so a failed save doesn't bring it back in this run.
    co_await engine::WhenAny(saved, engine::RealSeconds(kLongestWait));
}

}  // namespace account
