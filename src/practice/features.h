#pragma once

namespace practice {

class Relay;
class Server;

// Each feature of the game's servers has a file of its own, which adds its routes. server.cpp lists them.
void Common(Server& on);    // time, versions, configuration
void Accounts(Server& on);  // sign-up, sign-in, tokens, codes
void Profiles(Server& on);
void Inventory(Server& on);  // the wallet, and the order of its things
void Progress(Server& on);   // levels, rewards, match history
void Social(Server& on);     // friends, groups, the social socket
void Reports(Server& on);    // about players, and messages to the studio
void Inbox(Server& on);
void MatchMaking(Server& on);  // and the matches themselves (match/)
void Assets(Server& on);
void Rewards(Server& on);
void Shop(Server& on);
void Chat(Server& on);
void Seasons(Server& on);
void Supporter(Server& on);
void Growth(Server& on);
void Matchside(Server& on);
void Settings(Server& on);
Relay& Hosted(Server& on);  // added by MatchMaking, which shares its routes and the voice server with it

}  // namespace practice
