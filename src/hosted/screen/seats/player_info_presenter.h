#pragma once
#include "hosted/screen/seats/player_options.h"
#include "hosted/screen/timer.h"

namespace hosted {

/// How the speaker's seat looks.
struct SpeechMarks {
    bool canShowReport = false;
    bool isMute = false;
};

/// One player: a seat at the table, or a card in a popup. Its marks are independent of each other.
class PlayerInfoPresenter final : public BasePresenter {
public:
    static const engine::TypeOf<PlayerInfoPresenter> type;
    static constexpr double mainScale = 0.8;

    struct Look {
        bool isThisMe = false;
        bool showId = true;
        bool isGameplay = false;  // at the table
    };
    /// What the seat tells its table.
    struct Callbacks {
        Answer<int> selected;  // the seat, or nobody when the choice is withdrawn
        AnswerAction stopTimer;
        engine::Callback<void(int userId, int serverId, RoleList role)> onReport;
        Answer<int> acceptChallenge;
        engine::Callback<void(int getterId, const std::string& matchItemName)> sendEmote;
        engine::Callback<bool(const std::string& matchItemName)> isEmoteOnItsWay;
        engine::Callback<void(PlayerInfoPresenter&)> tapped;  // while it can't be selected
    };

    /// Binds it to a player, and drops all marks.
    PlayerInfoPresenter& Setup(const PlayerData& data, PlayerTransformSide anchor, Look look);
    /// A widget of the seat, which is built on first use.
    template <class Option> Option& GetOption() { return options->GetOrCreateView<Option>(0); }
    template <class Option> Option* FindOption() const { return options->TryGetView<Option>(0); }

    // Place and size
    void Show();
    /// A scale of -1 is the normal one.
    void SetScale(double scale, double seconds, engine::Ease ease);
    bool IsPlayerInRight() const {
        return playerTransformSide.side == Side::Right || playerTransformSide.side == Side::Down;
    }
    bool IsPlaceInRight(bool isOpposite) const { return IsPlayerInRight() != isOpposite; }

    // Player and role
    const PlayerData& GetPlayerData() const { return playerData_; }
    int Id() const { return playerData_.userId; }
    bool IsThisMe() const { return look_.isThisMe; }
    RoleList GetMyRole() const { return playerRoleType_; }
    std::string GetMyRoleName() const { return PresenterUtility::TranslateRoleToPersian(playerRoleType_); }
    /// Keeps the role. With `showVavuz` the seat is marked as a teammate.
    PlayerInfoPresenter& SetupPublicRole(RoleList role, bool showVavuz, bool showHats);
    void SetHatActive(bool state);
    void ShowPublicRoleUI(bool state);

    // Marks
    void SetPlayerDim(bool state);
    bool IsDimmed() const { return isDimmed_; }
    void SetSpeakerActive(bool state, SpeechMarks marks = {});
    void CanMute(bool state);
    void SetNextSpeakerActive(bool state);
    void SetInDefenceActive(bool state);
    void GoToInitialVoteState(PlayerGlowType glow, bool state);
    void SetVotePresenterActive(bool state);
    void SetVoteNumberActive(bool state, int voteNumber);
    void SetHandshakeSelect(bool state, int playerId);
    void SetRequestChallengeActive(bool canGiveChallenge);
    void SetRequestChallengeDeactive();
    void SetChallengeAccepted(bool state);
    void SetLastmoveActive(OpCode specialFeature, bool state);
    /// Gives whether the seat held the final shot.
    bool DeactiveFinalShotCard();
    enum class Grave { Rises, StandsThere };
    void SetDead(bool state, Grave grave = Grave::Rises);
    bool IsDead() const { return isDead_; }
    /// Each time that the seat appears from now on, it is marked dead after that many seconds.
    void SetDeadActiveDelay(double delay);
    void OnEnable() override;
    void SetSilenceActive(bool state);
    void SetLeaveActive(bool state);
    void SetGlowActive(PlayerGlowType glow, bool state);
    void ShowReact(const std::string& react);
    void SetEmoteOptionEnabled(bool enabled);
    void ChangeEmoteOptionIcon(const std::string& emoteName);

    // The countdown ring
    void SetTimerActive(bool state);
    void SetTimer(double share);
    void SetTimerColor(double seconds) { GetOption<SeatTimerView>().RunColors(seconds); }

    // Selection
    void ActiveSelector(bool sendInstantly);
    void SetPlayerSelectionActive(bool state) { isSelectable_ = state; }
    void SetSelectorType(PlayerSelectorType selector) { selectorType_ = selector; }
    void DeactivateSelected();
    bool IsSelectable() const { return isSelectable_; }
    bool IsSelected() const { return isSelected_; }
    void OnSelect();
    /// The mark of the game master's target.
    void SetGodSelected(bool state);

    Callbacks callbacks;
    PlayerTransformSide playerTransformSide;
    engine::Ref<IPlayerEmoteOption> emoteOption;  // null without the emote feature

private:
    /// The widget, if it exists or is to be shown.
    template <class Option> Option* OptionFor(bool state) {
        return state ? &GetOption<Option>() : FindOption<Option>();
    }
    template <class Mark> void SetMark(bool state) {
        if (auto* mark = OptionFor<Mark>(state)) mark->GetNode().SetActive(state);
    }
    void SetGodUIText();
    void DrawLast();
    void DrawLargerSeatLast();
    void MakeBiggerScale(bool state);
    void ShowSelector(match::PlayerSelectorAssetIdentifier mark, bool state);
    void OnTap();
    void OnSpeakerClick();
    engine::Task<> ShowGrave(bool atOnce);

    engine::Ref<match::SeatViewFactory> options;
    PlayerData playerData_;
    Look look_;
    RoleList playerRoleType_ = RoleList::Default;
    PlayerSelectorType selectorType_ = PlayerSelectorType::Default;
    OpCode activeLastMove_ = OpCode::Default;
    bool isDead_ = false;
    bool isDimmed_ = false;
    bool isEnlarged_ = false;
    bool isShrunkAway_ = false;
    bool isSelectable_ = false;
    bool isSelected_ = false;
    bool sendInstantly_ = false;
    engine::Tween reaction_;  // ends by dimming the seat again
    std::vector<Done> onEnableJobs_;
};

struct PlayerPresenterPresets {
    /// Seats without players; they show nothing until their Setup.
    static std::vector<engine::Ref<PlayerInfoPresenter>> InstantiatePlayersObjects(int count, engine::Node& parent);
};

}  // namespace hosted
