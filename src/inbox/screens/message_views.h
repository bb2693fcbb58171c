/*
 * Declares the rows of the inbox: a base that binds a message, guards its action and keeps its
 * state, and a final class for each look. The base drives the derived rows through hooks: Bind and
 * then ApplyState during Setup, and ApplyState and then OnActionFinished when an outcome arrives.
 * The owner of the rows calls Setup, listens to Dismissed and calls ReleaseBinding when it takes a
 * row back.
 */
#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "engine/view/layout.h"
#include "inbox/messages/message_actions.h"

namespace inbox {

/// Writes the label that the message asks for on its button, or else the text of `defaultKey`.
void ShowActionLabel(engine::Label& label, const InboxMessage& message, const char* defaultKey);

/// A row of the inbox. It binds one message at a time and runs its action.
class AdvanceInboxMessageView : public engine::Component {
public:
    static const engine::TypeOf<AdvanceInboxMessageView> type;
    using RowCallback = engine::Callback<void(AdvanceInboxMessageView&)>;

    // May be called again on the same row. `message` must not be null, as its fields are read at
    // once.
    void Setup(MessagePtr message, RowCallback onExpandRequested);
    /// From now on the result of a running action is ignored.
    void ReleaseBinding();
    // False while an outcome is awaited; the list puts off a redraw until its rows say true.
    bool CanReuse() const { return !requestInFlight_; }
    const MessagePtr& Message() const { return message_; }

    // Rows that don't expand keep these defaults, so the list can call them on whichever row it
    // has.
    virtual bool IsExpanded() const { return false; }
    virtual void Collapse() {}
    virtual void Focus() {}
    // Raised when the row should go, even if its message stays and needs another kind of row.
    engine::Event<AdvanceInboxMessageView&> Dismissed;

    static std::string FormatDate(std::optional<foundation::DateTime> time);
    static std::string FormatTime(std::optional<foundation::DateTime> time);
    /// One line of at most `count` characters, and "..." if that is not all.
    static std::string Summarize(const std::string& body, int count);

protected:
    using Action = engine::Task<InboxActionOutcome> (*)(MessagePtr);

    // Message() already gives the new message here.
    virtual void Bind(const InboxMessage& message) = 0;
    // Called at each SetState, even if the state is the same as before.
    virtual void ApplyState(InboxMessageState) {}
    virtual void OnActionFinished(InboxActionOutcome) {}

    // Does nothing unless the row is Active and not dismissed.
    void Run(Action action);
    void Execute() { Run(AdvanceInboxMessageActionController::Execute); }
    void DismissRow();
    // Sets the flag on the message, so it stays when the row moves on to another.
    void MarkRead() { message_->IsRead = true; }
    void RequestExclusiveExpand() { onExpandRequested_(*this); }

private:
    engine::Task<> AwaitAction(engine::Task<InboxActionOutcome> action);
    // Changes of state go through here, so that ApplyState isn't missed.
    void SetState(InboxMessageState state);

    engine::Ref<engine::Label> dateText, timeText;
    MessagePtr message_;
    InboxMessageState state_ = InboxMessageState::Active;
    RowCallback onExpandRequested_;
    // Bounds the running action and the listener of Setup; it is ended and then used again for the
    // next message.
    engine::Lifetime binding_{this};
    bool isDismissed_ = false;
    // Kept apart from state_, since a row can be Active again while its request is still out.
    bool requestInFlight_ = false;
};

/// A title that scrolls sideways when it is wider than its node.
class AdvanceInboxMarqueeText final : public engine::Component {
public:
    static const engine::TypeOf<AdvanceInboxMarqueeText> type;

    void Apply(const std::string& text);
    // Showing or resizing the node starts the scroll over, with its delay.
    void OnEnable() override { Rebuild(); }
    void OnResize() override { Rebuild(); }
    void OnFrame(double seconds) override;

private:
    void Rebuild();

    engine::Ref<engine::Label> label;
    // In order: pixels a second, pixels of blank beyond either edge, and seconds of rest before
    // the first move. A speed of 0 turns scrolling off.
    double pixelsPerSecond = 40, gap = 60, startDelay = 1.5;
    // Seconds since the last Rebuild, with the delay counted in.
    double elapsed_ = 0;
    bool overflows_ = false;
};

/// A message to read: a summary that opens to the whole text and its link.
class AdvanceInboxNewsMessageView final : public AdvanceInboxMessageView {
public:
    static const engine::TypeOf<AdvanceInboxNewsMessageView> type;

    bool IsExpanded() const override { return isExpanded_; }
    void Collapse() override;
    void Focus() override;
    void ToggleExpansion();

private:
    void Bind(const InboxMessage& message) override;
    void ApplyState(InboxMessageState state) override;
    // `seconds` is the length of the move; 0 shows the end at once.
    void ApplyDescription(double seconds);

    engine::Ref<AdvanceInboxMarqueeText> titleMarquee;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Label> descriptionText, moreOptionLabel, actionLabel;
    engine::Ref<engine::LayoutElement> descriptionLayout;
    engine::Ref<engine::Node> moreOptionSection, arrowIcon, actionSection;
    engine::Ref<engine::Button> actionButton;
    // Both the length of the summary and the longest body that starts open.
    int summaryCharacterCount = 60;
    double expandDuration = 0.25, expandedArrowAngle = 180;
    bool hasAction_ = false;
    // Set by Bind from the length of the body, then flipped by ToggleExpansion.
    bool isExpanded_ = false;
};

// A message with a code; the button to copy it is hidden when the code is empty.
class AdvanceInboxGiftCodeMessageView final : public AdvanceInboxMessageView {
public:
    static const engine::TypeOf<AdvanceInboxGiftCodeMessageView> type;

private:
    void Bind(const InboxMessage& message) override;
    void Copy();

    engine::Ref<engine::Label> titleText, descriptionText, giftCodeText;
    engine::Ref<engine::Node> copyButton;
};

/// A friend request or an invitation to a match.
class AdvanceInboxRequestMessageView final : public AdvanceInboxMessageView {
public:
    static const engine::TypeOf<AdvanceInboxRequestMessageView> type;

private:
    void Bind(const InboxMessage& message) override;
    void ApplyState(InboxMessageState state) override;
    void OnActionFinished(InboxActionOutcome outcome) override;
    // Goes through the same guard as Execute, so one tap disables both answers.
    void Reject() { Run(AdvanceInboxMessageActionController::ExecuteReject); }

    engine::Ref<engine::Image> avatarImage;
    engine::Ref<engine::Label> usernameText, descriptionText;
    engine::Ref<engine::Button> acceptButton, rejectButton;
};

// A reward to claim, or a claimed one whose message offers nothing else.
class AdvanceInboxRewardMessageView final : public AdvanceInboxMessageView {
public:
    static const engine::TypeOf<AdvanceInboxRewardMessageView> type;
    static std::string RewardText(const InboxMessage& message);

private:
    void Bind(const InboxMessage& message) override;
    void ApplyState(InboxMessageState state) override;
    void OnActionFinished(InboxActionOutcome outcome) override;

    engine::Ref<engine::Label> titleText, rewardText;
    engine::Ref<engine::Button> claimButton;
};

}  // namespace inbox
