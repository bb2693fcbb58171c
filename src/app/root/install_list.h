#pragma once
#include "engine/kernel/node.h"
#include "engine/kernel/task.h"

namespace app {

/// Makes all that lives as long as the game. What has a place in the scene goes below `home`. `server` is the main
/// server's address, if it is not to be the build's own.
void InstallServices(engine::Node& home, const std::string& server);

/// Makes the scenes of the start known. The features add theirs when they are installed.
void DefineScenes();
engine::Task<> LoadFirstScene();

/// Lets links reach the game: the one that started it, if any, and those that are sent to it while it runs.
void ListenForLinks(const std::string& launchLink);

}  // namespace app
