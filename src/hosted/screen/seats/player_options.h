#pragma once
#include "hosted/screen/presenter_base.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/seats/widgets/seat_marks.h"

// The widgets of a seat. Most are the server-run match's views; each is built when the seat first needs it, from the
// template for the seat's side of the table.
namespace match {
class ChaosHandshakingResultView;
class OtherVoteView;
class PlayerChallengeAcceptedView;
class PlayerChallengeView;
class PlayerEliminatedView;
class PlayerLastMoveCardIconView;
class PlayerStickerReactionView;
class PlayerVotesCountView;
class ProsecutionHammerView;
class RevealedRoleView;
}  // namespace match

namespace hosted {

using DeadPresenter = match::PlayerEliminatedView;
using PlayerNameIdOption = match::PlayerNameView;
using PlayerRoleOption = match::RevealedRoleView;
using PlayerSpeakerOption = match::PlayerSpeakView;
using PlayerNextIconOption = match::NextPlayerView;
using PlayerDefenceOption = match::ProsecutionHammerView;
using PlayerVoteNumberOption = match::PlayerVotesCountView;
using PlayerHandshakeSelectedOption = match::ChaosHandshakingResultView;
using PlayerStickerOption = match::PlayerStickerReactionView;
using PlayerVoteOption = match::OtherVoteView;
using PlayerLastmoveOption = match::PlayerLastMoveCardIconView;
using PlayerChallengeAcceptedOption = match::PlayerChallengeAcceptedView;
using PlayerChallengeOption = match::PlayerChallengeView;

/// The button that sends a seat's player an emote.
class IPlayerEmoteOption {
public:
    virtual ~IPlayerEmoteOption() = default;
    virtual void SetEmoteEnabled(bool enabled) = 0;
    virtual void ChangeIcon(const std::string& emoteName) = 0;
};

/// Darkens the portrait of a player who has no part in what happens now.
class SeatVeilView final : public match::VornView {
public:
    static const engine::TypeOf<SeatVeilView> type;
    static constexpr int layer = 3;
    void SetDim(bool state);

private:
    engine::Ref<engine::Graphic> mask;
};

/// The countdown around a portrait.
class SeatTimerView final : public match::VornView {
public:
    static const engine::TypeOf<SeatTimerView> type;
    static constexpr int layer = 7;
    void SetAmount(double share) { timer->amount = share; }
    /// From green to red.
    void RunColors(double seconds);

private:
    engine::Ref<engine::Image> timer;
};

/// Switches a button off for the configured time after a report. The end is stored, so it holds after a rejoin too.
class CooldownOption final : public engine::Component {
public:
    static const engine::TypeOf<CooldownOption> type;
    void Setup(std::string finishTimeKey);
    void StartCooldown();
    void OnEnable() override { ShowTimeLeft(); }

private:
    void ShowTimeLeft();

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> cover;
    std::string FINISH_TIME_KEY;  // in the preferences
};

/// Reports the seat's player. It lights up while they speak.
class PlayerReportContent final : public match::VornView {
public:
    static const engine::TypeOf<PlayerReportContent> type;
    static constexpr int layer = 10;
    void Setup(int playerNumber, Done onReport);
    void SetDim(bool state);

    engine::Ref<CooldownOption> cooldownOption;

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> image;
};
using PlayerReportOption = PlayerReportContent;

}  // namespace hosted
