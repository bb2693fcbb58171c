#pragma once
#include "hosted/screen/seats/player_info_presenter.h"
#include "hosted/screen/widgets.h"

namespace hosted {

struct RejoinCommandData;

/// Owns the seats. Where one seat is meant, an id below 0 is the viewer's, and an id without a seat is ignored.
class PlayerInfoPresenterController final : public BasePresenter {
public:
    static const engine::TypeOf<PlayerInfoPresenterController> type;
    using Seats = std::vector<engine::Ref<PlayerInfoPresenter>>;
    static constexpr int kEverybody = -2;

    /// What the seats ask of the screen's manager.
    struct Callbacks {
        engine::Callback<PhaseAnswer()> getData;
        engine::Callback<void(NightActionState)> openNightDialoguePopup;
        engine::Callback<void(int userId, int serverId, RoleList role)> onReport;
        AnswerAction stopTimer;
        AnswerAction sendWithoutStopTimer;
        engine::Callback<void(PlayerInfoPresenter&)> seatTapped;  // while it can't be selected
        engine::Callback<void(PlayerInfoPresenter&)> seatCreated;
    };
    void SetCallbacks(Callbacks callbacks) { callbacks_ = std::move(callbacks); }
    void RegisterSendEmotionCallbacks(SeatActions actions) { actions_ = std::move(actions); }

    // Seating
    /// Seats the players anew, the viewer on the first anchor, and shows them one after another.
    void IntroducePlayers(const std::vector<PlayerModel>& players, int myId, Done done = {});
    /// The anchors' indexes, in placing order.
    static std::vector<int> LocatePlayers(int count);
    void RestoreData(int myId, const GameData& gameData, SeatActions actions);
    /// The same for the state that a rooms server sends.
    void RestoreData_Photon(int myId, const RejoinCommandData& state, SeatActions actions);

    // Look-ups
    PlayerInfoPresenter* GetPlayerPresenter(int id) const;
    /// Throws for an id without a seat.
    const PlayerData& GetPlayerData(int id) const;
    int GetMyId() const { return myId_; }
    const Seats& GetAllPlayers() const { return playerPresenters_; }  // in id order
    Seats GetInGamePlayers() const;
    const SeatIds& GetAlreadyDead() const { return alreadyDead_; }

    // What the viewer sends
    void SendReact(const std::string& reactId) { actions_.sendReact(reactId); }
    void RequestChallenge() { actions_.requestChallenge(myId_, currentSpeakerId_); }
    void AcceptChallenge(int getterId) { actions_.acceptChallenge(getterId, myId_); }
    void SendEmote(int getterId, const std::string& matchItemName);
    /// The host doesn't answer an emote that it refuses, so some seconds are the longest way.
    bool IsEmoteOnItsWay(const std::string& matchItemName) const;
    void PayForEmote(const std::string& matchItemName);

    // Speaking
    void OnSpeakerChangeState(int speakerId, int nextSpeakerId, bool state, bool isMute);
    void ResetAllVoiceStateOptions();
    void ResetExistTimers();
    void SetNextSpeakerActive(int nextId);
    void SetAcceptChallenge(int acceptedPlayerId, bool state);
    void ShowReact(const std::string& react, int giverId);
    void SetAllEmoteOptionsEnabled(bool enabled);
    void SetAllLastRecievedEmoteIcons(const std::map<int, std::string>& emotes);

    // Light
    void SetPlayerDim(const SeatIds& ids, bool state);
    void SetAllPlayerDim(bool state = true);  // and puts out the glows
    void SetPlayersGlowActive(const SeatIds& ids, PlayerGlowType glow, bool state);
    void DeactivePlayersGlow();

    // Votes
    void SetVoteOptionsActive(int toBeVoted, int nextToBeVoted, bool state);
    /// Raises the voter's hand; nobody lowers all.
    void SetupVotePresenter(int voter);
    void SetVoteNumberActive(int playerId, int voteNumber);
    void HideVoteNumbers();
    /// The hammer lies on these seats and on no other.
    void SetInDefencePlayers(const SeatIds& ids);
    /// With false, the seats in the game shrink away, except those listed and the viewer's.
    void SetShowPlayers(bool state, const SeatIds& exceptList = {});

    // Deaths, cards and the rest
    void SetDeadPlayers(const SeatIds& exitPlayers, bool state);
    void SetLeavePlayerActive(const SeatIds& ids, bool state);
    void SetLastMoveFeaturesActivate(int id, int exitPlayerId, bool state, OpCode feature);
    void ResetLastmoveData();
    void DeactiveFinalshotCard();
    void SetHandshakeSelect(IntPair selectorSelected, bool state);
    void HideHandshakeSelects();
    /// For one seat, for kEverybody, or for nobody.
    void SetSilencePlayerActive(int silencedId, bool state);

    // Selection
    void ActivePlayers(const SeatIds& availablePlayers, bool applyInstantly);
    /// Whether some seat can be selected now.
    bool IsSelecting() const;
    void ResetAvailablePlayers() { currentAvailablePlayers_.clear(); }
    void SetSelectorType(PlayerSelectorType selector);
    void UpdateSelectedPlayer(int playerId);
    void SetPlayerSelectionActive(bool state);
    void DeactivateSelected();
    void StopTimer(PhaseAnswer data, bool sendInstantly);
    /// The night dialogue's answers, in button order.
    std::vector<DialogueCallbackModel> GetNightStateDoneActions(NightActionState state);

    // Roles. The lists are by seat.
    void SetPublicRole(const std::vector<RoleList>& roles, bool showHats);
    static bool CanShowAsVavuz(RoleList role, RoleList myRole) { return IsVavuz(role) && IsVavuz(myRole); }
    void SetVavuzHatsActive(bool state);
    void ShowRolePublic(int playerId);
    void ShowPublicRoleForGod(const std::vector<RoleList>& roles) { ShowPublicRole(roles, {}).Forget(); }
    void FinishGameState(const std::vector<RoleList>& roles, Done showContinueButton);

private:
    /// Nobody is skipped here, and not taken for the viewer.
    Seats SeatsOf(const SeatIds& ids) const;
    void AddSeat(const PlayerData& player, int anchorIndex);
    engine::Task<> PlacePLayers(Done done);
    engine::Task<> ShowPublicRole(std::vector<RoleList> roles, Done done);
    DialogueCallbackModel SendAnswer(PhaseAnswer answer, bool sendInstantly = true);
    void OpenMayorDialogue(NightActionState state);

    engine::Ref<match::SeatViewFactory> playerTransforms;  // has the anchors; the first is the viewer's
    Seats playerPresenters_;
    Seats currentAvailablePlayers_;
    SeatIds alreadyDead_;
    Callbacks callbacks_;
    SeatActions actions_;
    std::map<std::string, double> thrownAt_;  // by emote; game time
    int myId_ = kNobody;
    int currentSpeakerId_ = kNobody;
};

/// Prepares the seats for the night dialogue of a state.
struct NightStatePresenterController {
    static PlayerSelectorType ConvertNightStateToSelector(NightActionState state);
    /// Gives the dialogue's answers.
    static std::vector<DialogueCallbackModel> SetNightStates(PlayerInfoPresenterController& seats,
                                                             NightActionState state);
};

}  // namespace hosted
