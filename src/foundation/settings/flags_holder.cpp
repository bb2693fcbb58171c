/*
 * Being home takes both the started main menu and the active scene "Meta".
 */
#include "foundation/settings/flags_holder.h"

#include "engine/kernel/world.h"

namespace foundation {

bool IsAtHome() { return FlagsHolder::Get().IsMainMenuLoaded && engine::World::Get().ActiveScene() == "Meta"; }

}  // namespace foundation
