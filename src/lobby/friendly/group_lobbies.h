#pragma once

namespace lobby {

/// Gives the groups' chats their button for matches and the banner of an open lobby.
void InstallGroupLobbies();

}  // namespace lobby
