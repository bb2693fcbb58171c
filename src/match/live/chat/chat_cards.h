#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "ui/lists/row_window.h"

namespace match {

/// The cards of a chat's messages, in the column of a scroll view that stands on its lower end. Only those in view and
/// a few beside them are built, so a long talk costs no more than a short one. What is being read stays where it is; a
/// list that is at its lower end follows the newest message.
class ChatCards final : public engine::Component {
public:
    /// Longer texts are no player's: the input takes no more.
    static constexpr int kMostLetters = 200;

    /// Builds a message's card as the column's last child.
    using Build = engine::Callback<engine::Node*(int message)>;
    static ChatCards& In(engine::ScrollView& list, Build build);

    /// How many messages there are. Those that were there already are the same as before.
    void SetCount(int count);
    /// Before other messages take the place of these.
    void Clear();
    /// Builds what has come into view. It runs by itself at the end of each frame.
    void Update();
    /// Null while the message is far from view.
    engine::Node* CardOf(int message) const;

    void AfterFrame(double) override { Update(); }

private:
    int Count() const { return int(heights_.size()); }
    double ViewHeight() const { return list_->GetNode().rect.Size().y; }
    double ScrollOffset() const { return -GetNode().rect.position.y; }  // above the content's lower end
    double HeightBelow(int message, int count) const;
    void NoteHeights();
    ui::RowWindow CardsWithin(double margin) const;
    std::optional<int> LowestCardInView() const;
    void BuildCards(ui::RowWindow window);
    void SetSpacer(engine::Ref<engine::Node>& spacer, int first, int last);

    engine::Ref<engine::ScrollView> list_;
    engine::Ref<engine::VerticalGroup> column_;
    Build build_;
    std::vector<double> heights_;  // of all messages; a guess until the card is built
    std::map<int, engine::Ref<engine::Node>> cards_;
    engine::Ref<engine::Node> above_, below_;  // stand in for the cards that aren't built
    ui::RowWindow window_;
    int placed_ = 0;  // messages at the last update
};

}  // namespace match
