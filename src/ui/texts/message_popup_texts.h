/*
 * Lists the texts of the message popups as compile-time constants that carry nothing but their own
 * name. The macro T writes each name once and uses it both as the identifier and as the string
 * inside. Key turns that string into a key of the string tables, and the conversion to std::string
 * looks the key up at the moment of use. Renaming a constant therefore changes its key too, and
 * the string tables have to follow.
 */
#pragma once
#include "ui/texts/localized_text.h"

namespace ui {

/// A text of the message popups. Its key follows from its name: title_gameIsDown is
/// "Global.Popup.Messages.Title.GameIsDown".
struct PopupText {
    // For the constants below this points at the literal that the macro makes from the identifier,
    // so it lasts as long as the program and nobody frees it. It must not be null, because Key
    // reads up to the terminating zero.
    const char* name;
    // Each underscore starts a new part, and only the first letter of a part is raised. So
    // title_exit_spectator gives "Global.Popup.Messages.Title.Exit.Spectator", while
    // title_microphonepermission ends in "Title.Microphonepermission". Names that differ only in
    // the case of a part's first letter share a key. An empty name gives the bare prefix without a
    // dot.
    std::string Key() const;
    // Being implicit, this lets a constant stand wherever a std::string is expected. The lookup
    // runs anew at each conversion, so a string stored from it keeps the words it got then, while
    // the constant itself can be converted again later.
    operator std::string() const { return engine::Texts::Get(Key()); }
};

/// What Popup_Message has to say, by occasion.
struct MessagePopupTitleAndContentContainer {
    // clang-format off
#define T(name) static constexpr PopupText name{#name};
    // An entry such as T(title_Logout) expands to a complete declaration with its own semicolon,
    // so entries need no separator and may share a line. The part before the first underscore
    // becomes the group in the key: CancelButtonTitle_ and cancelButtonTitle_ both lead to
    // "CancelButtonTitle", and title_notEnoughCoinConfirmButtontitle is found under "Title".
    // Digits pass through unchanged, so message_ReferralDescription2 has a key of its own. The
    // macro is undefined after the list, which keeps its short name out of the files that include
    // this header.
    T(message_ChatDeleteSelectedConfirmation)
    T(title_SocketDisconnectInMatchMaking) T(message_SocketDisconnectInMatchMaking)
    T(title_gameIsDown) T(message_gameIsDown) T(confirmButton_gameIsDown)
    T(title_internetIsntConnected) T(message_internetIsntConnected)
    T(title_ShopPurchase)
    T(message_ShopPurchaseSuccessful)
    T(message_ShopPurchaseFailed)
    T(title_StopMatchmaking) T(message_StopMatchmaking)
    T(title_microphonepermission) T(message_microphonepermission)
    T(title_DataError) T(message_DataError) T(confirmButtonTitle_DataError)
    T(title_ForceUpdate) T(message_ForceUpdate) T(confirmButtonTitle_ForceUpdate)
    T(title_UnknownErrorInRejoin) T(message_UnknownErrorInRejoin)
    T(title_GiftCode) T(message_GiftCode)
    T(title_ChangeProfileNameError) T(message_ChangeProfileNameError)
    T(title_matchTerminate) T(message_matchTerminate)
    T(title_matchCancelled) T(message_matchCancelled)
    T(title_matchNotSetup) T(message_matchNotSetup)
    T(title_MatchmakingTookTooLong) T(message_MatchmakingTookTooLong)
    T(title_ExitApp) T(message_ExitApp) T(confirmButtonTitle_ExitApp) T(cancelButtonTitle_ExitApp)
    T(title_leaderboardInformation) T(message_leaderboardInformation)
    T(title_notEnoughCredits) T(message_notEnoughCredits) T(title_notEnoughCreditsConfirmButtontitle)
    T(title_notEnoughCoin) T(message_notEnoughCoin) T(title_notEnoughCoinConfirmButtontitle)
    T(title_notEnoughGem) T(message_notEnoughGem) T(title_notEnoughGemConfirmButtontitle)
    T(title_exitMatch) T(message_exitMatch)
    T(title_AdRewardNotClaimedProperly) T(message_AdRewardNotClaimedProperly)
    T(title_AdNotAvailable) T(message_AdNotAvailable)
    T(title_AdShowingNotAllowed) T(message_AdShowingNotAllowed)
    T(title_AdWatchFailGenerally) T(message_AdWatchFailGenerally)
    T(title_AdWatchedSuccessfully) T(message_AdWatchedSuccessfully)
    T(title_AdNotSeenCompletely) T(message_AdNotSeenCompletely)
    T(message_YouAreBlockedAsAGod)
    T(title_YouAreBlocked) T(message_YouAreBlocked)
    T(title_ServerNotAvailable) T(message_ServerNotAvailable)
    T(title_YourFeedbackSuccessfullySent) T(message_YourFeedbackSuccessfullySent)
    T(title_YourFeedbackFailedToSend) T(message_YourFeedbackFailedToSend)
    T(title_SignupError) T(message_SignupError) T(title_SignupErrorConfirmButtontitle)
    T(title_SigninError) T(message_SigninError)
    T(message_mobileNotFound)
    T(title_VerifyOTPExpired) T(message_verifyOTPExpired) T(buttonTitle_verifyOTPExpired)
    T(detailsHeader_ChangeLog)
    T(detailsHeader_MaintenanceReason)
    T(title_ServerUpdating) T(message_ServerUpdating)
    T(title_HaveNewUpdate) T(message_HaveNewUpdate) T(confirmButtonTitle_HaveNewUpdate) T(cancelButtonTitle_HaveNewUpdate)
    T(title_CommonConfigGetFailed) T(message_CommonConfigGetFailed) T(confirmButtonTitle_CommonConfigGetFailed)
        T(CancelButtonTitle_CommonConfigGetFailed)
    T(title_Logout) T(message_Logout) T(confirmButtonTitle_Logout) T(cancelButtonTitle_Logout)
    T(title_AuthenticationFailed) T(message_AuthenticationFailed) T(confirmButtonTitle_AuthenticationFailed)
        T(CancelButtonTitle_AuthenticationFailed)
    T(title_ClaimPackage) T(message_ClaimPackage) T(confirmButtonTitle_ClaimPackage)
    T(title_MatchNotAllowedToPlay) T(message_MatchNotAllowedToPlay) T(confirmButtonTitle_MatchNotAllowedToPlay)
    T(title_MatchTerminatedServerResponseError) T(message_MatchTerminatedServerResponseError)
    T(title_AlreadyHaveThisAvatarOrSticker) T(message_AlreadyHaveThisAvatarOrSticker)
    T(title_ReferralRequestError) T(message_ReferralRequestError)
    T(title_ReferralHint) T(message_ReferralHint)
    T(message_ReferralDescription)
    T(message_ReferralDescription2)
    T(title_ReferralDeepLink) T(message_ReferralDeepLink)
    T(title_FailedToConnectToServer) T(message_FailedToConnectToServer)
    T(message_OccasionalTimeEnded)
    T(message_FriendlyMatchDescription)
    T(message_FriendlyMatchDescription2)
    T(message_FriendlyMatchDescription3)
    T(message_ShareSpectatorDescription)
    T(message_ShareSpectatorDescription2)
    T(message_ShareSpectatorDescription3)
    T(title_AlreadyInGame) T(message_AlreadyInGame)
    T(title_LobbyNotFound) T(message_LobbyNotFound)
    T(title_LobbyConnectionProblem) T(message_LobbyConnectionProblem)
    T(title_LobbyIsFull) T(message_LobbyIsFull)
    T(title_LimitedOfferInfo) T(message_LimitedOfferInfo)
    T(title_playerUsageLimit) T(message_playerUsageLimit)
    T(title_outOfStock) T(message_outOfStock)
    T(title_packageNotYetReleased) T(message_packageNotYetReleased)
    T(title_packageIsExpired) T(message_packageIsExpired)
    T(title_GameModeHint) T(message_GameModeHint)
    T(title_exit_spectator) T(message_exit_spectator)
    T(title_supporterReport) T(message_supporterReport)
    T(title_supporterDiscad) T(message_supporterDiscard)
    T(message_emailAlreadyInUsed)
    T(message_mobileAlreadyInUsed)
    T(message_verifyOTPInvalid)
    T(title_ChatDelete) T(confirmButtonTitle_ChatDelete) T(cancelButtonTitle_ChatDelete)
    T(message_ChatDeleteConfirmation)
    T(message_ChatDeleteSucceeded)
    T(message_ChatDeleteFailed)
    T(title_phoneNumberRequired) T(message_phoneNumberRequired)
#undef T
    // clang-format on
};

}  // namespace ui
