// The group's shop: its leaders spend the group's gems on avatars and banners, and choose among those it owns.
#include "engine/view/button.h"
#include "foundation/data/data_manager.h"
#include "social/groups/group_views.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"

using namespace engine;

namespace social::groups {

/// The group's gems after a purchase.
struct OnGroupWalletChangeGameEvent : foundation::GameEvent {
    explicit OnGroupWalletChangeGameEvent(int gems) : UpdatedGroupWallet(gems) {}
    int UpdatedGroupWallet;
};

struct GroupShopItemDto {
    int Id = 0;  // of the asset
    int PackageId = 0, Price = 0, UnlockLevel = 0;
    std::string ImageId;
    bool IsLocked = false;
    std::optional<int> AssetId = {};  // of the group's inventory entry, once it is bought
};

class SetupItemComponent final : public Component {
public:
    static const TypeOf<SetupItemComponent> type;

    void Setup(const GroupShopItemDto& item, assets::AssetKind kind, bool isSelected) {
        GetNode().name = "Package_" + std::to_string(item.PackageId);
        itemImage->sprite = GroupPicture(kind, item.ImageId);
        selectionMark->SetActive(isSelected);
        lock->SetActive(item.IsLocked);
        minimumLevelText->SetKey("groups.MinimumLevelForUnlock", {ShownNumber(item.UnlockLevel)});
        currencyImage->SetActive(!item.AssetId && item.Price != 0);
        itemStateText->SetText(item.AssetId      ? GroupStaticTexts::Get(isSelected ? "Chosen" : "Choose")
                               : item.Price == 0 ? GroupStaticTexts::Get("Free")
                                                 : ShownNumber(item.Price));
        buyButton->GetNode().Find<Panel>()->style = item.IsLocked || isSelected ? "button.grey"
                                                    : item.AssetId              ? "button.violet"
                                                                                : "button.green";
    }

    Ref<Button> buyButton;

private:
    Ref<Image> itemImage;
    Ref<Label> itemStateText, minimumLevelText;
    Ref<Node> selectionMark, lock, currencyImage;
};

const TypeOf<SetupItemComponent> SetupItemComponent::type{
    "Features.Groups.SetupItemComponent",
    {Field("buyButton", &SetupItemComponent::buyButton), Field("itemImage", &SetupItemComponent::itemImage),
     Field("itemStateText", &SetupItemComponent::itemStateText),
     Field("minimumLevelText", &SetupItemComponent::minimumLevelText),
     Field("selectionMark", &SetupItemComponent::selectionMark), Field("lock", &SetupItemComponent::lock),
     Field("currencyImage", &SetupItemComponent::currencyImage)}};

/// The avatars or the banners. A tap buys an item, or chooses one that is bought.
class SetupShopPanelComponent final : public Component {
public:
    static const TypeOf<SetupShopPanelComponent> type;

    /// What the player has chosen here, if anything.
    std::optional<GroupShopItemDto> choice;

    void OnStart() override {
        items_ = ui::MakePooledList<SetupItemComponent, GroupShopItemDto>(
            *grid, {.rowTemplate = itemTemplate, .bind = {this, &SetupShopPanelComponent::BindItem}});
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        Load().Forget();
    }

private:
    bool SellsBanners() const { return packageType == ShopPackageType::Banner; }

    Task<> Load() {
        list->SetState(ui::ListState::Loading);
        auto groupRequest = GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
        auto packagesRequest = GroupServerManager::Get().RetrieveGroupShopPackages(packageType);
        auto group = co_await groupRequest;
        auto packages = co_await packagesRequest;
        if (!group || !packages) co_return list->SetState(ui::ListState::Failed);
        group_ = *group;
        packages_ = *packages;
        std::erase_if(packages_, [&](auto& offer) { return offer.Type != packageType || offer.package_items.empty(); });
        std::ranges::stable_sort(packages_, {}, &GroupShopPackageModel::Priority);
        list->SetState(packages_.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        ShowItems();
    }

    std::optional<int> InventoryIdOf(int assetId) const {
        const auto kind = SellsBanners() ? GroupShopItemTypes::Banner : GroupShopItemTypes::Avatar;
        std::optional<int> id;
        for (const Inventory& owned : group_.Inventory)
            if (owned.Type.Type == kind && owned.Type.Id == assetId) id = owned.Id;
        return id;
    }

    void ShowItems() {
        std::vector<GroupShopItemDto> items;
        for (const GroupShopPackageModel& package : packages_)
            items.push_back({.Id = package.package_items.front().Id,
                             .PackageId = package.Id,
                             .Price = int(package.Price),
                             .UnlockLevel = package.UnlockLevel(),
                             .ImageId = package.Image,
                             .IsLocked = group_.Level() < package.UnlockLevel(),
                             .AssetId = InventoryIdOf(package.package_items.front().Id)});
        items_->Show(std::move(items));
    }

    void BindItem(SetupItemComponent& row, const GroupShopItemDto& item, int, Lifetime& use) {
        const std::string& current = choice ? choice->ImageId : SellsBanners() ? group_.BannerImage : group_.Image;
        row.Setup(item, SellsBanners() ? assets::AssetKind::GroupBanner : assets::AssetKind::GroupAvatar,
                  item.AssetId && item.ImageId == current);
        row.buyButton->clicked.Add(&use, [this, item] { HandleItemSelection(item).Forget(); });
    }

    /// The name of the text that says why the item can't be had; empty when it can.
    std::string FindObstacle(const GroupShopItemDto& item) const {
        if (!group_.IsLedByPlayer()) return item.AssetId ? "GroupPrivilegesNeededToChange" : "GroupPrivilegesNeeded";
        if (item.IsLocked) return "GroupLevelUnlcoked";
        if (!item.AssetId && foundation::Data<foundation::GroupWallet>() < item.Price) return "GroupInsufficienFunds";
        return "";
    }

    Task<> HandleItemSelection(GroupShopItemDto item) {
        if (const std::string obstacle = FindObstacle(item); !obstacle.empty())
            co_return GroupStaticTexts::Toast(obstacle);
        if (!item.AssetId) {
            auto purchase = Buy(item);
            if (!co_await purchase) co_return;
            item.AssetId = InventoryIdOf(item.Id);
        }
        choice = item;
        ShowItems();
    }

    Task<bool> Buy(GroupShopItemDto item) {
        if (item.Price != 0) {
            auto question = ConfirmGroupPurchase();
            if (!co_await question) co_return false;
        }
        const ui::Loading loading;
        const int gemsLeft = foundation::Data<foundation::GroupWallet>() - item.Price;
        auto request = GroupServerManager::Get().BuyGroupShopPackage(group_.Id, item.PackageId);
        auto owned = co_await request;
        if (!owned) co_return false;
        group_.Inventory = *owned;
        foundation::SetData<foundation::GroupWallet>(gemsLeft);
        foundation::Raise(OnGroupWalletChangeGameEvent(gemsLeft), this);
        co_return true;
    }

    ShopPackageType packageType = {};
    std::string itemTemplate;
    Ref<ui::ListView> list;
    Ref<Node> grid;

    GroupResponse group_;
    std::vector<GroupShopPackageModel> packages_;
    Own<ui::PooledList<SetupItemComponent, GroupShopItemDto>> items_;
};

using ShopPanel = SetupShopPanelComponent;

const TypeOf<ShopPanel> ShopPanel::type{
    "Features.Groups.SetupShopPanelComponent",
    {Field("packageType", &ShopPanel::packageType), Field("itemTemplate", &ShopPanel::itemTemplate),
     Field("list", &ShopPanel::list), Field("grid", &ShopPanel::grid)}};

class Popup_GroupShop final : public Popup_Donation {
public:
    static const TypeOf<Popup_GroupShop> type;

    void OnCreate() override {
        Popup_Donation::OnCreate();
        GroupServerManager::Get().retrieved.Add(this, [this](const GroupResponse& group) {
            if (group.Id == OpenedGroupId()) gemText->SetText(ShownNumber(group.Gems()));
        });
        foundation::Listen<OnGroupWalletChangeGameEvent>(this, [this](const OnGroupWalletChangeGameEvent& change) {
            gemText->SetText(ShownNumber(change.UpdatedGroupWallet));
        });
    }

private:
    void Save() { SendChoices().Forget(); }

    Task<> SendChoices() {
        if (!avatarPanel->choice && !bannerPanel->choice) co_return Closing();
        const ui::Loading loading;
        UpdateGroupRequestDto changes{.GroupId = OpenedGroupId()};
        if (avatarPanel->choice) changes.Image = avatarPanel->choice->ImageId;
        if (bannerPanel->choice) changes.BannerInventoryId = bannerPanel->choice->AssetId;
        auto request = GroupServerManager::Get().UpdateGroup(changes);
        if (!co_await request) ui::Toast(ui::ToastKey::GroupUpdateFailed);
        GroupServerManager::Get().RetrieveGroup(changes.GroupId).Forget();
        Closing();
    }

    Ref<Label> gemText;
    Ref<ShopPanel> avatarPanel, bannerPanel;
};

const TypeOf<Popup_GroupShop> Popup_GroupShop::type{
    "Features.Groups.Popup_GroupShop",
    {Base<Popup_Donation>(), Field("gemText", &Popup_GroupShop::gemText),
     Field("avatarPanel", &Popup_GroupShop::avatarPanel), Field("bannerPanel", &Popup_GroupShop::bannerPanel),
     Operation("Save", &Popup_GroupShop::Save)}};

void OpenGroupShop() { foundation::Popups().OpenPopup<Popup_GroupShop>(); }

}  // namespace social::groups
