#pragma once
#include <optional>

#include "engine/kernel/record.h"

/// The main server's description of a player, as it comes with sign-ins, profiles and, about others, in clans and
/// chats. It is read leniently: one odd value must not cost the rest.
namespace account {

struct UserCredentialsData {
    std::string Access, Refresh, Token;
    FIELDS(kSnakeCase, Access, Refresh, Token)
};

struct ImageInfo {
    std::string Id;
    FIELDS(kSnakeCase, Id)
};
struct UserCurrencyData {
    int Id = 0;
    std::string Name;
    ImageInfo Image;
    FIELDS(kSnakeCase, Id, Name, Image)
};
struct UserWalletData {
    UserCurrencyData Currency;
    int Amount = 0;
    FIELDS(kSnakeCase, Currency, Amount)
};
/// What the player owns, by kind.
struct UserAssetData {
    std::vector<UserCurrencyData> Avatar, Sticker, Frame, Background, Nameplate, Token;
    FIELDS(kSnakeCase, Avatar, Sticker, Frame, Background, Nameplate, Token)
};

struct UserAvatarData {
    std::string Current;
    FIELDS(kSnakeCase, Current)
};

/// A group of players whose fees and rewards the server scales alike.
struct UserCohortData {
    int Id = 0, Chance = 0, AdsCount = 0, ReferralRewardThreshold = 0;
    bool IsActive = false;
    std::string Uuid, Name, UpdatedTime, CreatedTime, VideoReleasePeriod;
    float ChangeProfileNameFeeCoefficient = 0, MatchEntryFeeCoefficient = 0, PackageIntervalTime = 0,
          TrialModeDurationCoefficient = 0, InitialWalletRewardCoefficient = 0, LuckyWheelRewardCoefficient = 0,
          LeaderboardRewardCoefficient = 0, MatchRewardCoefficient = 0, AdsRewardCoefficient = 0,
          AchievementRewardCoefficient = 0, GiftCodeRewardCoefficient = 0, MediaLinkRewardCoefficient = 0,
          AvatarRewardCoefficient = 0, StickerRewardCoefficient = 0, ReferredRewardCoefficient = 0,
          ReferralRewardCoefficient = 0, SocialRewardCoefficient = 0, PurchaseCoefficient = 0;
    std::vector<int> JsonConfig;
    FIELDS(kSnakeCase, Id, Chance, AdsCount, ReferralRewardThreshold, IsActive, Uuid, Name, UpdatedTime, CreatedTime,
           VideoReleasePeriod, ChangeProfileNameFeeCoefficient, MatchEntryFeeCoefficient, PackageIntervalTime,
           TrialModeDurationCoefficient, InitialWalletRewardCoefficient, LuckyWheelRewardCoefficient,
           LeaderboardRewardCoefficient, MatchRewardCoefficient, AdsRewardCoefficient, AchievementRewardCoefficient,
           GiftCodeRewardCoefficient, MediaLinkRewardCoefficient, AvatarRewardCoefficient, StickerRewardCoefficient,
           ReferredRewardCoefficient, ReferralRewardCoefficient, SocialRewardCoefficient, PurchaseCoefficient,
           JsonConfig)
};

struct UserData {
    int Id = 0, Gender = 0, AgeRange = 0, DcBlockLevel = 0, ClientVersion = 0, AdsCount = 0, SessionNumber = 0,
        CurrentBundle = 0;
    std::string Username, Email, FirstName, LastName, DateJoined, Uuid, ZolvaneId, MobileNumber, ProfileName, Mode,
        ActiveDevice, CurrentVersion, BlockReason, UnBlockTime, DcBlockTime;
    std::int64_t NextAdsVideoTime = 0, UpdatedTime = 0, CreatedTime = 0;
    bool IsVerified = false, IsBlocked = false, LiveLogging = false, ReceiveGroupInvites = false,
         BoughtStarterPack = false;
    std::optional<bool> IsSearchable;

    engine::Json ProfileTheme;  // see ProfileThemeReader
    bool VisibleNameTheme = true;
    UserAvatarData Avatar;
    std::string Frame, Background, Nameplate;  // worn; empty for none
    std::string ClanRole;

    int Score = 0, Xp = 0, Cup = 0, FirstPartyWins = 0, FirstPartyLoses = 0, SecondPartyWins = 0, SecondPartyLoses = 0,
        IndependentWins = 0, IndependentLoses = 0;
    std::vector<int> InvitedPlayers;

    UserCredentialsData Credentials;
    std::vector<UserWalletData> Wallet;
    UserAssetData Asset;
    UserCohortData Cohort;
    FIELDS(kSnakeCase, kLenient, Id, Gender, AgeRange, DcBlockLevel, ClientVersion, AdsCount, SessionNumber,
           CurrentBundle, Username, Email, FirstName, LastName, DateJoined, Uuid, ZolvaneId, MobileNumber, ProfileName,
           Mode, ActiveDevice, CurrentVersion, BlockReason, UnBlockTime, DcBlockTime, NextAdsVideoTime, UpdatedTime,
           CreatedTime, IsVerified, IsBlocked, LiveLogging, ReceiveGroupInvites, BoughtStarterPack, IsSearchable,
           ProfileTheme, VisibleNameTheme, Avatar, Frame, Background, Nameplate, (ClanRole, "clan.role"), Score, Xp,
           Cup, FirstPartyWins, FirstPartyLoses, SecondPartyWins, SecondPartyLoses, IndependentWins, IndependentLoses,
           InvitedPlayers, Credentials, Wallet, Asset, Cohort)
};

}  // namespace account
