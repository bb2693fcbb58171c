#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/flow/speaking/reaction_views.h"
#include "match/seats/reactions/sticker_panel.h"
#include "match/transport/link/game_server.h"

namespace match {

/// What players can do while another speaks by day: raise a thumb, send a sticker, ask for some of the speaker's time.
/// The end of the turn takes all of it away.
class ListenerButtons final : public engine::Object {
public:
    ListenerButtons();
    /// The thumbs and the stickers, unless the speaker is this player.
    void Show(int speaker);
    void ShowChallenge(bool offered);

private:
    template <class Request> void React();
    template <class V> V& HandButton(bool visible);
    void BuildStickerPanel();

    static constexpr double COOLDOWN_TIME = 3;
    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<UIStateCleaner> cleaner_;
    engine::Ref<StickerPanelButtonView> stickerPanelButtonView;  // none in a restricted build
    double reactedAt_ = -COOLDOWN_TIME;
};

}  // namespace match
