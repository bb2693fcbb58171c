#pragma once
#include "engine/kernel/node.h"

namespace app {

/// Makes all that lives as long as the game. What has a place in the scene goes below `home`. `server` is the main
/// server's address, if it is not to be the build's own.
void InstallServices(engine::Node& home, const std::string& server);

/// Makes the first scene known. The features add theirs when they are installed.
void DefineScenes();

}  // namespace app
