#pragma once
#include "foundation/services/event_manager.h"

/// Events between features that don't know each other.
namespace foundation {

struct MetaSceneWasLoaded : GameEvent {};      // the home scene stands, each time anew
struct MatchMakingStateLoaded : GameEvent {};  // the match-making screen opened
struct MatchMakingStateClosed : GameEvent {};
struct UserLogout : GameEvent {};  // the player signed out
struct WalletDataWasUpdated : GameEvent {};
struct UserProfileWasUpdated : GameEvent {};
/// The account is about to be forgotten on this device: the player signs out, or another takes its place. Features that
/// hold a connection, planned notifications or a push registration for it end them now: its credentials still work.
struct AccountIsLeaving : GameEvent {};
struct MatchFinished : GameEvent {};
struct GameFeaturesSetupSuccess : GameEvent {};  // all services stand
struct GameIsLoadedAndReady : GameEvent {};      // the player is signed in and on the way to the home screen

/// What moves the start-up on.
struct GameStartupEvent : GameEvent {};
struct GameOpened_GameStartupEvent : GameStartupEvent {};                 // the intro has begun
struct AuthenticatedSuccessfully_GameStartupEvent : GameStartupEvent {};  // a sign-up screen has signed the player in
struct MainMenuLoaded_GameStartupEvent : GameStartupEvent {};             // the home screen has started

}  // namespace foundation
