/*
 * Keeps the chat rooms in memory and stored on the device, and lets messages from the social
 * socket change them. An incoming message goes to the list, which finds or makes its room, lets
 * the room take the message, trims the room, and then asks it whether the player is reading right
 * now. The room answers by looking for its own open view. Either answer ends in a request to store
 * the list, and the game event is raised last, so that listeners find the rooms already changed.
 */
#include "social/chats/chat_manager.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/chat_requests.h"
#include "social/chats/chat_facades.h"

using namespace engine;
using foundation::ServiceLocator;

namespace social {
namespace {

std::string DefaultRoomAvatar() {
    const auto& avatars = foundation::Data<foundation::DefaultAvatars>();
    return avatars.empty() ? "2" : avatars.front();
}

}  // namespace

// The count stays nothing when 0 is given, so that no number shows.
ChatCache::ChatCache(std::string id, std::string name, std::vector<CachedMessage> messages, std::string avatar,
                     int notSeenCount, std::string profileTheme)
    : id(std::move(id)),
      name(std::move(name)),
      avatar(avatar.empty() ? DefaultRoomAvatar() : std::move(avatar)),
      profileTheme(std::move(profileTheme)),
      messages(std::move(messages)) {
    if (notSeenCount != 0) notSeenMessagesCount = notSeenCount;
    // The parameter of the same name has been moved from and is empty here, so the loop must go
    // through the member.
    for (const CachedMessage& message : this->messages)
        if (!message.isRead && message.isMyMessage == false) notSeenMessages.push_back(message.id);
    // Must come last: for a room without messages the placeholder copies the id, name and avatar
    // set above.
    SetLastMessage();
}

// Falls back to the stored player id while there is no socket service or it has no id yet.
std::string ChatCache::MyId() {
    const auto* socket = ServiceLocator::TryFind<net::SocketIOManager>();
    return socket && !socket->MySocketId.empty() ? socket->MySocketId : foundation::Data<foundation::ID>();
}

// Both ends are clamped to the size. With 20 messages, a start of 15 gives the last five, and a
// start of 20 or 30 gives none.
std::vector<CachedMessage> ChatCache::GetMessagePart(std::size_t start) const {
    constexpr std::size_t kPartSize = 10;
    const auto at = [&](std::size_t index) { return messages.begin() + long(std::min(index, messages.size())); };
    return {at(start), at(start + kPartSize)};
}

void ChatCache::SetLastMessage() {
    if (!messages.empty()) {
        lastMessage = messages.back();
        return;
    }
    // The placeholder carries the present time, because LoadChats sorts by this field and an empty
    // room needs a place too.
    lastMessage = {};
    lastMessage.id = id;
    lastMessage.message = noMessage;
    lastMessage.dateTime = foundation::Utility::GetDateTimeUtc();
    lastMessage.sender = {.uuid = id, .profileName = name, .avatarId = avatar};
}

// A view of the same kind may be showing another room, so the id is compared as well.
CreateChatViewComponent* ChatCache::OpenView() const {
    CreateChatViewComponent* view = CreateChatViewComponent::FindOpen(Identifier());
    return view && view->Id() == id ? view : nullptr;
}

void ChatCache::AddMessage(const CachedMessage& message) {
    lastMessage = message;
    // A group counts its unseen messages in `IncreaseNotSeenIfNeed`, and keeps its name.
    if (Identifier() == ui::Identifiers::ChatView::Social && message.sender.uuid != MyId()) {
        notSeenMessages.push_back(message.id);
        // An absent count is not greater than 0, so a room that shows no number doesn't get one
        // here.
        if (notSeenMessagesCount > 0) ++*notSeenMessagesCount;
        UpdateNameAndAvatar(message);
    }
    messages.push_back(message);
}

void ChatCache::UpdateNameAndAvatar(const CachedMessage& received) {
    // Without a difference the open view isn't drawn again.
    if (name == received.sender.profileName && avatar == received.sender.avatarId) return;
    name = received.sender.profileName;
    avatar = received.sender.avatarId;
    if (CreateChatViewComponent* view = OpenView()) view->ShowRoom();
}

// Doesn't touch the unseen ids itself. On true, ChatManager::AddMessage takes them back through
// its own ReadChat.
bool ChatCache::ReadChat(const CachedMessage& message) {
    if (message.sender.uuid == MyId()) return false;
    if (!OpenView()) {
        IncreaseNotSeenIfNeed();
        return false;
    }
    ++ReadMessges;
    CallReadChatOnServer(message.id);
    return true;
}

// A failure is only logged; the message stays read on the device.
void ChatCache::CallReadChatOnServer(const std::string& messageId) {
    ReadChatsRequestAndResponse({messageId}).SendRequest({}, [](std::string) {
        foundation::LogInfo("ReadChat Faild");
    });
}

foundation::StringDataField& ChatManager::ListData() const {
    return ServiceLocator::Find<foundation::DataManager>().GetFieldOfType<foundation::ChatListData>();
}

ChatRoom ChatManager::NewRoom(const std::string& id, const std::string& name) const {
    return std::make_shared<ChatCache>(id, name);
}

// Each room is made empty by the virtual NewRoom and then fills itself, so a derived list gets
// rooms of its own type. That is also why this can't run in the base constructor.
void ChatManager::LoadStoredChats() {
    chatList.clear();
    if (ListData().value.empty()) return;
    try {
        const Json stored = Json::Parse(ListData().value);
        for (const Json& room : stored.Items())
            chatList.emplace_back(NewRoom("", ""))->Load(room);
    } catch (const JsonError&) {
        foundation::LogWarning("The stored list of chat rooms can't be read.");
        // Rooms read before the error are dropped too, so the list is never half loaded.
        chatList.clear();
    }
}

void ChatManager::Store() {
    Json stored = Json::Array();
    for (const ChatRoom& room : chatList)
        stored.Add(room->Save());
    ListData().SetValue(stored.Text());
}

ChatRoom ChatManager::FindChat(const std::string& id) const {
    const auto found = std::ranges::find(chatList, id, &ChatCache::id);
    return found == chatList.end() ? nullptr : *found;
}

// The name is used only for a new room; one that exists keeps its own.
ChatRoom ChatManager::GetChat(const std::string& id, const std::string& senderName) {
    if (ChatRoom room = FindChat(id)) return room;
    return chatList.emplace_back(NewRoom(id, senderName));
}

const std::vector<ChatRoom>& ChatManager::LoadChats() {
    // Sorts the list itself, not a copy. Rooms with equal times keep their order.
    std::ranges::stable_sort(chatList, std::greater(), [](const ChatRoom& room) { return room->lastMessage.dateTime; });
    return chatList;
}

void ChatManager::RemoveMessagesOutOfChunk(std::vector<CachedMessage>& messages) {
    // Drops from the front, where the oldest are: of 23 messages the first three go.
    if (messages.size() > chunkSize) messages.erase(messages.begin(), messages.end() - chunkSize);
}

void ChatManager::AddMessage(const std::string& id, const CachedMessage& message, const std::string& senderName) {
    const ChatRoom room = GetChat(id, senderName);
    room->AddMessage(message);
    RemoveMessagesOutOfChunk(room->messages);
    // The room has just counted the message as unseen. If it is open, this takes the count back: 3
    // became 4 and is 3 again. ReadChat also asks for storing, hence the else.
    if (room->ReadChat(message))
        ReadChat(id, {message.id});
    else
        UpdateChatListCache();
}

void ChatManager::ReadChat(const std::string& chatId, const std::vector<std::string>& messageIds) {
    const ChatRoom room = FindChat(chatId);
    if (!room) return;
    for (CachedMessage& message : room->messages) {
        if (!std::ranges::count(messageIds, message.id)) continue;
        message.isRead = true;
        std::erase(room->notSeenMessages, message.id);
    }
    auto& count = room->notSeenMessagesCount;
    // Goes down by the number of ids given, not of messages found, since the room keeps only its
    // newest ones. A count of 5 with three ids leaves 2.
    if (count) *count -= int(messageIds.size());
    // An absent count also compares as less than 0, and resetting it again changes nothing.
    if (count <= 0) count.reset();
    UpdateChatListCache();
}

void ChatManager::OnGetChat(const CachedMessage& message, const std::string& senderName) {
    if (!IsNotMe(message)) return;
    AddMessage(RoomIdOf(message), message, senderName);
    PropagateGetChat();
}

void ChatManager::OnChat(const std::string& roomId, const CachedMessage& message) {
    foundation::LogInfo("Your message received");
    // The empty name matters only if the player's own message creates the room.
    AddMessage(roomId, message, "");
    PropagateChat();
}

}  // namespace social
