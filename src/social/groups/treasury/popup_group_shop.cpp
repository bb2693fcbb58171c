// The group's shop: its leaders spend the group's gems on avatars and banners, and choose among those it owns.
#include "engine/device/texts.h"
#include "engine/view/button.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "social/groups/group_views.h"
#include "ui/facades/identifiers.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"
#include "ui/toasts/failure_text.h"

using namespace engine;

namespace social::groups {

/// The group's gems after a purchase.
struct OnGroupWalletChangeGameEvent : foundation::GameEvent {
    // Carries the new total, not the price paid, so a listener can show it without reading the
    // wallet.
    explicit OnGroupWalletChangeGameEvent(int gems) : UpdatedGroupWallet(gems) {}
    int UpdatedGroupWallet;
};

// A price of 0 doesn't make an item Free: Describe leaves it NotPurchasedYet until the inventory
// holds it, so it still goes through Buy.
enum class PurchaseState { NotPurchasedYet, AlreadyPurchased, Free };
enum class ItemSelectableState { Locked, Unlocked };

// A snapshot that Describe makes anew whenever the panel is drawn or tapped. The empty
// initialisers stand for NotPurchasedYet and Locked, so an item is closed until Describe finds a
// reason to open it.
struct GroupShopItemDto {
    int Id = 0;  // of the asset
    int PackageId = 0, Price = 0, UnlockLevel = 0;
    std::string ImageId;
    PurchaseState purchaseState = {};
    ItemSelectableState selectableState = {};
    int AssetId = 0;  // of the group's inventory entry, once it is bought

    bool IsOwned() const { return purchaseState != PurchaseState::NotPurchasedYet; }
    bool IsLocked() const { return selectableState == ItemSelectableState::Locked; }
};

/// What a kind of row sells.
struct SetupItemAbstract {
    GroupShopItemTypes ItemType;
    assets::AssetKind pictureKind;
    const char* rowTemplate;

    /// The package as that group sees it.
    GroupShopItemDto Describe(const GroupShopPackageModel& package, const GroupResponse& group) const {
        // Only the first item of a package counts. front() needs a package that has one, which the
        // panel's Show ensures by dropping empty packages beforehand. The price loses any
        // fraction: 19.9 becomes 19.
        GroupShopItemDto item{.Id = package.package_items.front().Id,
                              .PackageId = package.Id,
                              .Price = int(package.Price),
                              .UnlockLevel = package.UnlockLevel(),
                              .ImageId = package.Image};
        // Reaching the level is enough: a group at level 5 unlocks an item with UnlockLevel 5.
        if (group.Level() >= item.UnlockLevel) item.selectableState = ItemSelectableState::Unlocked;
        for (const Inventory& owned : group.Inventory) {
            // Both type and id must match, so that an avatar and a banner with the same id aren't
            // taken for each other. The loop runs to the end, so of several matching entries the
            // last one gives AssetId.
            if (owned.Type.Type != ItemType || owned.Type.Id != item.Id) continue;
            item.purchaseState = PurchaseState::AlreadyPurchased;
            item.AssetId = owned.Id;
        }
        return item;
    }
};

constexpr SetupItemAbstract SetupItem_GroupShopAvatarService{GroupShopItemTypes::Avatar, assets::AssetKind::GroupAvatar,
                                                             "Group_Shop_Avatar"};
constexpr SetupItemAbstract SetupItem_GroupShopBannerService{GroupShopItemTypes::Banner, assets::AssetKind::GroupBanner,
                                                             "Group_Shop_Banner"};

/// What a panel lists, and which of the group's pictures it changes.
struct ShopPanelKind {
    ShopPackageType packageType;
    SetupItemAbstract rows;
    // A pointer to member, so that one panel class can read either picture of its group with
    // group_.*currentImage instead of branching on the kind.
    std::string GroupResponse::* currentImage;
};

constexpr ShopPanelKind SetupShopPanel_AvatarService{ShopPackageType::Avatar, SetupItem_GroupShopAvatarService,
                                                     &GroupResponse::Image};
constexpr ShopPanelKind SetupShopPanel_BannerService{ShopPackageType::Banner, SetupItem_GroupShopBannerService,
                                                     &GroupResponse::BannerImage};

// HandleItemSelection fills this by position, so the order of the fields matters. ItemId receives
// the package's id and AssetId the id of the asset, unlike GroupShopItemDto, where AssetId is the
// inventory entry.
struct BuyShopPackgeDTO {
    int ItemId = 0, AssetId = 0, GroupId = 0, ItemPrice = 0;
    bool CanBuy = false;  // by the player's role
};

/// Buys a package with the group's gems.
struct BuyShopPackage_GroupShopService {
    /// Says in a toast why not.
    static bool Check(const BuyShopPackgeDTO& order) {
        // Exactly enough gems will do: 60 gems buy an item priced 60. When both the role and the
        // gems fall short, the messages below speak of the role, because they test CanBuy first.
        if (order.CanBuy && foundation::Data<foundation::GroupWallet>() >= order.ItemPrice) return true;
        foundation::LogInfo(order.CanBuy ? "Not Enough Group Wallet Currency To Buy Shop Package"
                                         : "User Cant Buy Shop Package For This Group !");
        GroupStaticTexts::Toast(order.CanBuy ? "GroupInsufficienFunds" : "GroupPrivilegesNeeded");
        return false;
    }

    /// All that the group owns afterwards; nothing when it wasn't bought.
    static Task<std::optional<Inventories>> Execute(BuyShopPackgeDTO order) {
        // Buy has checked already, but the player may have spent a while in the confirmation
        // since, and the wallet may have changed in that time.
        if (!Check(order)) co_return std::nullopt;
        const ui::Loading loading(Texts::Get("busy.buying"));
        // Taken before the request: with 100 gems and a price of 60, 40 are left. If the wallet
        // were read after the wait, it might already have been refreshed with the purchase
        // included, and the price would be subtracted twice.
        const int gemsLeft = foundation::Data<foundation::GroupWallet>() - order.ItemPrice;
        auto owned = co_await GroupServerManager::Get().BuyGroupShopPackage(order.GroupId, order.ItemId, order.AssetId);
        if (!owned) co_return std::nullopt;
        if (owned.isLate) {  // the group may have bought or been given more since
            // gemsLeft may be out of date by now, so the wallet isn't written and no event is
            // raised. The group is fetched again instead, and the caller still gets the
            // inventories that came with the late answer.
            GroupServerManager::Get().RetrieveGroup(order.GroupId).Forget();
            co_return *owned;
        }
        // The wallet is written before the event is raised, so a listener that reads the wallet
        // finds the new amount there.
        foundation::SetData<foundation::GroupWallet>(gemsLeft);
        foundation::Raise(OnGroupWalletChangeGameEvent(gemsLeft));
        co_return *owned;
    }
};

/// An item's row.
class SetupItemComponent final : public Component {
public:
    static const TypeOf<SetupItemComponent> type;

    // The lock and the currency icon are set either way, not just switched on, because a pooled
    // row may have shown another item before.
    void Setup(const GroupShopItemDto& item, assets::AssetKind kind) {
        GetNode().name = "Package_" + std::to_string(item.PackageId);
        itemImage->sprite = GroupPicture(kind, item.ImageId);
        lock->SetActive(item.IsLocked());
        minimumLevelText->SetKey("groups.MinimumLevelForUnlock", {ui::NumberText(item.UnlockLevel)});
        // Follows the text that SelectItemComponent shows: the icon belongs beside a number, not
        // beside "Free", "Choose" or "Chosen".
        currencyImage->SetActive(!item.IsOwned() && item.Price != 0);
    }

private:
    Ref<Image> itemImage;
    Ref<Label> minimumLevelText;
    Ref<Node> lock, currencyImage;
};

const TypeOf<SetupItemComponent> SetupItemComponent::type{
    "Features.Groups.SetupItemComponent",
    {Field("itemImage", &SetupItemComponent::itemImage),
     Field("minimumLevelText", &SetupItemComponent::minimumLevelText), Field("lock", &SetupItemComponent::lock),
     Field("currencyImage", &SetupItemComponent::currencyImage)}};

/// The row's button, which shows a price, a choice, or that the item is chosen.
class SelectItemComponent final : public Component {
public:
    static const TypeOf<SelectItemComponent> type;

    Ref<Button> buyButton;

    // An unlocked item priced 40 shows "40" on green, then "Choose" on violet once owned, and
    // "Chosen" on grey when selected. The selection is expected only for owned items, as BindItem
    // passes it.
    void Show(const GroupShopItemDto& item, bool isSelected) {
        selectionMark->SetActive(isSelected);
        itemStateText->SetText(item.IsOwned()    ? GroupStaticTexts::Get(isSelected ? "Chosen" : "Choose")
                               : item.Price == 0 ? GroupStaticTexts::Get("Free")
                                                 : ui::NumberText(item.Price));
        // Grey is tested first, so a locked item is grey even if it is owned. It is only a look:
        // the button stays clickable, and a tap on a locked item is answered by the toast from
        // CheckforInteractability.
        buyButton->GetNode().Find<Panel>()->style = item.IsLocked() || isSelected ? "button.grey"
                                                    : item.IsOwned()              ? "button.violet"
                                                                                  : "button.green";
    }

private:
    Ref<Label> itemStateText;
    Ref<Node> selectionMark;
};

const TypeOf<SelectItemComponent> SelectItemComponent::type{
    "Features.Groups.SelectItemComponent",
    {Field("buyButton", &SelectItemComponent::buyButton), Field("itemStateText", &SelectItemComponent::itemStateText),
     Field("selectionMark", &SelectItemComponent::selectionMark)}};

/// Only the leaders may use an item's button, and only when the group's level allows the item.
struct GroupShopItemButton {
    /// Says in a toast why not.
    static bool CheckforInteractability(const GroupShopItemDto& item, const GroupResponse& group) {
        // The two tests are independent, so someone who isn't a leader and taps a locked item gets
        // both messages.
        if (!group.IsLedByPlayer()) GroupStaticTexts::Toast("GroupPrivilegesNeededToChange");
        if (item.IsLocked()) GroupStaticTexts::Toast("GroupLevelUnlcoked");
        return group.IsLedByPlayer() && !item.IsLocked();
    }
};

namespace {

GroupShopPackageRespone GenerateMockData() {
    constexpr int kAvatars = 4, kBanners = 8, kBannerPictures = 6, kPriceStep = 20, kXpStep = 150, kFirstId = 9000;
    GroupShopPackageRespone packages;
    for (int index = 0; index < kAvatars + kBanners; ++index) {
        // Counts from 0 again for the banners, so each kind starts with a free package that needs
        // no experience. Index 5 is the banner at place 1: id 9005, 150 experience, price 20,
        // image "2". The images repeat after six, so the banner at place 6 has image "1" again.
        const int place = index < kAvatars ? index : index - kAvatars;
        packages.push_back({.Id = kFirstId + index,
                            .Priority = place,
                            .MinimumXp = place * kXpStep,
                            .Price = double(place * kPriceStep),
                            .Type = index < kAvatars ? ShopPackageType::Avatar : ShopPackageType::Banner,
                            .Name = "Mock",
                            .Image = std::to_string(place % kBannerPictures + 1),
                            .package_items = {{kFirstId + index}}});
    }
    return packages;
}

}  // namespace

/// The avatars or the banners. A tap buys an item, or chooses one that is bought.
class SetupShopPanelComponent final : public Component {
public:
    static const TypeOf<SetupShopPanelComponent> type;

    /// What the player has chosen here, if anything.
    std::optional<GroupShopItemDto> choice;
    // Read once, in OnStart, so setting it later has no effect.
    bool showsMockData = false;

    void OnStart() override {
        using enum ui::Identifiers::SetupShopPanel;
        // For any other identifier the panel stops here, with items_ never made and nothing
        // requested.
        if (identifier != Avatar && identifier != Banner) return list->SetState(ui::ListState::Empty);
        // Comes before the list is made, which takes its row template from kind_; items_ in turn
        // must exist before Show or Load can fill it.
        kind_ = identifier == Avatar ? SetupShopPanel_AvatarService : SetupShopPanel_BannerService;
        items_ = ui::MakePooledList<SetupItemComponent, GroupShopItemDto>(
            *grid, {.rowTemplate = kind_.rows.rowTemplate, .bind = {this, &SetupShopPanelComponent::BindItem}});
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        if (showsMockData) return Show({}, GenerateMockData());
        Load().Forget();
    }

private:
    Task<> Load() {
        list->SetState(ui::ListState::Loading);
        // Both requests are created before the first co_await, so that the two waits can overlap.
        auto groupRequest = GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
        auto packagesRequest = GroupServerManager::Get().RetrieveGroupShopPackages(kind_.packageType);
        auto group = co_await groupRequest;
        auto packages = co_await packagesRequest;
        // The rows need both answers, since packages alone don't tell what is owned or unlocked.
        // If either fails, the list offers its retry, which runs Load again.
        if (!group || !packages) co_return list->SetState(ui::ListState::Failed);
        Show(*group, *packages);
    }

    void Show(const GroupResponse& group, GroupShopPackageRespone packages) {
        group_ = group;
        packages_ = std::move(packages);
        // Must precede Describe, which takes the first item of each package without a test. The
        // type matters too: the mock data holds avatars and banners in one list.
        std::erase_if(packages_,
                      [&](auto& offer) { return offer.Type != kind_.packageType || offer.package_items.empty(); });
        // Lower priorities come first, and packages of equal priority keep the order in which they
        // arrived.
        std::ranges::stable_sort(packages_, {}, &GroupShopPackageModel::Priority);
        list->SetState(packages_.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        ShowItems();
    }

    // Makes exactly one item per package, in the same order. BindItem relies on this when it uses
    // a row's index to look into packages_.
    void ShowItems() {
        std::vector<GroupShopItemDto> items;
        for (const GroupShopPackageModel& package : packages_)
            items.push_back(kind_.rows.Describe(package, group_));
        items_->Show(std::move(items));
    }

    void BindItem(SetupItemComponent& row, const GroupShopItemDto& item, int index, Lifetime& use) {
        // A choice made here takes precedence over the picture the group has now, although it
        // isn't saved yet.
        const std::string& current = choice ? choice->ImageId : group_.*kind_.currentImage;
        auto& selection = *row.GetNode().Find<SelectItemComponent>();
        row.Setup(item, kind_.rows.pictureKind);
        // Ownership is tested as well, so an item that merely has the same image as the group's
        // current picture isn't marked as chosen before it is bought.
        selection.Show(item, item.IsOwned() && item.ImageId == current);
        // Tied to the lifetime of this binding and not to the panel's: otherwise a reused row
        // could keep the click of its former item, and one tap would act on two packages.
        selection.buyButton->clicked.Add(
            &use, [this, index] { HandleItemSelection(packages_.at(std::size_t(index))).Forget(); });
    }

    // Takes the package by value because the coroutine waits for the player and the server, during
    // which packages_ may be replaced. The item is described anew from group_, so the checks use
    // the state at the time of the tap.
    Task<> HandleItemSelection(GroupShopPackageModel package) {
        GroupShopItemDto item = kind_.rows.Describe(package, group_);
        if (!GroupShopItemButton::CheckforInteractability(item, group_)) co_return;
        if (!item.IsOwned()) {
            if (!co_await Buy({item.PackageId, item.Id, group_.Id, item.Price, group_.IsLedByPlayer()})) co_return;
            // Buy has put the new inventory into group_, so describing the item again marks it as
            // owned and finds its inventory entry, which Save needs for a banner.
            item = kind_.rows.Describe(package, group_);
        }
        // If the returned inventory doesn't list the item, the former choice stands. A choice
        // lives only in this panel until the player saves.
        if (item.IsOwned()) choice = item;
        ShowItems();
    }

    Task<bool> Buy(BuyShopPackgeDTO order) {
        // Checked before the confirmation, so that a player who can't buy isn't asked first. Free
        // items skip the question but are still bought through the server.
        if (!BuyShopPackage_GroupShopService::Check(order)) co_return false;
        if (order.ItemPrice != 0) {
            if (!co_await ConfirmGroupPurchase()) co_return false;
        }
        const auto owned = co_await BuyShopPackage_GroupShopService::Execute(order);
        // Updates this panel's own copy of the group, from which its rows are drawn; the other
        // panel keeps a separate copy.
        if (owned) group_.Inventory = *owned;
        co_return owned.has_value();
    }

    ui::Identifiers::SetupShopPanel identifier = {};
    Ref<ui::ListView> list;
    Ref<Node> grid;

    ShopPanelKind kind_{};
    GroupResponse group_;
    GroupShopPackageRespone packages_;
    Own<ui::PooledList<SetupItemComponent, GroupShopItemDto>> items_;
};

using ShopPanel = SetupShopPanelComponent;

const TypeOf<ShopPanel> ShopPanel::type{
    "Features.Groups.SetupShopPanelComponent",
    {Field("identifier", &ShopPanel::identifier), Field("list", &ShopPanel::list), Field("grid", &ShopPanel::grid)}};

/// Shows the group's gems.
class SetupShop_GroupService final : public Component {
public:
    static const TypeOf<SetupShop_GroupService> type;

    // The text has two sources: a group that was fetched, and a purchase, after which the gems are
    // known without fetching. The manager reports other groups as well, hence the test of the id.
    void OnCreate() override {
        GroupServerManager::Get().retrieved.Add(this, [this](const GroupResponse& group) {
            if (group.Id == OpenedGroupId()) gemText->SetText(ui::NumberText(group.Gems()));
        });
        foundation::Listen<OnGroupWalletChangeGameEvent>(this, [this](const OnGroupWalletChangeGameEvent& change) {
            gemText->SetText(ui::NumberText(change.UpdatedGroupWallet));
        });
    }

private:
    Ref<Label> gemText;
};

const TypeOf<SetupShop_GroupService> SetupShop_GroupService::type{"Features.Groups.SetupShop_GroupService",
                                                                  {Field("gemText", &SetupShop_GroupService::gemText)}};

/// Goes on to its end if the shop is closed meanwhile. True when the player has waited until it was saved.
static Task<bool> SavePictures(UpdateGroupRequestDto changes) {
    // Works only with its own copy of the changes and with the server manager, and so touches no
    // component that closing the shop might destroy.
    auto& server = GroupServerManager::Get();
    const auto response = co_await server.UpdateGroup(changes);
    if (!response) ui::ToastFailure(response);
    // Done after a failure too, so that what is shown comes from the server and not from what was
    // attempted.
    server.RetrieveGroup(changes.GroupId).Forget();
    // A late success counts as false, so it doesn't close a shop whose player has stopped waiting.
    co_return response && !response.isLate;
}

/// Makes the panels' choices the group's pictures, and then closes the shop.
class Save_GroupShopService final : public Component {
public:
    static const TypeOf<Save_GroupShopService> type;

private:
    void Save() { SendChoices().Forget(); }
    void CloseShop() { GetNode().Find<SocialBasePopup>()->Closing(); }

    Task<> SendChoices() {
        // With nothing chosen there is nothing to send, so the shop closes at once.
        if (!avatarPanel->choice && !bannerPanel->choice) co_return CloseShop();
        const ui::Loading loading(Texts::Get("busy.saving"));
        UpdateGroupRequestDto changes{.GroupId = OpenedGroupId()};
        if (avatarPanel->choice) changes.Image = avatarPanel->choice->ImageId;
        // A banner is sent as its inventory entry together with its image, while an avatar needs
        // only the image. The entry's id is known because a choice is only ever made of an owned
        // item.
        if (bannerPanel->choice) {
            changes.BannerInventoryId = bannerPanel->choice->AssetId;
            changes.Banner = bannerPanel->choice->ImageId;
        }
        // After a failure the shop stays open with its choices intact, so the player can save
        // again.
        if (co_await SavePictures(changes)) CloseShop();
    }

    Ref<ShopPanel> avatarPanel, bannerPanel;
};

const TypeOf<Save_GroupShopService> Save_GroupShopService::type{
    "Features.Groups.Save_GroupShopService",
    {Field("avatarPanel", &Save_GroupShopService::avatarPanel),
     Field("bannerPanel", &Save_GroupShopService::bannerPanel), Operation("Save", &Save_GroupShopService::Save)}};

// Adds no behaviour to its base; the separate type is what OpenPopup selects the popup by.
class Popup_GroupShop final : public Popup_Donation {
public:
    static const TypeOf<Popup_GroupShop> type;
};

const TypeOf<Popup_GroupShop> Popup_GroupShop::type{"Features.Groups.Popup_GroupShop", {Base<Popup_Donation>()}};

void OpenGroupShop() { foundation::Popups().OpenPopup<Popup_GroupShop>(); }

void OpenGroupShopWithMockData() {
    // The flag is set right after opening, which works as long as the panels' OnStart runs after
    // OpenPopup has returned.
    for (ShopPanel* panel : foundation::Popups().OpenPopup<Popup_GroupShop>()->GetNode().FindAll<ShopPanel>(true))
        panel->showsMockData = true;
}

}  // namespace social::groups
