#include "hosted/chat/chat_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "hosted/relay/nakama_manager.h"
#include "match/live/chat/chat_cards.h"
#include "ui/toasts/toasts.h"

namespace hosted {

using engine::Json;
using engine::Task;
using foundation::Data;

namespace {

void SendChatState(int opCode, const std::string& text) {
    if (auto* relay = foundation::ServiceLocator::TryFind<NakamaManager>())
        relay->SendMessage_AsMatchState(opCode, text);
}

/// Makes a message ready to be shown: in the local time, and no longer than a player can write it.
void Prepare(ChatMessage& message) {
    ChatMessageSender& sender = message.sender;
    for (auto* text : {&message.message, &sender.profileName, &sender.roleName})
        *text = engine::utf8::Cut(*text, match::ChatCards::kMostLetters);
    message.timeSpan = TimeOfDay::Of(foundation::Utility::GetDateTimeNow(message.timeSpan.sinceMidnight));
}

std::optional<ChatMessage> ReadChatMessage(const Json& from) {
    try {
        return engine::FromJson<ChatMessage>(from);
    } catch (const engine::JsonError& error) {
        foundation::LogWarning("[ChatManager]: a message is dropped: {}", error.what());
        return std::nullopt;
    }
}

}  // namespace

ChatManager::ChatManager(ChatServiceType serviceType, HostChatRoad road)
    : chatServiceType_(serviceType), road_(std::move(road)) {
    auto* relay = foundation::ServiceLocator::TryFind<NakamaManager>();
    if (relay && serviceType == ChatServiceType::Nakama)
        relay->RegisterChatStateCallback({this, &ChatManager::OnReceivedChatState});
}

void ChatManager::SendChatMessage(const ChatMessage& message) {
    if (chatServiceType_ == ChatServiceType::Photon)
        return road_.sendMessageToServer(MessageOpcodes::GroupChat, message);
    SendChatState(relay::kSendChat, engine::ToJson(message).Text());
    SeeArrive(message).Forget();
}

/// A lost connection may have swallowed the message, or only the relay's echo. The history knows, once the connection
/// is back. Where both are only slow, the message goes out twice; its name tells everybody that it is the same.
Task<> ChatManager::SeeArrive(ChatMessage message) {
    constexpr int kAttempts = 6;
    constexpr double kSecondsToArrive = 3, kSecondsToAsk = 2;
    onTheirWay_.insert(NameOf(message));
    for (int attempt = 1; attempt <= kAttempts && !HasArrived(message); ++attempt) {
        co_await engine::RealSeconds(kSecondsToArrive);
        if (HasArrived(message)) break;
        const int historiesBefore = historiesReceived_;
        SendChatHistoryRequest(historyOpCode_);
        co_await engine::RealSeconds(kSecondsToAsk);
        if (HasArrived(message)) break;
        const bool isMissing = historiesReceived_ > historiesBefore;
        if (isMissing && attempt < kAttempts) SendChatState(relay::kSendChat, engine::ToJson(message).Text());
    }
    onTheirWay_.erase(NameOf(message));
    if (HasArrived(message)) co_return;
    unsent_.push_back(message.message);
    ui::Toast(engine::Texts::Get("match_chat.not_sent"));
    TextReturned.Raise();
}

void ChatManager::OnRetire() {
    if (std::ranges::includes(arrived_, onTheirWay_) || !foundation::ServiceLocator::IsInited()) return;
    if (auto* toasts = foundation::ServiceLocator::TryFind<ui::ToastController>())
        toasts->FireToast(engine::Texts::Get("match_chat.lost"), 3, ui::TriggerPlace::MetaLoaded);
}

std::string ChatManager::TakeUnsentText() {
    if (unsent_.empty()) return "";
    std::string text = std::move(unsent_.front());
    unsent_.pop_front();
    return text;
}

void ChatManager::SendChatHistoryRequest(int opCode) {
    historyOpCode_ = opCode;
    isExpectingHistory = true;
    if (chatServiceType_ == ChatServiceType::Photon)
        road_.sendHistoryRecToServer();
    else
        SendChatState(opCode, "");
}

void ChatManager::OnReceivedChatState(int opCode, const std::string& rawData) {
    foundation::LogInfo("[ChatManager]: Received Chat State");
    const Json data = Json::TryParse(rawData).value_or(Json());
    if (opCode == relay::kChatMessage) {
        const auto message = ReadChatMessage(data);
        if (message && arrived_.insert(NameOf(*message)).second) OnChatMessageReceived(*message);
    } else if (opCode == relay::kChatHistory) {
        ChatMessages history;
        std::set<std::string> names;
        if (data.IsList())
            for (auto& item : data.Items())
                if (auto message = ReadChatMessage(item); message && names.insert(NameOf(*message)).second)
                    history.push_back(*message);
        arrived_.merge(names);
        ++historiesReceived_;
        OnChatHistoryReceived(std::move(history));
    }
}

std::string ChatManager::NameOf(const ChatMessage& message) {
    return message.sender.uuid + engine::ToJson(message.timeSpan).String() + message.message;
}

void ChatManager::OnChatMessageReceived(ChatMessage message) {
    Prepare(message);
    foundation::LogInfo("[ChatManager]: received Chat Message {}", engine::ToJson(message.timeSpan).String());
    MessageReceivedEvent.Raise(message);
}

void ChatManager::OnChatHistoryReceived(ChatMessages history) {
    std::ranges::for_each(history, Prepare);
    ChatHistoryReceivedEvent.Raise(history);
}

ChatController::ChatController(ChatManager& chatManager, ChatMode mode, const ChatSeat& seat)
    : chatManager_(chatManager),
      chatMode_(mode),
      sender_{.profileName = Data<foundation::ProfileName>(),
              .avatarId = Data<foundation::AvatarID>(),
              .logicalId = seat.myLogicalId,
              .roleName = seat.myRoleName,
              .role = seat.myRole,
              .uuid = Data<foundation::UUID>()} {}

void ChatController::SendMessage(const std::string& text) {
    const auto now = TimeOfDay::Of(foundation::Utility::GetDateTimeUtc().time_since_epoch());
    chatManager_.SendChatMessage({text, now, sender_});
}

void ChatController::SendChatHistoryRequest() {
    SetIsExpectingHistory(true);
    if (chatMode_ == ChatMode::AfterMatch) chatManager_.SendChatHistoryRequest(relay::kAskChatHistory);
    if (chatMode_ == ChatMode::Lobby) chatManager_.SendChatHistoryRequest(relay::kAskLobbyChatHistory);
}

}  // namespace hosted
