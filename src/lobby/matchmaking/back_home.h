#pragma once
#include <string>

namespace lobby {

/// From the search for a match to the home page.
void GoBackHome();
/// The same, after a popup that says why.
void SendBackHome(const std::string& title, const std::string& text);
/// Reports a connection lost during the search, then reloads the home page without waiting for the server.
void ShowConnectionLost();

}  // namespace lobby
