/*
 * Reacts to the end of a loan: the item is taken out of what is stored and held, then waits in a
 * queue until a popup can tell the player. Present does the first part at once for each kind of
 * loan, while PresentPendingItems opens at most one popup per call, and only if the inventory is
 * visible, the right scene is active and no such popup is open. The visibility is shared through
 * the InventoryVisibility service, which SetInventoryVisible writes and whose event wakes the
 * queue.
 */
#include "inventory/loans/expired_inventory_loan_items_presenter.h"

#include "assets/images/image_url_by_slug_provider.h"
#include "engine/kernel/world.h"
#include "foundation/application/look_again.h"
#include "foundation/data/data_manager.h"
#include "foundation/scene/scene_reference.h"
#include "foundation/services/game_events.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/screen/views/item_art_view.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using foundation::LoanAvatarInventory;

namespace inventory {
namespace {

const foundation::SceneReference sceneToPresentExpiredItems{.name = "Meta", .path = "templates/lobby/Meta.json"};

// The active scene is compared by its bare name, so the path is cut down to its stem:
// "templates/lobby/Meta.json" gives "Meta".
bool IsInScene(const foundation::SceneReference& scene) {
    return World::Get().ActiveScene() == std::filesystem::path(scene.path).stem();
}

struct InventoryVisibility final : foundation::StateService<InventoryVisibility> {
    bool isVisible = false;
    Event<> becameVisible;
};

class Popup_ExpiredInventoryLoanItems final : public ui::BasePopup {
public:
    static const TypeOf<Popup_ExpiredInventoryLoanItems> type;

    void Setup(const LoanAvatarInventory& avatar) {
        AvatarFullBodyView::SetAvatarFullBody(art->Picture(), avatar.avatarId);
    }
    void Setup(const InventoryItem& item) { ShowItem(item).Forget(); }

private:
    // Takes the item by value, because the task can outlive the caller's reference:
    // PresentPendingItems passes a local variable.
    Task<> ShowItem(InventoryItem item) {
        assets_ = MakeInventoryAssetProvider();
        assets::ImageUrlBySlugProvider::AddImageUrlBySlug(item.Slug, item.ImageUrl);  // the server lists it no more
        try {
            const ItemArt loaded = co_await ItemArt::Load(*assets_, item);
            art->Draw(loaded);
        } catch (const Cancelled&) {
            // Rethrown so that a cancelled load ends as cancelled and isn't logged as a failure.
            // Other errors are logged, and the popup stays open without the art.
            throw;
        } catch (const std::exception& error) {
            foundation::LogWarning("ExpiredInventoryLoanItems could not open with ({}) exception", error.what());
        }
    }

    Ref<ItemArtView> art;
    Own<AssetProvider> assets_;
};

const TypeOf<Popup_ExpiredInventoryLoanItems> Popup_ExpiredInventoryLoanItems::type{
    "Features.Inventory.Popup_ExpiredInventoryLoanItems",
    {Base<ui::BasePopup>(), Field("art", &Popup_ExpiredInventoryLoanItems::art)}};

// Changes a copy of the list and then replaces the whole. An id that isn't in it leaves the list
// as it was.
template <class Inventory> void Drop(const std::string& id) {
    auto held = foundation::Data<Inventory>();
    std::erase(held, id);
    foundation::ReplaceData<Inventory>(held);
}

// What is held without being lent counts as bought.
void Disown(const LoanAvatarInventory& avatar) { Drop<foundation::AvatarInventory>(avatar.avatarId); }
void Disown(const Sticker& sticker) { Drop<foundation::StickerInventory>(sticker.Slug); }
// Decorative and TableItem come here, while Sticker and Coupon have closer overloads. The whole
// amount goes at once: of an item held 3 times, 3 are withdrawn.
void Disown(const InventoryItem& item) {
    auto& wallet = foundation::ServiceLocator::Find<WalletWithdrawerService>();
    if (const int amount = wallet.AmountOf(item.Slug); amount > 0) wallet.Withdraw(item.Slug, amount);
}
void Disown(const Coupon&) {}  // others may be left: the server tells how many

}  // namespace

ExpiredInventoryLoanItemsPresenter::ExpiredInventoryLoanItemsPresenter() {
    using foundation::Listen;
    // Each kind has an event type of its own and needs its own listener. Without it, the first
    // report of an ended loan would neither reach the player nor remove the loan from the store.
    Listen<LoanItemExpiredEvent<Coupon>>(this, &ExpiredInventoryLoanItemsPresenter::Present<Coupon>);
    Listen<LoanItemExpiredEvent<Sticker>>(this, &ExpiredInventoryLoanItemsPresenter::Present<Sticker>);
    Listen<LoanItemExpiredEvent<Decorative>>(this, &ExpiredInventoryLoanItemsPresenter::Present<Decorative>);
    Listen<LoanItemExpiredEvent<TableItem>>(this, &ExpiredInventoryLoanItemsPresenter::Present<TableItem>);
    Listen<LoanItemExpiredEvent<LoanAvatarInventory>>(
        this, &ExpiredInventoryLoanItemsPresenter::Present<LoanAvatarInventory>);
    InventoryVisibility::Get().becameVisible.Add(this, &ExpiredInventoryLoanItemsPresenter::PresentPendingItems);
}

void ExpiredInventoryLoanItemsPresenter::SetInventoryVisible(bool visible) {
    auto* visibility = foundation::ServiceLocator::TryFind<InventoryVisibility>();
    if (!visibility) return;
    // Set before the event is raised, since PresentPendingItems reads the flag while it handles
    // that event.
    visibility->isVisible = visible;
    if (visible) visibility->becameVisible.Raise();
}

template <class T> void ExpiredInventoryLoanItemsPresenter::Present(const LoanItemExpiredEvent<T>& expired) {
    foundation::LogInfo("LOAN ITEM : {} has been expired", ToJson(expired.item).Text());
    // Removed before the wallet event goes out, so that its listeners, such as the one that sets
    // the avatars' countdowns, no longer find this loan.
    StoredLoans<T>::Remove(expired.item);
    Disown(expired.item);
    foundation::Raise(foundation::WalletDataWasUpdated(), this);
    foundation::LookAgainSignal::Get().Request();
    // The queue keeps only the InventoryItem part of a sticker, coupon, decorative or table item,
    // which is all that the popup's Setup takes. An avatar keeps its own type.
    pending_.emplace_back(expired.item);
    PresentPendingItems();
}

// Besides a new expiry and the inventory's opening, a loop in the loan initializer calls this once
// a second. That loop brings the next popup after one is closed while the inventory stays open.
void ExpiredInventoryLoanItemsPresenter::PresentPendingItems() {
    if (pending_.empty() || !InventoryVisibility::Get().isVisible || !IsInScene(sceneToPresentExpiredItems)) return;
    if (foundation::Popups().GetPopup<Popup_ExpiredInventoryLoanItems>()) return;
    const auto loan = pending_.front();
    // Leaves the queue before its popup opens, so an item whose popup fails isn't tried again and
    // can't hold up those behind it.
    pending_.pop_front();
    Guarded("Presenting an expired loan item failed", [&] {
        if (auto* popup = foundation::Popups().OpenPopup<Popup_ExpiredInventoryLoanItems>())
            std::visit([popup](auto& item) { popup->Setup(item); }, loan);
    });
}

}  // namespace inventory
