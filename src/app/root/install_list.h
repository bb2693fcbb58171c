#pragma once
#include "engine/kernel/node.h"

namespace app {

/// Makes all that lives as long as the game. What has a place in the scene goes below `home`. `server` is the main
/// server's address, if it is not to be the build's own.
void InstallServices(engine::Node& home, const std::string& server);

/// Makes the scenes known: each is the template that bears its name.
void DefineScenes();

}  // namespace app
