#pragma once
#include <string>

#include "foundation/services/state_service.h"

namespace foundation {

/// How far the game is and what this run may do, for features that don't know each other. Forgotten when it ends.
struct FlagsHolder final : StateService<FlagsHolder> {
    bool MustFindMatchAutomatically = false;  // the home screen goes straight on to a match
    bool ShowGameUpdatePopup = false;         // this is the first start of a new build
    bool IsGameSetupAndReady = false;         // all services are installed
    bool IsMainMenuLoaded = false;            // the home screen has started

    // From the server's configuration.
    std::string UpdatePopupContent;
    std::string MaintenanceReason;
    bool IsGameAvailable = true;
    bool IsStickersFeatureAvailable = true;
    bool IsFriendlyMatchAvailable = false;

    bool MustCheckFlurryFromServer = true;  // until the home screen has done so
    bool IsFirstTimeGettingOccasionalOffer = false;
    bool IsFirstTimeGettingStarterPack = false;
    bool IsSplashScreenADShown = false;
    bool IsLoadingScreenADShown = false;
    bool HasReceivedRiziJoinAblilityData = false;
    bool MustOpenReduvOdOnMeta = false;  // the list of live matches opens when the player is back home
};

/// Whether the player is on the home screen, and it has started.
bool IsAtHome();

}  // namespace foundation
