#pragma once
#include "foundation/services/event_manager.h"
#include "ui/facades/identifiers.h"

namespace lobby {

using ui::Identifiers::SetupLobby;

struct OnLobbyCreatedEvent : foundation::GameEvent {};
struct OnCanJoinToLobbyEvent : foundation::GameEvent {};
struct OnLobbyIsFull : foundation::GameEvent {};
struct OnLobbyNotFound : foundation::GameEvent {};
struct OnLobbyConnectionProblem : foundation::GameEvent {};
struct OnStartMatch : foundation::GameEvent {};
struct OnLobbyClosedEvent : foundation::GameEvent {};     // the owner is gone
struct OnMatchTerminateEvent : foundation::GameEvent {};  // the lobby's time is over
struct OnSelectFriend : foundation::GameEvent {};

struct OnPlayerLeftLobby : foundation::GameEvent {
    explicit OnPlayerLeftLobby(std::string userId) : userId(std::move(userId)) {}
    std::string userId;
};

}  // namespace lobby
