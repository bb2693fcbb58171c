#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "inbox/messages/inbox_message.h"

namespace inbox {

/// Turns the server's JSON into messages. A member of the wrong kind throws JsonError.
struct AdvanceInboxDataAdapter {
    static InboxPage Convert(const engine::Json& page);
    static InboxSource ParseSource(const std::string& text);
    static InboxMessageType ParseType(const std::string& text, InboxSource source);
    static InboxMessage::Values FlattenPayload(const engine::Json& token);
};

/// The inbox's requests to the main server. Failures are logged here.
class AdvanceInboxServerGatewayImplementation final : public engine::Object, public foundation::Service {
public:
    struct Fetched {
        std::optional<InboxFeedResult> feed;
        std::string failure;
    };
    engine::Task<Fetched> FetchList(int page);
    engine::Task<Fetched> FetchPopups(int page);
    engine::Task<std::optional<int>> FetchUnreadCount();
    engine::Task<bool> Confirm(std::string sourceSegment, int messageId);
    engine::Task<InboxClaim> Claim(std::string sourceSegment, int messageId);
    static std::optional<InboxPage> ParseCachedPage(const std::string& rawJson);
};
using AdvanceInboxGatewayService = AdvanceInboxServerGatewayImplementation;

}  // namespace inbox
