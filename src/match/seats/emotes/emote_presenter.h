#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/match_screen.h"
#include "match/core/views/seat_views.h"
#include "match/seats/emotes/emote_asset.h"
#include "match/transport/contract/flow.h"

namespace match {

/// Lets each emote fly from its sender to its receiver, whose emote button then keeps its icon. The player's own emote
/// is paid for here, when the server has accepted it. A restricted build shows none.
class EmotePresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<PlayerEmoteResponse>& message);
    /// Only restores the icons.
    void Present(const RejoinResponseModel<PlayerEmoteResponse>& message);

private:
    void ShowOnButton(int receiver, const EmoteAsset& asset);

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
