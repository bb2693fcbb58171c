/*
 * Drives the tracking of loans for the current account: it loads the inventory's sections, has the
 * registrar store and watch the loans in them, and asks again until all sections have loaded. The
 * state sits in a Tracking object, which CurrentTracking makes on demand and which is dropped when
 * the account ends. Loading the "Meta" scene starts the work, NotifyInventoryChanged refreshes it,
 * and RegisterPermanentAvatars ends loans of avatars that are now owned. Starting, refreshing and
 * tracking each run under a Lifetime that is ended before the next run, so a newer run replaces
 * the older one.
 */
#include "inventory/loans/loan_item_initializer.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"
#include "foundation/util/utility.h"
#include "inventory/loans/expired_inventory_loan_items_presenter.h"
#include "inventory/screen/server/player_repository.h"

using namespace engine;
using foundation::LoanAvatarInventory;

namespace inventory {

class InventoryLoanItemInitializer::Tracking final : public Object {
public:
    Tracking() {
        // Lent avatars aren't in the sections that Track loads, so a wallet update is the sign to
        // look through their stored list.
        foundation::Listen<foundation::WalletDataWasUpdated>(this, [this] { registrar_->AddWatchersForLoanAvatars(); });
        foundation::Listen<foundation::LookAgain>(this, [this] {
            if (isWaitingForServer_) KeepTracking();
        });
        auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
        // Under a restriction, the loop that keeps trying to open popups isn't started. Ended
        // loans still leave the stored lists, since that doesn't depend on the loop.
        if (!restriction || !restriction->IsRestricted()) PresentExpiredLoanItems().Forget();
    }

    void Start() {
        start_.End();
        StartWhenTimeIsKnown(start_).Forget();
    }

    void Refresh() {
        // Makes the following passes set each countdown anew, even where the end hasn't changed.
        registrar_->ResetWatchers();
        refresh_.End();
        RefreshPurchasedLoanItemsAfterServerUpdate(refresh_).Forget();
    }

    // Both steps are needed. A loan left in the store would be watched again at the next wallet
    // update, and its end would take the avatar out of the owned ones.
    void EndLoan(const LoanAvatarInventory& avatar) {
        registrar_->StopWatchingLoanAvatar(avatar);
        StoredLoans<LoanAvatarInventory>::Remove(avatar);
    }

private:
    Task<> StartWhenTimeIsKnown(Lifetime&) {
        // Before that, the registrar sets no countdowns, so an earlier start would watch nothing.
        while (!foundation::Utility::IsServerTimeKnown())
            co_await RealSeconds(1);
        KeepTracking();
        registrar_->AddWatchersForLoanAvatars();
    }

    void KeepTracking() {
        tracking_.End();
        TrackInventoryLoans(tracking_).Forget();
    }

    /// Asks until all is known: a rental that is missing here counts as bought. A server that refuses is soon asked
    /// rarely, and one that is back at once.
    Task<> TrackInventoryLoans(Lifetime&) {
        try {
            constexpr double kLongestPause = 60 * 60;
            isWaitingForServer_ = true;
            for (foundation::RetryPause pause(kLongestPause); !co_await TrackOnce();)
                co_await pause.Next();
            // Reached only when everything has loaded. After an error the flag stays set, so the
            // next LookAgain starts the tracking again.
            isWaitingForServer_ = false;
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            foundation::LogWarning("Saving or registering loan-item watchers failed: {}", error.what());
        }
    }

    /// False when something couldn't be loaded.
    Task<bool> TrackOnce() {
        const std::vector<Tab> tabs = co_await repository_->GetSections();
        // An empty list of sections counts as not loaded, so it is asked for again.
        bool isKnown = !tabs.empty();
        for (auto& tab : tabs) {
            // Awaited apart from the && below, so that one failure doesn't skip the rest: if the
            // second of four sections fails, the third and fourth are still loaded and the result
            // is false.
            const bool isLoaded = co_await Track(tab.Kind);
            isKnown = isKnown && isLoaded;
        }
        co_return isKnown;
    }

    Task<bool> Track(ItemKind kind) {
        if (kind == ItemKind::Coupon) return Track<Coupon>();
        if (kind == ItemKind::Sticker) return Track<Sticker>();
        if (kind == ItemKind::Decorative) return Track<Decorative>();
        // Takes whatever the tests above let through, so a further kind would need a test of its
        // own.
        return Track<TableItem>();
    }

    template <class T> Task<bool> Track() {
        const auto items = co_await repository_->GetSectionItems<T>();
        // Saves what has arrived even if the request failed. This ends no loan by mistake, because
        // loans missing from the list stay in the store.
        registrar_->SaveLoanItems(items.Data);
        registrar_->AddWatchersForSavedLoanItems<T>();
        co_return items.IsSuccess;
    }

    /// Lent avatars come with the wallet's refresh, which may take a few seconds.
    Task<> RefreshPurchasedLoanItemsAfterServerUpdate(Lifetime&) {
        constexpr int kAvatarPasses = 5;
        co_await RealSeconds(1);
        KeepTracking();
        // Looks about 1, 2, 3, 4 and 5 seconds after the change. Repeating is harmless, as the
        // registrar skips an avatar that it already watches until the same end.
        for (int pass = 0; pass < kAvatarPasses; ++pass) {
            registrar_->AddWatchersForLoanAvatars();
            co_await RealSeconds(1);
        }
    }

    Task<> PresentExpiredLoanItems() {
        for (;;) {
            presenter_->PresentPendingItems();
            co_await RealSeconds(1);
        }
    }

    Own<PlayerRepository> repository_ = Make<PlayerRepository>(InventorySources::OfServer());
    Own<LoanItemExpirationRegistrar> registrar_ = Make<LoanItemExpirationRegistrar>();
    Own<ExpiredInventoryLoanItemsPresenter> presenter_ = Make<ExpiredInventoryLoanItemsPresenter>();
    Lifetime start_{this}, refresh_{this}, tracking_{this};
    bool isWaitingForServer_ = false;
};

InventoryLoanItemInitializer::InventoryLoanItemInitializer() {
    World::Get().sceneLoaded.Add(this, [this](const std::string& scene) {
        if (scene == "Meta") CurrentTracking().Start();
    });
    foundation::WhenAccountEnds({this, &InventoryLoanItemInitializer::ResetAccountScopedState});
}

InventoryLoanItemInitializer::~InventoryLoanItemInitializer() = default;

void InventoryLoanItemInitializer::ResetAccountScopedState() { tracking_.reset(); }

// After a reset, the next call makes a new object, so an account starts without the former one's
// countdowns, reports and waiting popups.
InventoryLoanItemInitializer::Tracking& InventoryLoanItemInitializer::CurrentTracking() {
    if (!tracking_) tracking_ = Make<Tracking>();
    return *tracking_;
}

void InventoryLoanItemInitializer::NotifyInventoryChanged() { CurrentTracking().Refresh(); }

void InventoryLoanItemInitializer::RegisterPermanentAvatars(const std::vector<std::string>& avatarIds) {
    for (auto& id : avatarIds) {
        if (IsBlank(id)) continue;
        auto owned = foundation::Data<foundation::AvatarInventory>();
        // An avatar that is registered twice is listed once, but its loan is ended each time.
        if (!std::ranges::count(owned, id)) owned.push_back(id);
        foundation::ReplaceData<foundation::AvatarInventory>(owned);
        CurrentTracking().EndLoan({.avatarId = id});
    }
}

}  // namespace inventory
