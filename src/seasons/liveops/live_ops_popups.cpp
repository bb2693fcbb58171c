/*
 * Fills the popups of an event: its page, its tickets and its multipliers. The page keeps a
 * reference to the event's controller, draws itself once in Setup and again whenever the
 * controller raises Changed, and hands button presses back to it. The tickets and multiplier
 * popups get their data in Setup and keep no link to the controller, apart from the callback that
 * opens the ticket introduction.
 */
#include "seasons/liveops/live_ops_popups.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "ui/util/number_text.h"

using namespace engine;
using namespace foundation;

namespace seasons {

using EventPage = Popup_LiveOpsMainPage;
using TicketsPopup = Popup_LiveOpsTickets;
using MultiplierRow = LiveOpsMultiplierSingle;

const TypeOf<Popup_LiveOpsIntroduction> Popup_LiveOpsIntroduction::type{
    "Features.LayerThree.LiveOps.Popup_LiveOpsIntroduction", {Base<Popup_Banner>()}};
// As the initialiser of a static member, this table may name the page's private fields. A table
// outside the class could not.
const TypeOf<Popup_LiveOpsMainPage> Popup_LiveOpsMainPage::type{
    "Features.LayerThree.LiveOps.Popup_LiveOpsMainPage",
    {Base<BasePopup>(), Field("leaderboardGeneral", &EventPage::leaderboardGeneral),
     Field("bannerImage", &EventPage::bannerImage), Field("title", &EventPage::title),
     Field("starCount", &EventPage::starCount), Field("ticketCount", &EventPage::ticketCount),
     Field("entryCostCount", &EventPage::entryCostCount),
     Field("upcomingDescriptionText", &EventPage::upcomingDescriptionText),
     Field("upcomingTimer", &EventPage::upcomingTimer), Field("activeStateFooter", &EventPage::activeStateFooter),
     Field("finishStateFooter", &EventPage::finishStateFooter), Field("counters", &EventPage::counters),
     Field("upcomingStateFooter", &EventPage::upcomingStateFooter),
     Operation("OnClickStartMatchMaking", &EventPage::OnClickStartMatchMaking),
     Operation("OnTicketsButtonPressed", &EventPage::OnTicketsButtonPressed),
     Operation("OnMultiplierButtonPressed", &EventPage::OnMultiplierButtonPressed)}};
const TypeOf<Popup_LiveOpsTickets> Popup_LiveOpsTickets::type{
    "Features.LayerThree.LiveOps.Popup_LiveOpsTickets",
    {Base<BasePopup>(), Field("list", &TicketsPopup::list), Field("linkText", &TicketsPopup::linkText),
     Field("bannerImage", &TicketsPopup::bannerImage), Operation("OpenInstagramURL", &TicketsPopup::OpenInstagramURL),
     Operation("OpenTicketIntroductionPopup", &TicketsPopup::OpenTicketIntroductionPopup)}};
const TypeOf<MultiplierRow> MultiplierRow::type{
    "Features.LayerThree.LiveOps.LiveOpsMultiplierSingle",
    {Field("toggle", &MultiplierRow::toggle), Field("priceAmountText", &MultiplierRow::priceAmountText),
     Field("rewardCoinAmountText", &MultiplierRow::rewardCoinAmountText),
     Field("rewardStarAmountText", &MultiplierRow::rewardStarAmountText),
     Field("multiplierAmountText", &MultiplierRow::multiplierAmountText)}};
const TypeOf<Popup_LiveopsMultiplier> Popup_LiveopsMultiplier::type{
    "Features.LayerThree.LiveOps.Popup_LiveopsMultiplier",
    {Base<BasePopup>(), Field("multiplierScrollContent", &Popup_LiveopsMultiplier::multiplierScrollContent)}};

// `event_` has to be set before ShowState, which returns at once without an event. The star count
// is fetched without waiting, so the page is complete except for a fresh count when this returns.
void Popup_LiveOpsMainPage::Setup(LiveOpsController& event, int tickets) {
    event_ = &event;
    const LiveOpsElement& info = event.Info();
    title->SetText(info.name);
    // U+200E is the left-to-right mark. It keeps the number and the "x" in this order inside
    // right-to-left text.
    entryCostCount->SetText("\u200E" + ui::NumberText(info.entryCost) + "x");
    ticketCount->SetText(ui::NumberText(tickets));
    upcomingDescriptionText->SetText(info.introData.description);
    ShowBannerImage(*bannerImage, info.mainPageData.bannerLink);
    ShowState();
    event.Changed.Add(this, &Popup_LiveOpsMainPage::ShowState);
    GetStarAmount().Forget();
}

// Runs at setup and after each change of the event, and does its work only when the state differs
// from the one on screen.
void Popup_LiveOpsMainPage::ShowState() {
    if (!event_) return;
    const LiveOpsElement& info = event_->Info();
    const LiveOpsState state = info.liveOpsState;
    // The exchange stores the new state and compares the old one. At first `shownState_` is empty
    // and equals no state, so the first call goes on. Later calls with the same state stop here,
    // or else each change would start another countdown or set up the board again. The state must
    // also be stored before UpdateUpcomingTimer starts, because its loop reads it.
    if (std::exchange(shownState_, state) == state) return;
    upcomingStateFooter->SetActive(state == LiveOpsState::Upcoming);
    activeStateFooter->SetActive(state == LiveOpsState::Active);
    finishStateFooter->SetActive(state == LiveOpsState::Finished);
    leaderboardGeneral->GetNode().SetActive(state != LiveOpsState::Upcoming);
    constexpr double kRoomForTimer = 428;
    // The counters move aside only in the active state and go back to 0 in the others, so the
    // value has to be set both ways.
    counters->left = state == LiveOpsState::Active ? kRoomForTimer : 0;
    switch (state) {
    case LiveOpsState::Upcoming: UpdateUpcomingTimer().Forget(); break;
    case LiveOpsState::Active: leaderboardGeneral->Setup(event_->EventBoard()); break;
    case LiveOpsState::Finished:
        // The loader holds its own copy of the reference, so it doesn't depend on `event_`, which
        // OnClickStartMatchMaking empties.
        leaderboardGeneral->SetupRows({event_.Get(), [event = event_](net::WhoWaits) { return event->GetWinners(); }});
        break;
    }
}

Task<> Popup_LiveOpsMainPage::GetStarAmount() {
    const auto show = [this] {
        starCount->SetText(
            ui::NumberText(ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("star")));
    };
    // The stored amount is shown at once. A successful refresh shows it again, and after a failed
    // one this first figure stays.
    show();
    if (co_await ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh()) show();
}

// One day, no hours and 5 minutes give only the day and minute parts, joined by a space. With less
// than a minute left all three are zero and the text is empty.
std::string Popup_LiveOpsMainPage::GetFormattedTimeSpan(TimeLeft left) {
    std::vector<std::string> parts;
    for (auto [amount, key] : {std::pair{left.days, "boards.event.days"},
                               {left.hours, "boards.event.hours"},
                               {left.minutes, "boards.event.minutes"}})
        if (amount > 0) parts.push_back(Texts::Get(key, {ui::NumberText(amount)}));
    return Join(parts, " ");
}

// The loop has two ends: a change of state, through `shownState_`, and the start of matchmaking,
// which empties `event_`. Both are checked after each wait, so the countdown may live up to a
// second longer than its state.
Task<> Popup_LiveOpsMainPage::UpdateUpcomingTimer() {
    while (event_ && shownState_ == LiveOpsState::Upcoming) {
        const DateTime start = Utility::GetDateTime(event_->Info().startTime);
        // The time left is worked out anew from the start time on each pass, so late wake-ups
        // don't add up to an error.
        upcomingTimer->SetText(GetFormattedTimeSpan(TimeLeft::Until(start)));
        co_await RealSeconds(1);
    }
}

void Popup_LiveOpsMainPage::OnClickStartMatchMaking() {
    Close({}, kCloseDelay);
    // The event is taken out of `event_` before it is used. While the popup is still closing, a
    // second press finds null and starts no second matchmaking.
    if (auto event = std::exchange(event_, nullptr)) event->StartMatchmaking();
}

void Popup_LiveOpsMainPage::OnTicketsButtonPressed() {
    if (event_) event_->ShowTicketsPopup();
}

void Popup_LiveOpsMainPage::OnMultiplierButtonPressed() {
    if (event_) event_->ShowMultiplierPopup();
}

// The callback is kept for OpenTicketIntroductionPopup, which calls it without a check, so callers
// have to pass a real one.
void Popup_LiveOpsTickets::Setup(const std::vector<LiveOpsTicketData>& tickets, const TicketsPopupData& data,
                                 Callback<void()> openIntroduction) {
    linkURL_ = data.linkUrl;
    openTicketIntroductionCallback_ = std::move(openIntroduction);
    // An empty text leaves the label as the popup's layout has it. An empty link hides the label's
    // parent, and with it the whole footer entry, whatever the text.
    if (!data.linkText.empty()) linkText->SetText(data.linkText);
    linkText->GetNode().Parent()->SetActive(!linkURL_.empty());
    ShowBannerImage(*bannerImage, data.bannerLinkUrl);
    const auto bind = [](Node& row, const LiveOpsTicketData& ticket, int, Lifetime&) {
        row.At("TicketText").Find<Label>()->SetText(ticket.ticket);
    };
    // The list must exist before Show gives it the tickets. Each row is bound by the label under
    // "TicketText", so the row template needs a node of that name.
    rows_ = ui::MakePooledList<Node, LiveOpsTicketData>(list->Content(), {.rowTemplate = "Event_Ticket", .bind = bind});
    rows_->Show(tickets);
    list->SetState(tickets.empty() ? ui::ListState::Empty : ui::ListState::Rows);
}

void Popup_LiveOpsTickets::OpenInstagramURL() { ApplicationOpenUrlHelper::OpenUrl(linkURL_); }

// Adds one row for each option. Both currencies must be in the winner package, as their amounts
// are factors in each row; if one is missing, the popup logs an error and stays without rows. The
// names are compared exactly, including case.
void Popup_LiveopsMultiplier::Setup(const std::vector<LiveOpsCoefficientsData>& coefs,
                                    const MatchTypeData& matchTypeData) {
    const PackageItem* coin = matchTypeData.winnerPackage.GetItemByCurrencyName("Coin");
    const PackageItem* star = matchTypeData.winnerPackage.GetItemByCurrencyName("star");
    if (!coin || !star) return errorLog("Winner package items could not be found");
    for (auto& option : coefs) {
        // One factor is widened first, so that the product is computed in 64 bits and can't
        // overflow an int.
        const std::int64_t price = std::int64_t(option.cost) * matchTypeData.entryCost;
        auto& row = Templates::Build<MultiplierRow>(multiplierScrollContent->GetNode());
        row.priceAmountText->SetText(ui::NumberText(price));
        // The coins shown include the price. With an entry cost of 100, an option of cost 2 and
        // reward 3, and 180 coins in the package, the price is 200 and this shows 200 + 3 * 180 =
        // 740.
        row.rewardCoinAmountText->SetText(ui::NumberText(price + std::int64_t(option.reward) * coin->amount));
        row.rewardStarAmountText->SetText(ui::NumberText(std::int64_t(option.specialCurrency) * star->amount));
        row.multiplierAmountText->SetText("\u200Ex" + ui::NumberText(option.coefficientMultiplier));
        row.toggle->group = multiplierScrollContent;
        // The id is copied, since the handler outlives the loop. Only switching on is recorded:
        // the toggle that goes off must not wipe the choice of the one that came on. Until a
        // toggle reports itself on, the choice stays 0.
        row.toggle->changed.Add(this, [this, id = option.id](bool on) {
            if (on) currentSelectedCoef_ = id;
        });
    }
}

}  // namespace seasons
