#pragma once

/// The reasons of a CancelGameNotification that the game knows by name. Any other is the server's own text.
namespace match::cancel_reasons {

inline constexpr const char* kPlaysElsewhere = "plays_elsewhere";  // another device of the player has the seat

}  // namespace match::cancel_reasons
