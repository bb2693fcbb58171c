/*
 * Keeps a window of cards built and lets two spacers take up the height of the rest. Each frame it
 * measures the built cards, finds the messages near the view and, if that window or the count has
 * changed, rebuilds and shifts the content so that the reader's place holds. Heights are counted
 * from the lower end, where the newest message is.
 */
#include "match/live/chat/chat_cards.h"

#include "chat/views/moved_content.h"

using namespace engine;

namespace match {
namespace {

constexpr double kUsualHeight = 130;
constexpr double kMargin = 500;  // cards are built at this distance from the view

}  // namespace

ChatCards& ChatCards::In(ScrollView& list, Build build) {
    auto& cards = list.content->Add<ChatCards>();
    cards.list_ = &list;
    cards.column_ = list.content->Find<VerticalGroup>();
    cards.build_ = std::move(build);
    return cards;
}

// Measured heights stay and new messages get the guess. For fewer messages call Clear first, since
// built cards are used as indexes here.
void ChatCards::SetCount(int count) { heights_.resize(std::size_t(count), kUsualHeight); }

void ChatCards::Clear() {
    // The cards go first, because this still reads the heights.
    BuildCards({});
    heights_.clear();
    placed_ = 0;
}

Node* ChatCards::CardOf(int message) const {
    const auto card = cards_.find(message);
    return card == cards_.end() ? nullptr : card->second.Get();
}

void ChatCards::Update() {
    if (!list_ || !column_ || !GetNode().Active()) return;
    NoteHeights();
    const ui::RowWindow wanted = CardsWithin(kMargin);
    // A new message can leave the window as it was, yet the lower spacer has to grow.
    if (wanted == window_ && placed_ == Count()) return;

    constexpr double kAtLowerEnd = 1;
    const bool follows = ScrollOffset() <= kAtLowerEnd;
    const double vertical = list_->Vertical();
    const auto anchor = LowestCardInView();
    const double anchorBefore = anchor ? HeightBelow(*anchor, placed_) : 0;
    BuildCards(wanted);
    placed_ = Count();
    if (follows) return;
    // If a message of 130 arrives with a spacing of 10, the anchor lies 140 higher, so the content
    // moves down by 140.
    if (anchor)
        chat::MoveContentTo(*list_, GetNode().rect.position.y - (HeightBelow(*anchor, placed_) - anchorBefore));
    else
        list_->SetVertical(vertical);  // it has jumped there
}

/// From the content's lower end to the card's, with so many messages.
double ChatCards::HeightBelow(int message, int count) const {
    double height = column_->bottom;
    for (int below = message + 1; below < count; ++below)
        height += heights_[std::size_t(below)] + column_->spacing;
    return height;
}

void ChatCards::NoteHeights() {
    for (auto& [message, card] : cards_)
        if (card) heights_[std::size_t(message)] = card->rect.Size().y;
}

/// The messages that lie in the view, or so far outside it.
ui::RowWindow ChatCards::CardsWithin(double margin) const {
    const double low = ScrollOffset() - margin, high = ScrollOffset() + ViewHeight() + margin;
    ui::RowWindow window{.first = 0, .last = -1};
    double bottom = column_->bottom;
    // With a view of 800 at the lower end, cards of 130 and no spacing or padding, high is 1300,
    // so the newest eleven are taken.
    for (int message = Count() - 1; message >= 0 && bottom <= high; --message) {
        const double top = bottom + heights_[std::size_t(message)];
        if (top >= low) {
            if (window.last < 0) window.last = message;
            window.first = message;
        }
        bottom = top + column_->spacing;
    }
    return window;
}

/// Of those that were there at the last update.
std::optional<int> ChatCards::LowestCardInView() const {
    // The map is ordered by message, so going backwards meets the lowest card first.
    for (auto card = cards_.rbegin(); card != cards_.rend(); ++card) {
        const double bottom = HeightBelow(card->first, placed_), top = bottom + heights_[std::size_t(card->first)];
        if (top >= ScrollOffset() && bottom <= ScrollOffset() + ViewHeight()) return card->first;
    }
    return std::nullopt;
}

void ChatCards::BuildCards(ui::RowWindow window) {
    std::erase_if(cards_, [&](auto& card) {
        if (window.Contains(card.first)) return false;
        if (card.second) {
            card.second->SetActive(false);
            card.second->Destroy();
        }
        return true;
    });
    window_ = window;
    SetSpacer(above_, 0, window.first - 1);
    for (int message = window.first; message <= window.last; ++message) {
        auto& card = cards_[message];
        if (!card) card = build_(message);
        // Moving each in turn to the end restores the order: upper spacer, cards, lower spacer.
        card->MakeLast();
    }
    SetSpacer(below_, window.last + 1, Count() - 1);
    // Laid out at once, so that the real heights can be read for the shift in Update.
    Layout::Rebuild(GetNode());
    NoteHeights();
}

void ChatCards::SetSpacer(Ref<Node>& spacer, int first, int last) {
    // The column itself adds the gaps around a spacer, so one gap is left out: three cards of 130
    // with a spacing of 10 give 410. An empty range comes out negative and hides the spacer.
    double height = -column_->spacing;
    for (int message = first; message <= last; ++message)
        height += heights_[std::size_t(message)] + column_->spacing;
    if (!spacer) spacer = &GetNode().AddChild("Other messages");
    auto& element = spacer->FindOrAdd<LayoutElement>();
    element.min = element.preferred = {0, std::max(0.0, height)};
    spacer->rect.SetHeight(std::max(0.0, height));
    spacer->SetActive(height > 0);
    spacer->MakeLast();
}

}  // namespace match
