/*
 * Spreads a configuration that has been read over the places where the game looks for it.
 * ProcessCommonData first runs the table kSteps, which writes members of the DTO to the player's
 * data, to FlagsHolder and to the device's preferences. It then raises configurationArrived for
 * the features and last keeps the popups and a copy of the DTO in the collector. Each step is
 * guarded by itself, so one that fails is logged and the others still run.
 */
#include "app/config/common_config_data_collector.h"
#include "engine/device/store.h"
#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"

namespace app {

using namespace foundation;

namespace {

using D = CommonConfigDto;
using Step = void (*)(const D&);

/// Keeps a member among the player's data.
template <class Field, auto member> void Into(const D& from) {
    // Bound by reference, which the type test below relies on: for a bool member decltype(value)
    // is const bool&.
    const auto& value = from.*member;
    // The field is found by its type alone, so the first template argument decides where the value
    // lands, and two rows with the same Field would overwrite each other.
    auto& field = ServiceLocator::Find<DataManager>().GetFieldOfType<Field>();
    // The way to store is chosen at compile time: ReplaceValue if the field has one that takes
    // this value, else SetValue. A bool that goes into an int field becomes 1 or -1, not 1 or 0.
    // Code that reads such a field has to compare it with 1, because -1 counts as true in a plain
    // condition.
    if constexpr (requires { field.ReplaceValue(value); })
        field.ReplaceValue(value);
    else if constexpr (std::is_same_v<decltype(field.value), int> && std::is_same_v<decltype(value), const bool&>)
        field.SetValue(value ? 1 : -1);
    else
        field.SetValue(value);
}

/// Without guest mode a guest has to sign in anew.
void HandleGuestMode(const D& from) {
    // A document without "is_guest_mode_available" reads as false, so it ends a guest's session
    // just as an explicit false does. Players who aren't guests keep their tokens.
    if (Data<IsUserGuest>() && !from.IsGuestActive) {
        // All four go together, so that no remaining token can stand for the old session.
        SetData<PasswordToken>("");
        SetData<JwtToken>("");
        SetData<AccessToken>("");
        SetData<RefreshToken>("");
    }
    // Written for every player, guest or not, and after the check, which uses the value of the new
    // configuration and not the stored one.
    SetData<IsGuestModeAvailable>(from.IsGuestActive);
}

/// What is kept among the player's data and flags. What goes to a feature's services is in that feature's Install().
constexpr Step kSteps[] = {
    // The build and the account
    [](const D& d) {
        // Flag and reason are replaced together, so a reason from an earlier configuration doesn't
        // stay beside a newer flag.
        FlagsHolder::Get().IsGameAvailable = d.IsGameAvailable;
        FlagsHolder::Get().MaintenanceReason = d.MaintenanceReason;
    },
    Into<CreateGuestAccountMessage, &D::CreateGuestAccountMessage>,
    Into<AfterGuestIsOverMessageGeneral, &D::AfterGuestModeIsOverMessage>,
    Into<AfterGuestIsOverMessageForNewMobile, &D::afterGuestModeIsOverMessageNewMobileNumber>,
    Into<AfterGuestIsOverMessageForOldMobile, &D::afterGuestModeIsOverMessageOldMobileNumber>,
    Into<ShouldCheckAccountBeforeSync, &D::ShouldCheckAccountBeforeSync>,
    Into<FailedMatchmakingTimeoutDuration, &D::FailedMatchmakingMessageTimeoutDuration>,
    Into<GameServerHealthCheckerAvailability, &D::IsGameServerHealthCheckerActive>,
    Into<GameServerHealthCheckerIntervalInSec, &D::HealthCheckInterval>,
    Into<OverrideForceUpdateData, &D::OverrideForceUpdate>,
    Into<AFKTimeoutDuration, &D::AfkTimeoutDuration>,
    HandleGuestMode,
    Into<IsActiveGod, &D::IsGodAvtive>,
    Into<GooglePlayMarketType, &D::GoogleplayMarketType>,
    Into<IsSupporterActive, &D::IsSupporterActive>,
    Into<SupporterApprovedTimeLimit, &D::SupporterApprovedTimeLimit>,
    Into<IsAvailableGod, &D::IsGodAvailable>,
    Into<IsSpectatorDeeplinkActive, &D::IsSpectatorDeeplinkActive>,
    Into<CancelMatchActive, &D::CancelMatchActive>,
    Into<CancelMatchReasonIndex, &D::CancelMatchReasonIndex>,
    Into<CancelMatchVoteThreshold, &D::CancelMatchVoteThreshold>,
    Into<GameAppName, &D::ServerConfAppName>,
    Into<GamePackageName, &D::ServerConfPackageName>,
    Into<SupportedMarketsData, &D::SupportedMarkets>,
    Into<ApplicationMinimumSupportedBundleVersion, &D::MinimumSupportedBundleVersion>,
    Into<ApplicationLastBundleVersion, &D::LastBundleVersion>,
    Into<ForceUpdateLink, &D::ForceUpdateLink>,

    // Advertisements
    Into<SponsorInGameData, &D::SponsoredAdsImageUrls>,
    Into<GameSponsorInGameData, &D::GameScreenAdDatas>,
    Into<SponsorInGameDataTimeout, &D::AdsTimeOut>,
    Into<SponsorInGameDataStartTimeout, &D::AdsStartTimeout>,
    [](const D& d) {
        // Written before the check below, so that the flag follows the new configuration even when
        // no advertisement came with it.
        engine::Preferences::Set("IsLoadingScreenADActive", int(d.IsLoadingScreenADActive));
        // Whole puts an object in the member whenever it runs, so null means that the entry wasn't
        // read. The address stored earlier then stays. An entry without an address does overwrite
        // it, with an empty text.
        if (d.LoadingScreenAd.IsNull()) return;
        engine::Preferences::Set("ImageLoadingUrl", d.LoadingScreenAd.Get("ad_image_url", ""));
    },
    [](const D& d) {
        // Mind the names: this member is filled from the entry "loading_screen_ad", while
        // LoadingScreenAd comes from "advertiesement_Loading_screen". The flag and the null check
        // work as in the step above.
        engine::Preferences::Set("IsSplashScreenADActive", int(d.IsSplashScreenADActive));
        if (d.SplashScreenAd.IsNull()) return;
        // Shares no key with the loading screen, whose address is under "ImageLoadingUrl".
        engine::Preferences::Set("ImageUrl", d.SplashScreenAd.Get("ad_image_url", ""));
        engine::Preferences::Set("ImagePlace", d.SplashScreenAd.Get("ad_image_place", ""));
        // One value from the server is stored under two keys, so a change to one has to be made to
        // the other as well.
        for (auto key : {"ShowSplashAdAnalytics", "ShowSplashAnalytics"})
            engine::Preferences::Set(key, d.SplashScreenAd.Get("show_analytics_event", ""));
    },

    // What players see and use
    Into<AnonymizeAccountURL, &D::AnonymizeAccountLink>,
    Into<MatchmakingIndicatorCap, &D::MatchmakingCap>,
    Into<KillTimeoutMidGame, &D::KillTimeout>,
    Into<SupportButtonShouldOpenEmail, &D::SupportButtonShouldOpenEmail>,
    Into<SupportButtonCustomUrl, &D::SupportButtonCustomUrl>,
    [](const D& d) { FlagsHolder::Get().UpdatePopupContent = d.UpdateMessage; },
    Into<IsExperienceAppliedForMatchmaking, &D::IsExperienceApplied>,
    Into<IsGameplayProfileAvailable, &D::IsGameplayProfileAvailable>,
    Into<IsAgeAppliedForMatchmaking, &D::IsAgeApplied>,
    Into<MinMatchCountForExperienceForMatchmaking, &D::MinMatchCountForExperience>,
    Into<DefaultAvatars, &D::DefaultAvatars>,
    Into<ServerTimeZone, &D::ServerTimeZone>,
    Into<ServerActiveAvatars, &D::AvailableAvatarsIDs>,
    [](const D& d) { FlagsHolder::Get().IsStickersFeatureAvailable = d.IsStickersFeatureAvailable; },
    [](const D& d) { FlagsHolder::Get().IsFriendlyMatchAvailable = d.IsFriendlyMatchAvailable; },
    Into<ReferralActive, &D::ReferralAvailable>,
    Into<OccasionalOfferActive, &D::OccasionalAvailable>,
    Into<StarterPackActive, &D::IsStarterPackAvailable>,
    Into<AdvanceNotificationActive, &D::IsAdvanceNotificationAvailable>,
    Into<MinLobbySize, &D::MinLobbySize>,
    Into<MaxLobbySize, &D::MaxLobbySize>,
    Into<ShouldUseMinMaxLobbySize, &D::ShouldUseMinMaxLobbySize>,
    Into<SocialMedia, &D::SocialMedia>,
    Into<ServerTimeoutValue, &D::ServerTimeout>,

    // Servers
    Into<NakamaIP, &D::NakamaServerIp>,
    Into<SocketIP, &D::SocketServerIp>,
    Into<GameServerIp, &D::GameServerIp>,
    Into<GameServerPort, &D::GameServerPort>,
    Into<MatchmakerSocketUrl, &D::MatchmakerSocketUrl>,
    Into<ClanChatSocketUrl, &D::ClanChatSocketUrl>,
    Into<MatchmakerReconnectDelaySocket, &D::ReconnectionDelay>,
    Into<MatchmakerReconnectAttemptsSocket, &D::ReconnectionAttempts>,
    Into<MatchmakerTimeout, &D::MatchmakerTimeout>,

    // Features
    Into<IsEmoteOptionActive, &D::IsEmoteFeatureActive>,
    Into<MinMatchCountToSendEmote, &D::MinMatchCountToSendEmote>,
    Into<IsServerAuthoritativeMatchMakingActive, &D::IsServerAuthoritativeMatchMakingActive>,
    Into<SpectatorRejoinTimeout, &D::SpectatorRejoinTimeout>,
    Into<NativeAdConfigsJsonnedCollection, &D::NativeAdConfigsJsoned>,
    Into<ReportCooldownTime, &D::ReportCooldownTime>,
    Into<ReportCooldownActivate, &D::ReportCooldownActivate>,
    Into<GamePlayThemeOverrideForceType, &D::ArtOverrideForceType>,
    Into<ShouldAskForGamePlayTheme, &D::ShouldAskForTheme>,
    Into<DefaultGamePlayThemeOnForceScenarioIsNew, &D::DefaultThemeOnForceScenarioIsNew>,
    Into<AskNewArtForUsersBeforeThisVersion, &D::AskNewArtForUsersBeforeThisVersion>,
    Into<MatchMakerLoggerEndpoint, &D::MatchmakerLoggerEndpoint>,
    Into<MatchMakerLoggerActivate, &D::MatchmakerLoggerActivate>,
    Into<LiteNetLibNetworkTick, &D::LiteNetLibNetworkTick>,
    Into<LiteNetLibPingInterval, &D::LiteNetLibPingInterval>,
    Into<LiteNetLibConnectionTimeout, &D::LiteNetLibConnectionTimeout>,
    Into<PhotonVoiceActive, &D::photonVoiceActive>,
    Into<PhotonVoiceUrl, &D::photonVoiceUrl>,
    Into<PhotonVoicePort, &D::photonVoicePort>,
    Into<IsEmailActiveForNewLogin, &D::IsEmailActiveForNewLogin>,
    Into<IsMobileActiveForNewLogin, &D::IsMobileActiveForNewLogin>,
};

}  // namespace

// Can be called again with a newer configuration: the steps overwrite what the earlier one left,
// apart from the advertisement texts that are kept when their entry is missing.
void CommonConfigDataCollector::ProcessCommonData(const CommonConfigDto& config) {
    // The steps run from top to bottom. They are plain function pointers, so a lambda in the table
    // can't capture anything and has the DTO as its sole input.
    for (Step step : kSteps)
        engine::Guarded("handing out the server's configuration", [&] { step(config); });
    // Has to follow the steps, so that a feature which looks into the player's data or flags while
    // handling this finds the new values there.
    FeatureSetup::Get().configurationArrived.Raise(config);
    // Takes the place of the former list. Popups from several entries of one document were already
    // joined by the reader, so nothing needs to be added up here.
    popupsList = config.MessagePopups;
    // HandleForceUpdateIfItsNeccessary takes the server's update popup from this copy. Until it is
    // set, that method falls back to the plain question.
    current_ = config;
}

}  // namespace app
