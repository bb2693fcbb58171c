#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/service_locator.h"
#include "social/clans/model/results.h"

namespace social::clans {

enum class MessagePresentationType { MessagePopup, Toast, NotEnoughCreditPopup };

struct MessagePresentationConfig {
    std::string messageType;  // the name of a SucceedKind or a FailureKind
    MessagePresentationType messagePresentationType = MessagePresentationType::MessagePopup;
    std::string message;  // the text's key
    FIELDS(messageType, messagePresentationType, message)
};

/// What each outcome says, and how: configuration/clan_messages.json.
struct MessagesRepository {
    std::vector<MessagePresentationConfig> errorsConfig, successesConfig;
    FIELDS(errorsConfig, successesConfig)

    /// The first entry of that kind, or null.
    const MessagePresentationConfig* Retrieve(SucceedKind kind) const;
    const MessagePresentationConfig* Retrieve(FailureKind kind) const;
};

/// Tells the player how a clan action has ended.
class ClanMessagePresenterService final : public engine::Object, public foundation::Service {
public:
    ClanMessagePresenterService();
    static ClanMessagePresenterService& Get();

    void Present(SucceedKind kind);
    void Present(FailureKind kind);
    /// The same, but a RequesterFailureError tells its own reason.
    void Present(const ClanActionFailureResult& failure);
    /// Shows the failure's own text as a toast.
    void PresentServerMessageError(const ClanActionFailureResult& failure);
    /// The server's text for a RequesterFailureError, and the configured message for any other kind.
    void PresentWithServerText(const ClanActionFailureResult& failure);
    void SetRepository(MessagesRepository repository) { repository_ = std::move(repository); }

private:
    void Show(const MessagePresentationConfig* config, const std::string& kindName);

    MessagesRepository repository_;
};

}  // namespace social::clans
