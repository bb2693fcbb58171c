#pragma once
#include <set>

#include "engine/kernel/task.h"

namespace match {

/// The match's voice room. Who is heard and who speaks is decided by each client for itself; the service only carries
/// the sound. Players are named by their logical ids, which are their names in the room, too.
class VoiceChat : public engine::Object {
public:
    virtual void Initialize() = 0;       // once, with the server that the way into the match has named
    virtual std::string Id() const = 0;  // under which this client is in the room
    virtual bool IsConnected() const = 0;
    virtual bool InRoom() const = 0;
    /// True when in the room. Never throws: what went wrong is in LastError.
    virtual engine::Task<bool> Join(int logicalId, std::string roomId) = 0;
    virtual void Leave() = 0;

    virtual void EnableMicrophone() = 0;  // not for spectators
    virtual void DisableMicrophone() = 0;
    virtual bool IsMicrophoneEnabled() const = 0;
    virtual bool HasMicrophone() const = 0;  // without one the player only listens

    /// All voices that are in the room, at once.
    virtual void Deafen() = 0;
    virtual void UnDeafen() = 0;
    /// One voice, even if all others are off.
    virtual void UnDeafenSpecificPlayer(int logicalId) = 0;
    /// These hold for players who come into the room later, too.
    virtual void SetMutePlayerLocally(int logicalId) = 0;
    virtual void SetUnMutePlayerLocally(int logicalId) = 0;
    virtual bool IsHeard(int logicalId) const = 0;
    virtual bool IsTalking(int logicalId) const = 0;  // at the moment

    /// Nothing when this client isn't in a room.
    virtual std::optional<std::set<std::string>> TryGetVoiceRoomUserIds() const = 0;
    virtual std::string LastError() const = 0;

    engine::Event<> OnUserJoinedRoom, OnJoinRoomFailedVoiceChat, OnDisconnectedToVoiceChat, OnConnectedToVoiceChat,
        OnVoiceRoomMembersChanged;
    engine::Event<> OnMicrophoneChanged, OnMicrophoneFailed;
};

}  // namespace match
