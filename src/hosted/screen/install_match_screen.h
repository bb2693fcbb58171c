#pragma once

namespace hosted {

inline constexpr auto kHostedMatchScene = "VidiDarodOvuridOdar";

/// Defines the hosted match's scene, and registers the factory of its screen.
void InstallMatchScreen();

}  // namespace hosted
