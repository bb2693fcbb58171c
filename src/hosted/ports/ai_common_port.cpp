#include "hosted/ports/ai_common_port.h"

#include "hosted/rules/game_model.h"
#include "hosted/timers_config.h"

namespace hosted {

using match::rules::Choices;

engine::Task<> AICommonPort::CallAfter(engine::Object&, double seconds, Done done) {
    co_await engine::RealSeconds(seconds);
    done();
}

void AICommonPort::MakeMind() {
    const auto& players = model_.playerController;
    if (!players.Shape().Player(players.myId)) return;
    const auto temper = match::rules::Temper::Of(std::uint32_t(random_()));
    mind_.emplace(players.myId, temper, random_(), model_.playerCount);
    choices_.emplace(*mind_, temper, random_);
    mind_->deck = ToRoleTypes(model_.roleCardController.Deck());
    mind_->known[std::size_t(players.myId)] = ToRoleType(players.GetMe()->playerRoleModel.DealtRole());
    for (auto& mate : players.GetVisiblePlayers())
        mind_->known[std::size_t(mate.GetId())] = ToRoleType(mate.playerRoleModel.DealtRole());
    mind_->DayBegan(model_.dayCounter);
}

void AICommonPort::StopHostTimer() {
    hostTimer_.End();
    isHostTimerActive_ = false;
}

bool AICommonPort::BeginPhase(PhaseTime time) {
    phase_.End();
    StopHostTimer();
    if (time.spent > time.length) {
        onTimeout_();
        return false;
    }
    const Done timeUp{this, [this] {
                          isHostTimerActive_ = false;
                          onTimeout_();
                      }};
    isHostTimerActive_ = true;
    CallAfter(hostTimer_, time.length - time.spent + TimersConfig::kHostGrace, timeUp).Forget();
    if (const SeatIds& out = model_.playerController.spectatorsId; mind_) mind_->dead = {out.begin(), out.end()};
    return true;
}

void AICommonPort::Plan(PhaseTime time, double earliest, double latest, std::function<void()> action) {
    const double part = std::uniform_real_distribution<>(earliest, latest)(random_);
    CallAfter(phase_, part * (time.length - time.spent), {this, std::move(action)}).Forget();
}

void AICommonPort::InitializeGame(const std::vector<PlayerModel>&, int, SeatActions actions, Done done) {
    actions_ = std::move(actions);
    Announce(done);
}

void AICommonPort::HandleIntroNight(const StartGameCommandData&, int, const std::vector<PlayerModel>&, Done done) {
    MakeMind();
    Announce(done);
}

void AICommonPort::UpdateUI(int, const GameData&, SeatActions actions, Done done) {
    actions_ = std::move(actions);
    phase_.End();
    MakeMind();
    Announce(done);
}

void AICommonPort::ActivateVoice(const SpeakingTurn& turn, Answer<bool> done) {
    if (!BeginPhase(turn.time)) return;
    if (turn.isHandshake) {
        if (mind_) mind_->offered.clear();
        return Plan(turn.time, 1, 1, [done] { done(false); });
    }
    const int speaker = turn.currentSpeakerId;
    if (mind_) mind_->speaker = speaker == kGodSeat ? kNobody : speaker;
    if (speaker == model_.playerController.myId)
        Plan(turn.time, 0.08, 0.12, [done] { done(true); });
    else if (mind_ && turn.canEmotion && speaker != kGodSeat)
        Listen(turn);
}

void AICommonPort::Listen(const SpeakingTurn& turn) {
    using enum Choices::Reaction;
    const int speaker = turn.currentSpeakerId;
    if (const auto reaction = choices_->ReactTo(speaker); reaction != None)
        Plan(turn.time, 0.02, 0.07, [=, this] { actions_.sendReact(reaction == Like ? kLike : kDislike); });
    if (turn.canChallenge && choices_->AsksForChallenge())
        Plan(turn.time, 0.02, 0.05, [this, speaker] { actions_.requestChallenge(mind_->seat, speaker); });
}

void AICommonPort::AnnounceChallenge(int getterId, bool amIGiver, engine::Callback<bool()> canGiveChallenge) {
    if (mind_ && amIGiver && canGiveChallenge() && choices_->GrantsChallenge())
        actions_.acceptChallenge(getterId, mind_->seat);
}

/// With nothing else to say it with, a dislike is an accusation and a like a defence.
void AICommonPort::UpdateReacts(const std::string& react, int giverId) {
    if (!mind_ || giverId == kGodSeat || mind_->speaker == kNobody) return;
    if (react == kLike) mind_->Defended(giverId, mind_->speaker);
    if (react == kDislike) mind_->Accused(giverId, mind_->speaker);
}

void AICommonPort::AnnounceStartVote(bool, Done done) {
    phase_.End();
    if (mind_) mind_->TalkEnded();
    Announce(done);
}

void AICommonPort::WaitForInitialVote(const CandidateVote& vote, Answer<int> answer) {
    if (!BeginPhase(vote.time) || !mind_) return;
    mind_->VoteBegan(vote.toBeVoted);
    if (vote.canIVote)
        Plan(vote.time, 0.1, 0.5, [=, this] { answer(choices_->RaisesHand(vote.toBeVoted, !vote.isInitialVote)); });
}

void AICommonPort::UpdateInitialVote(int voterId, const SeatIds&) {
    if (mind_) mind_->Voted(voterId);
}

void AICommonPort::WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect,
                                          PhaseTime time, Answer<LastMove> answer) {
    if (!BeginPhase(time)) return;
    if (mind_) mind_->VotedOut(exitPlayerId);
    if (canSelect) Plan(time, 0.15, 0.3, [answer, card = cards[random_() % cards.size()]] { answer(card); });
}

void AICommonPort::AnnounceLastMove(Pair<int, LastMove>, int dayCounter, Done done) {
    if (mind_ && mind_->day != dayCounter) mind_->DayBegan(dayCounter);
    Announce(done);
}

void AICommonPort::AnnounceBeautifulMind(Pair<int, RoleList> guess, int, bool success, Done done) {
    if (mind_ && success) mind_->Exposed(guess.Item1, ToRoleType(guess.Item2));
    Announce(done);
}

void AICommonPort::EndOfTheNight(AbilityUse detectiveSuccess, bool showDetectiveInquiry, Done done) {
    if (mind_ && showDetectiveInquiry) mind_->InspectionAnswered(detectiveSuccess.success);
    Announce(done);
}

void AICommonPort::DayAnnouncement(const Morning& morning, Done done) {
    if (mind_) {
        mind_->DayBegan(morning.dayNumber);
        for (int seat : morning.announcement.lastNightKilledIds)
            mind_->DiedAtNight(seat);
        if (morning.announcement.hasDieHardInquired)
            mind_->InquiryAnswered(int(std::ranges::count_if(actions_.getSpectatorsRole(), IsVavuz)));
    }
    Announce(done);
}

void AICommonPort::AnnounceHandshakeSelect(IntPair selectorSelected, Done done) {
    if (mind_) mind_->offered[selectorSelected.Item1] = selectorSelected.Item2;
    Announce(done);
}

int AICommonPort::Choose(const Selection& selection) {
    const SeatIds& among = selection.availablePlayers;
    if (among.empty()) return kNobody;
    switch (selection.state) {
    case NightActionState::DrLecter: return choices_->LecterPatient(among);
    case NightActionState::Doctor: return choices_->DoctorPatient(among);
    case NightActionState::Detective: return choices_->InspectionTarget(among);
    case NightActionState::Professional: return choices_->ProfessionalTarget(among);
    case NightActionState::VavuzAbilities: return choices_->GodfatherTarget(among);
    case NightActionState::VavuzShot:
    case NightActionState::DrLecterShot: return choices_->Outspoken(among);
    case NightActionState::GreenPath: return choices_->Trusted(among);
    case NightActionState::Handshake: return choices_->Handshake(among);
    default: return choices_->Suspect(among);
    }
}

void AICommonPort::WaitForSelectPlayer(const Selection& selection, Answer<int> answer) {
    if (BeginPhase(selection.time)) Plan(selection.time, 0.1, 0.3, [=, this] { answer(Choose(selection)); });
}

void AICommonPort::WaitForSelectAbility(const Selection& selection, const std::vector<RoleList>& roles,
                                        Answer<int, RoleList> answer) {
    if (!BeginPhase(selection.time)) return;
    const RoleList named = choices_->UsesSixthSense() ? roles[random_() % roles.size()] : RoleList::Default;
    Plan(selection.time, 0.1, 0.3, [=, this] { answer(Choose(selection), named); });
}

void AICommonPort::WaitForHealAndShot(const Selection& heal, const Selection& shot, Answer<int> onHeal,
                                      Answer<int> onShot) {
    if (!BeginPhase(heal.time)) return;
    Plan(heal.time, 0.1, 0.2, [=, this] { onHeal(Choose(heal)); });
    Plan(heal.time, 0.2, 0.4, [=, this] { onShot(Choose(shot)); });
}

void AICommonPort::WaitForGuessRole(const Selection& selection, const std::vector<RoleList>&,
                                    Answer<int, RoleList> answer) {
    if (!BeginPhase(selection.time)) return;
    const int seat = Choose(selection);
    if (seat != kNobody)
        Plan(selection.time, 0.15, 0.3, [=, this] { answer(seat, ToRoleList(choices_->GuessRole(seat))); });
}

void AICommonPort::StartTimer(PhaseTime time, NightActionState, int, Done onEnd) {
    if (BeginPhase(time) && onEnd.Alive()) CallAfter(phase_, time.length - time.spent, onEnd).Forget();
}

void AICommonPort::WaitForMayorAction(const SeatIds& defendants, PhaseTime time, Answer<int> answer) {
    if (!BeginPhase(time) || defendants.empty()) return;
    const int worst = choices_->Suspect(defendants);
    const double chance = mind_->Chance(worst);
    const int decision = chance > Choices::kMayorRemoves   ? worst
                         : chance < Choices::kMayorCancels ? kSecondAnswer
                                                           : kNobody;
    Plan(time, 0.2, 0.4, [=] { answer(decision); });
}

void AICommonPort::WaitForDieHardInquiry(PhaseTime time, Answer<bool> answer) {
    if (BeginPhase(time)) Plan(time, 0.1, 0.3, [=, this] { answer(choices_->Inquires()); });
}

}  // namespace hosted
