#pragma once
#include "chat/application/history_use_cases.h"
#include "chat/runtime/chat_adapters.h"
#include "social/clans/chat/chat_message_mappers.h"
#include "social/clans/chat/chat_transport.h"

namespace social::clans {

/// The clan chat's calls to the main server, which knows the player's clan by the access token. Sends go out one after
/// another, so that they reach the server in the order in which they were written.
class GeneralPurposeRestChatGateway final : public engine::Object,
                                            public chat::ChatMessageGateway,
                                            public chat::ChatHistoryGateway,
                                            public chat::ChatDeletionGateway,
                                            public chat::ChatEditGateway,
                                            public chat::ChatReportGateway,
                                            public chat::ChatReactionGateway,
                                            public chat::ChatReactionCatalogue {
public:
    engine::Task<chat::SendChatMessageResult> SendTextAsync(chat::SendTextMessageToServerCommand command) override;
    engine::Task<chat::SendChatMessageResult> SendStickerAsync(
        chat::SendStickerMessageToServerCommand command) override;
    /// A short page means the end of the history, so messages that can't be shown are made up for by further ones.
    engine::Task<chat::ChatMessages> LoadHistoryAsync(chat::ChatHistoryQuery query) override;
    engine::Task<chat::ChatActionResult> DeleteAsync(chat::DeleteChatMessageToServerCommand command) override;
    engine::Task<chat::ChatActionResult> EditAsync(chat::EditChatMessageToServerCommand command) override;
    engine::Task<chat::ReportChatMessageResult> ReportAsync(chat::ReportChatMessageToServerCommand command) override;
    engine::Task<chat::ChatActionResult> ReactAsync(chat::ReactToChatMessageToServerCommand command) override;
    /// None after a failure.
    engine::Task<std::vector<chat::ChatReactionType>> LoadAsync() override;

private:
    engine::Task<chat::SendChatMessageResult> PostText(chat::SendTextMessageToServerCommand command);
    engine::Task<chat::SendChatMessageResult> PostSticker(chat::SendStickerMessageToServerCommand command);
    chat::ChatMessage MapRequired(const ChatRestMessageDto& dto) const;
    void RememberNoticeCursors(const ChatRestHistoryDto& history);

    chat::ChatHistoryRequestQueue sendQueue_;
    std::map<std::string, std::string> cursorsByNoticeId_;  // the server doesn't take a notice's own id as a cursor
    chat::UniqueChatClientMessageIdProvider ids_;
    ChatRestMessageMapper mapper_{ids_};
};

ChatTransportFactory GeneralPurposeRestChatTransportFactory();

}  // namespace social::clans
