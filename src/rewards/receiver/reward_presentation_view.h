#pragma once
#include "engine/motion/particles.h"
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "rewards/receiver/reward_receiver_service.h"

namespace rewards {

/// The rewards lie on the dimmed screen until the player taps; then each bursts and flies, piece by piece, to its
/// counter. Another tap hurries them along.
class RewardPresentationView final : public engine::Component {
public:
    static const engine::TypeOf<RewardPresentationView> type;
    /// Over when the last has arrived; the view has gone by then.
    engine::Task<> Play(std::shared_ptr<RewardPresentationSession> session);

    void OnCreate() override;
    void OnDestroy() override;

private:
    engine::Task<> Transfer(engine::Node& item, GrantedRewardPresentationItem reward, int in_flight);
    void Arrive(const GrantedRewardPresentationItem& reward, int in_flight);
    void Fly(engine::Node& from, engine::Vec2 to, int piece);
    double Paced(double seconds) const { return hurried_ ? 0.35 * seconds : seconds; }

    engine::Ref<engine::Button> background;
    engine::Ref<engine::Graphic> dark;
    engine::Ref<engine::Node> words, items, pieces;
    bool taken_ = false, hurried_ = false;
};

}  // namespace rewards
