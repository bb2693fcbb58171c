/*
 * Holds the steps that clan screens share around a server action: covering the screen, reloading,
 * telling the outcome and asking for consent. The reload flows build on each other:
 * RefreshWalletAndClan awaits ReloadClanAndClosePopups, which awaits ReloadClan, and that one
 * takes the overlay down at its end. A failed load isn't passed on to the caller; it only leads to
 * a request for a page refresh.
 */
#include "social/clans/screens/common/screen_flows.h"

#include "engine/device/texts.h"
#include "rewards/result/wallet_refresh.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/meta_page_refresh_scheduler.h"
#include "ui/popups/popup_guide.h"
#include "ui/popups/popup_message.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social::clans {

void ShowOverlay() { foundation::ServiceLocator::Find<ui::LoadingOverlay>().StartShowingLoadingOverlay(""); }

void HideOverlay() { foundation::ServiceLocator::Find<ui::LoadingOverlay>().StopShowingLoadingOverlay(); }

void PresentFailure(const ClanActionFailureResult& failure) {
    HideOverlay();
    ClanMessages().Present(failure);
    RequestPageRefresh();  // another phone may have been faster
}

void PresentFailureWithServerText(const ClanActionFailureResult& failure) {
    HideOverlay();
    ClanMessages().PresentWithServerText(failure);
    RequestPageRefresh();
}

Task<> ReloadClan() {
    ShowOverlay();
    const ClanLoadResult result = co_await ClanDataGetterRequesterService::Get().LoadClan();
    if (result == ClanLoadResult::Failed) RequestPageRefresh();
    HideOverlay();
}

Task<> ReloadClanAndClosePopups(Object&) {
    co_await ReloadClan();
    foundation::Popups().CloseAllClosablePopup();
}

Task<> RefreshWalletAndClan(Object& presenter, SucceedKind kind) {
    ShowOverlay();
    co_await rewards::RefreshWalletAndHud();
    // The overlay is still up here, since it is hidden only at the end of ReloadClan.
    ClanMessages().Present(kind);
    co_await ReloadClanAndClosePopups(presenter);
}

void RequestPageRefresh() {
    // Without a scheduler instance the request is dropped.
    if (auto& scheduler = ui::MetaPageRefreshScheduler::Instance) scheduler->RequestRefresh(ui::GamePages::CLAN);
}

void Confirm(ui::DialogDto question) {
    // The titles and the cancel action that a caller has set are overwritten; the rest of the
    // question is kept.
    question.ConfirmButtonTitle = Texts::Get("clans.yes");
    question.CancelButtonTitle = Texts::Get("clans.no");
    question.CancelButtonAction = [] {};
    ui::Belongings::Get().Add(kOwnClan, ui::Popup_Message::Show(question));
}

void OpenGuide(const std::string& infoText) {
    if (auto* guide = foundation::Popups().OpenPopup<ui::Popup_Guide>())
        guide->Setup({.Title = Texts::Get("clans.guide"), .Content = infoText});
}

std::string RemainingTimeText(TimeSpan remaining) {
    using namespace std::chrono;
    const auto text = [](const char* key, auto time) { return Texts::Get(key, {ui::NumberText(time.count())}); };
    // Rounds down within the largest unit that fits: 47 hours give 1 day, 90 minutes give 1 hour,
    // 59 seconds give 0 minutes.
    if (remaining >= days(1)) return text("clans.time.days", floor<days>(remaining));
    if (remaining >= hours(1)) return text("clans.time.hours", floor<hours>(remaining));
    // Time that has run out counts as zero, so 5 minutes past the end still reads as 0 minutes.
    return text("clans.time.minutes", floor<minutes>(std::max(remaining, TimeSpan())));
}

TimeSpan TimeLeftOf(const ClanTagData& tag, TagState state) {
    // Negative once the date has passed.
    return (state == TagState::InPenaltyTime ? tag.tagReservationEndDate : tag.tagExpirationDate) - ClanTimeNow();
}

}  // namespace social::clans
