// The message list's answers to gestures on its rows: the menu, and selecting several messages.
#include "chat/views/chat_message_list_vorn_view.h"

namespace chat {

using namespace engine;

// Turns gestures on a row into events, a menu or a selection. Outside selection mode a tap opens
// the menu; a hold selects a message, and while something is selected, taps toggle. A hold that
// selects goes on as a drag, which DragSelect follows frame by frame, ending any earlier one. The
// selection is a set of server ids, and the changes made here go through RefreshSelection, which
// matches the rows, the bar, the count and the viewport to that set.
void ChatMessageListVornView::ListenTo(Row& row) {
    const auto& item = row.Item();  // follows the row's bindings
    row.AvatarClicked.Add(this, [this, &item] { AvatarClicked.Raise(item.AuthorId); });
    row.SwipedToReply.Add(this, [this, &item] { ReplyClicked.Raise(item.ServerMessageId); });
    row.ReplyTargetClicked.Add(this, [this, &item] { ReplyTargetClicked.Raise(item.Reply->ServerMessageId); });
    row.ReactionTapped.Add(this,
                           [this, &item](std::string slug) { ReactionClicked.Raise(item.ServerMessageId, slug); });
    row.MessageHeld.Add(this, [this, &row](Touch& touch) { OnMessageHeld(row, touch); });
    row.MessageClicked.Add(this, [this, &item](double clickY) {
        if (IsSelecting())
            ToggleSelection(item);
        else
            OpenMenu(item, clickY);
    });
    row.DragSelectBegan.Add(this, [this, &item](Touch& touch) {
        whileDragSelecting_.End();
        DragSelect(item.ViewId, touch.finger).StopWith(whileDragSelecting_);
    });
}

void ChatMessageListVornView::OpenMenu(const ChatTimelineItemPresentation& item, double clickY) {
    // A copy, since the item belongs to a row that may be bound anew while the menu is open. The
    // actions below hold their values in the same way.
    const std::string id = item.ServerMessageId;
    const bool canCopy = item.Kind == ChatTimelineItemKind::Text && !item.Text.empty();
    const bool canReact = item.CanReact && !reactionChoices_.empty();
    // Without a single entry to offer, the menu stays as it was.
    if (!(canCopy || canReact || item.CanReply || item.CanReport || item.CanEdit || item.IsSelectable())) return;

    // An action that isn't offered becomes an empty callback.
    auto offer = [this](bool offered, Event<std::string>& event, std::string value) {
        return offered ? Callback<void()>(this, [&event, value] { event.Raise(value); }) : Callback<void()>();
    };
    ChatMessageToolTipActions actions{.Delete = offer(item.IsSelectable(), DeleteClicked, id),
                                      .Edit = offer(item.CanEdit, EditClicked, id),
                                      .Report = offer(item.CanReport, ReportClicked, id),
                                      .Copy = offer(canCopy, CopyClicked, item.Text),
                                      .Reply = offer(item.CanReply, ReplyClicked, id),
                                      .Reactions = reactionChoices_,
                                      .MyReaction = item.MyReaction};
    if (item.IsSelectable()) actions.Select = {this, [this, item] { ToggleSelection(item); }};
    if (canReact) actions.React = {this, [this, id](const std::string& slug) { ReactionClicked.Raise(id, slug); }};
    // Lets RefreshSelection close the menu once this message has no row.
    menuMessageId_ = id;
    chatMessageToolTip->Setup(clickY, actions);
}

bool ChatMessageListVornView::CloseMenu() {
    // Read before the fade begins, because the answer is about the state at the call.
    const bool isOpen = chatMessageToolTip->IsOpen();
    chatMessageToolTip->FadeOut();
    return isOpen;
}

void ChatMessageListVornView::OnMessageHeld(Row& row, Touch& touch) {
    if (!row.Item().IsSelectable()) return;
    chatMessageToolTip->FadeOut();
    scrollRect->Stop();
    ToggleSelection(row.Item());
    // The toggle may just as well have deselected the message, and then no drag begins.
    if (selectedMessageIds_.contains(row.Item().ServerMessageId)) row.BeginDragSelection(touch);
}

void ChatMessageListVornView::ToggleSelection(const ChatTimelineItemPresentation& item) {
    if (!item.IsSelectable()) return;
    // erase gives 0 for an id that wasn't selected, and that id is then inserted.
    if (!selectedMessageIds_.erase(item.ServerMessageId)) selectedMessageIds_.insert(item.ServerMessageId);
    RefreshSelection();
}

void ChatMessageListVornView::CancelSelection() {
    whileDragSelecting_.End();
    selectedMessageIds_.clear();
    RefreshSelection();
}

void ChatMessageListVornView::DeleteSelection() {
    // Collected by walking the rows, so the ids come in timeline order and not in the set's order.
    // The selection itself is left as it is.
    std::vector<std::string> ids;
    for (Row* row : orderedItems_)
        if (selectedMessageIds_.contains(row->Item().ServerMessageId)) ids.push_back(row->Item().ServerMessageId);
    DeleteSelectedClicked.Raise(ids);
}

void ChatMessageListVornView::RefreshSelection() {
    // Selected ids without a row are dropped first, so that the mode, the bar and the count below
    // agree with what is in the list.
    const auto isGone = [this](const std::string& id) { return !FindRow("server:" + id); };
    std::erase_if(selectedMessageIds_, isGone);
    if (!menuMessageId_.empty() && isGone(menuMessageId_)) {
        menuMessageId_.clear();
        if (chatMessageToolTip->IsOpen()) chatMessageToolTip->FadeOut();
    }
    for (Row* row : orderedItems_)
        row->SetSelection(
            {.isOpen = IsSelecting(), .hasThisRow = selectedMessageIds_.contains(row->Item().ServerMessageId)});
    selectionBar->SetActive(IsSelecting());
    selectionCountText->SetKey("chat.selected", {ChatText::LocalDigits(std::to_string(selectedMessageIds_.size()))});

    // The newest message stays in view; anywhere else the rows stay where they are.
    Rect& viewport = scrollRect->GetNode().rect;
    // The viewport ends above the higher of the inset and the selection bar. If the bar's top is
    // at 120 and the inset is 0, the bottom edge rises by 120 and the scroll range grows by as
    // much, so the offset must grow by 120 too for the rows to stay still.
    const double bottom = std::max(extraBottomInset_, IsSelecting() ? selectionBar->rect.OffsetMax().y : 0);
    const double raised = bottom - viewport.OffsetMin().y;
    if (raised == 0) return;
    // Must be asked before the viewport changes, as the answer depends on its height.
    const bool follows = IsAtBottom();
    viewport.SetOffsets({viewport.OffsetMin().x, bottom}, viewport.OffsetMax());
    if (!follows) SetScrollOffset(std::clamp(ScrollOffset() + raised, 0.0, std::max(0.0, ScrollRange())));
}

// The list follows the finger itself: the row where the drag began may leave the window meanwhile.
Task<> ChatMessageListVornView::DragSelect(std::string anchorViewId, int finger) {
    // Holds what this drag has selected, so that pulling back gives up those rows and no others.
    dragSelectTaken_.clear();
    const Node& viewport = scrollRect->GetNode();
    double last = Loop::Get().real.now;
    // Polled in each frame, not on movement, so that the list scrolls on while the finger rests
    // near an edge.
    while (const Touch* touch = IsSelecting() ? Pointer::Running(finger) : nullptr) {
        const double now = Loop::Get().real.now, seconds = now - std::exchange(last, now);
        if ((touch->screen - touch->start).Length() > Pointer::dragThreshold) {
            const double topOffset = viewport.rect.Local().Top() - touch->In(viewport).y;
            // Scrolls first, so that the selection is worked out from the new position. A finger
            // outside the viewport counts as being at its edge.
            AutoScroll(topOffset, seconds);
            SelectUpTo(anchorViewId, std::clamp(topOffset, 0.0, ViewportHeight()));
        }
        co_await NextFrame();
    }
}

void ChatMessageListVornView::SelectUpTo(const std::string& anchorViewId, double topOffset) {
    const auto anchor = std::ranges::find(orderedItems_, FindRow(anchorViewId));
    // A missing anchor row leaves the selection untouched. Past this check the list has at least
    // one row, so under starts at a valid one.
    if (anchor == orderedItems_.end()) return;
    auto under = orderedItems_.begin();
    // Finds the last row that starts at or above the finger. With tops at -20, 40 and 100, a
    // finger at 90 is on the second; a gap belongs to the row above it.
    while (under + 1 != orderedItems_.end() && TopOffsetOf(**(under + 1)) <= topOffset)
        ++under;

    bool changed = false;
    for (auto row = orderedItems_.begin(); row != orderedItems_.end(); ++row) {
        const auto& item = (*row)->Item();
        if (!item.IsSelectable()) continue;
        const bool inRange = row >= std::min(anchor, under) && row <= std::max(anchor, under);
        // Rows that were selected before the drag fail to insert and so aren't recorded as taken.
        // Dragging from row 3 to 6 and back to 4 releases 5 and 6, but a 5 selected earlier stays.
        if (inRange && selectedMessageIds_.insert(item.ServerMessageId).second) {
            dragSelectTaken_.insert(item.ServerMessageId);
            ChatMessageMotion::Tick((*row)->Body());
            changed = true;
        } else if (!inRange && dragSelectTaken_.erase(item.ServerMessageId)) {
            selectedMessageIds_.erase(item.ServerMessageId);
            changed = true;
        }
    }
    if (changed) RefreshSelection();
}

void ChatMessageListVornView::AutoScroll(double topOffset, double seconds) {
    // An edge of 0 turns this off, and also keeps the division below from dividing by zero.
    if (dragSelectEdge <= 0 || !ContentTallerThanViewport()) return;
    // Runs from 0 at the edge's full depth to 1 at the border or beyond it. With an edge of 90 and
    // a speed of 900, a finger 30 from the top scrolls at two thirds, 600 a second.
    auto nearness = [&](double distance) { return std::clamp(1 - distance / dragSelectEdge, 0.0, 1.0); };
    const double upward = nearness(topOffset) - nearness(ViewportHeight() - topOffset);
    if (upward == 0) return;
    scrollRect->Stop();
    SetScrollOffset(std::clamp(ScrollOffset() + upward * dragSelectScrollSpeed * seconds, 0.0, ScrollRange()));
}

}  // namespace chat
