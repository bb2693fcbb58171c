#pragma once
#include "chat/views/chat_message_rows.h"
#include "chat/views/chat_message_tool_tip.h"
#include "engine/view/scroll_view.h"

namespace chat {

struct ChatReactionIcon {
    std::string slug;
    engine::Sprite icon;
};
void Read(const engine::Json& from, ChatReactionIcon& to, engine::Node& at);

/// A conversation's timeline (template Chat_Message_List). It applies a presenter's deltas without moving what is being
/// read, and turns gestures into events; it decides nothing about messages. An id in an event is a server id.
class ChatMessageListVornView final : public engine::Component, public ChatTimelineListOutputPort {
public:
    static const engine::TypeOf<ChatMessageListVornView> type;
    using Row = ChatMessageItemVornViewBase;

    void Setup(ChatStickerRenderer& renderer) { environment_.stickerRenderer = &renderer; }
    void SetPresence(ChatPresenceSource* presence);
    void ConfigurePageSize(int pageSize) { inactivePageReserve_ = std::max(1, pageSize); }
    /// No avatars and names. Call it before the first delta.
    void ConfigureDirectConversationLayout() { environment_.hideSenderInfo = true; }
    /// In place of the usual rows. Call it before the first delta.
    void ConfigureRows(ChatMessageItemViewPool::Prefabs prefabs) { rowPrefabs_ = std::move(prefabs); }
    /// After a change of what rows show besides their messages.
    void RebindRows();
    /// Room under the list, as for the reply bar.
    void SetExtraBottomInset(double inset);
    void SetReactionChoices(std::vector<ChatMessageToolTipReaction> choices) { reactionChoices_ = std::move(choices); }
    void AddReactionIcon(const std::string& slug, const engine::Sprite& icon);
    engine::Sprite ReactionIcon(const std::string& slug) const;

    /// Lays out the texts of rows that will be added, a few in each frame, so that adding them takes a short one.
    engine::Task<> Prepare(ChatTimelineItems coming);
    void ApplyDelta(const ChatTimelineListDelta& delta, ChatViewportRetention viewportRetention) override;
    void ScrollToBottom(bool animated) override;
    void SetScrollToBottomButtonVisible(bool visible) override;

    /// Also while it glides there.
    bool IsAtBottom() const;
    bool ContentTallerThanViewport() const { return ScrollRange() > 1; }
    bool IsAnimatingScrollToBottom() const { return scrollToBottomTween_.Running(); }
    /// Centres and highlights a message; false when it isn't in the window.
    bool JumpToReplyTarget(const std::string& serverMessageId);
    const std::vector<Row*>& Rows() const { return orderedItems_; }

    void ToggleSelection(const ChatTimelineItemPresentation& item);
    void CancelSelection();
    /// The menu of a message. Gives whether it was open.
    bool CloseMenu();
    void DeleteSelection();
    bool IsSelecting() const { return !selectedMessageIds_.empty(); }

    engine::Event<> ScrolledToTop, ScrollToBottomClicked;
    engine::Event<bool> AtBottomChanged;
    engine::Event<ChatViewportMovement> ScrollMovementChanged;
    engine::Event<std::string> ReportClicked, EditClicked, DeleteClicked, ReplyClicked, ReplyTargetClicked;
    engine::Event<std::string> CopyClicked;         // the text
    engine::Event<std::string> DeleteForMeClicked;  // not raised here: the menu's one entry covers both deletions
    engine::Event<std::vector<std::string>> DeleteSelectedClicked;
    engine::Event<std::string, std::string> ReactionClicked;  // id and slug
    engine::Event<int> AvatarClicked;

    void OnCreate() override;
    void OnResize() override;

private:
    struct VisibleItemAnchor {
        Row* Item;
        double ViewportTopOffset;
    };
    enum class TopEvent { Allowed, Suppressed };

    // Rows
    ChatMessageItemViewPool& ItemPool();
    Row* FindRow(const std::string& viewId) const;
    Row& TakeRow(const ChatTimelineItemPresentation& item);
    void ReleaseRow(const std::string& viewId);
    void BindRow(const ChatTimelineItemPresentation& item);
    void HandOverConfirmedRows(const ChatTimelineListDelta& delta);
    void ArrangeRows();
    void PlayArrivals(const ChatTimelineListDelta& delta);
    engine::Task<> WarmReserve();

    // Scrolling. A scroll offset is the distance from the content's bottom.
    double ViewportHeight() const { return scrollRect->GetNode().rect.Size().y; }
    double ScrollRange() const { return content->rect.Size().y - ViewportHeight(); }
    double ScrollOffset() const { return -content->rect.position.y; }
    void SetScrollOffset(double offset);
    double TopOffsetOf(const Row& row) const;  // below the viewport's upper edge
    std::optional<VisibleItemAnchor> CaptureAnchor(const std::vector<std::string>& leaving) const;
    void RestoreAnchor(VisibleItemAnchor anchor);
    bool IsInTopZone() const { return ContentTallerThanViewport() && ScrollOffset() >= topThreshold * ScrollRange(); }
    void RefreshScrollState(TopEvent topEvent);
    void OnScrollToBottomClicked() { ScrollToBottomClicked.Raise(); }

    // Menu and selection, in chat_message_list_selection.cpp
    void ListenTo(Row& row);
    void OpenMenu(const ChatTimelineItemPresentation& item, double clickY);
    void OnMessageHeld(Row& row, engine::Touch& touch);
    void RefreshSelection();
    engine::Task<> DragSelect(std::string anchorViewId, int finger);
    void SelectUpTo(const std::string& anchorViewId, double topOffset);
    void AutoScroll(double topOffset, double seconds);

    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::Node> content, chatMessagePool, selectionBar;
    engine::Ref<ChatMessageToolTip> chatMessageToolTip;
    engine::Ref<engine::Button> scrollToBottomButton;
    engine::Ref<engine::Label> selectionCountText;
    std::vector<ChatReactionIcon> reactionIcons;
    int prewarmPerType = 4;
    double bottomThreshold = 0.01, topThreshold = 0.98;  // shares of the scroll range
    double scrollToBottomDurationSeconds = 0.2;
    double scrollToBottomButtonHiddenSlideDistance = 24, scrollToBottomButtonVisibilityDuration = 0.2;
    double messageTopGap = 6, groupedMessageTopGap = 0;
    double dragSelectEdge = 90, dragSelectScrollSpeed = 900;

    ChatRowEnvironment environment_{.reactionIcon = {this, &ChatMessageListVornView::ReactionIcon}};
    ChatMessageItemViewPool::Prefabs rowPrefabs_;
    std::optional<ChatMessageItemViewPool> itemPool_;
    std::vector<Row*> orderedItems_;
    std::map<std::string, Row*> itemsById_;
    std::set<std::string> shownMessageIds_;  // client ids of the rows that have had their arrival
    int inactivePageReserve_ = 30;
    engine::Lifetime whileWarming_{this};

    std::vector<ChatMessageToolTipReaction> reactionChoices_;
    std::map<std::string, engine::Sprite> fetchedReactionIcons_;

    engine::Tween scrollToBottomTween_;
    bool isScrollToBottomButtonVisible_ = false, wasAtBottom_ = true, wasInTopZone_ = false;
    bool reportBottomAgain_ = false;
    double lastScrollOffset_ = 0, extraBottomInset_ = 0;

    std::string menuMessageId_;  // whose menu was opened last
    std::set<std::string> selectedMessageIds_, dragSelectTaken_;
    engine::Lifetime whileDragSelecting_{this};
};

}  // namespace chat
