#pragma once
#include <string>

namespace lobby {

/// From the search for a match to the home page.
void GoBackHome();
/// The same once the player has read why.
void SendBackHome(const std::string& title, const std::string& text);

}  // namespace lobby
