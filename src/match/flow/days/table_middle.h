#pragma once
#include "engine/view/graphics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/packet/packet.h"

namespace match {

/// In the middle of the table: a fan of cards or a picture, and up to two lines below it. It fades while others lay
/// something there.
class TableMiddleView final : public VornView {
public:
    static const engine::TypeOf<TableMiddleView> type;
    static constexpr auto place = &MatchScreen::table;
    /// Without a picture, the cards. What lies there already stays still.
    void Show(const std::string& pictureName, const std::string& headlineText = "", const std::string& noteText = "");
    void ResetView() override;
    void OnFrame(double seconds) override;

private:
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Node> emblem, cards;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Label> headline, note;
    std::optional<std::string> shown_;
};

/// Lets the table show at a glance what the city is doing. While somebody speaks, the lines are SpeakerTitleView's.
class TableMiddlePresenter final : public engine::Object {
public:
    void BeginPhase(const Message& phase);
    void Present(const LastMoveCardSelectionResultResponse&) { Show("crystal_ball", "card_shown"); }
    void Present(const MayorDirectlyEliminatedResponse&) { Show("scales", "mayor_ruled"); }
    void Present(const MayorCancelledVotingResponse&) { Show("scales", "mayor_pardoned"); }
    void Present(const MayorRefusedMakingDecisionResponse&) { Show(Phase::SecretVote); }
    /// The server tells only the one who is asked that the handshakes have begun; the others hear of the first one.
    void Present(const ChaosHandshakeSelectResponse&) { Show(Phase::Handshake); }

private:
    void Show(Phase phase);
    void Show(const std::string& picture, const std::string& moment);
    TableMiddleView& View() { return screen_->GetOrCreate<TableMiddleView>(); }
    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
};

}  // namespace match
