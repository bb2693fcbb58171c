/*
 * Finds out what became of purchases that are paid on a page in the browser. A link back to the
 * game goes to NoteReturn. When the game loses focus the holdings are noted, and when it regains
 * it the records that were let go are looked at in turn. mayBePaid_ holds the ids that still await
 * a look, returned_ those whose link has come back. The records are reached through a plain
 * pointer and must outlive this object.
 */
#include "shop/payment/verification/pay_page_road.h"

#include "engine/app/app.h"
#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "foundation/util/utility.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "shop/payment/verification/wallet_road.h"
#include "ui/links/deep_link_manager.h"

namespace shop::payment {

using enum SaleOutcome;
using Road = PurchaseRecord::Road;

// Counted from begunAt, 86400 in all. An older record is dropped without another question, unless
// its payment is already noted as made.
static constexpr std::int64_t kLifeOfPayPage = 24 * 60 * 60;  // seconds

PayPageRoad::PayPageRoad(UnfinishedPurchases& records) : records_(&records) {
    engine::App::focused.Add(this, [this](bool isFocused) {
        if (isFocused)
            LookAtPages();
        else
            NoteHoldings();
    });
    engine::Device::linkOpened.Add(this, [this](std::string link) {
        if (const auto back = billing::ReadPayPageReturn(link)) NoteReturn(back->purchaseId, back->isPaid);
    });
    // The older shop's pages lead back by links of the game.
    for (auto page : {ui::DeepLinkType::ZarinpalShop, ui::DeepLinkType::FallbackMarket})
        ui::DeepLinkManager::Get().Serve(page, {this, [this](const ui::DeepLink& link) {
                                                    const std::string status = link.Value("purchase");
                                                    NoteReturn(link.Value("id"),
                                                               engine::EqualsIgnoringCase(status, "ok"));
                                                }});
}

// Brings the record with this id up to date, if there is one. The event at the end is raised for
// an unknown id as well.
void PayPageRoad::NoteReturn(const std::string& id, bool isPaid) {
    for (auto& record : records_->On(Road::PayPage)) {
        if (record->GetNote().id != id) continue;
        // Remembered for an unpaid return, too: it lets FindOut answer NotMade where it could
        // otherwise say no more than PageLeft.
        returned_.insert(id);
        if (record->IsBeingPaid()) break;  // whoever has opened the page hears it, too
        // Stored even if the record has not been let go, so that FindOut later answers Made
        // whatever the wallet shows.
        if (isPaid) records_->Update(*record, Made);
        if (!record->IsLetGo()) break;
        if (isPaid) {
            records_->Announce(*record);
        } else {
            record->Withdraw();
            records_->Remove(*record);
        }
        break;
    }
    // Comes last, so that listeners find the records already updated.
    returned.Raise(id, isPaid);
}

// Asks the record's own check if it is still alive, or else compares the wallet. A gift is not
// looked for in the buyer's wallet and stays Unclear without such a check.
engine::Task<SaleOutcome> PayPageRoad::FindOut(PurchaseRecord& record) {
    SaleOutcome found = Unclear;
    if (record.isDelivered.Alive()) {
        if (const auto isDelivered = co_await record.isDelivered()) found = OutcomeOf(*isDelivered);
    } else if (!record.IsGift()) {
        found = co_await records_->wallet->FindOut(record);
    }
    if (found == Made || record.GetNote().outcome == Made) co_return Made;
    if (returned_.contains(record.GetNote().id)) co_return NotMade;
    // The page never led back, so the player may still pay there. NotMade is therefore weakened to
    // PageLeft, and Unclear becomes PageUnclear.
    co_return found == NotMade ? PageLeft : PageUnclear;
}

/// What has changed while the player was in the game is no payment in the browser.
void PayPageRoad::NoteHoldings() {
    // A record that awaits its look keeps its earlier holdings. New ones would already include a
    // payment that has just arrived and so hide it.
    for (auto& record : records_->On(Road::PayPage))
        if (record->IsLetGo() && !mayBePaid_.contains(record->GetNote().id)) record->CompareWith(KnownHoldings());
}

void PayPageRoad::LookAtPages() {
    for (auto& record : records_->On(Road::PayPage))
        if (record->IsLetGo()) mayBePaid_.insert(record->GetNote().id);
    // One round at a time. An id that the running round has already passed stays in mayBePaid_
    // until the focus returns again.
    if (!looking_ || looking_->Done()) looking_ = LookAtEachPage();
}

/// One after the other, and after a purchase that is being made: what has arrived is taken for one payment only.
engine::Task<> PayPageRoad::LookAtEachPage() {
    while (foundation::ServiceLocator::Find<PaymentSystem>().IsPurchasing())
        co_await engine::NextFrame();
    for (auto& record : records_->On(Road::PayPage)) {
        // The round waits between records, so one may be gone when its turn comes.
        if (!record || !mayBePaid_.contains(record->GetNote().id)) continue;
        // A copy, because the record may not survive being announced or removed, and the id is
        // needed below.
        const std::string id = record->GetNote().id;
        if (record->GetNote().outcome == Made)
            records_->Announce(*record);
        else if (foundation::Utility::GetCurrentUnixTime() - record->GetNote().begunAt > kLifeOfPayPage)
            records_->Remove(*record);
        else
            co_await LookAtPage(*record).Finished();
        // Done whatever the look has found, so that NoteHoldings may take new holdings for this
        // record again.
        mayBePaid_.erase(id);
    }
}

engine::Task<> PayPageRoad::LookAtPage(PurchaseRecord& record) {
    // The record is updated only when the answer is Made; with any other it stays as it is for a
    // later look.
    if (co_await FindOut(record) == Made && records_->Update(record, Made)) records_->Announce(record);
}

}  // namespace shop::payment
