#pragma once
#include "foundation/services/service_locator.h"

// Small services that live as long as a gameplay session.
namespace hosted {

/// The local player's microphone, and whom they have muted.
class MicrophoneManager final : public engine::Object, public foundation::Service {
public:
    /// Switches the microphone, and gives whether it is on now.
    bool ChangeState();
    /// Gives whether the seat is muted; with `isChange` it is switched first.
    bool MutePlayerState(int speakerId, bool isChange);
    bool CheckMutePlayerState(int speakerId) { return MutePlayerState(speakerId, false); }
};

}  // namespace hosted
