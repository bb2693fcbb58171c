#pragma once
#include "engine/kernel/callback.h"

namespace ui {

/// Messages that every feature uses. Their texts are in the table toast_messages.
enum class ToastKey {
    None,
    OperationFailed,
    ServerConnectionError,
    ServerCommunicationError,
    DataFetchError,
    UserDataUpdateFailed,
    PleaseTryAgainLater,
    FeatureComingSoon,
    FriendRequestSent,
    FriendRequestReceived,
    FriendRequestAccepted,
    AlreadyFriends,
    NotFriends,
    PinLimitReached,
    ZolvaneIdCopied,
    ClanJoinRequestAccepted,
    ClanJoinRequestRejected,
    ClanIdCopied,
    ClanIdEmpty,
    ClanNotFound,
    ClanTagNotFound,
    GroupUpdateFailed,
    SupportReportSent,
    ReportWillBeReviewed,
    SupporterIdFormatHint,
    SupporterUnderReview,
    StickerBuyFromShop,
    StickerGetFromShop,
    SpectatorModeUnavailable,
    HoldButtonHint,
    MobileAlreadyRegistered,
    EmailRegistered,
    MobileRegistered,
};

enum class TriggerPlace {
    Default,     // never shown
    MetaLoaded,  // when the home scene has loaded
    Instantly,
};
enum class ToastPosition { Top, Down };
using ApprovalTriggerPlace = TriggerPlace;

struct ToastModel {
    std::string text;
    float duration = 3;  // seconds
    TriggerPlace triggerPlace = TriggerPlace::Instantly;
    ToastPosition toastPosition = ToastPosition::Top;
    engine::Callback<void()> agreedAction;  // optional: gives the toast a button
};

}  // namespace ui
