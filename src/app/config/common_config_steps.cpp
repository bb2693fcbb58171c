#include "account/auth/authentication_methods.h"
#include "account/user/user_model_container.h"
#include "app/config/common_config_data_collector.h"
#include "app/root/stand_ins.h"
#include "assets/kinds/avatar_asset_service.h"
#include "assets/kinds/hand_asset_service.h"
#include "assets/kinds/sticker_asset_service.h"
#include "engine/device/store.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/settings/flags_holder.h"
#include "lobby/matchmaking/game_server_config.h"
#include "match/transport/link/network_config.h"

namespace app {

using namespace foundation;

namespace {

using D = CommonConfigDto;
using Step = void (*)(const D&);

/// Keeps a member among the player's data.
template <class Field, auto member> void Into(const D& from) {
    const auto& value = from.*member;
    auto& field = ServiceLocator::Find<DataManager>().GetFieldOfType<Field>();
    if constexpr (requires { field.ReplaceValue(value); })
        field.ReplaceValue(value);
    else if constexpr (std::is_same_v<decltype(field.value), int> && std::is_same_v<decltype(value), const bool&>)
        field.SetValue(value ? 1 : -1);
    else
        field.SetValue(value);
}
template <class S, auto member> void Switch(const D& from) {
    ServiceLocator::Find<S>().SetFeatureActivationState(from.*member);
}
template <class S, auto member> void Entries(const D& from) {
    ServiceLocator::Find<S>().SetRemoteEntries(from.*member);
}

/// Without guest mode a guest has to sign in anew.
void HandleGuestMode(const D& from) {
    if (Data<IsUserGuest>() && !from.IsGuestActive) {
        SetData<PasswordToken>("");
        SetData<JwtToken>("");
        SetData<AccessToken>("");
        SetData<RefreshToken>("");
    }
    SetData<IsGuestModeAvailable>(from.IsGuestActive);
}

/// Who gets what, in this order.
constexpr Step kSteps[] = {
    // The build and the account
    [](const D& d) {
        FlagsHolder::IsGameAvailable = d.IsGameAvailable;
        FlagsHolder::MaintenanceReason = d.MaintenanceReason;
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
    [](const D& d) { ServiceLocator::Find<growth::GameScreenAdService>().GameScreenAdDto = d.GameScreenAd; },
    [](const D& d) {
        if (d.LoadingScreenAd.IsNull()) return;
        engine::Preferences::Set("IsLoadingScreenADActive", int(d.IsLoadingScreenADActive));
        engine::Preferences::Set("ImageLoadingUrl", d.LoadingScreenAd.Get("ad_image_url", ""));
    },
    [](const D& d) {
        if (d.SplashScreenAd.IsNull()) return;
        engine::Preferences::Set("IsSplashScreenADActive", int(d.IsSplashScreenADActive));
        engine::Preferences::Set("ImageUrl", d.SplashScreenAd.Get("ad_image_url", ""));
        engine::Preferences::Set("ImagePlace", d.SplashScreenAd.Get("ad_image_place", ""));
        for (auto key : {"ShowSplashAdAnalytics", "ShowSplashAnalytics"})
            engine::Preferences::Set(key, d.SplashScreenAd.Get("show_analytics_event", ""));
    },

    // What players see and use
    Into<AnonymizeAccountURL, &D::AnonymizeAccountLink>,
    Into<MatchmakingIndicatorCap, &D::MatchmakingCap>,
    Into<KillTimeoutMidGame, &D::KillTimeout>,
    Into<SupportButtonShouldOpenEmail, &D::SupportButtonShouldOpenEmail>,
    Into<SupportButtonCustomUrl, &D::SupportButtonCustomUrl>,
    [](const D& d) {
        FlagsHolder::UpdatePopupContent = d.UpdateMessage;
        AppUpdatePopupConfig::Current = d.UpdatePopup;
    },
    Into<IsExperienceAppliedForMatchmaking, &D::IsExperienceApplied>,
    Into<IsGameplayProfileAvailable, &D::IsGameplayProfileAvailable>,
    Into<IsAgeAppliedForMatchmaking, &D::IsAgeApplied>,
    Into<MinMatchCountForExperienceForMatchmaking, &D::MinMatchCountForExperience>,
    Into<DefaultAvatars, &D::DefaultAvatars>,
    Into<ServerTimeZone, &D::ServerTimeZone>,
    Into<ServerActiveAvatars, &D::AvailableAvatarsIDs>,
    Entries<assets::AvatarAssetService, &D::AvatarEntries>,
    [](const D& d) { ServiceLocator::Find<assets::OnlineAssetService>().SetLinks(d.OnlineAssetLinks); },
    Entries<assets::StickerAssetService, &D::StickerEntries>,
    Entries<assets::HandAssetService, &D::HandEntries>,
    Entries<assets::EmoteAssetService, &D::EmoteEntries>,
    Entries<assets::SoundPackService, &D::SoundPackEntries>,
    [](const D& d) { FlagsHolder::IsStickersFeatureAvailable = d.IsStickersFeatureAvailable; },
    [](const D& d) { FlagsHolder::IsFriendlyMatchAvailable = d.IsFriendlyMatchAvailable; },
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
    [](const D& d) {
        match::GameServerNetworkConfigStore::Update(d.GameServerNetworkConfigJson, "common configuration");
    },
    Into<MatchmakerSocketUrl, &D::MatchmakerSocketUrl>,
    Into<ClanChatSocketUrl, &D::ClanChatSocketUrl>,
    Into<MatchmakerReconnectDelaySocket, &D::ReconnectionDelay>,
    Into<MatchmakerReconnectAttemptsSocket, &D::ReconnectionAttempts>,
    Into<MatchmakerTimeout, &D::MatchmakerTimeout>,

    // Features
    Into<IsEmoteOptionActive, &D::IsEmoteFeatureActive>,
    Switch<account::ChatPhoneNumberRestrictionActivationService, &D::IsChatPhoneNumberRestrictionActive>,
    [](const D& d) {
        ServiceLocator::Find<chat::ClanChatActivationService>().SetActivationStates(d.IsClanChatSendingActive,
                                                                                    d.IsClanChatHistoryActive);
    },
    Into<MinMatchCountToSendEmote, &D::MinMatchCountToSendEmote>,
    Switch<ClanActivationService, &D::IsClanFeatureActive>,
    Switch<InventoryFeatureActivationService, &D::IsInventoryFeatureActive>,
    Switch<AdvanceSupporterActivationService, &D::IsAdvanceSupporterFeatureActive>,
    Switch<GiftingFeatureActivationService, &D::IsGiftingFeatureActive>,
    [](const D& d) {
        ServiceLocator::Find<net::MetaRequestsIntervalService>().SetIntervalsConfig(d.MetaRequestsIntervalJsoned);
    },
    Into<IsServerAuthoritativeMatchMakingActive, &D::IsServerAuthoritativeMatchMakingActive>,
    Switch<InGameShopActivationService, &D::IsInGameShopFeatureActive>,
    [](const D& d) {
        auto& games = ServiceLocator::Find<growth::KethraActivationService>();
        games.SetFeatureActivationState(d.IsKethraActive, d.KethraIconName, d.KethraIconUrl);
    },
    [](const D&) { ServiceLocator::Find<matchside::MatchFeedbackConfigService>().EnsureLoaded(); },
    [](const D& d) { matchside::MatchFeedbackHandHint::EveryN = d.MatchFeedbackHandEveryN; },
    Switch<inbox::AdvanceInboxActivationService, &D::IsAdvanceInboxActive>,
    Switch<NotebookActivationService, &D::IsNotebookFeatureActive>,
    [](const D& d) { inbox::LocalNotificationServerSwitch::Apply(d.IsLocalNotificationActive); },
    Switch<PingingActivationService, &D::IsPingingFeatureActive>,
    Switch<BottomActionPanelActivationService, &D::IsButtomActionPanelFeatureActive>,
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
    [](const D& d) {
        ServiceLocator::Find<lobby::GameServerConfigContainerService>().SetGameServerConfig(d.GameServerConfigDto);
    },
    Into<LiteNetLibNetworkTick, &D::LiteNetLibNetworkTick>,
    Into<LiteNetLibPingInterval, &D::LiteNetLibPingInterval>,
    Into<LiteNetLibConnectionTimeout, &D::LiteNetLibConnectionTimeout>,
    Into<PhotonVoiceActive, &D::photonVoiceActive>,
    Into<PhotonVoiceUrl, &D::photonVoiceUrl>,
    Into<PhotonVoicePort, &D::photonVoicePort>,
    [](const D& d) {
        ServiceLocator::Find<account::AuthenticationMethodRepositoryService>().AddAuthenticationMethods(
            d.AuthenticationMethods);
    },
    [](const D& d) { match::SpecialChallengeRemoteConfigCache::SetRawJson(d.SpecialChallengeConfigJsoned); },
    [](const D& d) { match::ReduvOdVipRemoteConfigCache::SetRawJson(d.ReduvOdConfigJsoned); },
    [](const D& d) {
        match::SpectatorRemoteConfigCache::SetRawJson(d.SpectatorClientConfigJsoned);
        SetData<IsServerAuthoritativeSpectatorAvailable>(match::SpectatorRemoteConfigCache::IsAvailable());
        SetData<IsServerAuthoritativeSpectatorJoinTimeoutSeconds>(
            match::SpectatorRemoteConfigCache::GetJoinTimeoutSeconds(7));
    },
    Into<IsEmailActiveForNewLogin, &D::IsEmailActiveForNewLogin>,
    Into<IsMobileActiveForNewLogin, &D::IsMobileActiveForNewLogin>,
    [](const D& d) {
        auto& market = ServiceLocator::Find<shop::FallbackMarketService>();
        if (!d.FallbackMarketConfig.IsNull()) market.SetFallbackMarketApplicationMetaDataConfig(d.FallbackMarketConfig);
        market.Flags = d.FallbackMarketFlags;
    },
};

}  // namespace

void CommonConfigDataCollector::ProcessCommonData(const CommonConfigDto& config) {
    for (Step step : kSteps)
        engine::Guarded("handing out the server's configuration", [&] { step(config); });
    popupsList = config.MessagePopups;
}

}  // namespace app
