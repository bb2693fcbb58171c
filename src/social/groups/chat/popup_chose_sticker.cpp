/*
 * Shows a popup grid of stickers and sends the chosen one to the open group chat. `Load` gathers
 * ids from the player's inventory, the group's inventory and the shop's container, in that order,
 * and `BindTile` draws them. `available_` separates the ids that can be sent from those shown
 * faded, whose tap only raises a toast.
 */
#include "chat/screen/chat_screen_parts.h"
#include "engine/kernel/strings.h"
#include "engine/view/canvas.h"
#include "inventory/assets/inventory_sticker_container.h"
#include "social/chats/chat_facades.h"
#include "social/groups/group_views.h"
#include "ui/lists/paged_list.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::groups {

using GroupStickerContent = chat::ChatStickerSlot;

/// Offers the player's stickers and the group's, each once. Behind them stand those that can be had, too.
class SetupChooseSticker_GroupService final : public Component {
public:
    static const TypeOf<SetupChooseSticker_GroupService> type;

    void OnStart() override {
        tiles_ = ui::MakePooledList<Button, std::string>(
            *grid, {.rowTemplate = "Group_Sticker_Tile", .bind = {this, &SetupChooseSticker_GroupService::BindTile}});
        list->retryClicked.Add(this, [this] { Load().Forget(); });
        Load().Forget();
    }

private:
    static constexpr double kUnavailableAlpha = 0.35;

    // Also serves as the retry. A failed inventory request throws while a failed group request
    // gives null, and either one ends in the Failed state.
    Task<> Load() {
        list->SetState(ui::ListState::Loading);
        auto ownRequest = inventory_.LoadAsync();
        auto group = co_await GroupServerManager::Get().RetrieveGroup(OpenedGroupId());
        std::vector<std::string> ids;
        try {
            for (const auto& sticker : co_await ownRequest)
                ids.push_back(sticker.StickerSlug);
        } catch (const std::exception&) {
            co_return list->SetState(ui::ListState::Failed);
        }
        if (!group) co_return list->SetState(ui::ListState::Failed);
        AddStickersOf(*group, ids);
        // Copied before the remaining stickers are appended and before the tiles are shown,
        // because `BindTile` looks here to tell the two kinds apart.
        available_ = ids;
        for (const auto& sticker : inventory::InventoryStickerContainer::GetStickers())
            if (stickers_.CanRender(sticker.AssetId) && !std::ranges::count(ids, sticker.AssetId))
                ids.push_back(sticker.AssetId);
        list->SetState(ids.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        tiles_->Show(std::move(ids));
    }

    // Adds the group's stickers to `ids`, passing over duplicates and ids that can't be drawn.
    void AddStickersOf(const GroupResponse& group, std::vector<std::string>& ids) const {
        constexpr std::string_view kPrefix = "sticker_";
        for (const Inventory& item : group.Inventory) {
            std::string id = item.Type.Name;
            // The group's inventory holds other items too, so only names containing "sticker" or
            // "spine", in any letter case, go on.
            if (Lower(id).find("sticker") == id.npos && Lower(id).find("spine") == id.npos) continue;
            // The prefix is cut only if the full name can't be drawn: "sticker_cat" then becomes
            // "cat". This test, unlike the one above, minds letter case.
            if (!stickers_.CanRender(id) && id.starts_with(kPrefix)) id.erase(0, kPrefix.size());
            if (stickers_.CanRender(id) && !std::ranges::count(ids, id)) ids.push_back(id);
        }
    }

    void BindTile(Button& tile, const std::string& id, int, Lifetime& use) {
        tile.GetNode().name = "Sticker_" + id;
        tile.GetNode().FindBelow<GroupStickerContent>()->Show(id, &stickers_);
        const bool isAvailable = std::ranges::count(available_, id) > 0;
        // Set for both cases, since a pooled tile may still have the alpha of its previous
        // sticker.
        tile.GetNode().FindOrAdd<CanvasGroup>().alpha = isAvailable ? 1 : kUnavailableAlpha;
        // Tied to `use`, the lifetime of this binding, and not to the tile, which is reused for
        // other ids. The id is captured by copy.
        tile.clicked.Add(&use, [this, id, isAvailable] {
            if (isAvailable) return onSendSticker(id);
            ui::Toast(ui::ToastKey::StickerGetFromShop);
        });
    }

    void onSendSticker(const std::string& id) {
        // Lets just the first choice through, so a quick second tap can't send another sticker
        // while the popup closes.
        if (std::exchange(hasChosen_, true)) return;
        // Without an open group chat nothing is sent, but the popup still closes.
        if (auto* view = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group)) view->OnSendSticker(id);
        GetNode().Find<SocialBasePopup>()->Closing();
    }

    Ref<ui::ListView> list;
    Ref<Node> grid;
    chat::GeneralPurposeChatStickerInventoryProvider inventory_;
    chat::ShopChatStickerRenderer stickers_;
    Own<ui::PooledList<Button, std::string>> tiles_;
    std::vector<std::string> available_;
    bool hasChosen_ = false;
};

using StickerChooser = SetupChooseSticker_GroupService;

const TypeOf<StickerChooser> StickerChooser::type{
    "Features.Groups.SetupChooseSticker_GroupService",
    {Field("list", &StickerChooser::list), Field("grid", &StickerChooser::grid)}};

class Popup_ChoseSticker final : public GroupPopup {
public:
    static const TypeOf<Popup_ChoseSticker> type;
};

const TypeOf<Popup_ChoseSticker> Popup_ChoseSticker::type{"Features.Groups.Popup_ChoseSticker", {Base<GroupPopup>()}};

void OpenStickers() { foundation::Popups().OpenPopup<Popup_ChoseSticker>(); }

}  // namespace social::groups
