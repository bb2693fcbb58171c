#pragma once
#include "engine/kernel/callback.h"
#include "hosted/wire/command_data.h"

// What the commands ask of a seat: the match screen for a person, AICommonPort for a bot. An implementation is an
// engine object too. Each `Done` must be called exactly once: the command queue stands still until then. An `Answer` is
// called at most once, at the latest when the phase's time is up.
//
// Every operation with a `PhaseTime` also restarts the host timer, to `length - spent + TimersConfig::kHostGrace`
// seconds; when that runs out, the port calls the callback of SetTimeoutCallback. If `spent > length`, it calls that at
// once.
namespace hosted {

struct ChatMessage;

using Done = engine::Callback<void()>;
template <class... A> using Answer = engine::Callback<void(A...)>;

enum class NightActionState {
    DrLecter,
    Vavuz,
    Doctor,
    Detective,
    Psychiatrist,
    Professional,
    Diehard,
    MayorDecision,
    MayorConfirm,
    Vertigo,
    FinalShot,
    RedCarpet,
    GreenPath,
    BeautifulMind,
    Handshake,
    FinalVote,
    Default,
    DrLecterShot,
    VavuzShot,
    VavuzAbilities,
    VavuzSixthSense,
};
enum class PlayerSelectorType { Heal, ShotTarget, Inquiry, Silence, LastMove, Default };
enum class PlayerGlowType { Default, White, Green, Yellow, Orange };

/// In seconds.
struct PhaseTime {
    float spent = 0;  // since the host began the phase
    float length = 0;
};

/// What the seat may do of its own accord, and may ask the model.
struct SeatActions {
    engine::Callback<std::vector<RoleList>()> getSpectatorsRole;
    engine::Callback<int()> getLastInquiryDate;
    engine::Callback<void(const std::string& react)> sendReact;
    engine::Callback<void(int getterId, int giverId)> requestChallenge, acceptChallenge;
    engine::Callback<void(int senderId, int getterId, const std::string& matchItemName)> sendEmote;
    Done sendKillRequest, spectatorExitGame;
};

struct SpeakingTurn {
    int currentSpeakerId = kNobody;  // in the joint speech, the viewer
    int nextSpeakerId = kNobody;     // in the joint speech, kSecondAnswer
    PhaseTime time;
    bool canEmotion = false, canChallenge = false, isChallenge = false, isDefence = false;
    bool isHandshake = false, isEqualHandshake = false;
    SeatIds remainSpeakers;                            // of the joint speech
    engine::Callback<void(bool)> activateTalkAbility;  // the microphone; does nothing for a seat that may not speak
};

/// The vote on one candidate, or the final vote on a lone defendant.
struct CandidateVote {
    int toBeVoted = kNobody, nextToBeVoted = kNobody;
    bool canIVote = false;
    PhaseTime time;
    bool isInitialVote = true;
    SeatIds inDefencePlayers;
};

struct Nightfall {
    HandleNightCommandData data;
    int silencedId = kNobody;
    RoleList roleType = RoleList::Default;
    bool amIAlive = false;
    Done activeVavuzVoice;
};

struct Morning {
    DayAnnouncementData announcement;
    SeatIds deadOfflines;
    int dayNumber = 0;
    bool amIDead = false;
};

struct MatchEnd {
    std::vector<RoleList> roles;  // by seat
    int isVavuzWon = -1;          // 1 the vavuz, 0 the city, -1 cancelled
    bool amIWon = false;
};

/// A choice among seats.
struct Selection {
    NightActionState state = NightActionState::Default;
    PlayerSelectorType selector = PlayerSelectorType::Default;
    SeatIds availablePlayers;
    PhaseTime time;
};

class ICommonPort {
public:
    virtual ~ICommonPort() = default;

    // The start
    virtual void InitializeGame(const std::vector<PlayerModel>& players, int myId, SeatActions actions, Done done) = 0;
    /// `visiblePlayers` are those whose roles the viewer learns: the vavuz see each other.
    virtual void HandleIntroNight(const StartGameCommandData& data, int myId,
                                  const std::vector<PlayerModel>& visiblePlayers, Done done) = 0;
    /// Rebuilds everything from a snapshot, in place of the two above. May come again after a reconnect.
    virtual void UpdateUI(int myId, const GameData& gameData, SeatActions actions, Done done) = 0;
    virtual void ShowPublicRoleToGod(const std::vector<RoleList>& roles) = 0;

    // Speaking
    /// `done(true)` also tells the host that the speaker has finished.
    virtual void ActivateVoice(const SpeakingTurn& turn, Answer<bool> done) = 0;
    virtual void AnnounceChallenge(int getterId, bool amIGiver, engine::Callback<bool()> canGiveChallenge) = 0;
    virtual void SetAcceptChallenge(int getterId) = 0;
    virtual void UpdateReacts(const std::string& react, int giverId) = 0;
    virtual void AnnounceSendEmote(const AnnounceSendEmoteCommandUIData& emote) = 0;

    // Votes
    virtual void AnnounceStartVote(bool canIVote, Done done) = 0;
    /// Answers 1 for a raised hand; anything else is no vote.
    virtual void WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) = 0;
    virtual void UpdateInitialVote(int voterId, const SeatIds& inDefencePlayers) = 0;
    virtual void AnnounceInitialVoteResults(const SeatIds& inDefencePlayerIds, Done done) = 0;
    virtual void AnnounceFinalVoteResults(const AnnounceFinalVoteResultsCommandData& data, Done done) = 0;
    virtual void AnnounceMayorAction(const VoteTable& finalVotes, MayorAction mayorAction, Done done) = 0;
    virtual void RandomExitPlayer(int exitId, const SeatIds& equalVotes, Done done) = 0;

    // Last moves. A target may be nobody.
    virtual void WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect,
                                        PhaseTime time, Answer<LastMove> answer) = 0;
    virtual void AnnounceLastMove(Pair<int, LastMove> selectorLastMove, int dayCounter, Done done) = 0;
    virtual void AnnounceGreenPath(int exitPlayerId, int greenPathPlayerId, Done done) = 0;
    virtual void AnnounceRedCarpet(int exitPlayerId, int redCarpetPlayerId, Done done) = 0;
    virtual void AnnounceBeautifulMind(Pair<int, RoleList> guess, int exitPlayerId, bool success, Done done) = 0;
    virtual void AnnounceFinalShot(int exitPlayerId, Done done) = 0;
    virtual void SetVertigoOnPlayer(int vertigoPlayerId, Done done) = 0;

    // Night and day
    virtual void HandleNight(const Nightfall& night, Done done) = 0;
    virtual void EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) = 0;
    virtual void DayAnnouncement(const Morning& morning, Done done) = 0;
    virtual void SetDead(int seat, bool isGodAct) = 0;

    // The end
    virtual void AnnounceHandshakeSelect(IntPair selectorSelected, Done done) = 0;
    virtual void AnnounceHandshakeResult(int alonePlayer, bool isLoopResult, RoleList role, Done done) = 0;
    /// The host reports the result to the main server when `done` is called: don't wait for a tap.
    virtual void FinishGame(const MatchEnd& end, Done done) = 0;
    virtual void FinishGameForGod(const MatchEnd& end, Done done) = 0;
    virtual void UpdateCancelMatchReports(const std::string& message, Done onButton) = 0;

    // The host's timing, and who is there
    virtual void SetTimeoutCallback(Done onTimeout, engine::Callback<bool()> amIHost) = 0;
    virtual void StopHostTimer() = 0;
    virtual void SetHostTimeoutCallbackStop(bool isStopHost) {
        if (isStopHost) StopHostTimer();
    }
    virtual bool IsHostTimerActive() const = 0;
    virtual void StartRetryWait(float seconds, Done done) = 0;
    virtual void SetPlayerLeaveActive(int leftPlayerId, bool isActive) = 0;
};

/// Choices among seats. Each answers with a seat of `availablePlayers`, or with nobody.
class IPlayerSelectionPort {
public:
    virtual ~IPlayerSelectionPort() = default;
    /// `selection.state` tells what for: a night's target, a card's target, the final vote, a hand.
    virtual void WaitForSelectPlayer(const Selection& selection, Answer<int> answer) = 0;
    /// The godfather's night: a shot (with RoleList::Default), or the sixth sense with one of `roles`.
    virtual void WaitForSelectAbility(const Selection& selection, const std::vector<RoleList>& roles,
                                      Answer<int, RoleList> answer) = 0;
    /// Doctor Lecter's night once the shot is his: both choices within the one time.
    virtual void WaitForHealAndShot(const Selection& heal, const Selection& shot, Answer<int> onHeal,
                                    Answer<int> onShot) = 0;
    /// The beautiful mind: a seat and one of `roles`.
    virtual void WaitForGuessRole(const Selection& selection, const std::vector<RoleList>& roles,
                                  Answer<int, RoleList> answer) = 0;
};

class IAbilityUsePort {
public:
    virtual ~IAbilityUsePort() = default;
    /// Others choose: shows the time. `state` tells what they choose (Default at night), `actorId` who, if that is
    /// public.
    virtual void StartTimer(PhaseTime time, NightActionState state, int actorId, Done onEnd) = 0;
    /// Answers with a defendant to remove, kSecondAnswer to cancel the vote, or nobody. Must answer.
    virtual void WaitForMayorAction(const SeatIds& defendants, PhaseTime time, Answer<int> answer) = 0;
    virtual void WaitForDieHardInquiry(PhaseTime time, Answer<bool> answer) = 0;
};

/// What the commands do to the screen beside the announcements: the game master's panel, notices, ratings and counters.
/// The commands decide who sees what. A bot has none of it.
class IScreenPort {
public:
    enum class Notice {
        WarningPublic,
        WarningPrivate,
        Skip,
        KickInstant,
        KickEndOfNight,
        VotePermission,
        VotePermissionPublic,
        Silent
    };

    virtual ~IScreenPort() = default;
    /// "GodPanel" hides both faces of the game master's panel, "GodAbility" shows the abilities.
    virtual void SetGodPanel(const std::string& /*identifier*/) {}
    /// Refills the panel's target cards ("GodPresenter").
    virtual void RefreshGodTargets() {}
    /// On the game master's screen: hide the own seat, show the target indicator.
    virtual void SetupGodSeats() {}
    /// On the game master's screen, with each turn: close the popups, select that seat (none for the own), release the
    /// hold button.
    virtual void BeginGodTurn(int /*targetId*/) {}
    /// A warning or a skip notice that is open already is not opened again.
    virtual void ShowNotice(Notice, int /*targetId*/) {}
    /// "GodActScore" or "GodOverallScore"; `targetNumber` is a seat plus 1.
    virtual void AskToRateGod(const std::string& /*identifier*/, const std::string& /*actName*/, int /*targetNumber*/) {
    }
    virtual void SkipMyTurn() {}
    /// The viewer can't open it again before the turn ends.
    virtual void TakeMicrophone() {}
    virtual void ActivateKillRequestButton(bool /*state*/) {}
    /// The counter, and the mark on the reporter's seat.
    virtual void ShowCancelVote(int /*reporterId*/, int /*count*/, int /*threshold*/) {}
    virtual void OnCancelledMatchReport(const CancelMatchReportData& /*prefilled*/) {}
    // The chat that goes through the host.
    virtual void ShowMessageToEveryOne(const ChatMessage&) {}
    virtual void ShowHistoryMassage(const std::vector<ChatMessage>&) {}
    virtual void UpdateSpectatorCounter(int /*count*/) {}
};

struct SeatPorts {
    engine::Ref<ICommonPort> common;
    engine::Ref<IPlayerSelectionPort> selection;
    engine::Ref<IAbilityUsePort> ability;
    engine::Ref<IScreenPort> screen;  // may be null
};

}  // namespace hosted
