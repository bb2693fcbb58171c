/*
 * Makes the relay's gameplay port and a testing world available by name; the world's content is
 * built from a template under the root its callback receives.
 */
#include "hosted/relay/install_relay.h"

#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/application/gameplay_port_factories.h"
#include "hosted/relay/vavuz_meta_gameplay_port.h"

namespace hosted {

void InstallRelay() {
    foundation::AddGameplayPort<VavuzMetaGameplayPort>("VavuzMetaGameplayPort");
    engine::World::Get().Define("Nakama__TestingGameplay",
                                [](engine::Node& root) { engine::Templates::Build("VidiDarodOvuridOdar", root); });
}

}  // namespace hosted
