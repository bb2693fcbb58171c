#pragma once
#include "engine/motion/skeleton_graphic.h"
#include "engine/motion/tween.h"
#include "match/core/views/match_screen.h"
#include "match/seats/emotes/emote_asset.h"

namespace match {

/// One thrown emote. It flies to a seat, plays its hit there, fades and destroys itself.
class EmoteView final : public VornView {
public:
    static const engine::TypeOf<EmoteView> type;
    static constexpr auto place = &MatchScreen::effects;

    void SetEmoteAsset(const EmoteAsset& asset);
    /// `onComplete` runs when it lands.
    void MoveTo(const engine::Node& target, engine::Callback<void()> onComplete,
                engine::Ease ease = engine::Ease::OutFlash);

private:
    void ShowDefinitionIfReady();
    engine::Task<> Land();

    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;
    engine::Ref<EmoteIcon> icon;
    engine::Ref<engine::CanvasGroup> group;
    EmoteAsset emote_;
};

}  // namespace match
