#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/match_screen.h"
#include "match/roles/popups/player_portrait.h"

namespace match {

/// What is being decided at the table, or what came of it.
struct TableNotice {
    std::string Title, Text;
    std::vector<int> Players;  // whom it is about
    engine::Sprite Picture;    // in their place
    bool ShowsHands = false;   // leaves room for those who raise theirs
};

/// A card in the middle of the table. It ends when it has faded.
class TableNoticeView final : public VornView {
public:
    static const engine::TypeOf<TableNoticeView> type;
    static constexpr auto place = &MatchScreen::table;

    void Show(const TableNotice& notice);
    /// Once for each voter.
    void AddHand(int voter);
    void SetVotesCount(int player, int count);
    void Close();
    bool IsClosing() const { return closing_; }
    void ResetView() override { Close(); }

private:
    void AddPlayers(const std::vector<int>& logicalIds);
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Label> title, text;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Node> players, hands, voters, noHands;
    std::map<int, engine::Ref<PlayerPortraitView>> portraits_;
    std::vector<int> voters_;
    bool closing_ = false;
};

/// One notice at a time:
///
///     cleaner_->RegisterViewToGetClean<VotingTurnState>(notices_->Show({.Title = ..., .Players = vote.Defendants}));
class TableNotices final : public engine::Object {
public:
    TableNoticeView& Show(const TableNotice& notice);

private:
    Needs<MatchScreen> screen_;
    engine::Ref<TableNoticeView> shown_;
};

}  // namespace match
