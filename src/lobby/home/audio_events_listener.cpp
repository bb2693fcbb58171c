#include "lobby/home/audio_events_listener.h"

#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"

namespace lobby {

using namespace foundation;

namespace {

void SwitchMusic(std::optional<SceneName> list) {
    auto* sound = ServiceLocator::TryFind<SoundPort>();
    if (!sound) return;
    sound->StopMusic();
    if (list) sound->ShufflePlayMusic(*list, 1);
}

}  // namespace

AudioEventsListener::AudioEventsListener() {
    Listen<MetaSceneWasLoaded>(this, [] { SwitchMusic(SceneName::Meta); });
    Listen<MatchMakingStateClosed>(this, [] { SwitchMusic(SceneName::Meta); });
    Listen<MatchMakingStateLoaded>(this, [] { SwitchMusic(SceneName::MatchMaking); });
    Listen<UserLogout>(this, [] { SwitchMusic(std::nullopt); });
}

}  // namespace lobby
