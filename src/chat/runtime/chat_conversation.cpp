#include "chat/runtime/chat_conversation.h"

#include "chat/views/chat_view_helpers.h"
#include "engine/device/texts.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"
#include "ui/texts/message_popup_texts.h"

namespace chat {

using engine::Task;

namespace {

struct KeptUnsentTexts final : foundation::StateService<KeptUnsentTexts> {
    foundation::PerAccount<std::map<std::string, std::shared_ptr<UnsentTexts>>> byConversation;
};

}  // namespace

ChatConversation::ChatConversation(ChatHistorySettings historySettings, ChatParticipantId me, std::string logTag)
    : LogTag(std::move(logTag)), Session(historySettings), participant_(me) {
    Session.Cleared.Add(this, &ChatConversation::OnCleared);
    Session.SendingFailed.Add(this, &ChatConversation::KeepUnsentText);
    Session.Changed.Add(this, &ChatConversation::WithdrawArrivedTexts);
    foundation::WhenAccountEnds({this, &ChatConversation::DropPending});
}

// History

Task<> ChatConversation::LoadNewestAsync() {
    SetHistoryState(ChatHistoryState::Loading);
    try {
        co_await LoadNewestPage();
    } catch (...) {
        SetHistoryState(ChatHistoryState::Failed);
        throw;
    }
    SetHistoryState(ChatHistoryState::Ready);
}

void ChatConversation::SetHistoryState(ChatHistoryState state) {
    historyState_ = state;
    HistoryStateChanged.Raise();
}

// Writing

bool ChatConversation::BeginReply(const std::string& id) {
    const ChatMessage* message = FindConfirmed(id);
    if (!message || !Availability().IsSendingEnabled) return false;
    CancelEditing();
    replyingTo_ = QuoteOf(*message);
    ComposerChanged.Raise();
    return true;
}

std::optional<ChatMessageReply> ChatConversation::TakeReply() {
    auto reply = std::exchange(replyingTo_, std::nullopt);
    if (reply) ComposerChanged.Raise();
    return reply;
}

bool ChatConversation::BeginEditing(const std::string& id) {
    const ChatMessage* message = FindConfirmed(id);
    if (!message || !IsMine(*message) || !message->AsText() || !Availability().IsSendingEnabled) return false;
    BeginEditingInputPort.BeginEditing(*message);
    editing_ = *message;
    ComposerChanged.Raise();
    return true;
}

void ChatConversation::CancelEditing() {
    if (!std::exchange(editing_, std::nullopt)) return;
    ComposerState.CancelEditing();
    ComposerChanged.Raise();
}

void ChatConversation::OnCleared() {
    historyState_ = ChatHistoryState::Ready;
    returned_.reset();
    CancelReply();
    CancelEditing();
}

Task<> ChatConversation::SubmitEditAsync(std::string text) {
    if (!editing_ || isSavingEdit_) co_return;
    const ChatServerMessageId id = *editing_->ServerMessageId;
    const ChatMessage* present = FindConfirmed(id.Value);  // none when it was paged out
    auto saving = EditAsync({present ? *present : *editing_, std::move(text)});
    isSavingEdit_ = true;
    co_await saving.Finished();
    isSavingEdit_ = false;
    if (co_await saving && editing_ && editing_->ServerMessageId == id) CancelEditing();
}

void ChatConversation::KeepUnsentTextsAs(const std::string& name) {
    auto& kept = (*KeptUnsentTexts::Get().byConversation)[name];
    if (!kept) kept = std::make_shared<UnsentTexts>();
    if (kept != unsentTexts_) DropPending();
    name_ = name;
    unsentTexts_ = kept;
    isLeft_ = false;
}

// What is still on its way belongs to the name, or the account, until now.
void ChatConversation::DropPending() {
    for (const ChatMessage& message : ChatMessages(Session.Timeline()))
        Session.MarkPendingFailed(message.ClientMessageId);
    if (!Session.Timeline().empty()) Session.Clear();
}

void ChatConversation::Leave() {
    CancelEditing();
    Leaving.Raise();
    isLeft_ = true;
}

void ChatConversation::KeepUnsentText(const ChatMessage& message) {
    if (message.AsText()) unsentTexts_->push_back({message.AsText()->Text, message.Reply, message.ClientMessageId});
}

void ChatConversation::GiveBack(std::string text) {
    const auto clientId = TakeIdOfReturned(text);
    unsentTexts_->insert(unsentTexts_->begin(), {std::move(text), replyingTo_, clientId});
}

std::optional<ChatClientMessageId> ChatConversation::TakeIdOfReturned(const std::string& text) {
    const auto returned = std::exchange(returned_, std::nullopt);
    return returned && returned->Text == text ? returned->ClientId : std::nullopt;
}

bool ChatConversation::HasArrived(const UnsentText& unsent) const {
    return unsent.ClientId && std::ranges::any_of(Session.Timeline(), [&](const ChatMessage& message) {
               return message.ServerMessageId && message.ClientMessageId == *unsent.ClientId;
           });
}

void ChatConversation::WithdrawArrivedTexts() {
    std::erase_if(*unsentTexts_, [this](const UnsentText& unsent) { return HasArrived(unsent); });
    if (!returned_ || !HasArrived(*returned_)) return;
    const UnsentText arrived = *std::exchange(returned_, std::nullopt);
    UnsentTextArrived.Raise(arrived.Text);
}

std::optional<std::string> ChatConversation::TakeUnsentText() {
    if (isLeft_ || unsentTexts_->empty() || !Availability().IsSendingEnabled) return {};
    const UnsentText unsent = unsentTexts_->front();
    if (unsent.ClientId && historyState_ == ChatHistoryState::Loading) return {};  // the page may hold it
    unsentTexts_->erase(unsentTexts_->begin());
    if (unsent.ReplyTo) {
        replyingTo_ = unsent.ReplyTo;
        ComposerChanged.Raise();
    }
    returned_ = unsent;
    return unsent.Text;
}

// Messages

ChatDeletionQuestion ChatConversation::AskBeforeDeleting(const ChatMessages& messages) const {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    if (messages.size() == 1) return {Texts::message_ChatDeleteConfirmation};
    const std::string count = ChatText::LocalDigits(std::to_string(messages.size()));
    return {engine::Texts::Fill(Texts::message_ChatDeleteSelectedConfirmation, {count})};
}

void ChatConversation::SetReactionTypes(std::vector<ChatReactionType> types) {
    reactionTypes_ = std::move(types);
    ReactionTypesChanged.Raise();
}

std::string ChatConversation::ReactionName(const std::string& slug) const {
    const auto type = std::ranges::find(reactionTypes_, slug, &ChatReactionType::Slug);
    return type == reactionTypes_.end() || IsBlankText(type->Name) ? slug : type->Name;
}

}  // namespace chat
