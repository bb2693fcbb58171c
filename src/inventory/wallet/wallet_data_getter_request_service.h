#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "net/http/refusal.h"

namespace inventory {

/// Kinds of things that a player can hold.
enum class CurrencyType { Countable, Avatar, Sticker, Token, Decorative, TableItem };

/// One holding in the server's list.
struct WalletCurrencyDto {
    int ID = 0, Amount = 0, Priority = 0;
    CurrencyType Type = CurrencyType::Countable;
    std::string Name, ImageID;  // the image is the id of the avatar or sticker
    std::string expires_at;     // of a loan
    FIELDS(kLenient, kIgnoreCase, (ID, "currency.id"), (Name, "currency.name"), (Type, "currency.type"),
           (Priority, "currency.priority"), (ImageID, "currency.image.id"), Amount, expires_at)
};

using WalletDataGetterResponse = std::vector<WalletCurrencyDto>;

/// All that the player holds.
struct WalletDataGetterRequest : net::GeneralPurposeMainServerRequest<WalletDataGetterResponse> {
    WalletDataGetterRequest() : Request(GET, "/api/player/wallet/") {}
};

/// Knows when the account's holdings were last fetched.
class WalletFetchProvider {
public:
    static constexpr double MaxAge = 30;  // seconds
    void NoteFetched();
    /// Whether that was so recent that another request would bring nothing new.
    bool IsFresh() const;

private:
    foundation::PerAccount<std::optional<double>> fetchedAt_;
};

/// Fetches what the player holds and brings it where it belongs: amounts into the wallet, owned and lent avatars and
/// owned stickers into the stored data. Whoever wants the counters on the screen to follow raises WalletDataWasUpdated
/// afterwards.
class WalletDataGetterRequestService final : public engine::Object, public foundation::Service {
public:
    using Callback = engine::Callback<void()>;

    WalletDataGetterRequestService();
    /// False when the server could not be asked. Then everything stays as it was until it answers: unless it refuses,
    /// it is asked again in the background, and the counters follow.
    engine::Task<bool> Refresh();
    /// The same for whoever repeats it, as the start does.
    engine::Task<foundation::LoadOutcome> Load() { return *(latest_ = Fetch()); }
    /// The same, but a refresh that is fresh or still on its way will do.
    engine::Task<bool> RefreshIfStale();
    void SendInventoryDataGetterRequest(Callback onSuccess = {}, Callback onFailure = {});
    /// The same with a list that came in another answer.
    void PropagateResponse(const WalletDataGetterResponse& response);
    bool IsFresh() const { return lastFetch_.IsFresh(); }

private:
    engine::Task<foundation::LoadOutcome> Fetch();
    engine::Task<> CatchUp();
    void Store(const WalletDataGetterResponse& response);
    engine::Task<> RefreshAndTell(Callback done, Callback failed);
    std::optional<engine::Task<foundation::LoadOutcome>> latest_;
    std::optional<engine::Task<>> catchingUp_;
    WalletFetchProvider lastFetch_;
    std::string shownHoldings_;  // as JSON
    int requestsSent_ = 0;
    int newestShown_ = 0;   // the number of the request whose list the wallet shows
    int newestMissed_ = 0;  // a list that was asked for later has what this one would have brought
};

}  // namespace inventory
