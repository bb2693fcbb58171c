#pragma once
#include "engine/kernel/node.h"

namespace account {

/// Slides a step of the sign-in scene down and out, and another one up into its place.
void FadeOutStepAndFadeInAnotherOne(engine::Node& from, engine::Node& to);

}  // namespace account
