/*
 * Shows how joining, leaving, kicking, transferring ownership and disbanding have ended. Each
 * presenter binds a success and a failure listener in OnCreate, and control comes in only through
 * those notifiers. Joining, leaving and disbanding change which clan the player is in, so they
 * reload it; kicking and transferring only close the popups and refresh the page. Most failures go
 * straight to PresentFailure, while a failed leave is first sorted by its kind. The presenters
 * hold no state of their own.
 */
#include "engine/device/texts.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/data/setupers.h"
#include "social/clans/screens/common/screen_flows.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/popups/popup_message.h"

using namespace engine;

// These presenters lie on the clan page. Each finishes on the screen an action that a detail screen has started.
// The page opens and closes the chat on UserClanState, which those who leave raise at once, since the reload may fail.
namespace social::clans {

// Tells two kinds of success apart, since not every successful request makes the player a member.
class ClanJoinPresenter final : public Component {
public:
    static const TypeOf<ClanJoinPresenter> type;
    void OnCreate() override {
        Notifier<ClanJoinSucceedNotifier>().RegisterListener(this, &ClanJoinPresenter::ShowSuccess);
        Notifier<ClanJoinFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        ClanMessages().Present(result.kind);
        // With JoinedToClanSucceed there is a new clan to load. With another kind, the clan held
        // has not changed, so nothing is reloaded and it is enough to take the overlay down.
        if (result.kind == SucceedKind::JoinedToClanSucceed)
            ReloadClanAndClosePopups(*this).Forget();
        else
            HideOverlay();
    }
};
const TypeOf<ClanJoinPresenter> ClanJoinPresenter::type{"Features.Clan.ClanJoinPresenter", {}};

/// Offers the last member of a clan to disband it.
class Popup_LeaderLeaveClanMessage final : public ui::BasePopup {
public:
    static const TypeOf<Popup_LeaderLeaveClanMessage> type;
    void Setup(Callback<void()> confirmAction) {
        // The handler keeps its own copy of the action, so the caller's may be gone by the time of
        // the click.
        button->SetClick(this, [confirmAction] { confirmAction(); });
    }

private:
    Ref<Button> button;
};
const TypeOf<Popup_LeaderLeaveClanMessage> Popup_LeaderLeaveClanMessage::type{
    "Features.Clan.Popup_LeaderLeaveClanMessage",
    {Base<ui::BasePopup>(), Field("button", &Popup_LeaderLeaveClanMessage::button)}};

// Handles a leave that may be refused: two of the refusals lead the player on to another step
// instead of a plain error message.
class ClanLeaveMemberPresenter final : public Component {
public:
    static const TypeOf<ClanLeaveMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanLeaveSucceedNotifier>().RegisterListener(this, &ClanLeaveMemberPresenter::ShowSuccess);
        Notifier<ClanLeaveFailureNotifier>().RegisterListener(this, &ClanLeaveMemberPresenter::ShowFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        // Comes before the reload is started, so listeners learn of the loss whatever the reload
        // brings.
        ClanDataGetterRequesterService::Get().AnnounceNoClan();
        ClanMessages().Present(result.kind);
        ReloadClanAndClosePopups(*this).Forget();
    }

    void ShowFailure(const ClanActionFailureResult& failure) {
        // Whatever the kind, the request is over. Taken down later, the overlay would stay up
        // after the early returns below.
        HideOverlay();
        if (failure.kind == FailureKind::LastMemberInClanError) return OfferToDisband();
        if (failure.kind == FailureKind::LeaderLeaveError) return RemindToTransferOwnership();
        ClanMessages().Present(failure.kind);
    }

    static void OfferToDisband() {
        auto* offer = foundation::Popups().OpenPopup<Popup_LeaderLeaveClanMessage>();
        // Without a popup there is nothing to confirm, and the clan is left as it was.
        if (!offer) return;
        offer->Setup([] {
            // ShowFailure has hidden the overlay, so disbanding raises it anew before its own
            // request.
            ShowOverlay();
            Actor<ClanDisbander>().DisbandClan();
        });
    }

    static void RemindToTransferOwnership() {
        // Only informs: the confirm action is empty, and the player has to start the transfer from
        // elsewhere.
        ui::Popup_Message::Show({.Title = Texts::Get("clans.leave.reminder_title"),
                                 .Content = Texts::Get("clans.leave.reminder"),
                                 .ConfirmButtonTitle = Texts::Get("clans.ok"),
                                 .ConfirmButtonAction = [] {}});
    }
};
const TypeOf<ClanLeaveMemberPresenter> ClanLeaveMemberPresenter::type{"Features.Clan.ClanLeaveMemberPresenter", {}};

// The player's own membership is untouched by a kick, so no UserClanState is announced here and
// the page is simply refreshed.
class ClanKickMemberPresenter final : public Component {
public:
    static const TypeOf<ClanKickMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanKickMemberSucceedNotifier>().RegisterListener(this, &ClanKickMemberPresenter::ShowSuccess);
        Notifier<ClanKickMemberFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        HideOverlay();
        // Closes the popups before the message is presented, so that closing them cannot take the
        // message away too.
        foundation::Popups().CloseAllPopups();
        ClanMessages().Present(result.kind);
        RequestPageRefresh();
    }
};
const TypeOf<ClanKickMemberPresenter> ClanKickMemberPresenter::type{"Features.Clan.ClanKickMemberPresenter", {}};

// Afterwards the player is still in the clan but with another role, so what depends on the role
// has to be set up again.
class ClanTransferOwnershipMemberPresenter final : public Component {
public:
    static const TypeOf<ClanTransferOwnershipMemberPresenter> type;
    void OnCreate() override {
        Notifier<ClanMemberTransferOwnershipSucceedNotifier>().RegisterListener(
            this, &ClanTransferOwnershipMemberPresenter::ShowSuccess);
        Notifier<ClanMemberTransferOwnershipFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    void ShowSuccess(const ClanActionSucceedResult& result) {
        HideOverlay();
        foundation::Popups().CloseAllPopups();
        // Hands out the clan data anew once the popups are gone, and before the page is asked to
        // refresh.
        Setuper<ClanMainClanDataSetupper>().Setup();
        ClanMessages().Present(result.kind);
        RequestPageRefresh();  // the join requests are no longer the player's
    }
};
const TypeOf<ClanTransferOwnershipMemberPresenter> ClanTransferOwnershipMemberPresenter::type{
    "Features.Clan.ClanTransferOwnershipMemberPresenter", {}};

// The one presenter here whose success handler is a coroutine, because its message has to wait for
// the reload.
class ClanDisbandClanPresenter final : public Component {
public:
    static const TypeOf<ClanDisbandClanPresenter> type;
    void OnCreate() override {
        // Only the kind is passed on. The result is a reference that need not outlive the
        // notification, while ShowSuccess goes on after its first wait with a copy of its own.
        Notifier<ClanDisbandSucceedNotifier>().RegisterListener(
            this, [this](const ClanActionSucceedResult& result) { ShowSuccess(result.kind).Forget(); });
        Notifier<ClanDisbandFailureNotifier>().RegisterListener(this, &PresentFailure);
    }

private:
    Task<> ShowSuccess(SucceedKind kind) {
        ClanDataGetterRequesterService::Get().AnnounceNoClan();
        // Awaited, unlike after joining or leaving: the message appears when the reload has
        // finished and the popups are closed.
        co_await ReloadClanAndClosePopups(*this);
        ClanMessages().Present(kind);
    }
};
const TypeOf<ClanDisbandClanPresenter> ClanDisbandClanPresenter::type{"Features.Clan.ClanDisbandClanPresenter", {}};

}  // namespace social::clans
