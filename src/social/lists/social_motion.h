#pragma once
#include "engine/kernel/node.h"

/// The small motions that the social, group and chat screens share. Each first completes its target's running ones.
namespace social::SocialMotion {

inline constexpr double kPressStrength = 0.06;

void Press(engine::Node& target, double strength = kPressStrength);
void Bounce(engine::Node& target, double delay = 0);
void Refuse(engine::Node& target);
/// Turns without end, until StopSpinning.
void Spin(engine::Node& icon);
void StopSpinning(engine::Node& icon);

void PopIn(engine::Node& target, double delay, double fromScale);
void PopInInTurn(engine::Node& row, int order);
void Reveal(const std::vector<engine::Node*>& rows);
void RevealChildren(engine::Node& parent);
void Open(engine::Node& page);

// These two leave the node faded out and untouchable; Restore undoes that.
void Close(engine::Node& page, engine::Callback<void()> done);
void FoldAway(engine::Node& target, engine::Callback<void()> done);
void Restore(engine::Node& target);

}  // namespace social::SocialMotion
