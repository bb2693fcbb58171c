#pragma once
#include "assets/kinds/hand_asset_service.h"
#include "engine/motion/skeleton_graphic.h"
#include "match/core/views/vorn_view.h"

namespace match {

/// Shows a player's hand that makes one gesture. Everybody's hand stands in until the player's own has been loaded. A
/// template that names an `ownAnimation` keeps the figure it has, whatever hand the player owns.
class HandGestureView : public VornView {
public:
    static const engine::TypeOf<HandGestureView> type;
    void SetHand(const std::string& handId);

protected:
    void PlayGesture();
    engine::Ref<engine::SkeletonGraphic> skeletonGraphic;

private:
    engine::Task<> Load(std::string handId);
    assets::HandGesture gesture{};
    std::string ownAnimation;
    std::string hand_;
};

}  // namespace match
