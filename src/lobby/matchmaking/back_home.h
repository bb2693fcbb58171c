#pragma once
#include <string>

namespace lobby {

/// From the search for a match to the home page.
void GoBackHome();
/// The same once the player has read why.
void SendBackHome(const std::string& title, const std::string& text);
/// The connection broke during the search. The home page comes anew, without waiting for a server that may be away.
void TellConnectionLost();

}  // namespace lobby
