#pragma once
#include "match/core/entry/match_objects.h"
#include "match/core/views/seat_views.h"
#include "match/seats/reactions/sticker_picture.h"
#include "match/transport/contract/flow.h"

namespace match {

/// A bubble that rises from a seat towards the table, with the sticker that its player has sent.
class PlayerStickerReactionView final : public VornView {
public:
    static const engine::TypeOf<PlayerStickerReactionView> type;
    static constexpr int layer = 20;
    static constexpr bool standsOut = true;
    /// In place of the last one, for so many seconds or until it is hidden.
    void ShowSticker(const std::string& stickerId, std::optional<double> seconds = {});
    void Hide();

private:
    void Pop(bool in);
    engine::Ref<engine::CanvasGroup> content;
    engine::Ref<StickerPicture> sticker;
    double fadeDuration = 0.5, hiddenTurn = -90;
};

/// Shows each sticker as it is sent. Replayed ones are ignored. Each hides the bubble when its time is over, also if
/// another has taken its place.
class PlayerStickerReactionPresenter final : public engine::Object {
public:
    engine::Task<> Present(GeneralResponseModel<PlayerStickerResponse> sticker);
    void Present(const RejoinResponseModel<PlayerStickerResponse>&) {}

private:
    static constexpr double COOL_DOWN = 3;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
