/*
 * Turns the rooms of the chats tab into rows and shows the unread total in a badge. ReloadChatList
 * makes an entry of each room, puts the pinned ones first and hands them to the pooled list, which
 * calls BindRow and so Setup for a row. Taps travel the other way, from the row up to components
 * found above it, and a pin change comes back as a reload of the list. What shows without rows is
 * kept apart in stateWithoutRows_, which ShowState weighs against the rows and the overlay. The
 * badge doesn't depend on the list: it follows DirectChatService while it is enabled.
 */
#include "social/direct/list/chat_list_view.h"

#include "assets/avatars/avatar_image.h"
#include "chat/views/chat_view_helpers.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/settings/sounds.h"
#include "social/direct/list/btn_private_chat.h"
#include "social/direct/service/direct_chat_service.h"
#include "social/lists/pins.h"
#include "social/lists/social_motion.h"
#include "ui/texts/date_time_tool.h"
#include "ui/util/clock_text.h"
#include "ui/util/player_golden_name.h"

namespace social {

using namespace engine;
using chat::ChatText;
using ChatRoomRow = ChatRoomItemView;

namespace {

constexpr Color kUnsentColor = Color::Hex(0xFF9DB2);

// Pins are stored as numbers and room ids as text, so "42" becomes 42 here. Text that doesn't
// start with a number gives 0.
int RoomNumberOf(const ChatCache& room) { return std::atoi(room.id.c_str()); }

// Collects what a row shows beyond the room itself, so that Setup needs no lookups. openView may
// be null when no conversation is open.
ChatRoomItemView::Entry ChatListEntryOf(const ChatRoom& room, const CreateChatViewComponent* openView) {
    const bool pinned = std::ranges::count(foundation::Data<foundation::PinnedChatRoom>(), RoomNumberOf(*room)) > 0;
    // The count wins whenever it is there, even when it is 0; the list's size only stands in for a
    // missing one. A count of 7 with 2 messages in the list gives 7.
    const int unread = room->notSeenMessagesCount.value_or(int(room->notSeenMessages.size()));
    const bool isOpen = openView && openView->Id() == room->id;
    const DirectChatService* chat = DirectChatService::TryGet();
    const bool canSend = chat && room->isFriend;  // to others, no text will ever get through
    return {room, pinned, isOpen ? 0 : unread, canSend ? chat->UnsentTextIn(room->conversationId) : ""};
}

/// The hour for today's messages, and the day for older ones.
std::string ChatListTimeOf(foundation::DateTime sent) {
    const auto local = foundation::ToLocal(sent);
    auto [day, time] = ui::DateTimeTool::ConvertDateForChatMessage(local);
    std::erase(time, ' ');
    // Both times become local before their days are compared, so the switch comes at the player's
    // own midnight. A message sent at 23:50 shows its day at 00:10, though it is only 20 minutes
    // old.
    const bool isToday =
        foundation::ToSolarDate(local) == foundation::ToSolarDate(foundation::ToLocal(DirectChatNow()));
    return ChatText::LocalDigits(isToday ? time : day);
}

}  // namespace

const TypeOf<ChatRoomItemView> ChatRoomItemView::type{
    "Features.Social.ChatRoomItemView",
    {Field("avatar", &ChatRoomRow::avatar), Field("roomName", &ChatRoomRow::roomName),
     Field("lastMessage", &ChatRoomRow::lastMessage), Field("time", &ChatRoomRow::time),
     Field("notSeenMessages", &ChatRoomRow::notSeenMessages), Field("PinIcon", &ChatRoomRow::PinIcon),
     Field("MutedIcon", &ChatRoomRow::MutedIcon), Field("notSeenMessagesObj", &ChatRoomRow::notSeenMessagesObj),
     Operation("OnClick", &ChatRoomRow::OnClick)}};

void ChatRoomItemView::Setup(const Entry& entry) {
    // Kept because OnClick and OpenChat read the room and its pin state later, when the row is
    // tapped.
    entry_ = entry;
    const ChatCache& room = *entry.room;
    GetNode().name = "Room_" + room.id;
    assets::AvatarImage::SetAvatarIcon(*avatar, room.avatar);
    roomName->SetText(foundation::DisplayName(room.name));
    ui::PlayerGoldenNameTheme::Apply(*roomName, room.profileTheme);
    PinIcon->SetActive(entry.pinned);
    MutedIcon->SetActive(room.muted);
    notSeenMessagesObj->SetActive(entry.unread > 0);
    notSeenMessages->SetText(ChatText::LocalDigits(std::to_string(entry.unread)));
    // A text that hasn't got through takes the place of the last message and has its own colour,
    // so the player notices it from the list.
    const bool isUnsent = !entry.unsent.empty();
    lastMessage->SetText(isUnsent ? Texts::Get("direct_chat.unsent", {ChatText::Excerpt(entry.unsent)})
                                  : ChatText::Excerpt(room.lastMessage.message));
    lastMessage->color = isUnsent ? kUnsentColor : kWhite;
    // Passes a function and not a finished text, because the result for the same message changes
    // from an hour to a day. It holds its own copy of the time and doesn't read entry_, which
    // another Setup may replace.
    ui::ShowByClock(*time, {this, [sent = room.lastMessage.dateTime] { return ChatListTimeOf(sent); }});
}

void ChatRoomItemView::BounceUnread() {
    constexpr double kDelay = 0.2;
    SocialMotion::Bounce(*notSeenMessagesObj, kDelay);
}

// Hands both gestures of the row to the shared menu: the pin entry, and OpenChat in the slot named
// OpenProfile.
void ChatRoomItemView::OnClick() {
    auto* list = GetNode().FindAbove<ChatListView>();
    const SetupMenuItemDto pin{.Identifier = ui::Identifiers::Identidier_MenuItem::PinUnpinChatRoom,
                               .Name = Texts::Get(entry_.pinned ? "direct_chat.menu.unpin" : "friends.pin"),
                               .Icon = "ph_pin",
                               .Action = {list, [list, id = RoomNumberOf(*entry_.room)] { list->PinUnpin(id); }}};
    list->menu->Execute({.MenuItems = {pin}, .OpenProfile = {this, &ChatRoomItemView::OpenChat}});
}

void ChatRoomItemView::OpenChat() {
    SocialMotion::Press(GetNode());
    foundation::PlaySound(foundation::SoundType::OpenPopup);
    GetNode().FindAbove<InitializeChatList_SocialService>()->OpenRoom(entry_.room->id).Forget();
}

const TypeOf<ChatListView> ChatListView::type{
    "Features.Social.ChatListView",
    {Field("list", &ChatListView::list), Field("menu", &ChatListView::menu),
     Field("chatTurnedOffOverlay", &ChatListView::chatTurnedOffOverlay),
     Field("maximumPinedPlayersCount", &ChatListView::maximumPinedPlayersCount)}};

void ChatListView::OnCreate() {
    // Covers the four fields of an entry as one text, so a change in pin, unread count or unsent
    // text alters it as well as a change in the room. A new field that rows show belongs here too.
    const auto snapshot = [](const ChatRoomItemView::Entry& entry) {
        return Json::Array({entry.room->Save(), entry.pinned, entry.unread, entry.unsent}).Text();
    };
    rooms_ = ui::MakePooledList<ChatRoomItemView, ChatRoomItemView::Entry>(
        list->Content(),
        {.rowTemplate = "ChatRoomItemView", .bind = {this, &ChatListView::BindRow}, .snapshot = snapshot});
    rooms_->SetFooter(*list->footer);
    list->retryClicked.Add(this, [this] { GetNode().Find<InitializeChatListComponent>()->Execute({}); });
}

// The last count shown is remembered by room and not in the row, since a pooled row moves between
// rooms. A new room starts at 0, so a first binding with 3 unread bounces, a second one with 3
// doesn't, and a rise to 4 does.
void ChatListView::BindRow(ChatRoomItemView& row, const ChatRoomItemView::Entry& entry, int, Lifetime&) {
    row.Setup(entry);
    if (std::exchange(shownUnread_[entry.room->id], entry.unread) < entry.unread) row.BounceUnread();
}

void ChatListView::ReloadChatList(const std::vector<ChatRoom>& chats, bool reveal) {
    if (!rooms_) return;  // the tab has not been shown yet, and reloads when it is
    const auto* openView = CreateChatViewComponent::FindOpen(ui::Identifiers::ChatView::Social);
    std::vector<ChatRoomItemView::Entry> entries;
    for (const ChatRoom& room : chats)
        entries.push_back(ChatListEntryOf(room, openView));
    // Stable, so both groups keep the order in which the rooms came: A, B, C, D with B and D
    // pinned becomes B, D, A, C.
    std::ranges::stable_partition(entries, &ChatRoomItemView::Entry::pinned);
    rooms_->Show(std::move(entries));
    // Must follow Show, because ShowState looks at the list's current items.
    ShowState();
    if (!reveal) return;
    std::vector<Node*> rows;
    for (ChatRoomItemView* row : rooms_->BuiltRowsTopToBottom())
        rows.push_back(&row->GetNode());
    SocialMotion::Reveal(rows);
}

void ChatListView::ShowChatTurnedOff(bool isTurnedOff) { chatTurnedOffOverlay->SetActive(isTurnedOff); }

// The state is stored even before the list is created, so that the first ShowState can use it.
void ChatListView::ShowSyncState(ui::ListState state) {
    stateWithoutRows_ = state;
    if (rooms_) ShowState();
}

// Rows and the overlay both take precedence over the sync state. A failed sync therefore leaves
// the rows that are already there on the screen.
void ChatListView::ShowState() {
    const bool showsNoState = !rooms_->Items().empty() || chatTurnedOffOverlay->ActiveSelf();
    list->SetState(showsNoState ? ui::ListState::Rows : stateWithoutRows_);
}

// Moves no row itself: it passes on the listed rooms and the limit, then asks the page to reload,
// since the pinned rooms are sorted to the top in ReloadChatList.
void ChatListView::PinUnpin(int roomId) {
    std::vector<int> listed;
    for (const auto& entry : rooms_->Items())
        listed.push_back(RoomNumberOf(*entry.room));
    MenuItemBtn_PinUnpinChatRoomService::Operation(roomId, listed, maximumPinedPlayersCount);
    GetNode().FindAbove<SocialPageController>()->ReloadChatList();
}

const TypeOf<DirectChatUnreadBadge> DirectChatUnreadBadge::type{
    "Features.Social.DirectChatUnreadBadge",
    {Field("badgeRoot", &DirectChatUnreadBadge::badgeRoot), Field("countText", &DirectChatUnreadBadge::countText),
     Field("maxDisplayedCount", &DirectChatUnreadBadge::maxDisplayedCount)}};

// Listens before it attaches, because the service may not exist yet. In that case the badge is
// hidden until the event calls Attach again.
void DirectChatUnreadBadge::OnEnable() {
    foundation::Listen<SocialManagerIsReady>(&WhileEnabled(), [this] { Attach(); });
    Attach();
}

void DirectChatUnreadBadge::Attach() {
    DirectChatService* chat = DirectChatService::TryGet();
    if (chat) chat->TotalUnreadChanged.Add(&WhileEnabled(), [this](int total) { Apply(total); });
    // The event brings only later changes, so the current total is applied by hand. Without a
    // service it is 0, which hides the badge.
    Apply(chat ? chat->TotalUnread() : 0);
}

// With a maximum of 99, a count of 99 shows "99", 120 shows "+99", and 0 hides the badge.
void DirectChatUnreadBadge::Apply(int count) {
    badgeRoot->SetActive(count > 0);
    const std::string shown = std::to_string(std::min(count, maxDisplayedCount));
    countText->SetText(ChatText::LocalDigits(count > maxDisplayedCount ? "+" + shown : shown));
}

}  // namespace social
