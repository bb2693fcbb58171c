#pragma once
#include "engine/view/graphics.h"
#include "engine/view/widgets.h"
#include "hosted/chat/chat_manager.h"
#include "match/live/chat/chat_cards.h"
#include "ui/popups/base_popup.h"

namespace hosted {

/// The talk after a match, or in a lobby.
class Popup_FriendlyChat final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_FriendlyChat> type;
    static constexpr int kChatTotalTime = 360;  // seconds from the match's end; then the player is taken home

    /// Without a `road` it talks through the relay. A lobby's chat has no time limit.
    void Setup(ChatMode mode, int spentTime, const ChatSeat& seat, const HostChatRoad& road = {});
    void SendNewMessage();
    void SendHistoryRequest() { chatController_->SendChatHistoryRequest(); }
    void GoToTopOfPage();
    // What the host sends.
    void GetMessageGroup(const ChatMessage& message) { chatManager_->OnReceivedChatState_Photon(message); }
    void GetChatHistory(const ChatMessages& history) { chatManager_->OnChatHistoryReceived(history); }

private:
    engine::Task<> CountDown(int spentTime);
    /// What could not be sent, one text after the other.
    void ReturnUnsentText();
    void ShowHistory(const ChatMessages& history);
    void Enqueue(const ChatMessage& message);
    engine::Task<> ShowWaitingMessages();
    void AddCard(const ChatMessage& message);
    engine::Node* BuildCard(int index);
    void ScrollToLatest();

    engine::Ref<engine::Node> chatContainer, noMessages;
    engine::Ref<engine::ScrollView> scroller;
    engine::Ref<engine::TextInput> inputField;
    engine::Ref<engine::Button> sendButton;
    engine::Ref<engine::Label> timer;

    engine::Own<ChatManager> hostsChat_;  // without the relay, which has its own
    engine::Ref<ChatManager> chatManager_;
    std::optional<ChatController> chatController_;
    engine::Ref<match::ChatCards> cards_;
    ChatMessages shown_;
    ChatMessages waiting_;  // for the last card to have grown
    bool isGrowing_ = false;
};

}  // namespace hosted
