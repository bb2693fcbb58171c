/*
 * Fetches the player's holdings and writes them to the wallet and the stored data. Requests pass
 * through Fetch, which numbers them so that a late answer does not replace a newer list. When the
 * server could not be asked, Refresh starts CatchUp, which tries again with pauses.
 * PropagateResponse takes in a list that came with another answer, and Store does the writing for
 * both ways.
 */
#include "inventory/wallet/wallet_data_getter_request_service.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/date_time.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"
#include "inventory/assets/inventory_container.h"
#include "net/http/price_was_refused.h"

namespace inventory {
namespace {

using engine::Json;

std::vector<std::string> ImagesOf(const WalletDataGetterResponse& holdings, CurrencyType type) {
    std::vector<std::string> images;
    for (auto& holding : holdings)
        if (holding.Type == type && !holding.ImageID.empty()) images.push_back(holding.ImageID);
    return images;
}

using EndsOfAvatars = std::map<std::string, std::optional<foundation::DateTime>>;

/// When the player loses each avatar; never for one that is owned for good. Of two loans the later end counts.
EndsOfAvatars EndsIn(const WalletDataGetterResponse& holdings) {
    EndsOfAvatars ends;
    for (auto& holding : holdings) {
        if (holding.Type != CurrencyType::Avatar || holding.ImageID.empty()) continue;
        const auto end = foundation::ParseDateTime(holding.expires_at);
        // A blank end means owned for good and goes on as nullopt. Text that is no date must not
        // pass for that, so the holding is skipped.
        if (!end && !engine::IsBlank(holding.expires_at)) {
            foundation::LogWarning("the loan of avatar {} ends at no date: {}", holding.ImageID, holding.expires_at);
            continue;
        }
        const auto [known, isFirst] = ends.emplace(holding.ImageID, end);
        // emplace keeps the first entry, so a second holding of the avatar is merged here. Ends of
        // 3 May and 9 May give 9 May; a date and a blank end give nullopt, in either order.
        if (!isFirst) known->second = end && known->second ? std::max(end, known->second) : std::nullopt;
    }
    return ends;
}

/// Brings the stored loans up to date. One that the server no longer lists stays until its end is announced.
void StoreLoans(const WalletDataGetterResponse& holdings) {
    const Json& stored = foundation::Data<foundation::AvatarWithExpirationInventory>();
    Json::List loans = stored.IsList() ? stored.Items() : Json::List();
    const EndsOfAvatars ends = EndsIn(holdings);
    // Each avatar in `ends` loses its stored loan, and only those with a date get one back. An
    // avatar that was lent and is now owned for good thus drops out of the loans.
    std::erase_if(loans, [&](const Json& loan) { return ends.contains(loan.Get("avatarId", "")); });
    for (auto& [avatar, end] : ends)
        if (end) loans.push_back({{"avatarId", avatar}, {"expiresAt", foundation::FormatDateTime(*end)}});
    foundation::SetData<foundation::AvatarWithExpirationInventory>(Json(loans));
}

}  // namespace

void WalletFetchProvider::NoteFetched() { *fetchedAt_ = engine::Loop::Get().real.now; }

bool WalletFetchProvider::IsFresh() const {
    // The first star reaches the account's value, the second the time inside it. Before the first
    // fetch there is no time, so nothing is fresh; an age of exactly 30 seconds still is.
    return *fetchedAt_ && engine::Loop::Get().real.now - **fetchedAt_ <= MaxAge;
}

WalletDataGetterRequestService::WalletDataGetterRequestService() {
    foundation::Listen<net::PriceWasRefused>(this, [this] {
        SendInventoryDataGetterRequest([] { foundation::Raise(foundation::WalletDataWasUpdated()); });
    });
}

engine::Task<bool> WalletDataGetterRequestService::Refresh() {
    const foundation::LoadOutcome outcome = co_await Load();
    if (outcome || outcome.isRefused) co_return bool(outcome);
    // Takes the number of the latest request sent, not of the one that failed. If 4 fails while 5
    // is under way, only a list numbered 6 or higher ends the catching up.
    newestMissed_ = requestsSent_;
    // One CatchUp at a time is enough: a running one reads newestMissed_ anew in each round and so
    // goes on for the later miss too.
    if (!catchingUp_ || catchingUp_->Done()) {
        catchingUp_ = CatchUp();
        catchingUp_->StopWith(foundation::AccountLifetime());
    }
    co_return false;
}

engine::Task<> WalletDataGetterRequestService::CatchUp() {
    constexpr double kLongestPause = 30;
    for (foundation::RetryPause pause(kLongestPause); newestShown_ <= newestMissed_;) {
        co_await pause.Next();
        // Another request may have brought a newer list during the pause, and then there is
        // nothing left to ask for.
        if (newestShown_ > newestMissed_) co_return;
        const foundation::LoadOutcome outcome = co_await Load();
        if (outcome.isRefused) co_return;
        if (outcome) foundation::Raise(foundation::WalletDataWasUpdated());
    }
}

engine::Task<foundation::LoadOutcome> WalletDataGetterRequestService::Fetch() {
    // Numbered before the wait, so the numbers follow the order of sending, not of the answers.
    const int number = ++requestsSent_;
    auto reply = co_await WalletDataGetterRequest().Send();
    if (!reply) co_return net::OutcomeOf(reply);
    lastFetch_.NoteFetched();
    // If 2 answers before 1, newestShown_ is 2 and the list of 1 is dropped. The result is still
    // true, since the wallet shows something newer.
    if (number <= newestShown_) co_return true;  // a newer list has overtaken this one
    newestShown_ = number;
    Store(*reply);
    co_return true;
}

engine::Task<bool> WalletDataGetterRequestService::RefreshIfStale() {
    if (IsFresh()) co_return true;
    // Waits for the request already under way instead of sending a second one, and shares its
    // outcome.
    if (latest_ && !latest_->Done()) co_return bool(co_await *latest_);
    co_return co_await Refresh();
}

void WalletDataGetterRequestService::SendInventoryDataGetterRequest(Callback onSuccess, Callback onFailure) {
    RefreshAndTell(std::move(onSuccess), std::move(onFailure)).Forget();
}

// `failed` is called as soon as the first attempt fails. If CatchUp succeeds later, `done` is not
// called; only WalletDataWasUpdated tells of it.
engine::Task<> WalletDataGetterRequestService::RefreshAndTell(Callback done, Callback failed) {
    if (co_await Refresh())
        done();
    else
        failed();
}

void WalletDataGetterRequestService::PropagateResponse(const WalletDataGetterResponse& response) {
    if (IsFresh()) {  // the other answer may have been asked for before that, so neither is known to be newer
        // The same JSON text as the list last stored means that nothing changed, so no request is
        // needed.
        if (engine::ToJson(response).Text() == shownHoldings_) return;
        SendInventoryDataGetterRequest([] { foundation::Raise(foundation::WalletDataWasUpdated()); });
        return;
    }
    // Counts requests still under way as older than this list: with 7 sent, a late answer to 7 is
    // dropped and 8 is the next to be stored.
    newestShown_ = requestsSent_;
    Store(response);
}

void WalletDataGetterRequestService::Store(const WalletDataGetterResponse& response) {
    shownHoldings_ = engine::ToJson(response).Text();
    auto& data = foundation::ServiceLocator::Find<foundation::DataManager>();
    std::vector<Currency> currencies;
    for (auto& holding : response)
        currencies.push_back({holding.ID, holding.Name, holding.Amount});
    bool hasGems = std::ranges::any_of(currencies, [](auto& c) { return engine::EqualsIgnoringCase(c.name, "gem"); });
    // Without an entry a deposit of gems would raise notFound, so a list that lacks them gets one
    // with amount 0.
    if (!hasGems) currencies.push_back({0, "Gem", 0});
    foundation::ServiceLocator::Find<WalletInitializerService>().InitializeCurrencies(currencies);
    data.GetFieldOfType<foundation::AvatarInventory>().ReplaceValue(ImagesOf(response, CurrencyType::Avatar));
    StoreLoans(response);
    data.GetFieldOfType<foundation::StickerInventory>().ReplaceValue(ImagesOf(response, CurrencyType::Sticker));
    // Comes after the avatars were replaced by the server's list, which would otherwise drop the
    // defaults again.
    InventoryContainer::AppendDefaultAvatarsToInventory();
}

}  // namespace inventory
