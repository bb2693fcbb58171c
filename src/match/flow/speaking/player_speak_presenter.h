#pragma once
#include "match/flow/speaking/listener_buttons.h"
#include "match/flow/speaking/speaking_floor.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/game_master.h"

namespace match {

/// By day players speak one by one. The others may answer with a thumb, or ask for some of the speaker's time.
class PlayerSpeakPresenter final : public SpeakingFloor {
public:
    PlayerSpeakPresenter();

    void Present(const GeneralResponseModel<DayPlayerSpeakingResponse>& speaking) {
        Speak(speaking.response.PlayerTurnDto, Kind::Day).Forget();
    }
    void Present(const GeneralResponseModel<BlindDayPlayerSpeakingResponse>& speaking) {
        Speak(speaking.response.PlayerTurnDto, Kind::BlindDay).Forget();
    }
    void Present(const GeneralResponseModel<SpecialChallengeSpeakingResponse>& speaking) {
        Speak(speaking.response.PlayerTurnDto, Kind::Challenge).Forget();
    }
    void Present(const GeneralResponseModel<GameMasterChallengeSpeakingResponse>& speaking) {
        Speak(speaking.response.PlayerTurnDto, Kind::GameMaster).Forget();
    }

    void Present(const RejoinResponseModel<DayPlayerSpeakingResponse>& speaking) {
        ResumeTurn(speaking.response.PlayerTurnDto, Kind::Day);
    }
    void Present(const RejoinResponseModel<BlindDayPlayerSpeakingResponse>& speaking) {
        ResumeTurn(speaking.response.PlayerTurnDto, Kind::BlindDay);
    }
    void Present(const RejoinResponseModel<SpecialChallengeSpeakingResponse>& speaking) {
        ResumeTurn(speaking.response.PlayerTurnDto, Kind::Challenge);
    }
    void Present(const RejoinResponseModel<GameMasterChallengeSpeakingResponse>& speaking) {
        ResumeTurn(speaking.response.PlayerTurnDto, Kind::GameMaster);
    }

    void Present(const PlayerChallengeAvailabilityResponse& challenge);
    void Present(const ChallengeAcceptResponse& accepted);
    void Present(const SpecialChallengeAuctionOpenedResponse& opened);
    void Present(const SpecialChallengeBidAcceptedResponse& bid);

private:
    enum class Kind { Day, Challenge, BlindDay, GameMaster };
    static std::string WhatSpeakersDo(Kind kind);  // the name of the table's text for it
    static HeaderTitleTextKey TitleOfOthers(Kind kind);
    engine::Task<> Speak(PlayerTurnDto turn, Kind kind);
    bool IsChallenge(const PlayerTurnDto& turn);
    engine::Task<> PlayCue(PlayerTurnDto turn);
    void ResumeTurn(const PlayerTurnDto& turn, Kind kind);  // after a rejoin
    void ShowAll(const PlayerTurnDto& turn, Kind kind);
    void ShowEmoteOptions();
    void ShowListenerButtons(const PlayerTurnDto& turn, Kind kind);

    Needs<ListenerButtons> listeners_;
    bool _hasPlayerChallengeAbility = false;  // the server has offered it for the coming turn
    int granted_ = GameModel::kNobody;        // who got a challenge in this turn, perhaps before it was shown
    int grantedBy_ = GameModel::kNobody;
    int challenger_ = GameModel::kNobody;  // whose last turn was a granted challenge, and how long that was to be
    foundation::TimeSpan challengeLength_{};
    std::set<int> heardToday_;  // in a turn of their own
    int bidder_ = GameModel::kNobody;
};

}  // namespace match
