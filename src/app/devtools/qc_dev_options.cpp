// Options for testers.
#include "account/auth/user_account_manager.h"
#include "account/signin/popup_age_consent.h"
#include "foundation/analytics/analytics_services.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "hosted/timers_config.h"

using namespace foundation;

namespace app {
namespace {

constexpr float kLeastTimeScale = 0.01f;
constexpr double kTestPrice = 2000;

// Waits for the popup's answer and sends it to the server as the profile's age range. An answer of
// 0 ends the option before any request; otherwise the outcome is only logged.
engine::Task<> AgeConsentPopup() {
    const int ageRange = co_await Popups().OpenPopup<account::Popup_AgeConsent>()->Answer();
    if (ageRange == 0) co_return;
    const bool succeeded =
        co_await ServiceLocator::Find<account::UserAccountManager>().ChangeUserProfileAgeRange(ageRange);
    LogInfo(succeeded ? "AgeConsentPopup req success" : "AgeConsentPopup req fail");
}

// Time can be slowed but not sped up: 0.5 stays 0.5, 3 becomes 1, and 0 becomes 0.01, so the scale
// never reaches zero through this option.
void SetTimeScale(float timeScale) {
    hosted::TimersConfig::Get().timeScale = std::clamp(timeScale, kLeastTimeScale, 1.f);
}

// Raises the event alone, with no purchase behind it, to exercise whatever listens for it.
void RaiseTestPurchase() { Raise(analytics::ShopPurchaseSuccessEvent(kTestPrice, "test_sku")); }

void SendTestEvent() { analytics::SendFlurryEvent("test_event"); }

void SendTestEventWithPayload() {
    analytics::SendFlurryEvent("test_event_with_payload", {{"payload1", "1"}, {"payload2", "2"}});
}

void PrintDataFields() { ServiceLocator::Find<DataManager>().PrintAllFields(); }

// A fourth entry names the arguments an action takes; only SetTimeScale has one.
const devtools::DevelopmentOptionsDefinition kQCDevOptions{
    "Features.Core.Lowlevel.QCDevOptions",
    {
        {"Popups", "Age Consent Popup", AgeConsentPopup},
        {"Analytics", "Metrix Revenue Event", RaiseTestPurchase},
        {"Popups", "Time Scale", SetTimeScale, {"timeScale"}},
        {"Analytics", "Test Flurry Event without Payload", SendTestEvent},
        {"Analytics", "Test Flurry Event", SendTestEventWithPayload},
        {"Data Fields", "Print All Data Fields", PrintDataFields},
    }};

}  // namespace
}  // namespace app
