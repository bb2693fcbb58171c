#pragma once
#include <set>

#include "engine/kernel/task.h"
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

/// Sends and receives the table's messages. Those that it passes on carry the player's local time. Over the relay it
/// sees to it that each one sent arrives, also after the popup has closed: the relay keeps that chat (`Chat`).
class ChatManager final : public engine::Object {
public:
    explicit ChatManager(ChatServiceType serviceType, HostChatRoad road = {});

    void SendChatMessage(const ChatMessage& message);
    void SendChatHistoryRequest(int opCode);
    bool isExpectingHistory = false;  // whoever shows it sets this back
    /// The oldest text that never arrived; empty without one. Each is given once.
    std::string TakeUnsentText();
    engine::Event<> TextReturned;

    /// From the relay. A text that can't be read is dropped.
    void OnReceivedChatState(int opCode, const std::string& rawData);
    // From the host.
    void OnReceivedChatState_Photon(const ChatMessage& message) { OnChatMessageReceived(message); }
    void OnChatHistoryReceived(ChatMessages history);

    engine::Event<const ChatMessage&> MessageReceivedEvent;
    engine::Event<const ChatMessages&> ChatHistoryReceivedEvent;

private:
    void OnRetire() override;
    void OnChatMessageReceived(ChatMessage message);
    engine::Task<> SeeArrive(ChatMessage message);
    /// Whether the relay has passed this message on, or has it in its history.
    bool HasArrived(const ChatMessage& message) const { return arrived_.contains(NameOf(message)); }
    /// Its sender, time and text. One that comes again was sent again.
    static std::string NameOf(const ChatMessage& message);

    ChatServiceType chatServiceType_;
    HostChatRoad road_;
    std::set<std::string> arrived_, onTheirWay_;  // the names of messages
    std::deque<std::string> unsent_;
    int historyOpCode_ = 0, historiesReceived_ = 0;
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

    void SendMessage(const std::string& text);
    void SendChatHistoryRequest();
    bool IsExpectingHistory() const { return chatManager_.isExpectingHistory; }
    void SetIsExpectingHistory(bool state) { chatManager_.isExpectingHistory = state; }

private:
    ChatManager& chatManager_;
    ChatMode chatMode_;
    ChatMessageSender sender_;
};

}  // namespace hosted
