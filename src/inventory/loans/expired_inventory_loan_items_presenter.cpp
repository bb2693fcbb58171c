#include "inventory/loans/expired_inventory_loan_items_presenter.h"

#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/scene/scene_reference.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "inventory/screen/views/item_art_view.h"
#include "ui/popups/base_popup.h"

using namespace engine;
using foundation::LoanAvatarInventory;

namespace inventory {
namespace {

const foundation::SceneReference sceneToPresentExpiredItems{.name = "Meta", .path = "templates/lobby/Meta.json"};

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
    Task<> ShowItem(InventoryItem item) {
        assets_ = MakeInventoryAssetProvider();
        try {
            auto load = ItemArt::Load(*assets_, item);
            const ItemArt loaded = co_await load;
            art->Draw(loaded);
        } catch (const Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            foundation::LogWarning(std::string("ExpiredInventoryLoanItems could not open with (") + error.what() +
                                   ") exception");
        }
    }

    Ref<ItemArtView> art;
    Own<AssetProvider> assets_;
};

const TypeOf<Popup_ExpiredInventoryLoanItems> Popup_ExpiredInventoryLoanItems::type{
    "Features.Inventory.Popup_ExpiredInventoryLoanItems",
    {Base<ui::BasePopup>(), Field("art", &Popup_ExpiredInventoryLoanItems::art)}};

void DisownAvatar(const std::string& avatarId) {
    auto owned = foundation::Data<foundation::AvatarInventory>();
    std::erase(owned, avatarId);
    foundation::ReplaceData<foundation::AvatarInventory>(owned);
}

}  // namespace

using Presenter = ExpiredInventoryLoanItemsPresenter;

Presenter::ExpiredInventoryLoanItemsPresenter() {
    using foundation::Listen;
    Listen<LoanItemExpiredEvent<Coupon>>(this, &Presenter::Present<Coupon>);
    Listen<LoanItemExpiredEvent<Sticker>>(this, &Presenter::Present<Sticker>);
    Listen<LoanItemExpiredEvent<Decorative>>(this, &Presenter::Present<Decorative>);
    Listen<LoanItemExpiredEvent<TableItem>>(this, &Presenter::Present<TableItem>);
    Listen<LoanItemExpiredEvent<LoanAvatarInventory>>(this, &Presenter::Present<LoanAvatarInventory>);
    InventoryVisibility::Get().becameVisible.Add(this, &Presenter::PresentPendingItems);
}

void Presenter::SetInventoryVisible(bool visible) {
    auto* visibility = foundation::ServiceLocator::TryFind<InventoryVisibility>();
    if (!visibility) return;
    visibility->isVisible = visible;
    if (visible) visibility->becameVisible.Raise();
}

template <class T> void Presenter::Present(const LoanItemExpiredEvent<T>& expired) {
    foundation::LogInfo("LOAN ITEM : " + ToJson(expired.item).Text() + " has been expired");
    StoredLoans<T>::Remove(expired.item);
    if constexpr (std::is_same_v<T, LoanAvatarInventory>) DisownAvatar(expired.item.avatarId);
    pending_.emplace_back(expired.item);
    PresentPendingItems();
}

void Presenter::PresentPendingItems() {
    if (pending_.empty() || !InventoryVisibility::Get().isVisible || !IsInScene(sceneToPresentExpiredItems)) return;
    if (foundation::Popups().GetPopup<Popup_ExpiredInventoryLoanItems>()) return;
    const auto loan = pending_.front();
    pending_.pop_front();
    Guarded("Presenting an expired loan item failed", [&] {
        if (auto* popup = foundation::Popups().OpenPopup<Popup_ExpiredInventoryLoanItems>())
            std::visit([popup](auto& item) { popup->Setup(item); }, loan);
    });
}

}  // namespace inventory
