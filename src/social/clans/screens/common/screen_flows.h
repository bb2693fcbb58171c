#pragma once
#include "engine/kernel/task.h"
#include "social/clans/screens/common/clan_message_presenter_service.h"
#include "ui/popups/belongings.h"
#include "ui/popups/dialog_popup.h"

// The steps that the clan screens share. Tasks end with the presenter that they are given.
namespace social::clans {

inline ClanMessagePresenterService& ClanMessages() { return ClanMessagePresenterService::Get(); }

/// A screen covers itself when it starts an action; the presenter that hears the outcome uncovers it.
void ShowOverlay();
void HideOverlay();
/// Hides the overlay, and tells why the action has failed.
void PresentFailure(const ClanActionFailureResult& failure);
/// The same, but a text of the server is shown as a toast.
void PresentFailureWithServerText(const ClanActionFailureResult& failure);

/// What is open about the own clan belongs to it (ui::Belongings).
inline constexpr auto kOwnClan = "own clan";
template <class P> P* OpenOfClan() {
    P* popup = foundation::Popups().OpenPopup<P>();
    if (popup) ui::Belongings::Get().Add(kOwnClan, *popup);
    return popup;
}

/// Loads the clan anew behind the overlay.
engine::Task<> ReloadClan();
/// The same, then closes all popups however the load has ended.
engine::Task<> ReloadClanAndClosePopups(engine::Object& presenter);
/// After a purchase: the wallet, the message, the clan. A wallet that can't be fetched stops nothing.
engine::Task<> RefreshWalletAndClan(engine::Object& presenter, SucceedKind kind);
/// Lets the clan page catch up in the background.
void RequestPageRefresh();

/// Asks yes or no, and does the confirm button's action on a yes.
void Confirm(ui::DialogDto question);
void OpenGuide(const std::string& infoText);
/// Does nothing while the server's texts have not arrived.
template <class UIData> void OpenGuide(const std::optional<UIData>& uiData) {
    if (uiData) OpenGuide(uiData->InfoText);
}

/// In whole days, else whole hours, else whole minutes.
std::string RemainingTimeText(TimeSpan remaining);
/// Until the tag expires; in the penalty time, until it is released.
TimeSpan TimeLeftOf(const ClanTagData& tag, TagState state);

}  // namespace social::clans
