#pragma once
#include "foundation/services/event_manager.h"

/// The moments that the studio counts. A feature raises one where it happens and goes on:
///
///     foundation::Raise(analytics::VisitShopPage(), this);
///
/// Statistics know each by the name of its class here, so a class that was released keeps its name. What a feature adds
/// for itself names itself: `struct ClanJoined : foundation::NamedEvent<"Features.Clan.ClanJoined",
/// analytics::GameMicroEvent> {};`
namespace analytics {

struct GameMicroEvent : foundation::GameEvent {
    std::string FullName() const override;  // "Features.Global.MicroEvents.MatchStart"
};

/// A detail that is counted apart: it becomes a part of the name under which statistics sort the event.
struct ICustomDesignAnalytics {
    std::string CustomId;
};
/// A number that goes with the event.
struct IDesignAnalyticsValue {
    bool HasValue = false;
    float Value = 0;
};

struct DesignEvent : GameMicroEvent, ICustomDesignAnalytics {
    explicit DesignEvent(std::string id) : ICustomDesignAnalytics{std::move(id)} {}
};

// Launch and sign-up
struct FirstAppOpenHappened : GameMicroEvent {};  // the intro begins, for the first time on this device
struct SplashLoadingFunnel : GameMicroEvent {};   // the intro's loading animation begins
struct IntroPageFunnel : GameMicroEvent {};
struct SplashScreenFunnel : GameMicroEvent {};
struct OnStartLoadingBar : GameMicroEvent {};  // the start-up loads its data
struct LoadingBarCompleteFunnel : GameMicroEvent {};
struct OnGettingDataError : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "CommonConfigCollection", "DataCollection"
struct AgeRangePopupFunnel : GameMicroEvent {};
struct EnterOTPFunnel : GameMicroEvent {};               // a sign-up reaches the one-time code
struct SelectAvatarForSignupFunnel : GameMicroEvent {};  // a sign-up reaches the profile
struct EnterNameForSignupFunnel : GameMicroEvent {};     // name and rules are confirmed
struct NameAndRulesFunnel : GameMicroEvent {};           // the home screen asks for a name, in the first session
struct OnUserRegisteredEmail : GameMicroEvent {};
struct AvatarSelectionFunnel : GameMicroEvent {};            // a new player opens the choice of avatars
struct BackButtonAvatarSelectionFunnel : GameMicroEvent {};  // and leaves it

// From the home screen into a match. Those of the first and second game are raised through FirstGames.
struct TapOnGameModeButtonFunnel : GameMicroEvent {};
struct TapOnMatchTypeButtonFunnel : GameMicroEvent {};
struct Start1stMatchFunnel : GameMicroEvent {};
struct Start2ndMatchFunnel : GameMicroEvent {};
struct MatchResultAfter1stGameFunnel : GameMicroEvent {};
struct MatchResultAfter2ndGameFunnel : GameMicroEvent {};
struct MetaAfter1stGameFunnel : GameMicroEvent {};
struct MetaAfter2ndGameFunnel : GameMicroEvent {};
/// A new player's way through the first two games. The steps of the second count once on a device, each after the one
/// before.
struct FirstGames {
    /// Raises a step that counts only up to the end of the first game.
    static void InFirstSession(const GameMicroEvent& step, engine::Object* sender);
    static void OnMatchStarted(engine::Object* sender);  // as a player
    static void OnResultShown(engine::Object* sender);
    static void OnHomeStarted(bool fromMatch, engine::Object* sender);
};
struct OnMatchStartButtonPressed : GameMicroEvent {};  // a search for a match as a player begins
struct MatchmakingStarted : GameMicroEvent {};         // the home screen may search, as player or game master
/// The first search for a match on this device.
struct FirstMatchmakingStarted : GameMicroEvent {
    static void PropagateIfFirst(engine::Object* sender);
};
struct SimpleMatchMakingStarted : GameMicroEvent {};  // without a game master
struct ModeratorMatchMakingStartedAsGod : GameMicroEvent {};
struct ModeratorMatchMakingStartedAsPlayer : GameMicroEvent {};
struct SimpleMatchMakingAttempt : DesignEvent {  // "TryToMatchMake", "MatchMade"
    explicit SimpleMatchMakingAttempt(const std::string& status) : DesignEvent("AsPlayer:" + status) {}
};
struct GodMatchMakingAttempt : DesignEvent {  // "AsPlayer" or "AsGod", and as above
    GodMatchMakingAttempt(const std::string& role, const std::string& status) : DesignEvent(role + ":" + status) {}
};
struct MatchmakingSuccessful : GameMicroEvent {};
struct MatchMakedInSession : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "1TimeInSession"
struct MatchmakingSuccessfulWithSpentTime : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "Under15Seconds" to "MoreThan5Minutes"
struct MatchmakingUnsuccessful : GameMicroEvent {};
struct MatchmakingCanceled : GameMicroEvent {};
struct MatchmakingCanceledWithSpentTime : DesignEvent {
    using DesignEvent::DesignEvent;
};  // likewise
struct NotEnoughCredit : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "coin", "gem"
struct ReduvOdGroupSpectator : GameMicroEvent {};   // a live match is watched, from the groups' list
struct ReduvOdRandomSpectator : GameMicroEvent {};  // and from the other one

// Matches that a player's device hosts
struct MatchmakingCanceledByNakama : GameMicroEvent {};  // "game terminated"
struct MatchmakingCanceledByNakamaInSession : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "1TimeInSession"
struct MatchmakingCanceledAfterStart : GameMicroEvent {};  // "game not setup"
struct MatchCanceled : GameMicroEvent {};                  // either of the two, told by the host
struct MatchStart : GameMicroEvent {};
struct FirstMatchOfDay : GameMicroEvent {};
struct SecondMatchOfDay : GameMicroEvent {};
struct ThirdMatchOfDay : GameMicroEvent {};
struct MatchRejoined : GameMicroEvent {};
struct MatchFinished : GameMicroEvent {};
struct MatchFinishedWithSpentTime : DesignEvent {
    using DesignEvent::DesignEvent;
};  // "Under10Minutes" to "MoreThan60Minutes"
struct MatchResult : DesignEvent {  // "SimpleMode" or "GodMode"
    MatchResult(const std::string& matchType, const std::string& winnerSide)
        : DesignEvent(matchType + ":" + winnerSide) {}
};
struct MatchWinVavuz : GameMicroEvent {};   // the vavuz side won
struct MatchLoseVavuz : GameMicroEvent {};  // the citizens won
struct MatchWin : GameMicroEvent {};        // this player's side won
struct MatchLose : GameMicroEvent {};
struct OnOpenStickerPanel : GameMicroEvent {};
struct OnUseSticker : GameMicroEvent {};  // a sticker is sent: both of these
struct OnSendSticker : GameMicroEvent {};
struct ShowMatchResultPage : GameMicroEvent {};
struct OnContinueButtonPressedInResultPage : GameMicroEvent {};
struct OnChatButtonPressedInResultPage : GameMicroEvent {};
struct ReportButtonPressed : GameMicroEvent {};  // a report is sent

// Shop, purchases and currencies
struct VisitShopPage : GameMicroEvent {};
struct ShopPurchaseSuccessEvent : GameMicroEvent {
    ShopPurchaseSuccessEvent(double price, std::string sku, std::string adjustEventID = "",
                             bool isFirstPurchase = false)
        : Price(price),
          Sku(std::move(sku)),
          AdjustEventID(std::move(adjustEventID)),
          IsFirstPurchase(isFirstPurchase) {}
    double Price;  // in the shop's currency
    std::string Sku, AdjustEventID;
    bool IsFirstPurchase;
};
/// Starter packs count as special offers.
struct SpecialOfferPurchaseSuccess : ShopPurchaseSuccessEvent {
    using ShopPurchaseSuccessEvent::ShopPurchaseSuccessEvent;
};
struct SeasonPassSubscriptionPurchaseSuccess : ShopPurchaseSuccessEvent {
    using ShopPurchaseSuccessEvent::ShopPurchaseSuccessEvent;
};
struct ShopPurchaseFailEvent : GameMicroEvent {};
struct ShopFirstPurchaseHappened : GameMicroEvent {};  // the first on this device
/// The first purchase of one package, by its number: coins have 1 to 5, gems 1 to 6. Each number counts as an event of
/// its own.
struct ShopFirstPurchase : GameMicroEvent {
    explicit ShopFirstPurchase(int package) : package(package) {}
    std::string FullName() const override { return GameMicroEvent::FullName() + std::to_string(package); }
    int package;
};
struct ShopFirstPurchaseCoin : ShopFirstPurchase {
    using ShopFirstPurchase::ShopFirstPurchase;
};
struct ShopFirstPurchaseGem : ShopFirstPurchase {
    using ShopFirstPurchase::ShopFirstPurchase;
};
struct ShopFirstPurchaseCoinTotal : GameMicroEvent {};  // the first of all coin packages
struct ShopFirstPurchaseGemTotal : GameMicroEvent {};
struct AvatarPurchaseSuccess : DesignEvent {
    using DesignEvent::DesignEvent;
};  // the package, bought without money
struct StickerPurchaseSuccess : DesignEvent {
    using DesignEvent::DesignEvent;
};
enum class ResourceFlow { Undefined, Source, Sink };  // gained, spent
enum class ResourceCurrencyType { Coin, Gem };
struct ResourceChangedEvent : GameMicroEvent {
    ResourceChangedEvent(ResourceFlow flow, ResourceCurrencyType currency, float amount, std::string itemType,
                         std::string itemId)
        : ResourceFlowType(flow),
          ResourceCurrency(currency),
          Amount(amount),
          ItemType(std::move(itemType)),
          ItemId(std::move(itemId)) {}
    ResourceFlow ResourceFlowType;
    ResourceCurrencyType ResourceCurrency;
    float Amount;
    /// "Shop", "Starter Pack", "Special Offer", "Lucky Wheel", "Sign-up", "RegisterEmail", "ChangeName" or "Game
    /// Start".
    std::string ItemType, ItemId;
};
/// Two at a time: "Under100Coin" or "Above100Coin", then "AfterWin" or "AfterLose".
struct BuyCoinEvent : DesignEvent {
    using DesignEvent::DesignEvent;
};
struct BuyCoinAfterNotEnoughCredit : GameMicroEvent {};

// Ads
enum class AdStatus { Request, Ready, Complete, Incomplete, Click, FailedShow };
enum class AdPlace { LuckyWheel, ShopCoinAd, ShopGemAd };
struct GameAdEvent : GameMicroEvent {
    GameAdEvent(AdPlace place, AdStatus status) : place(place), status(status) {}
    AdPlace place;
    AdStatus status;
};
template <AdPlace kPlace> struct GameAdAt : GameAdEvent {
    explicit GameAdAt(AdStatus status) : GameAdEvent(kPlace, status) {}
};
struct GameShopCoinAdEvent : GameAdAt<AdPlace::ShopCoinAd> {
    using GameAdAt::GameAdAt;
};
struct GameShopGemAdEvent : GameAdAt<AdPlace::ShopGemAd> {
    using GameAdAt::GameAdAt;
};
struct GameLuckyWheelAdEvent : GameAdAt<AdPlace::LuckyWheel> {
    using GameAdAt::GameAdAt;
};
struct SponsoredAdEvent : DesignEvent {
    using DesignEvent::DesignEvent;
};  // a name from the ad's configuration
struct LoadingScreenADShown : GameMicroEvent {};

// Rewards, social and menus
struct VisitLuckyWheel : GameMicroEvent {};
struct OnReceiveLuckywheelReward : GameMicroEvent {};
struct DailyRewardClaimFunnel : GameMicroEvent {};
struct DailyRewardEvent : DesignEvent {  // "Monthly" or "Weekly"
    DailyRewardEvent(const std::string& type, int claimDay, int rewardSetId, const std::string& packageName)
        : DesignEvent(fmt::format("{}:Day_{}:{}:{}", type, claimDay, rewardSetId, packageName)) {}
};
struct StarterPackPopUpFunnel : GameMicroEvent {};
enum class SocialLink { Telegram, Instagram, Rubika };
struct FreeRewardsEvent : GameMicroEvent {
    explicit FreeRewardsEvent(SocialLink type) : type(type) {}
    SocialLink type;
};
template <SocialLink link> struct FreeRewardFor : FreeRewardsEvent {
    FreeRewardFor() : FreeRewardsEvent(link) {}
};
struct FreeRewardPopupOpened : FreeRewardsEvent {
    using FreeRewardsEvent::FreeRewardsEvent;
};
struct FreeRewardTelegramClicked : FreeRewardFor<SocialLink::Telegram> {};
struct FreeRewardInstaClicked : FreeRewardFor<SocialLink::Instagram> {};
struct FreeRewardRubikaClicked : FreeRewardFor<SocialLink::Rubika> {};
struct FreeRewardTelegramClaimSuccess : FreeRewardFor<SocialLink::Telegram> {};
struct FreeRewardInstaClaimSuccess : FreeRewardFor<SocialLink::Instagram> {};
struct FreeRewardRubikaClaimSuccess : FreeRewardFor<SocialLink::Rubika> {};
/// Two at a time: "BySuggestion", "ByPhoneNumber", "ByZolvaneID" or "ByProfile", then "Total".
struct SocialAddFriend : DesignEvent {
    using DesignEvent::DesignEvent;
};
struct OnSendMessageInChatAfterGame : GameMicroEvent {};  // the first message there
struct OnChangeName : GameMicroEvent {};
struct SendEmote : DesignEvent {
    SendEmote(const std::string& emoteName, const std::string& boughtPlace)
        : DesignEvent(emoteName + ":" + boughtPlace) {}
};
struct ReportReason : DesignEvent {
    using DesignEvent::DesignEvent;
};  // one for each reason of a report
struct VisitReportProblemPage : GameMicroEvent {};
struct ReportProblemSendButtonPressed : GameMicroEvent {};
struct VisitTextTutorialPage : GameMicroEvent {};
struct VisitVideoTutorialPage : GameMicroEvent {};
struct VisitMatchHistoryPage : GameMicroEvent {};
struct VisitInboxPage : GameMicroEvent {};
struct VisitRulesPage : GameMicroEvent {};
struct VisitGiftCodePage : GameMicroEvent {};
struct VisitSettingPage : GameMicroEvent {};
struct VisitLeaderboardPage : GameMicroEvent {};
struct VisitLeaderboardType : DesignEvent {
    using DesignEvent::DesignEvent;
};  // the type's name
struct VisitSocialPage : GameMicroEvent {};
struct OnBackgroundStartupDataUpdated : GameMicroEvent {};  // the HUD shows its data again

// The maker's other games, and the way of new players
struct KethraInstallButtonEvent : DesignEvent {
    explicit KethraInstallButtonEvent(const std::string& targetGame) : DesignEvent("Install_Button:" + targetGame) {}
};
struct KethraAccountLinkingSuccessEvent : DesignEvent {
    KethraAccountLinkingSuccessEvent(const std::string& targetGame, int linkOrder)
        : DesignEvent(fmt::format("SuccessAccountLinking:{}:{}", targetGame, linkOrder)) {}
};
struct KethraChangeLinkEvent : DesignEvent {
    explicit KethraChangeLinkEvent(const std::string& targetGame) : DesignEvent("ChangeLink:" + targetGame) {}
};
struct KethraClaimRewardEvent : DesignEvent {
    KethraClaimRewardEvent() : DesignEvent("ClaimReward") {}
};
struct FtueFunnelEvent : DesignEvent, IDesignAnalyticsValue {
    explicit FtueFunnelEvent(std::string step) : DesignEvent(std::move(step)) {}
    FtueFunnelEvent(std::string step, float value) : DesignEvent(std::move(step)), IDesignAnalyticsValue{true, value} {}
};

}  // namespace analytics
