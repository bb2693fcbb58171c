/*
 * Carries what the presenters have decided to the chat's views. A row holds finished texts, ids
 * and flags, so a view can draw it without the message behind it. Rows reach a list as differences
 * from what it already shows, and comparing whole rows tells which of them need an update. Small
 * presenters turn switches and the viewport's state into menu flags and button calls, while a
 * guard ties a pooled view's callbacks to its current binding.
 */
#pragma once
#include "chat/application/message_use_cases.h"

/// What the chat's views are given to show.
namespace chat {

enum class ChatTimelineItemKind { Text, Sticker, ClanEvent };  // day separators count as clan events
// Stays None for other people's messages and for own ones without a server id.
enum class ChatMessageReceipt { None, Sent, Delivered, Read };

struct ChatReplyPresentation {
    std::string ServerMessageId, SenderName, Excerpt;
    bool IsUnavailable = false;
    bool operator==(const ChatReplyPresentation&) const = default;
};

struct ChatReactionPresentation {
    std::string Slug, Label;
    int Count = 0;
    bool IsMine = false;
    bool operator==(const ChatReactionPresentation&) const = default;
};

// All false by default, which is also what pending messages, clan events and day separators get.
struct ChatMessageActionsPresentation {
    bool CanReply = false, CanReact = false, CanDeleteForMe = false;
    bool CanReport = false, CanEdit = false, CanDelete = false;
    bool operator==(const ChatMessageActionsPresentation&) const = default;
};

/// One row of the message list.
struct ChatTimelineItemPresentation : ChatMessageActionsPresentation {
    // Confirmation turns "client:ID" into "server:ID", so the list sees that row as one removed
    // and one added.
    std::string ViewId;  // "server:ID", "client:ID" or "day:yyyy-MM-dd"
    ChatTimelineItemKind Kind = ChatTimelineItemKind::Text;
    // The server id is empty until the message is confirmed; a day separator has neither id.
    std::string ServerMessageId, ClientMessageId;
    int AuthorId = 0;
    std::string SenderName, SenderTheme, AvatarId;
    bool IsMine = false;
    std::string Text, StickerId, TimeText;
    bool IsPending = false, IsFailed = false, IsEdited = false;
    std::optional<ChatReplyPresentation> Reply;
    std::vector<ChatReactionPresentation> Reactions;
    ChatMessageReceipt Receipt = ChatMessageReceipt::None;
    std::string MyReaction;

    // The id has to tell, because Kind is the same for a separator and a real clan event.
    bool IsDaySeparator() const { return ViewId.starts_with("day:"); }
    bool IsSelectable() const { return !ServerMessageId.empty() && (CanDelete || CanDeleteForMe); }
    // Compares the inherited action flags as well, so flipping a menu switch counts as a change of
    // the row.
    bool operator==(const ChatTimelineItemPresentation&) const = default;
};
using ChatTimelineItems = std::vector<ChatTimelineItemPresentation>;

struct ChatTimelinePresentation {
    ChatTimelineItems Items;
    bool HasNewerMessagesAvailable = false;
};

// From A, B, C to B, C, D: A is removed, D is added, and the order is B, C, D. B is listed as
// updated only if its contents differ.
struct ChatTimelineListDelta {
    std::vector<std::string> RemovedViewIds;
    ChatTimelineItems AddedItems, UpdatedItems;
    std::vector<std::string> OrderedViewIds;  // the whole new window
    // The order is filled for unchanged rows, too, so this is true only when the new window has no
    // rows and nothing was removed.
    bool IsEmpty() const {
        return RemovedViewIds.empty() && AddedItems.empty() && UpdatedItems.empty() && OrderedViewIds.empty();
    }
};

enum class ChatViewportMovement { Stationary, Upward, Downward };
enum class ChatViewportRetention {
    PreserveVisibleAnchor,  // what the player is reading stays in place
    DeferToBottomScroll,    // a ScrollToBottom follows
};

struct ChatTimelineListOutputPort {
    virtual ~ChatTimelineListOutputPort() = default;
    virtual void ApplyDelta(const ChatTimelineListDelta& delta, ChatViewportRetention viewportRetention) = 0;
    virtual void ScrollToBottom(bool animated) = 0;
    virtual void SetScrollToBottomButtonVisible(bool visible) = 0;
};

struct ChatComposerPresentation {
    bool IsEditing = false;
    std::string DraftText;
    bool IsSendingEnabled = true;
    std::string DisabledExplanation;
};

struct ChatComposerPresenter {
    static ChatComposerPresentation Present(const ChatComposerState& state, ChatSendingAvailability availability) {
        return {state.IsEditing(), state.DraftText(), availability.IsSendingEnabled, availability.DisabledExplanation};
    }
};

/// Decides what a message's menu offers. The switches may change at any time; refresh the timeline afterwards.
struct ChatMessageActionsPresenter {
    // Everything is off until it is switched on. CanDeleteAnyMessage covers the player's own
    // messages as well.
    bool CanEditOwnMessages = false, CanDeleteOwnMessages = false, CanDeleteAnyMessage = false;
    bool CanReplyToMessages = false, CanReactToMessages = false, CanDeleteMessagesForMe = false;
    ChatMessageActionsPresentation Present(const ChatMessage& message, ChatParticipantId currentParticipantId) const;
};

struct ChatViewportState {
    bool IsAtNewestMessage = true;
    ChatViewportMovement Movement = ChatViewportMovement::Stationary;
};

struct ScrollToBottomOutputPort {
    virtual ~ScrollToBottomOutputPort() = default;
    virtual void ShowScrollToBottomButton() = 0;
    virtual void HideScrollToBottomButton() = 0;
};

/// For a list that offers the button only while the player scrolls down.
struct ScrollToBottomPresenter {
    ScrollToBottomOutputPort& outputPort;
    void Present(ChatViewportState state) const;
};

/// Silences the callbacks of a pooled view's earlier bindings.
class PooledViewBindingGuard final : public ChatObject {
public:
    // Call this before creating the callbacks of the new binding, since it ends the ones made so
    // far.
    void Rebind() { binding_.End(); }
    template <class... A, class F> engine::Callback<void(A...)> CreateGuarded(F callback) {
        return {&binding_, std::move(callback)};
    }

private:
    engine::Lifetime binding_{this};
};

}  // namespace chat
