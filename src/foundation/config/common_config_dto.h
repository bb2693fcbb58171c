#pragma once
#include "foundation/config/app_update_popup_config.h"

namespace foundation {

enum class MessagePopupFromServerPlace { Startup, MainMenu };
/// A notice that the server has for every player.
struct MessagePopupFromServer {
    std::string title, message, confirmButtonText, declineButtonText;
    bool shouldHaltGame = false;  // the game ends when it is confirmed
    MessagePopupFromServerPlace place = MessagePopupFromServerPlace::Startup;
};

/// What the server's configuration says. Each member begins with what holds as long as the document doesn't mention it,
/// or says nothing that can be used.
/// app/config/common_config_entries.cpp tells where it stands there. A Json is for its feature to read; null when the
/// document has none. Features get it by AddConfigurationReader.
struct CommonConfigDto {
    /// The "config" of any entry of the list "json_config", for what has no member here. Null when there is none.
    const engine::Json& Entry(const std::string& name) const { return Entries[name]; }
    engine::Json Entries = engine::Json::Object();

    // The build and the server
    std::string ServerConfAppName, ServerConfPackageName, ServerTimeZone, SupportedMarkets, AnonymizeAccountLink,
        ForceUpdateLink, OverrideForceUpdate, UpdateMessage, MaintenanceReason, MetaRequestsIntervalJsoned;
    int MinimumSupportedBundleVersion = 0, LastBundleVersion = 0, ServerTimeout = -1, GoogleplayMarketType = 0;
    bool IsGameAvailable = true;
    AppUpdatePopupConfig UpdatePopup;
    std::vector<MessagePopupFromServer> MessagePopups;
    engine::Json FallbackMarketConfig, FallbackMarketFlags;

    // The account
    bool IsGuestActive = false, ShouldCheckAccountBeforeSync = false, IsEmailActiveForNewLogin = false,
         IsMobileActiveForNewLogin = false;
    std::string CreateGuestAccountMessage, AfterGuestModeIsOverMessage, afterGuestModeIsOverMessageOldMobileNumber,
        afterGuestModeIsOverMessageNewMobileNumber;
    std::vector<std::string> AuthenticationMethods, DefaultAvatars, AvailableAvatarsIDs;

    // What players see and use
    engine::Json AvatarEntries, StickerEntries, HandEntries, EmoteEntries, SoundPackEntries, OnlineAssetLinks;
    std::vector<engine::Json> SocialMedia;
    bool IsStickersFeatureAvailable = true, IsFriendlyMatchAvailable = false, ReferralAvailable = false,
         OccasionalAvailable = false, IsStarterPackAvailable = false, IsAdvanceNotificationAvailable = false,
         IsLocalNotificationActive = true, IsAdvanceInboxActive = false, IsClanFeatureActive = false,
         IsClanChatSendingActive = true, IsClanChatHistoryActive = true, IsChatPhoneNumberRestrictionActive = false,
         IsInventoryFeatureActive = false, IsAdvanceSupporterFeatureActive = false, IsGiftingFeatureActive = false,
         IsInGameShopFeatureActive = false, IsSupporterActive = false, IsKethraActive = false,
         SupportButtonShouldOpenEmail = false;
    int SupporterApprovedTimeLimit = 3, MatchFeedbackHandEveryN = 3;
    std::string ClanChatSocketUrl, KethraIconName, KethraIconUrl, SupportButtonCustomUrl;

    // Advertisements
    engine::Json GameScreenAd, LoadingScreenAd, SplashScreenAd;
    bool IsLoadingScreenADActive = false, IsSplashScreenADActive = false;
    std::vector<std::string> SponsoredAdsImageUrls;
    std::vector<engine::Json> GameScreenAdDatas;
    int AdsStartTimeout = 0, AdsTimeOut = 0;
    std::string NativeAdConfigsJsoned;

    // Finding a match
    bool IsServerAuthoritativeMatchMakingActive = true, IsExperienceApplied = false, IsAgeApplied = false,
         ShouldUseMinMaxLobbySize = false, MatchmakerLoggerActivate = false, IsGodAvtive = true, IsGodAvailable = true;
    int MinLobbySize = -1, MaxLobbySize = -1, MatchmakingCap = 4, MinMatchCountForExperience = 5,
        ReconnectionDelay = 1000, ReconnectionAttempts = 5, MatchmakerTimeout = 7;
    float FailedMatchmakingMessageTimeoutDuration = 25;
    std::string MatchmakerSocketUrl, MatchmakerLoggerEndpoint;
    engine::Json GameServerConfigDto;

    // In a match
    std::string NakamaServerIp, SocketServerIp, GameServerIp, photonVoiceUrl, GameServerNetworkConfigJson,
        SpecialChallengeConfigJsoned, SpectatorClientConfigJsoned, ReduvOdConfigJsoned, ArtOverrideForceType;
    bool photonVoiceActive = false, IsGameServerHealthCheckerActive = false, IsEmoteFeatureActive = true,
         IsNotebookFeatureActive = false, IsPingingFeatureActive = false, IsButtomActionPanelFeatureActive = false,
         IsGameplayProfileAvailable = false, CancelMatchActive = false, ReportCooldownActivate = false,
         IsSpectatorDeeplinkActive = false, ShouldAskForTheme = true, DefaultThemeOnForceScenarioIsNew = true;
    int GameServerPort = 0, photonVoicePort = 0, LiteNetLibNetworkTick = 15, LiteNetLibPingInterval = 1000,
        LiteNetLibConnectionTimeout = 5000, HealthCheckInterval = 10, MinMatchCountToSendEmote = 0, KillTimeout = 4,
        CancelMatchVoteThreshold = 5, ReportCooldownTime = 0, SpectatorRejoinTimeout = 0,
        AskNewArtForUsersBeforeThisVersion = 142;
    std::vector<int> CancelMatchReasonIndex;
    float AfkTimeoutDuration = 30;
};

}  // namespace foundation
