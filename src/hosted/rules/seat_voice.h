#pragma once
#include <string>

namespace hosted {

class GameModel;
class IVoiceChatService;

/// What the seat's player hears in the voice room, and whether the microphone is open. A bot's seat has no voice.
class SeatVoice {
public:
    explicit SeatVoice(GameModel& gameModel) : model_(gameModel) {}

    void SetupVoiceChat(const std::string& roomId);
    void MakeEveryoneHear();
    void MakeEveryoneDeaf();
    void SetTalkAbilityActive(bool state);
    bool IsMicrophoneOn() const;
    std::string Turn() const;  // a name for the running one
    /// By hand and in this turn, perhaps before a restart.
    bool HasClosedMicrophone() const;
    void ActivateNightVoice();
    void ResetVoiceSystemToNormal() { SetTalkAbilityActive(false); }

private:
    IVoiceChatService* Voice() const;

    GameModel& model_;
};

}  // namespace hosted
