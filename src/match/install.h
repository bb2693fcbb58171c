#pragma once
#include "match/core/entry/feature_initializer.h"

namespace match {

/// Everything that a match has, in the order in which it is built. Features add themselves here.
FeatureInitializerRepository MatchFeatures();

/// Makes what matches need for the whole run of the game.
void Install();

}  // namespace match
