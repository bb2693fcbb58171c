#pragma once
#include "engine/view/button.h"
#include "engine/view/canvas.h"
#include "engine/view/graphics.h"
#include "foundation/services/game_events.h"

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

enum class TriggerPlace { Default, MetaLoaded, Instantly };  // never; when the home screen has loaded; now
enum class ToastPosition { Top, Down };
using ApprovalTriggerPlace = TriggerPlace;

struct ToastModel {
    std::string text;
    float duration = 3;  // seconds
    TriggerPlace triggerPlace = TriggerPlace::Instantly;
    ToastPosition toastPosition = ToastPosition::Top;
    engine::Callback<void()> agreedAction;  // with one, the toast has a button for it
};

/// Short messages at the top of the screen, which fade by themselves and are in nobody's way. Features write
/// `ui::Toast(ToastKey::FriendRequestSent);`
class ToastController final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    ToastController();
    void FireToast(const std::string& text, float duration = 3, TriggerPlace triggerPlace = TriggerPlace::Instantly) {
        Fire({text, duration, triggerPlace});
    }
    /// `args` stand in for {0}, {1} ... of the key's text.
    void FireToast(ToastKey key, const std::vector<std::string>& args, float duration = 3,
                   TriggerPlace triggerPlace = TriggerPlace::Instantly);
    void FireToast(ToastKey key, float duration = 3, TriggerPlace triggerPlace = TriggerPlace::Instantly) {
        FireToast(key, {}, duration, triggerPlace);
    }
    /// With a button to agree.
    void FireApprovalToast(const std::string& text, engine::Callback<void()> agreedAction, float duration,
                           ApprovalTriggerPlace triggerPlace) {
        Fire({text, duration, triggerPlace, ToastPosition::Top, std::move(agreedAction)});
    }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    void Fire(ToastModel toast);
    std::vector<ToastModel> metaLoadedQueue;  // shown when the player comes home
};
using ApprovalToastController = ToastController;

inline void Toast(ToastKey key, const std::vector<std::string>& args = {}, float duration = 3) {
    foundation::ServiceLocator::Find<ToastController>().FireToast(key, args, duration);
}
inline void Toast(const std::string& text, float duration = 3) {
    foundation::ServiceLocator::Find<ToastController>().FireToast(text, duration);
}

/// The canvas over all others in which toasts appear, one below the other. It stays when the scene changes.
class ToastsParent final : public engine::Component {
public:
    static const engine::TypeOf<ToastsParent> type;
    static ToastsParent& Get();  // made at the first toast
    void Show(const ToastModel& toast);

private:
    engine::Ref<engine::Node> container;
};

/// One toast.
class ToastItem final : public engine::Component {
public:
    static const engine::TypeOf<ToastItem> type;
    void Setup(const ToastModel& toast);
    void Close();
    void OnButtonClick();

private:
    engine::Task<> Show(float duration);
    engine::Ref<engine::Label> text;
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Button> agreedButton;
    engine::Callback<void()> agreedAction;
};

/// A text with line breaks, so that no line has more than `length` letters as far as its words allow.
std::string BreakLines(const std::string& text, int length);

}  // namespace ui
