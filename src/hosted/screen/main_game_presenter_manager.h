#pragma once
#include "hosted/screen/holdings.h"
#include "hosted/screen/stage_presenter.h"
#include "hosted/screen/table_cards.h"

namespace hosted {

class GameModel;

/// The root of the match screen, which the seat ports drive. It knows no rules. It keeps the answer of the running
/// phase, and delivers that at most once: early, on a stop, or when the time is up.
class MainGamePresenterManager final : public BasePresenter {
public:
    static const engine::TypeOf<MainGamePresenterManager> type;
    /// Null outside a hosted match.
    static MainGamePresenterManager* Find();

    void Setup(GameModel& gameModel);
    GameModel& Model() const;
    void SetTimeoutCallbackFunction(Done onTimeout) { onTimeoutAction_ = std::move(onTimeout); }
    /// Hands the seat's requests to the buttons and seats that send them.
    void SetSeatActions(const SeatActions& actions);

    // The phase timer

    struct Phase {
        PhaseTime time;             // a length of -1 is the default one
        PhaseAnswer onTimeoutData;  // the answer unless the player gives another
        TimerType timerType = TimerType::HUD;
        int playerId = kNobody;  // whose ring shows the time
        bool resetSelector = true;
        Done onStart;
        Answer<PhaseAnswer> onComplete;
    };
    /// A phase that is over already isn't shown, and the time-out action runs at once.
    void StartTimer(Phase phase);
    /// Lets the running phase be answered once more.
    void SetOnCompleteAction(Answer<PhaseAnswer> onComplete);
    void StopTimer(PhaseAnswer data, bool stopInstantly);
    /// Ends the phase with this answer.
    void AnswerNow(PhaseAnswer data) { StopTimer(data, true); }
    /// An empty answer keeps the recorded one.
    void SendWithoutStopTimer(PhaseAnswer data, bool sendInstantly);
    /// With true the phase ends without an answer.
    void JustStopTimer(bool dataSent);
    PhaseAnswer GetOnTimeoutData() const { return onTimeoutData_; }
    void SetOnTimeoutData(PhaseAnswer data) { onTimeoutData_ = data; }
    /// Restarts the host timer.
    void StartFinalWait(double seconds);
    /// Increases when a phase starts or is stopped, so that what belongs to an earlier one can tell.
    int PhaseNumber() const { return phaseNumber_; }

    // Speaking and voting

    void SetSpeakerOptionsActive(const SpeakingTurn& turn, bool state);
    /// The microphone alone, for the vavuz at night.
    void SetOnlyMicActive(bool state);
    void ResetAllVoiceStateOptions();
    void OnChangeMicrophoneState();
    void OnSkipVoice() { AnswerNow(true); }
    void SetVoteOptionsActive(const CandidateVote& vote, bool state);
    void OnVote();
    void SetAllLastMoveFeaturesDeactive();

    // Seats that are tapped outside a selection

    /// Makes the seat the game master's target.
    void GodSelect(int seatId);
    void GodResetSelect();
    engine::Event<int> godTargetChanged;

    // Leaving

    void ActivateKillRequestButton(bool state) { killRequestButton->SetActive(state); }
    void ActivateExitSpectatorButton(bool state) { spectatorExitGameButton->SetActive(state); }
    void SendKillRequest();
    void SpectatorExitGame();
    /// The question that both ask. Phases leave it open, the match's end doesn't.
    void CloseExitQuestion();
    /// Goes home without asking.
    void LeaveMatch();
    void SetMatchResult(bool won);
    /// Invites a friend to watch.
    void ShareSpectatorLink();

    // Popups (match_popups.cpp)

    void OpenNightDialoguePopup(NightActionState state);
    void SetDiscardTouches(bool state);
    /// Answers through StopTimer.
    void GuessRolePopup(const std::vector<RoleList>& roleLists, int playerId);
    void OpenGuessRolePopup(Pair<int, RoleList> beautifulMindData, bool success);
    void OpenGuessRolePopup(bool isSuccess);  // the detective's inquiry
    void OpenLastMovePopup(int exitPlayerId, const std::vector<LastMove>& lastMoves, bool canSelect);
    /// Done after about ten seconds.
    engine::Task<> ShowLastMoveResult(Pair<int, LastMove> selectorLastMove);
    void OpenStickerPopup();
    void CloseStickerPopup() { emotionPresenter->OnCloseStickerPopup(); }
    void AnnounceNightEvents(const DayAnnouncementData& news, const SeatIds& deadOfflines);
    void OnDiehardInquiry();
    void CloseDiehardInquiry();  // it covers the buttons of who speaks or votes
    void SetupRandomExitPopup(const SeatIds& equalVotes, int exitId, Done doneAction);
    void OpenRoleDescription(RoleList role);
    void OpenAvatarMenu(PlayerInfoPresenter& seat, bool isChatView);
    void OnReport(int localId, int playerServerId, RoleList role);
    void OnCancelledMatchReport(const CancelMatchReportData& data);
    void OpenGodScorePopup();
    void OpenCancelMatchSurveyPopup();
    void OpenMatchResultPopup();
    void OpenMatchResultPopupForGod();
    /// Gives a new seat its emote button.
    void AddEmoteOption(PlayerInfoPresenter& seat);
    void ShowEmote(const AnnounceSendEmoteCommandUIData& emote);
    static constexpr float kMusicUnderVoices = 0.3f;
    /// The table's music never stops, it only changes. What plays already goes on.
    void SwitchMusic(foundation::SoundType music, float volume = kMusicUnderVoices);

    engine::Ref<match::MatchScreen> screen;
    engine::Ref<Timer> timer;
    engine::Ref<PlayerInfoPresenterController> playerInfoPresenterController;
    engine::Ref<RoleCardPresenterController> roleCardPresenterController;
    engine::Ref<LastMoveCardPresenterController> lastMoveCardPresenterController;
    engine::Ref<StagePresenter> stagePresenter;
    engine::Ref<EmotionPresenter> emotionPresenter;
    engine::Ref<SpeakerOptionsPresenter> speakerOptionsPresenter;
    engine::Ref<match::HandButtonView> votePresenter;
    engine::Ref<NumberOfSpectatorPresenter> displayTheNumberOfSpectators;
    engine::Ref<engine::Node> vertigoStateObject;
    engine::Ref<engine::Node> ContinueToResultPopup;
    engine::Ref<engine::Node> ContinueToResultPopupForGod;
    engine::Ref<engine::Node> spectatorDeeplinkButton;
    engine::Ref<engine::Label> latestNews;

    SeatActions actions;
    bool amIWon = false;
    DateTime gameFinishTime;
    Holdings holdingsAtEnd;  // the match isn't paid yet

private:
    void Deliver();
    void OnHostTimeout(int phaseNumber);
    void ConfirmExit(const std::string& key, Done exit);
    engine::Task<> RunSeatRing(int playerId, double length);
    void SelectProfileView(PlayerInfoPresenter& seat);

    engine::Ref<engine::Node> killRequestButton;
    engine::Ref<engine::Node> spectatorExitGameButton;
    engine::Ref<foundation::Page> exitQuestion_;
    engine::Ref<engine::Node> hudDiscard;
    engine::Ref<engine::Node> footerDiscard;

    engine::Ref<engine::Object> model_;
    PhaseAnswer onTimeoutData_;
    Answer<PhaseAnswer> onComplete_;
    bool dataSent_ = true;
    int phaseNumber_ = 0;
    Done onTimeoutAction_;
    std::optional<engine::Task<>> seatRing_;
    std::optional<foundation::SoundType> music_;
};

}  // namespace hosted
