/*
 * Implements the chat's ports in three ways: with fixed or configurable answers, with the game's
 * services, and with toasts. A use case calls a port and knows nothing of what stands behind it,
 * so one implementation can be swapped for another. The output ports either show a toast at once,
 * count or record the outcome, or pass it on to two others. The toast ports go through
 * ShowChatToast and ShowChatTrouble, which do nothing without a toast controller.
 */
#pragma once
#include "chat/application/chat_ports.h"

/// The game's side of the chat's ports: providers over its services, and outcomes as toasts.
namespace chat {

class FixedChatParticipantProvider : public ChatParticipantProvider {
public:
    explicit FixedChatParticipantProvider(ChatParticipantId id) : id_(id) {}
    ChatParticipantId CurrentParticipantId() const override { return id_; }

private:
    // Set only at construction, so a change of player needs a new provider.
    ChatParticipantId id_;
};

/// Reads the signed-in player's id once; throws when there is none.
struct DataManagerChatParticipantProvider final : FixedChatParticipantProvider {
    DataManagerChatParticipantProvider();
};

struct UniqueChatClientMessageIdProvider final : ChatClientMessageIdProvider {
    ChatClientMessageId Create() override;
};

// Ids are unique only within one provider: a second one starts again at "client-runtime-1". The
// count is not synchronised, so calls must not overlap on different threads.
class SequentialChatClientMessageIdProvider final : public ChatClientMessageIdProvider {
public:
    ChatClientMessageId Create() override { return ChatClientMessageId("client-runtime-" + std::to_string(++count_)); }

private:
    int count_ = 0;
};

struct ConfigurableChatPhoneVerificationProvider : ChatPhoneVerificationProvider {
    explicit ConfigurableChatPhoneVerificationProvider(bool verified) : verified(verified) {}
    bool HasVerifiedPhoneNumber() const override { return verified; }
    // Public, so it can be switched after construction; the next question sees the new value. In
    // the derived provider it is the fallback.
    bool verified;
};

/// Asks the account; the configured answer is the fallback for when that fails.
struct ServiceBackedChatPhoneVerificationProvider final : ConfigurableChatPhoneVerificationProvider {
    using ConfigurableChatPhoneVerificationProvider::ConfigurableChatPhoneVerificationProvider;
    bool HasVerifiedPhoneNumber() const override;
};

struct ConfigurableChatSendingAvailabilityProvider : ChatSendingAvailabilityProvider {
    explicit ConfigurableChatSendingAvailabilityProvider(ChatSendingAvailability availability)
        : availability(std::move(availability)) {}
    ChatSendingAvailability Availability() const override { return availability; }
    // Callers receive a copy, so a change made here reaches them only when they ask again.
    ChatSendingAvailability availability;
};

struct SynchronizationContextChatMainThreadDispatcher {
    /// At once on the main thread; from any other, at the start of the next frame.
    static void Dispatch(std::function<void()> action);
};

/// Records outcomes and shows nothing.
struct ChatRuntimeFeedback final : ChatSendingRequirementOutputPort,
                                   ReportChatMessageOutputPort,
                                   DeleteChatMessageOutputPort,
                                   EditChatMessageOutputPort,
                                   ScrollToNewestMessagesOutputPort {
    // Count tells how often something happened and Last only the latest value. After Record("7")
    // and then Record(), Count is 2 and Last is empty, because a call without a value overwrites
    // the earlier one.
    struct Outcome {
        int Count = 0;
        std::string Last;  // the message's id, or the explanation
        void Record(const std::string& value = "") {
            ++Count;
            Last = value;
        }
    };
    Outcome PhoneRequirement, SendingDisabled, ReportSucceeded, ReportFailed, DeleteSucceeded, DeleteFailed;
    Outcome EditFailed, EditingDisabled, JumpToBottom;

    void ShowPhoneRegistrationRequired() override { PhoneRequirement.Record(); }
    void ShowChatSendingDisabled(const std::string& explanation) override { SendingDisabled.Record(explanation); }
    void ShowReportSucceeded(const ChatServerMessageId& id) override { ReportSucceeded.Record(id.Value); }
    // The reason for the failure is dropped; only the id is recorded.
    void ShowReportFailed(const ChatServerMessageId& id, ChatReportFailure) override { ReportFailed.Record(id.Value); }
    void ShowDeleteSucceeded(const ChatServerMessageId& id) override { DeleteSucceeded.Record(id.Value); }
    void ShowDeleteFailed(const ChatServerMessageId& id) override { DeleteFailed.Record(id.Value); }
    void ShowEditFailed(const ChatServerMessageId& id) override { EditFailed.Record(id.Value); }
    void ShowChatEditingDisabled(const std::string& explanation) override { EditingDisabled.Record(explanation); }
    void JumpViewportToBottom() override { JumpToBottom.Record(); }
};

/// A toast with the text of that key; nothing in a game without toasts.
void ShowChatToast(std::string_view key);
/// Something failed that the server would not refuse: tells whether the network or the server is the reason.
void ShowChatTrouble();

struct ReportChatMessageToastOutputPort final : ReportChatMessageOutputPort {
    void ShowReportSucceeded(const ChatServerMessageId&) override { ShowChatToast("chat.toast.reported"); }
    // Only AlreadyReported has a text of its own. Other goes to ShowChatTrouble, which takes its
    // text from ui::PresentTrouble. A new enum value would show nothing until it gets a line here.
    void ShowReportFailed(const ChatServerMessageId&, ChatReportFailure failure) override {
        if (failure == ChatReportFailure::AlreadyReported) ShowChatToast("chat.toast.already_reported");
        if (failure == ChatReportFailure::Other) ShowChatTrouble();
    }
};

struct CopyChatMessageToastOutputPort final : CopyChatMessageOutputPort {
    void ShowCopySucceeded() override { ShowChatToast("chat.toast.copied"); }
    void ShowCopyFailed() override { ShowChatToast("chat.toast.copy_failed"); }
};

struct DeleteChatMessageToastOutputPort final : DeleteChatMessageOutputPort {
    void ShowDeleteSucceeded(const ChatServerMessageId&) override {
        ShowChatToast("Global.Popup.Messages.Message.ChatDeleteSucceeded");
    }
    void ShowDeleteFailed(const ChatServerMessageId&) override {
        ShowChatToast("Global.Popup.Messages.Message.ChatDeleteFailed");
    }
};

struct ReactToChatMessageToastOutputPort final : ReactToChatMessageOutputPort {
    void ShowReactionFailed(const ChatServerMessageId&) override { ShowChatToast("chat.toast.reaction_failed"); }
};

struct DonateCouponToClanMembersToastOutputPort final : DonateCouponToClanMembersOutputPort {
    void ShowCouponDonationUnavailable() override { ShowChatToast("chat.toast.soon"); }
};

/// For deleting several messages, which gets one toast at its end.
struct CountingDeleteChatMessageOutputPort final : DeleteChatMessageOutputPort {
    // After deleting three messages of which one fails, these read 2 and 1, from which the caller
    // can build its single toast.
    int Succeeded = 0, Failed = 0;
    // Call this before each batch, or the counts of the previous one are added to the next.
    void Reset() { Succeeded = Failed = 0; }
    void ShowDeleteSucceeded(const ChatServerMessageId&) override { ++Succeeded; }
    void ShowDeleteFailed(const ChatServerMessageId&) override { ++Failed; }
};

// Tells both ports of each outcome, the first one first. If the first throws, the second is not
// told. Since it is itself a delete port, it can be nested to reach more than two.
class CompositeDeleteChatMessageOutputPort final : public DeleteChatMessageOutputPort {
public:
    CompositeDeleteChatMessageOutputPort(DeleteChatMessageOutputPort& first, DeleteChatMessageOutputPort& second)
        : first_(first), second_(second) {}
    void ShowDeleteSucceeded(const ChatServerMessageId& id) override {
        first_.ShowDeleteSucceeded(id);
        second_.ShowDeleteSucceeded(id);
    }
    void ShowDeleteFailed(const ChatServerMessageId& id) override {
        first_.ShowDeleteFailed(id);
        second_.ShowDeleteFailed(id);
    }

private:
    // Both are references and not owned, so they must outlive this object.
    DeleteChatMessageOutputPort& first_;
    DeleteChatMessageOutputPort& second_;
};

// Copy returns nothing, so success or failure is not reported through this gateway.
struct VornChatClipboardGateway final : ChatClipboardGateway {
    void Copy(const std::string& text) override;
};

struct ProfileOpenerAdapter final : OpenChatUserProfileOutputPort {
    void OpenProfile(int userId) override;
};

}  // namespace chat
