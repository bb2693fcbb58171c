#pragma once
#include <set>

#include "engine/kernel/callback.h"
#include "hosted/wire/chat_message.h"

namespace hosted {

/// Which way the chat goes: through the match's host, or through the relay's own chat.
enum class ChatServiceType { Photon, Nakama };
enum class ChatMode { AfterMatch, Lobby, Group, Default };

/// How a seat reaches the host's chat.
struct HostChatRoad {
    engine::Callback<void(MessageOpcodes, const ChatMessage&)> sendMessageToServer;
    engine::Callback<void()> sendHistoryRecToServer;

    bool IsGiven() const { return sendMessageToServer.Alive() && sendHistoryRecToServer.Alive(); }
};

/// Sends and receives the table's messages. Those that it passes on carry the player's local time.
class ChatManager final : public engine::Object {
public:
    explicit ChatManager(ChatServiceType serviceType, HostChatRoad road = {});

    void SendChatMessage(const ChatMessage& message);
    void SendChatHistoryRequest(int opCode);
    /// Whether the relay has passed this message on, or has it in its history.
    bool HasArrived(const ChatMessage& message) const { return arrived_.contains(NameOf(message)); }

    /// From the relay. A text that can't be read is dropped.
    void OnReceivedChatState(int opCode, const std::string& rawData);
    // From the host.
    void OnReceivedChatState_Photon(const ChatMessage& message) { OnChatMessageReceived(message); }
    void OnChatHistoryReceived(ChatMessages history);

    engine::Event<const ChatMessage&> MessageReceivedEvent;
    engine::Event<const ChatMessages&> ChatHistoryReceivedEvent;

private:
    void OnChatMessageReceived(ChatMessage message);
    static std::string NameOf(const ChatMessage& message);

    ChatServiceType chatServiceType_;
    HostChatRoad road_;
    std::set<std::string> arrived_;
};

/// The local player in a chat.
struct ChatSeat {
    int myLogicalId = 0;
    std::string myRoleName = {};
    RoleList myRole = RoleList::Default;
};

/// Writes the local player's messages.
class ChatController {
public:
    ChatController(ChatManager& chatManager, ChatMode mode, const ChatSeat& seat);

    ChatMessage SendMessage(const std::string& text);
    void SendChatHistoryRequest();
    bool IsExpectingHistory() const { return isExpectingHistory_; }
    void SetIsExpectingHistory(bool state) { isExpectingHistory_ = state; }

private:
    ChatManager& chatManager_;
    ChatMode chatMode_;
    ChatMessageSender sender_;
    bool isExpectingHistory_ = false;
};

}  // namespace hosted
