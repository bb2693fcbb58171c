#pragma once
#include <string>

namespace foundation {

/// How far the game is and what this run may do, for features that don't know each other. Forgotten when it ends.
struct FlagsHolder {
    static inline bool MustFindMatchAutomatically = false;  // the home screen goes straight on to a match
    static inline bool ShowGameUpdatePopup = false;         // this is the first start of a new build
    static inline bool IsGameSetupAndReady = false;         // all services stand
    static inline bool IsMainMenuLoaded = false;            // the home screen has started

    // From the server's configuration.
    static inline std::string UpdatePopupContent, MaintenanceReason;
    static inline bool IsGameAvailable = true, IsStickersFeatureAvailable = true, IsFriendlyMatchAvailable = false;

    static inline bool MustCheckFlurryFromServer = true;  // until the home screen has done so
    static inline bool IsFirstTimeGettingOccasionalOffer = false, IsFirstTimeGettingStarterPack = false;
    static inline bool IsSplashScreenADShown = false, IsLoadingScreenADShown = false;
    static inline bool HasReceivedRiziJoinAblilityData = false;
    static inline bool MustOpenReduvOdOnMeta = false;  // the list of live matches opens when the player is back home
};

}  // namespace foundation
