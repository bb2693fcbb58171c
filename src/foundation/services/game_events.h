#pragma once
#include "foundation/services/event_manager.h"

/// Events between features that don't know each other.
namespace foundation {

struct MetaSceneWasLoaded : GameEvent {};      // the home scene stands, each time anew
struct MatchMakingStateLoaded : GameEvent {};  // the match-making screen opened
struct MatchMakingStateClosed : GameEvent {};
struct UserLogout : GameEvent {};              // the player signed out
struct WalletDataWasUpdated : GameEvent {};
struct UserProfileWasUpdated : GameEvent {};

}  // namespace foundation
