#pragma once
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "engine/view/row_pool.h"
#include "foundation/util/sticker_text.h"
#include "social/api/chat_requests.h"

/// The models and rows of the older socket chat.
namespace social {

/// A page of the older chat's history.
struct ChatHistoryModel {
    ChatHistoryModel(const GetChatsResponse& response, const std::string& mySocketId);

    std::string opponent, opponentName, opponentProfileTheme;
    std::vector<net::SocketChatMessageModel> chatMessages;
    int totalDocs = 0;
};

/// Loads a page of the older chat's history. Nothing after a failure.
engine::Task<std::optional<ChatHistoryModel>> ListChats(RequestToLoadOlderMessages page);

/// An outgoing message of the older chat.
struct ChatModel {
    std::string recipient, message;
    int sendTime = 0;

    engine::Json Serialize() const;
    std::string CreteUniqueID() const;
};

/// A message's bubble, on its sender's side.
class BaseChatMessageView : public engine::Component {
public:
    static const engine::TypeOf<BaseChatMessageView> type;
    static constexpr std::string_view StickerIdentifier = foundation::kStickerPrefix;

    virtual void Setup(const net::SocketChatMessageModel& message);
    void ResetForReuse();
    const std::string& MessageId() const { return messageData.id; }
    /// Whether the server has yet to confirm it. Such a row is not reused.
    bool ShowsConflict() const { return conflict && conflict->ActiveSelf(); }

protected:
    virtual double MyMessagePadding() const { return kSidePadding; }
    virtual double OpponentMessagePadding() const { return kSidePadding; }
    virtual void SetData();
    void SetMessageOwner(bool isMine);

    net::SocketChatMessageModel messageData;
    engine::Ref<engine::Label> messageText, time, date;  // the first is optional
    engine::Ref<engine::Graphic> textBack;               // the bubble, which its layout fits to the text
    engine::Ref<engine::Node> conflict;                  // optional
    engine::Color myMessage = engine::Color::Hex(0x6A45E0), opponentMessage = engine::Color::Hex(0x24155F);

private:
    static constexpr double kSidePadding = 120;
};

class SocialChatMessageView final : public BaseChatMessageView {
public:
    static const engine::TypeOf<SocialChatMessageView> type;
    void Setup(const net::SocketChatMessageModel& message) override;

private:
    engine::Ref<engine::Node> reportBtn;
};

/// Asks, reports the message of the row that it stands in, and tells how that went.
class ReportMessageBtn final : public engine::Component {
public:
    static const engine::TypeOf<ReportMessageBtn> type;
    void Execute() { ConfirmAndReport(GetNode().FindAbove<BaseChatMessageView>()->MessageId()).Forget(); }

private:
    static engine::Task<> ConfirmAndReport(std::string messageId);
};

/// Lends the rows below a chat view's message parent, from one pool for each template.
class ChatMessagePools {
public:
    explicit ChatMessagePools(engine::Node& messageParent) : messageParent_(&messageParent) {}

    /// Under another parent the row is a plain copy.
    engine::Node& RentMessage(const std::string& rowTemplate, engine::Node& parent);
    /// Destroys a row that no pool has lent.
    void ReturnMessage(engine::Node& row);
    /// Returns the topmost rows until at most so many are lent.
    void TrimMessages(std::size_t maxRows);

private:
    engine::Ref<engine::Node> messageParent_;
    std::map<std::string, engine::Own<engine::RowPool>> messagePools_;
    std::vector<std::pair<engine::Ref<engine::Node>, engine::RowPool*>> rentedMessages_;
};

}  // namespace social
