#pragma once
#include "practice/server.h"

namespace practice {

void FriendRoutes(Server& on);
void ReferralRoutes(Server& on);

/// Whom a request's body names: by id, by the ID that players give each other, or by phone number.
std::int64_t Addressee(Call& call);

std::vector<std::int64_t> FriendsOf(Server& server, std::int64_t player);
bool AreFriends(Server& server, std::int64_t one, std::int64_t other);
/// Whether a request waits for its answer.
bool HasRequestedFriendship(Server& server, std::int64_t from, std::int64_t to);

/// Sends a friend request in a player's name, with the checks of the route. Two who ask each other are friends at once.
void RequestFriendship(Server& server, std::int64_t from, std::int64_t to);
void EndFriendship(Server& server, std::int64_t one, std::int64_t other);
/// Lets a player join through another's referral link, and gives the newcomer's reward.
Json RedeemReferral(Server& server, std::int64_t newcomer, std::int64_t inviter);

}  // namespace practice
