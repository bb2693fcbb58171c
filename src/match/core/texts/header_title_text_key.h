#pragma once
#include "match/transport/packet/packet.h"

namespace match {

/// What the header says about what happens.
enum class HeaderTitleTextKey {
    IntroNight,
    StartNight,
    StartVoting,
    DayBreaks,
    ChaosHandshakeInProgress,
    ChaosSelectCitizen,
    EarlyMidDaySleep,
    ChaosNoAgreementRetry,
    ChaosAgreementReached,
    SimultaneousSpeaking,
    GoingToEliminationVote,
    InsufficientInquiryVotes,
    PreparingGame,
    ShotWillExecuteFirstChance,
    StartInquiryVote,
    YourDefenseTime,
    YourSpeakTime,
    ZodiacLetterWritten,
    VoteCountAnnouncement,
    GoingToPlayerVote,
    ChaosPlayerChose,
    VotingForPlayer,
    PlayerSpeaking,
    YouShotPlayer,
    YouPlantedBomb,
    YouGuessedRole,
    YouHealedPlayer,
    YouTookAbility,
    YouRequestedInquiry,
    YouGaveGun,
    YouWokeUpPlayer,
    YouTargetedWithGun,
    YouSelectedPlayer,
    GameMasterSpeaking,
    BeautifulMindAbilityUse,
    PlayerChoosingToApplyBeautifulMind,
    YouApplyVertigoForPlayer,
    YouHealedPlayerAsLecter,
    YouApplyGreenPathForPlayer,
    YouApplyRedCarpetForPlayer,
    YouMutedPlayerAsPsychiatrist,
    YouEliminatePlayerAsMayor,
    YouCanceledVotingAsMayor,
    EndNight,
    PlayerChoosingToApplyGreenPath,
    MovingToNextDayDirectly,
    ChoosingLastMoveCard,
    LastMoveCardSelected,
    PlayerChoosingToApplyRedCarpet,
    PlayerChoosingToApplyVertigo,
    WaitingForMayorDecition,
    MayorYouCanChooseAbility,
    MayorYouCanNotChooseAbility
};

/// What the header says after this player has used an ability.
struct RoleActionsResultsTexts {
    /// For an ability that was used on a seat. The text takes the seat's number: the id and one.
    template <class Request> static HeaderTitleTextKey GetTargetedAbilityResultText() {
        return Targeted(WireTypeOf<Request>().shortName);
    }
    template <class Request> static std::optional<HeaderTitleTextKey> GetRequestResultText() {
        return Plain(WireTypeOf<Request>().shortName);
    }

private:
    static HeaderTitleTextKey Targeted(const std::string& request);
    static std::optional<HeaderTitleTextKey> Plain(const std::string& request);
};

}  // namespace match
