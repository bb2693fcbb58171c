/*
 * Links the popup's buttons to the store and to RateAppHandler. Voting now asks the store for a
 * rating and then takes the same path as voting never, so both stop further prompts. Voting later
 * just closes the popup and stores nothing.
 */
#include "matchside/opinion/popup_rate_app.h"

#include "foundation/application/store_functionality_manager.h"
#include "matchside/opinion/rate_app_handler.h"

using namespace engine;
using namespace foundation;

namespace matchside {

const TypeOf<Popup_RateApp> Popup_RateApp::type{
    "Features.RateApp.Popup_RateApp",
    {Base<ui::BasePopup>(), Operation("OnVoteNowButtonPressed", &Popup_RateApp::OnVoteNowButtonPressed),
     Operation("OnVoteLaterButtonPressed", &Popup_RateApp::OnVoteLaterButtonPressed),
     Operation("OnVoteNeverButtonPressed", &Popup_RateApp::OnVoteNeverButtonPressed)}};

void Popup_RateApp::OnVoteNowButtonPressed() {
    const auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>();
    MarketType store = application.GetMarketType();
    if (store == MarketType::Website) store = MarketType::GooglePlay_VAVUZ;  // the website takes no ratings
    StoreFunctionalityManager(store).RequestRatingFor(application.GetPackageName());
    // Pressing the button is enough to count as having rated; nothing here waits to learn what the
    // player did in the store.
    OnVoteNeverButtonPressed();
}

void Popup_RateApp::OnVoteNeverButtonPressed() {
    ServiceLocator::Find<RateAppHandler>().TagThatRateWasShown(true);
    Close({}, kCloseDelay);
}

}  // namespace matchside
