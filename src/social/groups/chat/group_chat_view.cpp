// A group's chat screen, with its rows and its sticker chooser.
#include <span>

#include "assets/avatars/avatar_image.h"
#include "chat/screen/chat_screen_parts.h"
#include "engine/kernel/template.h"
#include "engine/view/text_input.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/socket/socket_io_manager.h"
#include "social/chats/chat_facades.h"
#include "social/groups/chat/group_manager.h"
#include "social/groups/group_views.h"
#include "social/lists/social_menu.h"
#include "social/profile/show_profile_service.h"
#include "ui/lists/paged_list.h"
#include "ui/navigation/navigation_events.h"
#include "ui/texts/date_time_tool.h"

using namespace engine;

namespace social::groups {

using GroupStickerContent = chat::ChatStickerSlot;

/// A line of the chat: a bubble with a text, a sticker or a gift, or a notice in the middle.
class GroupChatMessageView final : public Component {
public:
    static const TypeOf<GroupChatMessageView> type;

    const CachedMessage& Message() const { return message_; }
    // `isMyMessage` decides where it is set, and the ids are compared only without it. A row made
    // by `Send` depends on this, because it fills in no sender.
    bool IsMine() const { return message_.isMyMessage.value_or(message_.sender.uuid == ChatCache::MyId()); }

    // Runs when the row is built, and again when `Acknowledge` puts the server's copy into a
    // pending row. Parts are therefore switched off as well as on. A notice returns early, with
    // its bubble hidden and neither sender nor content filled in.
    void Setup(const CachedMessage& message, chat::ChatStickerRenderer& stickers) {
        // Must come first, as `IsMine` and the methods below read `message_` and not the
        // parameter.
        message_ = message;
        const bool isNotice = message.Type == MessageType::System || message.Type == MessageType::LevelUp;
        notice->SetActive(isNotice);
        bubble->GetNode().SetActive(!isNotice);
        avatar->GetNode().SetActive(!isNotice && !IsMine());
        GetNode().Find<HorizontalGroup>()->align = isNotice   ? Corner::MiddleCenter
                                                   : IsMine() ? Corner::LowerRight
                                                              : Corner::LowerLeft;
        if (isNotice) return SetupMessage_SystemService();
        ShowSender();
        ShowContent(stickers);
    }

    // Kept apart from `Setup` because the roles come with the group's data, which may arrive after
    // the rows. `CreateRow` applies what is known so far, and `ShowDetails` repeats it for all
    // rows. The comparison relies on the order of `GroupRole`.
    void ShowRole(const GroupResponse& group) {
        const GroupRole role = group.RoleOf(SenderId());
        AdminText->GetNode().SetActive(role >= GroupRole::Admin);
        AdminText->SetKey(role == GroupRole::Owner ? "groups.OwnerMessage" : "groups.AdminMessage");
    }

    Ref<Button> bubble;

private:
    int SenderId() const { return std::atoi(message_.sender.uuid.c_str()); }
    void OpenSenderProfile() { ShowProfileService::Get().Show(SenderId()); }

    void SetupMessage_SystemService() { messageTxt->SetText(message_.message); }
    void SetupMessage_DonationService() { gift->sprite = GroupPicture(assets::AssetKind::GroupGift, message_.image); }

    void ShowSender() {
        sender->SetActive(!IsMine());
        playerName->SetText(foundation::DisplayName(message_.sender.profileName));
        if (!IsMine()) assets::AvatarImage::SetAvatarIcon(*avatar, message_.sender.avatarId);
        const auto when = ui::DateTimeTool::ConvertDateForChatMessage(foundation::ToLocal(message_.dateTime));
        day->SetText(utf8::PersianDigits(when.day));
        time->SetText(utf8::PersianDigits(when.time));
        conflict->SetActive(message_.conflict);
    }

    void ShowContent(chat::ChatStickerRenderer& stickers) {
        constexpr double kPadding = 56, kOwnMinWidth = 280, kMinWidth = 420, kMaxWidth = 780;
        const bool isSticker = message_.Type == MessageType::Sticker;
        const bool isGift = message_.Type == MessageType::Donation;
        text->GetNode().SetActive(!isSticker);
        text->SetText(isSticker ? "" : message_.message);
        stickerItem->GetNode().Parent()->SetActive(isSticker);
        if (isSticker) stickerItem->Show(StickerIdOf(message_.message), &stickers);
        gift->GetNode().SetActive(isGift);
        if (isGift) SetupMessage_DonationService();

        Node& frame = bubble->GetNode();
        frame.Find<Panel>()->style = isGift ? "chat.event" : IsMine() ? "chat.own" : "chat.other";
        // The text has to be set before this, as the width follows it. A text 100 wide makes 156
        // with the padding, which is raised to 280 for an own message and to 420 for another's. A
        // text 500 wide makes 556 for both, and one 900 wide is cut from 956 to 780.
        frame.Find<LayoutElement>()->preferred.x =
            std::clamp(text->PreferredWidth() + kPadding, IsMine() ? kOwnMinWidth : kMinWidth, kMaxWidth);
    }

    Ref<Node> notice, sender, conflict;
    Ref<Label> messageTxt, playerName, AdminText, text, day, time;
    Ref<Image> avatar, gift;
    Ref<GroupStickerContent> stickerItem;
    CachedMessage message_;
};

using MessageRow = GroupChatMessageView;

const TypeOf<MessageRow> MessageRow::type{
    "Features.Groups.GroupChatMessageView",
    {Field("bubble", &MessageRow::bubble), Field("notice", &MessageRow::notice), Field("sender", &MessageRow::sender),
     Field("conflict", &MessageRow::conflict), Field("messageTxt", &MessageRow::messageTxt),
     Field("playerName", &MessageRow::playerName), Field("AdminText", &MessageRow::AdminText),
     Field("text", &MessageRow::text), Field("day", &MessageRow::day), Field("time", &MessageRow::time),
     Field("avatar", &MessageRow::avatar), Field("gift", &MessageRow::gift),
     Field("stickerItem", &MessageRow::stickerItem), Operation("OpenSenderProfile", &MessageRow::OpenSenderProfile)}};

/// What a tap on a message offers: anyone may report another's, and the leaders may delete any.
struct ReportMessageMenu {
    // An empty result means that no menu opens. That is so for a pending message, which has no
    // server id to delete or report yet, and for a player's own message unless they lead the
    // group. A leader gets both entries on another's message, but only the deletion on their own.
    static std::vector<SetupMenuItemDto> ItemsFor(MessageRow& row, bool isLeader) {
        std::vector<SetupMenuItemDto> items;
        if (row.Message().conflict) return items;
        if (isLeader)
            items.push_back({.Name = GroupStaticTexts::Get("chat.delete"),
                             .Icon = "ph_delete",
                             .Action = {&row, [&row] { Delete(&row, row.Message()).Forget(); }}});
        if (!row.IsMine())
            items.push_back({.Name = GroupStaticTexts::Get("chat.report"),
                             .Icon = "ph_flag",
                             .Action = {&row, [&row] { Report(row.Message().id).Forget(); }}});
        return items;
    }

    // The message is taken by value because the row may be gone by the time the server answers.
    // For the same reason the row is checked again before it is destroyed, while the stored chat
    // is updated either way.
    static Task<> Delete(Ref<MessageRow> row, CachedMessage message) {
        if (!co_await GroupServerManager::Get().DeleteMessageGroup(message.id, message.GroupId))
            co_return GroupStaticTexts::Toast("ErrorMessage");
        GroupStaticTexts::Toast("DeleteMessageSuccessful");
        if (GroupManager* rooms = GroupManager::TryGet()) rooms->RemoveMessage(message.GroupId, message.id);
        if (row) row->GetNode().Destroy();
    }

    static Task<> Report(std::string messageId) {
        const bool succeeded = bool(co_await GroupServerManager::Get().ReportMessageGroup(messageId));
        GroupStaticTexts::Toast(succeeded ? "RepoortMessageSuccessful" : "ErrorMessage");
    }
};

// The rows themselves are the list of messages: ids, texts and the pending mark (`conflict`) are
// read back from them, and there is no second copy to keep in step. They stand oldest first.
// Messages enter by paging, over the socket, from `Send` or through `CatchUp` after a
// reconnection, and all of them become rows in `CreateRow`.
class CreateChatView_GroupService final : public CreateChatViewComponent {
public:
    static const TypeOf<CreateChatView_GroupService> type;

    ui::Identifiers::ChatView Identifier() const override { return ui::Identifiers::ChatView::Group; }

    void OnBack() override {
        foundation::LogInfo("#CreateChatView_GroupService : OnBack");
        foundation::PlaySound(foundation::SoundType::ClosePopup);
        GetNode().Destroy();
        RebuildGroupsList();
    }

    void OnSend() override {
        // The field is cleared only after `Send` has accepted the text, so that nothing typed is
        // lost while the socket is down.
        if (!inputField->Text().empty() && Send(inputField->Text())) inputField->Set("");
    }

    // A sticker travels as an ordinary text, with its id between the prefix and a closing "#".
    void OnSendSticker(const std::string& stickerId) override { Send(std::string(StickerPrefix) + stickerId + "#"); }
    void OnUpdateLevelBar() override { GroupServerManager::Get().RetrieveGroup(GroupId()).Forget(); }

private:
    static net::SocketIOManager& Socket() { return foundation::ServiceLocator::Find<net::SocketIOManager>(); }
    int GroupId() const { return std::atoi(Id().c_str()); }
    void OpenProfile() { ShowGroupProfile(GroupId()); }

    void Operation() override {
        foundation::SetData<foundation::LastOpenedGroup>(GroupId());
        header->ShowAppearance(SocialCacheDto::Find(Id()).value_or(SocialCacheDto{.Avatar = dto.Chat->avatar}));
        // Subscribed before the request of `OnUpdateLevelBar`, so that the answer finds its
        // listener.
        GroupServerManager::Get().retrieved.Add(this, &CreateChatView_GroupService::ShowDetails);
        OnUpdateLevelBar();
        CreateChatViewComponent::Operation();

        inputField->submitted.Add(this, [this](std::string) { OnSend(); });
        foundation::Listen<ui::GoToHomeEvent>(this, [this] { OnBack(); });
        Socket().OnConnected.Add(this, [this] { CatchUp().Forget(); });
        PageOlderMessages();
        auto& lobbies = GroupLobbyHooks::Get();
        matchesButton->SetActive(lobbies.openMatches.Alive());
        lobbies.chatOpened.Raise(GroupId(), *lobbyNotice);
    }

    void ShowDetails(const GroupResponse& group) {
        if (group.Id != GroupId()) return;
        group_ = group;
        header->Show(group);
        roomName->SetText(group.Name);
        AddMemberBtn->SetActive(group.IsLedByPlayer());
        SocialCacheDto::Of(group).Store();
        // Rows built before this answer got their role from an older or still empty `group_`.
        for (MessageRow* row : Rows())
            row->ShowRole(group);
    }

    void RegisterSocketIoEvents() override {
        auto& socket = Socket();
        socket.OnGetChatGroup.Add(this, [this](const net::SocketGroupMessageModel& message, const std::string&) {
            // Own messages are left out because they already have a pending row, which the
            // `OnChatGroup` handler below confirms.
            if (message.GroupId == Id() && message.sender.uuid != ChatCache::MyId()) CreateNewMessage(message);
        });
        socket.OnChatGroup.Add(this, [this](const std::string& room, const net::SocketGroupMessageModel& message) {
            if (room == Id()) Acknowledge(message);
        });
        for (auto* notification : {&socket.OnNewMember, &socket.OnMemberLeft, &socket.OnGroupKiked,
                                   &socket.OnGroupLeveledUp, &socket.OnGroupPlayerDonated})
            notification->Add(this, [this](const net::GroupEventResponse& event) {
                if (event.GroupId() == GroupId()) CreateNewMessage(MessageOfEvent(event));
            });
    }

    void ReadChat() override {
        // Reading the unseen count also clears it, so calling this twice counts nothing twice: 40
        // read and 3 unseen become 43, and stay 43.
        dto.Chat->ReadMessges += std::exchange(dto.Chat->notSeenMessagesCount, std::nullopt).value_or(0);
        if (GroupManager* rooms = GroupManager::TryGet()) rooms->UpdateChatListCache();
    }

    std::vector<MessageRow*> Rows() const { return scroll->content->FindAll<MessageRow>(); }

    // Appends the row at the bottom; `InsertAtTop` moves it afterwards. The role may be
    // provisional, as `group_` is empty before the first response.
    MessageRow& CreateRow(const CachedMessage& message) {
        auto& row = Templates::Build<MessageRow>(*scroll->content);
        row.Setup(WithStickerType(message), stickers_);
        row.ShowRole(group_);
        row.bubble->clicked.Add(&row, [this, &row] {
            // The menu is put together at the tap, not with the row, so that it follows a message
            // confirmed or a leadership changed since then.
            auto items = ReportMessageMenu::ItemsFor(row, group_.IsLedByPlayer());
            if (!items.empty()) menu->OpenMenu(std::move(items));
        });
        noMessages->SetActive(false);
        return row;
    }

    void CreateNewMessageWithoutAdjustChunk(const CachedMessage& message) override { CreateRow(message); }

    void CreateNewMessage(const CachedMessage& message) {
        CreateRow(message);
        AdjustChunk();
    }

    /// Drops the oldest rows, but not from under a player who has scrolled up to read them.
    void AdjustChunk() {
        constexpr double kNearBottom = 0.05;
        const auto rows = Rows();
        // Position 0 is the bottom, so trimming happens only within the lowest 5 percent of the
        // scroll range.
        if (rows.size() <= ChatManager::chunkSize || scroll->Vertical() > kNearBottom) return;
        // The surplus is at the front, where the oldest rows are: if the chunk size were 50, 53
        // rows would lose the first three. A pending row among them is spared, since the server
        // may not have its message, so the count can stay above the limit.
        for (MessageRow* row : std::span(rows).first(rows.size() - ChatManager::chunkSize))
            if (!row->Message().conflict) row->GetNode().Destroy();
        // What was dropped can be fetched again, even if paging had already reached the start of
        // the chat. The first row is now another one, and with it the key for the next page.
        hasOlder_ = true;
        scroll->GetNode().Find<ui::Paginator>()->Reset();
    }

    // Shows the message at once as a pending row, without waiting for the server. Returns false,
    // with a toast and no row, when the socket is down; `OnSend` then keeps the typed text.
    bool Send(const std::string& text) {
        if (!Socket().Connected) {
            GroupStaticTexts::Toast("ErrorMessage");
            return false;
        }
        Socket().Emit("chat", ToJson(GroupChatModel{text, Id()}));
        CachedMessage pending;
        pending.GroupId = Id();
        pending.message = text;
        pending.dateTime = foundation::Utility::GetDateTimeUtc();
        pending.isMyMessage = true;
        // Marks the row as unconfirmed. `Acknowledge` looks for this mark, trimming and `CatchUp`
        // spare such rows, and the menu offers nothing for them.
        pending.conflict = true;
        CreateRow(pending);
        scroll->SetVertical(0);
        return true;
    }

    /// An acknowledgement names no row. It takes the oldest pending one with its text, so that a lost message stays
    /// pending, and else the oldest of all, since the server may have changed the text.
    void Acknowledge(const CachedMessage& message) {
        auto pending = Rows();
        // Confirmed rows are dropped from the candidates, so that an equal text sent earlier can't
        // be taken for this one.
        std::erase_if(pending, [](const MessageRow* row) { return !row->Message().conflict; });
        if (pending.empty()) return;
        const auto same = std::ranges::find(pending, message.message, [](auto* row) { return row->Message().message; });
        (same == pending.end() ? pending.front() : *same)->Setup(WithStickerType(message), stickers_);
        AdjustChunk();
    }

    /// The socket repeats nothing that was said while it was down. The newest page takes the place of the rows, and
    /// own messages that never arrived stay below it as pending.
    Task<> CatchUp() {
        auto page = co_await GroupServerManager::Get().ListChats({Id()});
        if (!page) co_return;
        const std::vector<CachedMessage> history = ChatHistoryModelGroup(Id(), *page);
        // Own messages that arrived although their acknowledgement was lost get their ids first,
        // and so stop being pending. With two pending rows "ok" and one new "ok" in the history,
        // the older row is confirmed and the other stays pending. The check by id keeps a message
        // that already has a row from using up a pending one.
        for (const CachedMessage& message : history)
            if (message.isMyMessage == true && IsPending(message.message) && !FindRow(message.id)) Acknowledge(message);
        const auto isMissing = [this](const CachedMessage& message) { return !FindRow(message.id); };
        // If each message of the page has its row, the list and the player's scroll position stay
        // untouched. An empty history also ends here, which is why `history.back()` is valid
        // below.
        if (std::ranges::none_of(history, isMissing)) co_return;

        // A row goes if it is older than the page's newest message or is itself in the page. What
        // came in live after the page was read is neither, so it stays, below the inserted page.
        const auto isCovered = [&](const CachedMessage& shown) {
            return shown.dateTime < history.back().dateTime ||
                   std::ranges::count(history, shown.id, &CachedMessage::id);
        };
        for (MessageRow* row : Rows())
            if (!row->Message().conflict && isCovered(row->Message())) row->GetNode().Destroy();
        scroll->GetNode().Find<ui::Paginator>()->Reset();
        InsertAtTop(history);
        scroll->SetVertical(0);
    }

    MessageRow* FindRow(const std::string& messageId) const {
        for (MessageRow* row : Rows())
            if (row->Message().id == messageId) return row;
        return nullptr;
    }

    bool IsPending(const std::string& text) const {
        return std::ranges::any_of(
            Rows(), [&](auto* row) { return row->Message().conflict && row->Message().message == text; });
    }

    // Expects the page oldest first and keeps that order: A, B and C put above D give A, B, C, D.
    // A full page suggests that there is more before it, while a shorter one was the last.
    void InsertAtTop(const std::vector<CachedMessage>& page) {
        hasOlder_ = page.size() >= ChatManager::chunkSize;
        std::size_t place = 0;
        for (const CachedMessage& message : page)
            CreateRow(message).GetNode().SetIndex(place++);
    }

    void PageOlderMessages() {
        // With nothing kept, the first page has still to be fetched. Otherwise a full chunk of
        // kept messages suggests older ones on the server.
        hasOlder_ = dto.Chat->messages.empty() || dto.Chat->messages.size() >= ChatManager::chunkSize;
        auto& paginator = *scroll->GetNode().Find<ui::Paginator>();
        // No value ends the paging. An empty key asks for the newest page, and any other key for
        // what lies before the first row.
        paginator.nextKey = {this, [this]() -> std::optional<std::string> {
                                 if (!hasOlder_) return std::nullopt;
                                 return Rows().empty() ? "" : Rows().front()->Message().id;
                             }};
        paginator.loadPage = {this, &CreateChatView_GroupService::LoadOlderMessages};
        paginator.gateSeconds = 0;
        paginator.needsArming = false;
        if (dto.Chat->messages.empty()) paginator.Execute();
    }

    Task<bool> LoadOlderMessages(std::string oldestId) {
        auto page = co_await GroupServerManager::Get().ListChats({Id(), oldestId});
        if (!page) co_return false;
        const auto rows = Rows();
        // The page was asked for relative to a certain first row. If trimming or `CatchUp` has
        // changed that row during the wait, inserting the page would leave a gap or repeat
        // messages, so it is dropped.
        if (!rows.empty() && rows.front()->Message().id != oldestId) co_return false;  // trimmed meanwhile
        InsertAtTop(ChatHistoryModelGroup(Id(), *page));
        co_return true;
    }

    Ref<GroupHeader> header;
    Ref<ScrollView> scroll;
    Ref<TextInput> inputField;
    Ref<ActiveDeactiveMenuComponent> menu;
    Ref<Node> AddMemberBtn, matchesButton, lobbyNotice, noMessages;

    chat::ShopChatStickerRenderer stickers_;
    GroupResponse group_;
    // Whether the server may hold messages older than the first row.
    bool hasOlder_ = false;
};

using GroupChat = CreateChatView_GroupService;

const TypeOf<GroupChat> GroupChat::type{
    "Features.Groups.CreateChatView_GroupService",
    {Base<CreateChatViewComponent>(), Field("header", &GroupChat::header), Field("scroll", &GroupChat::scroll),
     Field("inputField", &GroupChat::inputField), Field("menu", &GroupChat::menu),
     Field("AddMemberBtn", &GroupChat::AddMemberBtn), Field("matchesButton", &GroupChat::matchesButton),
     Field("lobbyNotice", &GroupChat::lobbyNotice), Field("noMessages", &GroupChat::noMessages),
     engine::Operation("OpenProfile", &GroupChat::OpenProfile)}};

/// Offers the player's stickers and the group's, each once.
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
    // Needs both sources. A failed inventory comes as an exception and a failed group as an empty
    // reply, and either leads to the failed state, from which a tap on retry runs this again. The
    // player's own stickers come first in the list.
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
        list->SetState(ids.empty() ? ui::ListState::Empty : ui::ListState::Rows);
        tiles_->Show(std::move(ids));
    }

    // Goes by the item's type name, as the inventory holds other things, too. A name is used as it
    // is if the renderer knows it. Otherwise "sticker_cat" becomes "cat", which is added if the
    // renderer knows that and the list doesn't have it yet.
    void AddStickersOf(const GroupResponse& group, std::vector<std::string>& ids) const {
        constexpr std::string_view kPrefix = "sticker_";
        for (const Inventory& item : group.Inventory) {
            std::string id = item.Type.Name;
            if (Lower(id).find("sticker") == id.npos && Lower(id).find("spine") == id.npos) continue;
            if (!stickers_.CanRender(id) && id.starts_with(kPrefix)) id.erase(0, kPrefix.size());
            if (stickers_.CanRender(id) && !std::ranges::count(ids, id)) ids.push_back(id);
        }
    }

    void BindTile(Button& tile, const std::string& id, int, Lifetime& use) {
        tile.GetNode().name = "Sticker_" + id;
        tile.GetNode().FindBelow<chat::ChatStickerSlot>()->Show(id, &stickers_);
        // Added under `use` and not under the tile, because a pooled tile outlives a single
        // binding and would otherwise gather the handlers of earlier ones. The id is copied, as
        // the parameter is only a reference.
        tile.clicked.Add(&use, [this, id] { onSendSticker(id); });
    }

    void onSendSticker(const std::string& id) {
        // Only the first tap counts, so a quick second one can't send another sticker while the
        // popup closes.
        if (std::exchange(hasChosen_, true)) return;
        // The chat may have been closed in the meantime; then the popup just closes.
        if (auto* view = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Group)) view->OnSendSticker(id);
        GetNode().Find<SocialBasePopup>()->Closing();
    }

    Ref<ui::ListView> list;
    Ref<Node> grid;
    chat::GeneralPurposeChatStickerInventoryProvider inventory_;
    chat::ShopChatStickerRenderer stickers_;
    Own<ui::PooledList<Button, std::string>> tiles_;
    bool hasChosen_ = false;
};

using StickerChooser = SetupChooseSticker_GroupService;

const TypeOf<StickerChooser> StickerChooser::type{
    "Features.Groups.SetupChooseSticker_GroupService",
    {Field("list", &StickerChooser::list), Field("grid", &StickerChooser::grid)}};

// Adds no behaviour. It is a type of its own so that `OpenPopup` can name it.
class Popup_ChoseSticker final : public SocialBasePopup {
public:
    static const TypeOf<Popup_ChoseSticker> type;
};

const TypeOf<Popup_ChoseSticker> Popup_ChoseSticker::type{"Features.Groups.Popup_ChoseSticker",
                                                          {Base<SocialBasePopup>()}};

void OpenStickers() { foundation::Popups().OpenPopup<Popup_ChoseSticker>(); }

}  // namespace social::groups
