#pragma once
#include "match/core/assets/sound_player.h"
#include "match/transport/packet/packet.h"

namespace match {

/// The match's sounds: the narrator, effects, clicks and music. Their clips are in configuration/match_assets.json.
enum class SoundTypeAssetUniqueIdentifier {
    ActionDecision,
    AskBeautifulMind,
    AskDetectiveInquiry,
    AskDiehard,
    AskDoctor,
    AskForVote,
    AskLecter,
    AskVavuzForShot,
    AskVavuzInFinalShot,
    AskMayor,
    AskProffessional,
    AskPsych,
    AskVertigo,
    BeautifulMind,
    BeforeStartCardDistribution,
    CityChaosWin,
    CityCleanSheetWin,
    CityCloseWin,
    CityWin,
    CityWinDetectiveCorrectInquiry,
    CityWinDocCorrectSave,
    CityWinProfessionalCorrectShot,
    Confirm,
    DeathLottery,
    DetectiveWakeup,
    DiehardWakeup,
    DoctorTip,
    DoctorWakeup,
    DuringCardDistribution,
    EndOfNight,
    EndOfTurn,
    FinalShot,
    FinalShotTip,
    FirstNightStart,
    GameStart,
    GreenPathTip,
    Intermission,
    JokeAtStartOfDay,
    VavuzCleanSheet,
    VavuzWin,
    MayorSleep,
    MayorWakeup,
    MiddaySleep,
    NextTurn,
    NoSleepAction,
    NoSleepAnnounce,
    ProffessionalTip,
    ProffessionalWakeup,
    PsychWakeup,
    SilentPlayer,
    SingleDefence,
    StartCardDistribution,
    StartIntroNight,
    StartNight,
    StartOfVote,
    SurviveInVote,
    TwoSecBeforeCardDistribution,
    Vertigo,
    WakeupVavuz,
    GameplayBGM,
    MainmenuBGM,
    ButtonClick,
    SpecialChallengeOutbidLoss,
    SpecialChallengeBubbleIn,
    SpecialChallengeBubbleOut,
};

/// One of its clips is picked at random each time the sound plays; without any it is silent.
struct SoundAsset {
    std::vector<std::string> audioClips;
    bool voiceLine = false;  // the narrator's, so that a sound pack may replace it

    /// With the clips of the running match's narrator. Music may have other ones for the night.
    static SoundAsset Of(SoundTypeAssetUniqueIdentifier id, bool isNight = false);
};

/// The sounds of a match. Their volumes are those set when the match began. In a foreign language all is silent, and
/// over at once.
///
///     Needs<SFXViewManager> sounds;
///     co_await sounds->PlaySFXSound(SoundTypeAssetUniqueIdentifier::DoctorWakeup);   // until it is over
///     sounds->PlaySFXSound(SoundTypeAssetUniqueIdentifier::AskDoctor).Forget();
class SFXViewManager final : public engine::Object {
public:
    using Id = SoundTypeAssetUniqueIdentifier;
    SFXViewManager();
    ~SFXViewManager() override { Retire(); }

    engine::Task<> PlaySFXSound(Id id) { return PlayMultipleSound({id}); }
    /// A narrator's line without its words.
    engine::Task<> PlayOpening(Id id);
    void PlayUISound(Id id);
    /// Loops, and changes with day and night. What plays already goes on.
    void PlayBackGroundSound(Id id);
    void BeginPhase(const Message& phase);
    /// One after another, until something else is played as an effect.
    engine::Task<> PlayMultipleSound(const std::vector<Id>& ids);
    SoundPlayer& Player() { return *player_; }

private:
    void StartMusic();
    void OnRetire() override;
    engine::Own<SoundPlayer> player_ = engine::Make<SoundPlayer>();
    std::optional<Id> music_;
    bool isNight_ = false;
};

}  // namespace match
