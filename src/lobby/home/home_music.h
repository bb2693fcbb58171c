#pragma once
#include "foundation/services/game_events.h"
#include "foundation/settings/sounds.h"

namespace lobby {

/// The music of the home screen, and of the search for a match that a player's device hosts.
class HomeMusic final : public engine::Object, public foundation::Service, public foundation::EventListener {
public:
    HomeMusic() { foundation::ServiceLocator::Find<foundation::EventManager>().Register(this); }
    void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
        const bool home =
            event.As<foundation::MainMenuLoaded_GameStartupEvent>() || event.As<foundation::MatchMakingStateClosed>();
        const bool search = event.As<foundation::MatchMakingStateLoaded>();
        if (!home && !search && !event.As<foundation::UserLogout>()) return;
        auto* sound = foundation::ServiceLocator::TryFind<foundation::SoundPort>();
        if (!sound) return;
        sound->StopMusic();
        if (home || search)
            sound->ShufflePlayMusic(home ? foundation::SceneName::Meta : foundation::SceneName::MatchMaking, 1);
    }
};

}  // namespace lobby
