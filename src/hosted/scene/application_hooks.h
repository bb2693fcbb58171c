#pragma once
#include "engine/kernel/type.h"

// What a match's scene does when the application goes to the background.
namespace hosted {

/// Switches the microphone off. The sound output follows the system's default device by itself.
class AutoSwitchAudioOutput final : public engine::Component {
public:
    static const engine::TypeOf<AutoSwitchAudioOutput> type;
    void OnCreate() override;
};

/// The root of a room's scene, which is left for the home page; the match can be rejoined from there.
class PhotonGamePlayManager final : public engine::Component {
public:
    static const engine::TypeOf<PhotonGamePlayManager> type;
    static void ChangeToMetaSceneAndWipeMatchId(bool wipe);
    void OnCreate() override;
};

}  // namespace hosted
