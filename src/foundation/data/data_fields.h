#pragma once
#include "foundation/data/data_field.h"
#include "foundation/util/fixed_text.h"

namespace foundation {

/// Kinds of things that are lent to a player for a time. (Avatars have an item of their own.)
enum class Loaned { Sticker, Decorative, Coupon, TableItem };
template <Loaned> struct LoanInventoryItems;

template <class Name, class Kind, DataFieldCategory category, unsigned rules, auto... first> struct FieldRow {
    static Kind& Find(Name*);
};
template <class... Rows> struct FieldTable : Rows... {
    using Rows::Find...;
};

/// Everything that the game remembers about the player and this device. To add an item, add a row: its name is a type
/// from then on, to be used with Data, SetData and DataManager (data_manager.h).
///
/// A row gives the kind of value, the name, the category, and what is unusual about the item. A last value is what it
/// holds at each start, whatever is stored. A star marks what the server's configuration sets.
struct DataFields {
    using enum DataFieldCategory;
    using Category = DataFieldCategory;
    template <class N, Category c, unsigned rules = kUsual, FixedText... first>
    using Text = FieldRow<N, StringDataField, c, rules, first...>;
    template <class N, Category c, unsigned rules = kUsual, int... first>
    using Number = FieldRow<N, IntegerDataField, c, rules, first...>;
    template <class N, Category c, unsigned rules = kUsual, bool... first>
    using Flag = FieldRow<N, BooleanDataField, c, rules, first...>;
    template <class N, Category c>
    using Unsure = FieldRow<N, IntegerDataField, c, kUsual>;  // a flag that may be unknown: ask GetBool
    template <class N, Category c> using Real = FieldRow<N, FloatDataField, c, kUsual>;
    template <class N, Category c> using Long = FieldRow<N, LongDataField, c, kUsual>;
    template <class N, Category c, unsigned rules = kUsual>
    using Texts = FieldRow<N, ListDataField<std::string>, c, rules>;
    template <class N, Category c> using Numbers = FieldRow<N, ListDataField<int>, c, kUsual>;
    template <class N, Category c> using Switches = FieldRow<N, DictionaryDataField, c, kUsual>;
    // What a feature keeps in records of its own lies here as JSON.
    template <class N, Category c, unsigned rules = kUsual>
    using Records = FieldRow<N, ListDataField<engine::Json>, c, rules>;
    template <class N, Category c, unsigned rules = kUsual> using Record = FieldRow<N, ClassDataField, c, rules>;

    // clang-format off
    using All = FieldTable<
        Text<struct CreateGuestAccountMessage, MetaData>,                           // message text shown when a guest account is created *
        Text<struct AfterGuestIsOverMessageGeneral, MetaData>,                      // message shown when guest play must end (account linking) *
        Text<struct AfterGuestIsOverMessageForNewMobile, MetaData>,                 // the same, for a mobile number without an account *
        Text<struct AfterGuestIsOverMessageForOldMobile, MetaData>,                 // the same, for a mobile number that has an account *
        Flag<struct IsGuestModeAvailable, MetaData>,                                // guest sign-up is offered
        Flag<struct ShouldCheckAccountBeforeSync, MetaData>,                        // *
        Flag<struct IsUserGuest, MetaData, kPerAccount>,                            // the signed-in account is a guest account
        Text<struct GamePackageName, MetaData>,                                     // *
        Text<struct GameAppName, MetaData>,                                         // *
        Text<struct ApplicationVersion, MetaData>,                                  // version text of the running build
        Text<struct OldApplicationVersion, MetaData>,
        Number<struct ApplicationMinimumSupportedBundleVersion, MetaData>,          // force-update gate: lowest supported build number *
        Number<struct ApplicationLastBundleVersion, MetaData>,                      // force-update gate: newest build number *
        Text<struct ForceUpdateLink, MetaData>,                                     // store link opened by the force-update popup *
        Text<struct SupportedMarketsData, MetaData>,                                // app stores the build may use (text)
        Text<struct DraftedSupportBannersData, MetaData>,                           // saved drafts of supporter banners, by the support's id (JSON text)
        Text<struct OverrideForceUpdateData, MetaData>,                             // per-build exceptions to the force-update gate (JSON text) *
        Texts<struct SponsorInGameData, MetaData>,                                  // sponsor entries *
        Records<struct GameSponsorInGameData, MetaData>,                            // in-match sponsor images *
        Number<struct SponsorInGameDataTimeout, MetaData>,                          // *
        Number<struct SponsorInGameDataStartTimeout, MetaData>,                     // *
        Text<struct AnonymizeAccountURL, MetaData>,                                 // address opened from the account settings *
        Flag<struct IsCacheReceivedFromServer, MetaData>,
        Records<struct SocialMedia, MetaData, kReadOnly>,                           // social links *
        Text<struct LanguageCode, MetaData>,                                        // last UI language code
        Number<struct ServerTimeoutValue, ServerMetaData>,                          // seconds *
        Text<struct ServerTimeZone, ServerMetaData>,                                // the server's time zone name *
        Text<struct Inbox, MetaData, kPerAccount>,                                  // inbox cache (JSON text)
        Text<struct InboxReadMessages, MetaData, kPerAccount>,                      // ids of read inbox messages (text)
        Number<struct LastFCMTokenSendTime, MetaData, kPerAccount>,                 // when the push token was last registered
        Text<struct FCMToken, MetaData>,                                            // push-messaging device token
        Text<struct FCMTokenPlayer, MetaData, kPerAccount>,                         // player for whom the push token was registered
        Number<struct OldMarketBundleVersion, MetaData>,
        Flag<struct NotEnoughCreditPopupShowed, MetaData, kNotStored | kPerAccount>, // per-run flag: the not-enough-credit popup was shown
        Text<struct LiveOpsShownPopupIds, MetaData, kPerAccount>,                   // ids of live-ops introduction popups already shown
        Real<struct FailedMatchmakingTimeoutDuration, MetaData>,                    // seconds to wait for the match scene after match-making *
        Flag<struct IsSeenBanPopup, MetaData>,                                      // the ban popup was shown
        Flag<struct SponsoredAdActive, Feature, kNotStored>,                        // feature switch
        Flag<struct ReduvOd, Feature, kNotStored>,                                  // feature switch of the live-match list for spectators
        Number<struct SpectatorRejoinTimeout, Feature, kNotStored>,                 // time within which a spectator may rejoin after reopening the app *
        Text<struct AdPolicyConfig, Feature, kNotStored>,                           // ad network policy
        Texts<struct AdServicesConfig, Feature, kNotStored>,                        // ad services to use
        Texts<struct AdServicesPriorityConfig, Feature, kNotStored>,                // ad services in priority order
        Text<struct NativeAdConfigsJsonnedCollection, Feature, kNotStored>,         // native ad settings (JSON text) *
        Flag<struct IsEmailActiveForNewLogin, Profile>,                             // e-mail sign-in is offered *
        Flag<struct IsMobileActiveForNewLogin, Profile>,                            // mobile-number sign-in is offered *
        Text<struct ClanChatSocketAdditionalToken, CoreAuth, kSecret>,              // token of the clan-chat socket
        Text<struct ClanChatSocketUrl, CoreAuth>,                                   // address of the clan-chat socket *
        Text<struct AccessToken, CoreAuth, kSecret>,                                // bearer token of the main-server requests
        Text<struct RefreshToken, CoreAuth, kSecret>,                               // token that renews the access token
        Text<struct JwtToken, CoreAuth, kSecret>,                                   // signed token of the account
        Text<struct PasswordToken, CoreAuth, kSecret>,                              // stored token for automatic sign-in
        Text<struct LastSignIn, CoreAuth, kSecret>,                                 // the name and password that last opened the account (JSON text)
        Text<struct UUID, CoreAuth>,                                                // the player's unique id
        Text<struct DeviceID, CoreAuth, kSecret | kPerDevice>,                      // device identifier used for guest sign-up
        Text<struct MobileNumber, CoreAuth>,                                        // the account's mobile number
        Text<struct ID, CoreAuth>,                                                  // the player's id
        Text<struct ZolvaneID, CoreAuth>,                                           // the player's public id shown in the profile
        Text<struct GameAppId, CoreAuth>,                                           // the app's id in the cross-game ecosystem
        Unsure<struct IsUserOnTrialMode, CoreAuth>,                                 // profile mode is "trial"
        Unsure<struct IsUserAuthenticatedProperly, CoreAuth>,                       // sign-in completed
        Unsure<struct IsUserOTPVerifiedButHaventEnteredInfoYet, CoreAuth>,          // one-time code accepted, profile data not yet entered
        Unsure<struct IsLiveLoggingActive, CoreAuth>,                               // the profile enables live log upload
        Text<struct CohortName, CoreAuth>,                                          // analytics cohort
        Number<struct SessionNumber, CoreAuth>,                                     // analytics session number from the sign-in data
        Long<struct NextCodeResendTime, CoreAuth>,                                  // Unix seconds from which a new one-time code may be requested
        Text<struct RiziMatchId, Match>,                                            // id of the current server-authoritative match
        Text<struct ClientGuid, Match>,                                             // the client's id within that match
        Flag<struct IsRejoining, Match>,                                            // the match being entered is a rejoin
        Flag<struct CanRejoinMatch, Match>,                                         // a match can be rejoined
        Text<struct UserName, CoreAuth>,                                            // sign-in user name
        Flag<struct IsNotFirstTimeOpeningGame, Flags>,                              // the main page was opened before
        Text<struct SyncedEmail, Profile>,                                          // e-mail address linked to the account
        Text<struct SyncedMobile, Profile>,                                         // mobile number linked to the account
        Flag<struct HasChooseName, Flags>,                                          // onboarding: name chosen
        Flag<struct HasChooseAvatar, Flags>,                                        // onboarding: avatar chosen
        Text<struct ProfileName, Profile>,                                          // display name
        Text<struct AvatarID, Profile>,
        Text<struct Username, Profile>,                                             // profile user name
        Number<struct CupCount, Profile>,
        Number<struct LevelCount, Profile>,
        Number<struct PlayerWinsAsCity, Profile>,
        Number<struct PlayerWinsAsVavuz, Profile>,
        Number<struct TotalPlayedGamesCount, Profile>,
        Unsure<struct IsThisUsersFirstGameplaySession, Profile>,                    // first match of this player
        Long<struct NextAvailableAd, Profile>,                                      // Unix seconds of the next rewarded ad (read, never set)
        Number<struct AgeClassificationCode, Profile>,                              // age range code of the profile
        Number<struct UnBlockTime, Profile>,                                        // end of a match-making block
        Number<struct GodUnBlockTime, Profile>,                                     // end of a game-master block
        Text<struct BlockReason, Profile>,                                          // reason of a match-making block
        Text<struct GodBlockReason, Profile>,                                       // reason of a game-master block
        Number<struct InstallDate, Profile>,
        Text<struct IsSearchable, Profile>,                                         // profile searchability (text)
        Number<struct AdsCount, Profile>,                                           // rewarded ads left
        Text<struct JoinedDate, Profile>,
        Number<struct LastSeenSeasonPassProgressAmount, Profile, kUsual, 0>,
        Number<struct SeasonPassUnclaimedRewardAmount, Profile, kUsual, 0>,
        Flag<struct IsSeasonPassIntroPageShownOnce, Feature, kPerAccount>,
        Flag<struct IsSeasonPassEndNoticePageShownOnce, Feature, kPerAccount>,
        Flag<struct HasPlayerSeenSeasonPassTutorialForTheFirstTime, Feature, kPerAccount, false>,
        Text<struct LastSeasonPassFinishDateTime, Feature, kPerAccount>,
        Number<struct LastSeasonPassId, Feature, kPerAccount>,
        Number<struct Level, Profile>,                                              // experience level
        Number<struct CurrentMaturity, Profile>,
        Number<struct Xp, Profile, kUsual, 0>,                                      // experience points
        Number<struct CurrentLevelStartMaturity, Profile>,
        Number<struct NextLevelStartMaturity, Profile>,
        Texts<struct StickerInventory, Profile>,                                    // owned sticker ids
        Texts<struct AvatarInventory, Profile>,                                     // owned avatar ids
        Texts<struct ServerActiveAvatars, Profile, kNotStored>,                     // avatars offered at sign-up *
        Record<struct AvatarWithExpirationInventory, Profile>,                      // loaned avatars with expiry
        Texts<struct DefaultAvatars, Profile, kNotWiped>,                           // avatars every player owns *
        Text<struct OpenedUsingReferralDeepLink, Profile>,                          // whose invitation has yet to be redeemed
        Text<struct OpenedUsingLobbyDeepLink, Profile, kNotStored>,                 // deep link the app was opened with, this run
        Text<struct OpenedUsingSpectatorDeepLink, Profile, kNotStored>,             // deep link the app was opened with, this run
        Flag<struct AmIGod, Match>,                                                 // the player entered as game master
        Text<struct MatchMakerLoggerEndpoint, Match>,                               // endpoint of the flow logger *
        Flag<struct MatchMakerLoggerActivate, Match>,                               // flow logger on *
        Flag<struct IsGameplayProfileAvailable, Match>,                             // *
        Text<struct LastMatchID, Match>,                                            // id of the last match
        Text<struct NotebookData, Match>,                                           // notebook of the current match
        Text<struct ClosedMicrophoneTurn, Match>,                                   // the last turn in which the player closed the microphone
        Number<struct ReportCooldownTime, Match>,                                   // *
        Flag<struct ReportCooldownActivate, Match>,                                 // *
        Flag<struct AdvanceNotificationActive, Feature, kNotStored>,                // *
        Flag<struct AdvanceInboxActive, Feature, kNotStored>,
        Text<struct AdvanceInboxCache, Feature>,                                    // first page of the inbox (JSON text)
        Text<struct AdvanceInboxShownPopups, Feature>,                              // inbox popups already shown
        Text<struct AdvanceInboxDismissedMessages, Feature>,                        // dismissed inbox messages
        Number<struct AdvanceInboxUnreadCount, Feature>,                            // unread inbox messages
        Text<struct SeenLiveNotificationVersions, Feature, kPerAccount>,            // live notification versions already seen
        Text<struct LastSpectatingID, Match>,                                       // match last watched as spectator
        Text<struct LastFriendlyLobbyID, Match>,                                    // last friendly lobby
        Text<struct LastFriendlyMatchID, Match>,
        Text<struct LastFriendlyRoomName, Match>,
        Text<struct LastFriendlyLobbyOwner, Match>,
        Text<struct LastFriendlyMatchOwnerAvatar, Match>,
        Text<struct LastFriendlyLobbyOwnerName, Match>,
        Text<struct LastFriendlyMatchDeepLink, Match>,                              // share link of the last friendly match
        Flag<struct LastMatchResult, Match>,                                        // the last match was won
        Text<struct NakamaIP, Match>,                                               // relay server of the client-hosted gameplay: address *
        Flag<struct IsEmoteOptionActive, Match>,                                    // *
        Number<struct MinMatchCountToSendEmote, Match>,                             // *
        Number<struct NakamaPort, Match>,                                           // relay server port
        Text<struct NakamaScheme, Match>,                                           // relay server scheme
        Text<struct NakamaMatchmakingQuery, Match>,                                 // relay match-making query
        Number<struct FriendlyMatchSettingScenario, Match>,                         // last friendly-match settings
        Number<struct FriendlyMatchSettingChallengeTime, Match>,
        Number<struct FriendlyMatchSettingDefenceTime, Match>,
        Number<struct FriendlyMatchSettingTurnTime, Match>,
        Flag<struct ShouldShowNewGamePlayTheme, Flags>,
        Text<struct GamePlayThemeOverrideForceType, Flags>,                         // *
        Number<struct AskNewArtForUsersBeforeThisVersion, Feature, kNotStored>,     // *
        Flag<struct ShouldAskForGamePlayTheme, Feature, kNotStored>,                // *
        Flag<struct DefaultGamePlayThemeOnForceScenarioIsNew, Feature, kNotStored>, // *
        Number<struct LastVersionBeforeUpdate, Flags, kNotWiped>,                   // build number before the last update
        Flag<struct HasUserSelectedGamePlayTheme, Flags>,
        Number<struct LiteNetLibNetworkTick, Match>,                                // game-server transport tick *
        Number<struct LiteNetLibPingInterval, Match>,                               // game-server ping interval *
        Number<struct LiteNetLibConnectionTimeout, Match>,                          // game-server connection time-out *
        Flag<struct VivoxActive, Match>,                                            // hosted voice-room service in use
        Text<struct NakamaServerKey, Match, kSecret>,                               // relay server key
        Text<struct VivoxServerURI, Match>,                                         // voice-room service address
        Text<struct VivoxIssuer, Match>,
        Text<struct VivoxDomain, Match>,
        Text<struct VivoxSecretKey, Match, kSecret>,                                // voice-room service key
        Flag<struct PhotonVoiceActive, Match>,                                      // second voice service in use *
        Text<struct PhotonVoiceUrl, Match>,                                         // *
        Number<struct PhotonVoicePort, Match>,                                      // *
        Real<struct AFKTimeoutDuration, MetaData>,                                  // idle time-out in seconds *
        Number<struct RiziMatchTypeId, Match>,                                      // match type of the server-authoritative match
        Number<struct MatchmakerTimeout, Match>,                                    // *
        Text<struct DesiredMatchTypeName, Match, kUsual, "simple">,                 // match type name
        Flag<struct CancelMatchActive, Match>,                                      // *
        Numbers<struct CancelMatchReasonIndex, Match>,                              // offered cancel-match reasons *
        Number<struct CancelMatchVoteThreshold, Match>,                             // *
        Number<struct DefaultMatchEntryCost, Match>,
        Number<struct MatchmakingIndicatorCap, Match>,                              // cap of the players-found indicator during match-making *
        Number<struct KillTimeoutMidGame, Match>,                                   // offline time-out in the middle of a match *
        Unsure<struct SupportButtonShouldOpenEmail, Default>,                       // support button opens e-mail *
        Text<struct SupportButtonCustomUrl, Default>,                               // support button address *
        Flag<struct IsServerAuthoritativeMatchMakingActive, Match>,                 // *
        Unsure<struct IsAgeAppliedForMatchmaking, Match>,                           // *
        Unsure<struct IsExperienceAppliedForMatchmaking, Match>,                    // *
        Number<struct MinMatchCountForExperienceForMatchmaking, Match>,             // *
        Text<struct ReportedPlayersRole, Match>,                                    // saved report reasons
        Number<struct MaxLobbySize, Match>,                                         // *
        Number<struct MinLobbySize, Match>,                                         // *
        Unsure<struct ShouldUseMinMaxLobbySize, Match>,                             // *
        Text<struct MutePlayerLocally, Match>,                                      // players muted on this device (text)
        Text<struct StickerSort, Match>,
        Number<struct StartMatchmakingTick, Match>,                                 // time stamps for duration analytics
        Number<struct EndMatchmakingTick, Match>,
        Number<struct StartMatchTick, Match>,
        Number<struct EndMatchTick, Match>,
        Number<struct LastGameTime, Match>,
        Text<struct LastSpectatingTime, Match>,
        Number<struct MatchCounter, Match>,
        Number<struct MatchCounterInSession, Match, kNotStored>,                    // matches found this run
        Number<struct CanceledMatchByNakamaCounter, Match, kNotStored>,             // cancelled relay matches this run
        Flag<struct ReferralActive, Feature, kNotStored>,                           // *
        Text<struct LastOccasionalOfferId, Feature, kPerAccount>,
        Text<struct LastStarterPackId, Feature, kPerAccount>,
        Flag<struct OccasionalOfferActive, Feature, kNotStored>,                    // *
        Flag<struct StarterPackActive, Feature, kNotStored>,                        // *
        Text<struct StarterPackDuration, Feature, kPerAccount>,                     // starter pack duration (text)
        Flag<struct HasUserEverPurchased, Flags, kPerDevice>,
        Flag<struct FirstAppOpen, Flags, kPerDevice>,
        Flag<struct HasUserStartedFirstMatchmaking, Flags, kPerDevice>,
        Flag<struct ClaimedTelegramSubReward, Flags>,                               // social follow reward claimed
        Flag<struct ClaimedInstagramSubReward, Flags>,
        Flag<struct ClaimedRubikaSubReward, Flags>,
        Text<struct DailyRewardLastClaimTime, Flags>,
        Text<struct DailyRewardDataCache, Flags>,                                   // daily reward data (JSON text)
        Text<struct DailyRewardLastShownTime, Flags>,
        Flag<struct HasSeenStarterPackPopup, Flags>,
        Switches<struct HasSeenStarterPackPackageReminderPopupDictionaryDto, Flags>, // starter pack package id to reminder shown
        Number<struct StarterPackInterAppRewardMessageViewCount, Flags>,
        Flag<struct IsInGameShopPurchaseResultSuccessful, Flags>,
        Text<struct InGamePurchasedShopPackageItemIdentifier, Flags>,
        Record<struct InGameShopPerGameplayCachedResponseData, Flags, kNotStored>,  // in-match shop packages of the current match
        Text<struct ChatListData, Social>,                                          // chat list cache
        Text<struct DirectChatInboxCursor, Social>,                                 // paging cursor of the direct-chat inbox
        Numbers<struct Friends, Social>,                                            // friend ids
        Numbers<struct PinnedPlayer, Social>,
        Numbers<struct PinnedGroup, Group>,
        Numbers<struct PinnedChatRoom, Social>,
        Numbers<struct SentFriendRequest, Social>,                                  // players with a pending friend request
        Text<struct SocketIP, Social>,                                              // social socket address *
        Text<struct GameServerIp, Social>,                                          // *
        Number<struct GameServerPort, Social>,                                      // *
        Text<struct GameServerNetworkConfigJson, Match, kNotWiped>,                 // game-server transport configuration (JSON text)
        Text<struct LastSuccessfulGameServerTransport, Match, kNotWiped>,           // transport that last connected
        Text<struct MatchmakerSocketUrl, Match>,                                    // *
        Number<struct MatchmakerReconnectDelaySocket, Match>,                       // *
        Number<struct MatchmakerReconnectAttemptsSocket, Match>,                    // *
        Text<struct ZarinPalSecretKey, ZarinPal, kSecret>,                          // web payment gateway key
        Text<struct FallbackMarketSecretKey, FallbackMarket, kSecret>,              // fallback store key
        Number<struct GooglePlayMarketType, ServerMetaData>,                        // *
        Number<struct LastOpenedGroup, Group>,                                      // id of the group last opened
        Text<struct ChangeNameCost, Group>,
        Flag<struct InitializeChats, Social>,
        Text<struct GroupListData, Group>,
        Number<struct IsGroupOwner, Group>,                                         // -1, 0 or 1
        Number<struct IsGroupAdmin, Group>,                                         // -1, 0 or 1
        Texts<struct GroupAdmins, Group>,
        Text<struct GroupOwner, Group>,
        Text<struct GroupCreationCost, Group>,
        Number<struct WentToShopFromGroup, Group>,
        Flag<struct IsSplashScreenADActive, Default>,
        Flag<struct IsLoadingScreenADActive, Default>,
        Flag<struct HasGroupSearchableOption, Group>,
        Flag<struct HasGroupHideMemberOption, Group>,
        Number<struct IsNextPageInDonationLeaderBoardNull, Group>,
        Number<struct DonationLeaderBoardNextPage, Group>,
        Flag<struct HasGroupNicknameOption, Group>,
        Numbers<struct GroupsThatHavePermanentOffer, Group>,
        Numbers<struct GroupsThatHaveTimeLimitedOffer, Group>,
        Text<struct LastGroupLobbyDiscount, Group>,
        Flag<struct GroupHasLobbyDiscount, Group>,
        Text<struct LastGroupLobbyDiscountDuration, Group>,
        Text<struct LastGroupLobbyDiscountExpirationTime, Group>,
        Number<struct LevelsLimit, Group>,
        Records<struct groupThresholds, Group>,                                     // group level thresholds
        Number<struct GroupWallet, Group>,                                          // group wallet balance
        Records<struct SocialCache, Social>,                                        // social list cache
        Flag<struct IsActiveGod, MetaData>,                                         // game-master mode offered *
        Flag<struct IsSupporterActive, MetaData>,                                   // *
        Number<struct SupporterApprovedTimeLimit, MetaData>,                        // *
        Record<LoanInventoryItems<Loaned::Sticker>, Feature, kPerAccount>,
        Record<LoanInventoryItems<Loaned::Decorative>, Feature, kPerAccount>,
        Record<LoanInventoryItems<Loaned::Coupon>, Feature, kPerAccount>,
        Record<LoanInventoryItems<Loaned::TableItem>, Feature, kPerAccount>,
        Flag<struct IsAvailableGod, MetaData>,                                      // game-master match-making available *
        Flag<struct IsSpectatorDeeplinkActive, Match>,                              // *
        Flag<struct IsServerAuthoritativeSpectatorAvailable, Match, kNotStored>,    // *
        Number<struct IsServerAuthoritativeSpectatorJoinTimeoutSeconds, Match, kNotStored>, // *
        Flag<struct IsServerAuthoritativeSpectator, Match, kNotStored>,             // this match is watched as spectator
        Number<struct SimulationOfEnteringTheGodMode, MetaData>,
        Flag<struct GameServerHealthCheckerAvailability, MetaData>,                 // *
        Number<struct GameServerHealthCheckerIntervalInSec, MetaData>,              // health check interval in seconds *
        Text<struct GiftedPlayerZolvaneId, Feature, kReadOnly | kPerAccount>,       // recipient of a gift purchase
        Text<struct GiftedPlayerAvatarId, Feature, kReadOnly | kPerAccount>,        // recipient's avatar
        Text<struct GiftedPlayerProfileName, Feature, kReadOnly | kPerAccount>>;    // recipient's name
    // clang-format on
};

}  // namespace foundation
