#pragma once
#include "foundation/services/event_manager.h"

namespace ui {

/// Raise it when a page's data request has failed: the player is told that the internet or the server fails.
struct CouldntGetDataFromServerEvent : foundation::GameEvent {};

struct PopupWasOpenedEvent : foundation::GameEvent {};
struct PopupWasClosedEvent : foundation::GameEvent {};

/// Opens a message for each CouldntGetDataFromServerEvent, which only its button closes. Lets the player go on while
/// the outcome of a call is still sought.
class ErrorEventPresentationHandler final : public engine::Object, public foundation::Service {
public:
    ErrorEventPresentationHandler();
};

}  // namespace ui
