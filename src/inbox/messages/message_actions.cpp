/*
 * Carries out what a message's button asks for and reports how the message should look afterwards.
 * Execute and ExecuteReject let the resolver pick the action from the message's type, reward and
 * values, then run it; claims and confirmations go through the command service to the gateway.
 * Once the server agrees, the command service changes the shared message and has the repository
 * follow. Results come back as a state with flags for dismissal and lateness, usually along with a
 * toast.
 */
#include "inbox/messages/message_actions.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "inbox/messages/advance_inbox_gateway_service.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "rewards/result/wallet_refresh.h"
#include "social/api/social_server_manager.h"
#include "ui/toasts/toasts.h"

namespace inbox {

using engine::Task;
using foundation::ServiceLocator;

// The message is marked read only after the server has accepted it, so a failed call leaves both
// the flag and the unread count as they were.
Task<bool> AdvanceInboxCommandService::Confirm(MessagePtr message) {
    if (!co_await ServiceLocator::Find<AdvanceInboxGatewayService>().Confirm(message->SourceSegment(), message->Id))
        co_return false;
    message->IsRead = true;
    AdvanceInboxRepositoryService::Get().RefreshUnreadCount();
    co_return true;
}

Task<InboxClaim> AdvanceInboxCommandService::Claim(MessagePtr message) {
    // These two cases are answered without a request to the server.
    if (!message->Reward) co_return InboxClaim{InboxClaimFailure::NoReward};
    if (message->Reward->Claimed) co_return InboxClaim{InboxClaimFailure::AlreadyClaimed};
    const InboxClaim claim =
        co_await ServiceLocator::Find<AdvanceInboxGatewayService>().Claim(message->SourceSegment(), message->Id);
    // Returning here keeps a refused claim from changing the message or the list.
    if (claim.failure) co_return claim;
    message->Reward->MarkClaimed();
    // The lookup goes by key, such as "news:17", because the list may now hold another object for
    // the same message. Marking only the one passed in would leave the listed one claimable.
    const MessagePtr listed = AdvanceInboxRepositoryService::Get().FindMessage(message->Key());
    if (listed && listed->Reward) listed->Reward->MarkClaimed();  // the list may have been loaded anew meanwhile
    // This has to follow MarkClaimed, since IsSettled needs a claimed reward. A message that still
    // has a link or a gift code stays in the list.
    if (AdvanceInboxActionResolver::IsSettled(*message)) AdvanceInboxRepositoryService::Get().DismissMessage(*message);
    co_return claim;
}

namespace AdvanceInboxActionResolver {
namespace {

// Blank values count as missing, so {" ", "A"} gives "A". The value chosen is returned untrimmed.
std::string FirstFilled(std::initializer_list<std::string> values) {
    for (auto& value : values)
        if (!engine::IsBlank(value)) return value;
    return "";
}

}  // namespace

// The order of the tests is the order of precedence. A message with an unclaimed reward and a link
// resolves to Claim first and, once claimed, to OpenUrl. A match invite without a room, or a
// friend request without any id, falls through to the general tests.
InboxActionKind Resolve(const InboxMessage& message) {
    using enum InboxActionKind;
    if (message.Type == InboxMessageType::MatchInvite && !GetRoomUuid(message).empty()) return AcceptMatchInvite;
    if (message.Type == InboxMessageType::FriendRequest && CanAnswerFriendRequest(message)) return AnswerFriendRequest;
    if (message.Reward && !message.Reward->Claimed) return Claim;
    if (IsBanInfoAction(message)) return OpenBanInfo;
    if (!GetGiftCode(message).empty()) return CopyGiftCode;
    return GetUrl(message).empty() ? Close : OpenUrl;
}

InboxMessageState ResolveInitialState(const InboxMessage& message) {
    return IsSettled(message) ? InboxMessageState::Claimed : InboxMessageState::Active;
}

// Resolve skips a claimed reward, so Close here means that no other action is left.
bool IsSettled(const InboxMessage& message) {
    return message.HasClaimedReward() && Resolve(message) == InboxActionKind::Close;
}

bool IsBanInfoAction(const InboxMessage& message) {
    return engine::EqualsIgnoringCase(engine::Trimmed(message.GetPayloadValue("action")), "ban_info");
}

bool CanAnswerFriendRequest(const InboxMessage& message) {
    return !GetFriendRequestId(message).empty() || !GetFriendRequestSenderId(message).empty();
}

std::string GetFriendRequestId(const InboxMessage& message) {
    return FirstFilled({message.GetPayloadValue("request_id")});
}

// The payload's sender comes first; the message's own Sender fills in when that is missing or
// blank.
std::string GetFriendRequestSenderId(const InboxMessage& message) {
    return FirstFilled(
        {message.GetPayloadValue("sender.id"), message.Sender ? std::to_string(message.Sender->Id) : ""});
}

std::string GetRoomUuid(const InboxMessage& message) { return FirstFilled({message.GetPayloadValue("room_uuid")}); }

std::string GetMatchTypeName(const InboxMessage& message) { return message.GetPayloadValue("match_type_name"); }

std::string GetUrl(const InboxMessage& message) { return FirstFilled({message.GetPayloadValue("url")}); }

// The client config takes precedence over the payload, as it does in GetImageUrl.
std::string GetGiftCode(const InboxMessage& message) {
    return FirstFilled({message.GetClientConfigValue("gift_code"), message.GetPayloadValue("gift_code")});
}

std::string GetImageUrl(const InboxMessage& message) {
    return FirstFilled({message.GetClientConfigValue("url"), message.GetPayloadValue("image_url")});
}

std::string GetActionLabel(const InboxMessage& message) {
    return FirstFilled({message.GetPayloadValue("button_text"), message.GetPayloadValue("button_label"),
                        message.GetPayloadValue("action_text"), message.GetPayloadValue("cta_text")});
}

}  // namespace AdvanceInboxActionResolver

namespace AdvanceInboxMessageActionController {
namespace {

namespace Resolver = AdvanceInboxActionResolver;

// The four outcomes pair a state with whether to leave the screen. Active allows another try;
// Claimed ends the action. kTooLate therefore ends it but keeps the message on screen, while
// kClosed leaves the screen without ending it.
constexpr InboxActionOutcome kUnchanged{InboxMessageState::Active};
constexpr InboxActionOutcome kClosed{InboxMessageState::Active, true};
constexpr InboxActionOutcome kTooLate{InboxMessageState::Claimed};
constexpr InboxActionOutcome kDone{InboxMessageState::Claimed, true};

enum class FriendAnswer { Accept, Ignore };

InboxActionOutcome Tell(const char* toast, InboxActionOutcome outcome) {
    ShowToast(toast);
    return outcome;
}

// Expired, already claimed and no reward are final, so the message ends as Claimed. Other
// failures, Unknown and NotEligible among them, leave it Active so that the player can try again.
InboxActionOutcome DescribeClaimFailure(InboxClaimFailure failure) {
    switch (failure) {
    case InboxClaimFailure::Expired: return Tell("ClaimExpired", kTooLate);
    case InboxClaimFailure::AlreadyClaimed: return Tell("ClaimAlreadyClaimed", kTooLate);
    case InboxClaimFailure::NoReward: return Tell("ClaimNoReward", kTooLate);
    default: return Tell("ClaimFailed", kUnchanged);
    }
}

Task<> RefreshWallet() {
    if (!co_await rewards::RefreshWalletAndHud())
        foundation::LogWarning("[AdvanceInbox] The wallet could not be refreshed after the claim.");
}

// Runs the claim through the command service and turns its answer into a toast and an outcome. A
// cancelled claim returns before the wallet refresh and without a toast, leaving the message
// Active.
Task<InboxActionOutcome> Claim(MessagePtr message) {
    InboxClaim claim;
    try {
        claim = co_await AdvanceInboxCommandService::Get().Claim(message);
    } catch (const engine::Cancelled&) {  // an earlier claim's outcome isn't known yet
        co_return kUnchanged;
    }
    // The refresh also runs after a failed claim, and nothing waits for it, so a slow wallet
    // doesn't hold back the toast.
    RefreshWallet().Forget();
    if (claim.failure) co_return DescribeClaimFailure(*claim.failure);
    AdvanceInboxRepositoryService::Get().RefreshUnreadCount();
    InboxActionOutcome outcome = Tell("ClaimSucceeded", kDone);
    // kDone carries no lateness, so the claim's own flag is copied over for the caller to decide
    // about popups.
    outcome.isLate = claim.isLate;
    co_return outcome;
}

InboxActionOutcome AcceptMatchInvite(const InboxMessage& message) {
    foundation::LogWarning("[AdvanceInbox] A match invite ({}) cannot be accepted: this project has no squad feature.",
                           message.Key());
    return Tell("MatchInviteFailed", kUnchanged);
}

// Accepting needs both ids, while ignoring needs only the request's.
Task<net::RawReply> SendFriendRequestAnswer(int requestId, int senderId, FriendAnswer answer) {
    auto& server = social::SocialServerManager::Get();
    if (answer == FriendAnswer::Accept) co_return co_await server.AcceptFriendRequest(requestId, senderId);
    co_return co_await server.IgnoreFriendRequest(requestId);
}

// Zero stands for "no usable id": text without a leading number, or with one too large for an int,
// leaves id at 0. Parsing stops at the first character that isn't part of the number, so " 12a"
// gives 12.
int ReadId(const std::string& text) {
    const std::string digits = engine::Trimmed(text);
    int id = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), id);
    return id;
}

// Both ids are needed before answering. If either is 0, the pending requests are fetched and
// searched by request id, or by sender when there is no request id. With request 31 and no sender,
// the entry whose id is 31 supplies both.
Task<InboxActionOutcome> AnswerFriendRequest(MessagePtr message, FriendAnswer answer) {
    int requestId = ReadId(Resolver::GetFriendRequestId(*message));
    int senderId = ReadId(Resolver::GetFriendRequestSenderId(*message));
    if (requestId == 0 || senderId == 0) {
        const auto pending = co_await social::SocialServerManager::Get().GetFriendRequests();
        if (!pending) co_return Tell("FriendRequestFailed", kUnchanged);
        const auto found = std::ranges::find_if(*pending, [&](const auto& request) {
            return requestId != 0 ? request.id == requestId : request.profile.ID == senderId;
        });
        // A request that is no longer pending can't be answered, so the message ends as Claimed,
        // unlike a failed fetch, which allows another try.
        if (found == pending->end()) co_return Tell("FriendRequestNotFound", kTooLate);
        requestId = found->id;
        senderId = found->profile.ID;
    }
    const auto response = co_await SendFriendRequestAnswer(requestId, senderId, answer);
    // Confirming only after success keeps a message unread while its request is still unanswered.
    // The answer doesn't wait for it.
    if (response.success) AdvanceInboxCommandService::Get().Confirm(message).Forget();
    // A late reply still sets the state but shows no toast.
    if (response.isLate) co_return response.success ? kDone : kUnchanged;
    if (!response.success) co_return Tell("FriendRequestFailed", kUnchanged);
    co_return Tell(answer == FriendAnswer::Accept ? "FriendRequestAccepted" : "FriendRequestIgnored", kDone);
}

}  // namespace

// The action is resolved anew on each call, so a second press after a claim can open the link
// instead. Opening a link, copying a code and showing the bans end in kUnchanged: the message
// stays on screen and the action can be repeated.
Task<InboxActionOutcome> Execute(MessagePtr message) {
    switch (Resolver::Resolve(*message)) {
    case InboxActionKind::Claim: co_return co_await Claim(message);
    case InboxActionKind::AnswerFriendRequest: co_return co_await AnswerFriendRequest(message, FriendAnswer::Accept);
    case InboxActionKind::AcceptMatchInvite: co_return AcceptMatchInvite(*message);
    case InboxActionKind::Close: co_return kClosed;
    case InboxActionKind::OpenUrl: foundation::ApplicationOpenUrlHelper::OpenUrl(Resolver::GetUrl(*message)); break;
    case InboxActionKind::CopyGiftCode: CopyGiftCode(*message); break;
    case InboxActionKind::OpenBanInfo:
        AdvanceInboxCommandService::Get().Confirm(message).Forget();
        PresentBanInfo();
        break;
    }
    co_return kUnchanged;
}

// Declining a friend request tells the server to ignore it. A match invite is only confirmed as
// read and then counts as done, whether or not the confirmation succeeds. Other kinds have nothing
// to decline, so the message just closes.
Task<InboxActionOutcome> ExecuteReject(MessagePtr message) {
    const InboxActionKind kind = Resolver::Resolve(*message);
    if (kind == InboxActionKind::AnswerFriendRequest)
        co_return co_await AnswerFriendRequest(message, FriendAnswer::Ignore);
    if (kind != InboxActionKind::AcceptMatchInvite) co_return kClosed;
    AdvanceInboxCommandService::Get().Confirm(message).Forget();
    co_return kDone;
}

void CopyGiftCode(const InboxMessage& message) {
    const std::string code = Resolver::GetGiftCode(message);
    // Without this check an empty code would replace what the player has on the clipboard.
    if (code.empty()) return;
    engine::Device::Get().SetClipboard(code);
    ShowToast("GiftCodeCopied");
}

void PresentBanInfo() { foundation::Raise(BanInfoRequested()); }

// The name is completed with the table: "ClaimExpired" looks up "inbox.ClaimExpired".
void ShowToast(const std::string& name) { ui::Toast(engine::Texts::Get("inbox." + name)); }

}  // namespace AdvanceInboxMessageActionController

}  // namespace inbox
