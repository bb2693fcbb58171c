#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/state_service.h"

/// The server describes the signed-in player in one object. These bring it, or a part of it, to the stored data.
namespace account {

/// Who the player is, and the credentials. A credential that is missing, empty or no text leaves the stored one.
struct AuthDataResponseDeserializer {
    static void CacheData(const engine::Json& player);
};
struct PlayerStatsResponseDeserializer {
    static void CacheData(const engine::Json& player);
};
struct PlayerDisplayInfoResponseDeserializer {
    static void CacheData(const engine::Json& player);
};
/// All of it; the wallet, the user model and the experience get their parts too. Throws engine::JsonError, and changes
/// nothing, when this is no player's object.
struct ProfileResponseDeserializer {
    static void CacheData(const engine::Json& player);
};

/// The same, but throws when another player has signed in since the profile was requested.
void StoreOwnProfile(const engine::Json& player);

/// The response to a change of the own profile. By the time the caller gets it, all of the above has been done.
struct SingleUserDataResponseData {
    FIELDS()
    void AfterRead(const engine::Json& from);
};

/// Counts the changes of the own profile that the server has confirmed. Who stores one notes it: a description of the
/// player that was asked for earlier, and comes later, may not know it yet.
struct ProfileChanges final : foundation::StateService<ProfileChanges> {
    int count = 0;
};

/// Forgets the player, as if nobody had signed in on this device: ends the AccountLifetime and all that is bound to it.
void ForgetPlayer();
/// The same, with the player of this object in the other's place.
void ReplacePlayer(const engine::Json& player);
}  // namespace account
