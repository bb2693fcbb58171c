#pragma once
#include "foundation/services/service_locator.h"

namespace foundation {

/// What can be heard, by occasion. Which clips belong to each is set in configuration/sounds.json, where the occasions
/// stand by name; one without any clip stays silent. New members go to the end, so that the numbers stay as they are.
enum class SoundType {
    CancelButton,
    ConfirmButton,
    DetectCity,
    DetectVavuz,
    InquiryButton,
    Lose,
    Win,
    SeeCityRoles,
    SeeVavuzRoles,
    ErrorSound,
    OpenPopup,
    SelectPlayer,
    SelectPlayerError,
    TypingSound,
    ButtonClick,
    ClosePopup,
    GunFire,
    AskActionsDetective,
    AskActionsDiehard,
    AskActionsDoctor,
    AskActionsLecter,
    AskActionsVavuz,
    AskActionsMayor,
    AskActionsProfessional,
    AskActionsPsychiatrist,
    StoryTellerConfirm,
    GameStagesEndOfTheDay,
    GameStagesEndOfTheNight,
    GameStagesIntroNight,
    GameStagesNextPlayer,
    GameStagesStartMidDaySleep,
    GameStagesStartVotes,
    WakeupDetective,
    WakeupDiehard,
    WakeupDoctor,
    WakeupVavuz,
    WakeupMayor,
    WakeupProfessional,
    WakeupPsychitrist,
    CardPlace,
    BuyAvatar,
    BuySticker,
    BeatifulMindWrongAnswer,
    OnLoadClaimReward,
    BuyGem,
    ComingSoonButton,
    CreepySound,
    DoctorOnHeal,
    Vote,
    Fart,
    HardError,
    LeaderboardReward,
    NarratorAside,
    MatchFound,
    PlayError,
    OnPurchaseComplete,
    OtherPlayer,
    PlayButton,
    ProAfterSuccsessShot,
    ProAfterWrongShot,
    reload,
    ReportButton,
    Shot,
    OnSilencePlayer,
    switchTab,
    TargetToKill,
    PrizeSFX,
    YourTurn,
    EndOfTurn,
    DeclareVertigo,
    DeclareGreenPath,
    DeclareRedCarpet,
    DeclareFinalShot,
    DeclareBeautifulMind,
    DeclareNoSleep,
    SpeakingMusic,
    MainmenuMusics,
    CityNightBGM,
    VavuzNightBGM,
    HandshakeSpeakingBGM,
    MatchmakingBGM,
    SecondVoteBGM,
    WinBGM,
    EndTurnWarning,
    NarratorJoke,
    FirstTimeGreeting,
    Default,
    LuckywheelSpinStart,
    LuckywheelSpinLoop,
    LuckywheelSpinFinish,
    LuckywheelSpinWin,
    DeclareNoSleepDetail,
    WhoWantsToVote,
    RandomExit,
    SelectLastMove,
    AskVavuzWhenThereIsAFinalShot,
    NarratorCityWins,
    NarratorVavuzWins,
    NarratorShufflesCards,
    NarratorDealsCards,
    NarratorOpensGame,
    NarratorMidGameTalk,
    NarratorMatchStarts,
    RewardReceiverMagic,
    RewardReceiverWhoosh,
};
static_assert(int(SoundType::RewardReceiverWhoosh) == 104);

enum class SceneName { Meta, GamePlay, MatchMaking };

/// Through this every feature plays its sounds. The settings feature brings the player behind it.
class SoundPort : public Service {
public:
    /// Starts an effect after `startTime` seconds and cuts it off after `stopTime` more, if that is above 0. Gives its
    /// length.
    virtual float PlaySound(SoundType soundType, float volume = 1, float startTime = 0, float stopTime = 0,
                            bool hasPitch = false, float pitchMin = 0, float pitchMax = 1) = 0;
    /// Music plays until it is stopped: stop the old one first.
    virtual void PlayMusic(SoundType soundType, float volume = 1, bool loop = false) = 0;
    virtual void ShufflePlayMusic(SceneName sceneName, float volume) = 0;
    virtual void StopMusic(float timeStop = 0) = 0;
    virtual std::pair<bool, SoundType> IfThereIsAMusicPlaying() = 0;
};

/// Plays an effect if the game has sound at all; see SoundPort.
inline float PlaySound(SoundType soundType, float volume = 1, float startTime = 0, float stopTime = 0) {
    auto* port = ServiceLocator::IsInited() ? ServiceLocator::TryFind<SoundPort>() : nullptr;
    return port ? port->PlaySound(soundType, volume, startTime, stopTime) : 0;
}

}  // namespace foundation
