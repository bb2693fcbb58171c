#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"
#include "foundation/services/service_locator.h"
#include "inbox/messages/inbox_message.h"

namespace inbox {

/// A message's button asks for the table of bans.
struct BanInfoRequested : foundation::GameEvent {};

/// Confirms and claims messages on the server, and keeps the repository in step.
class AdvanceInboxCommandServiceImplementation final : public engine::Object, public foundation::Service {
public:
    static auto& Get() { return foundation::ServiceLocator::Find<AdvanceInboxCommandServiceImplementation>(); }
    /// Marks the message read.
    engine::Task<bool> Confirm(MessagePtr message);
    engine::Task<InboxClaim> Claim(MessagePtr message);
};
using AdvanceInboxCommandService = AdvanceInboxCommandServiceImplementation;

/// Which action a message has, and with what. A missing or blank value reads as empty.
namespace AdvanceInboxActionResolver {

InboxActionKind Resolve(const InboxMessage& message);
InboxMessageState ResolveInitialState(const InboxMessage& message);
/// Its reward is claimed, and it has no code, link or table besides.
bool IsSettled(const InboxMessage& message);
bool IsBanInfoAction(const InboxMessage& message);
bool CanAnswerFriendRequest(const InboxMessage& message);

std::string GetFriendRequestId(const InboxMessage& message);
std::string GetFriendRequestSenderId(const InboxMessage& message);
std::string GetRoomUuid(const InboxMessage& message);
std::string GetMatchTypeName(const InboxMessage& message);
std::string GetUrl(const InboxMessage& message);
std::string GetGiftCode(const InboxMessage& message);
std::string GetImageUrl(const InboxMessage& message);
std::string GetActionLabel(const InboxMessage& message);

}  // namespace AdvanceInboxActionResolver

struct InboxActionOutcome {
    InboxMessageState state = InboxMessageState::Active;
    bool dismiss = false;  // the message should leave the screen
    bool isLate = false;   // the player no longer waits for it, so no popup may open
};

/// Carries out a message's action and shows its result as a toast. An action runs to its end even if its screen closes.
namespace AdvanceInboxMessageActionController {

engine::Task<InboxActionOutcome> Execute(MessagePtr message);
engine::Task<InboxActionOutcome> ExecuteReject(MessagePtr message);
void CopyGiftCode(const InboxMessage& message);
void PresentBanInfo();
/// `name` is a key of the table inbox.
void ShowToast(const std::string& name);

}  // namespace AdvanceInboxMessageActionController

}  // namespace inbox
