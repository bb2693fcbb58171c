/*
 * Runs one match: seats people and practice players, carries messages between them and the
 * referee, and remembers what a returning client must be told. The referee's messages go through
 * Deliver, which files them in a recap, sends them to a person who is here and hands them to a
 * practice player. Requests come back through Act, which strikes answered questions from the
 * recap. Time moves only in Advance, and Due tells when to call it next. Begin starts the match
 * from there; after the end, the same calls serve the chat until the table closes.
 */
#include "practice/match/table.h"

#include "engine/kernel/enums.h"
#include "match/transport/contract/session.h"
#include "match/transport/contract/spectators.h"

namespace practice {

using namespace match;

namespace {

template <class... T> bool IsOneOf(const Message& message) { return (message.Body<T>() || ...); }

/// Of no use to a client that joins later.
bool IsTransient(const Message& message) {
    // Who is away is read from the seats in Recap, so notices of leaving and coming back needn't
    // be kept.
    return IsOneOf<PlayerLikeResponse, PlayerDislikeResponse, PlayerStickerResponse, PlayerPingResponse,
                   UpdateInventoryResponse, CannotBuySpecialChallengeResponse, LeftGameResponseModel,
                   RejoinNotificationResponse>(message);
}

/// Ends a trial, if there was one.
bool OpensChapter(const Message& message) {
    constexpr Phases kChapters{Phase::IntroNight, Phase::Day, Phase::DayWithoutNight, Phase::Farewell, Phase::Dusk,
                               Phase::Dawn,       Phase::End};
    return kChapters.Has(message.Phase());
}

/// A speech, a show of hands, a decision: over when the next one begins, or a chapter.
bool OpensTurn(const Message& message) {
    constexpr Phases kTurns = kSpeeches | kTrial | Phases{Phase::VoteCall, Phase::LastMoveCard, Phase::Chaos};
    return kTurns.Has(message.Phase()) ||
           IsOneOf<MayorCancelledVotingResponse, MayorDirectlyEliminatedResponse, MayorRefusedMakingDecisionResponse>(
               message);
}

/// A night's choices are one turn.
bool BelongsToTurn(const Message& message) {
    // The opener counts too, so the next turn also removes the message that began the last one.
    return OpensTurn(message) ||
           IsOneOf<LastMoveCardSelectionResultResponse, ChaosHandshakingResponse, ChaosHandshakeSelectResponse,
                   ChaosHandshakingResultResponse>(message) ||
           IsOneOf<ChallengeDemandResponse, ChallengeAcceptResponse, VoteDemandResponse,
                   MidDayMayorDecisionMakingPendingResponse, MidDayMayorDecisionMakingDeniedResponse,
                   UseGodFatherAbilityResponse, UseNormalVavuzPendingShotResponse,
                   UseDoctorLecterVavuzPendingHealResponse, UseDoctorLecterPendingShotResponse, UseHealAbilityResponse,
                   UseInspectionAbilityResponse, InspectionResultResponse, UseProfessionalAbilityResponse,
                   UsePsychiatristMuteAbilityResponse, UseDieHardInquiryResponse>(message);
}

/// Holds through the turns of a trial.
bool BelongsToTrial(const Message& message) {
    return IsOneOf<VoteDefendantIndicatorResponse, MidDayEliminationVoteAnnouncementResponse>(message);
}

bool BelongsToAuction(const Message& message) {
    return IsOneOf<SpecialChallengeAuctionOpenedResponse, SpecialChallengeBidAcceptedResponse,
                   SpecialChallengeAuctionWonResponse>(message);
}

/// Whether that turn is the granted challenge, or what the game master has left of it. Its message is that of any turn.
bool IsTurnOf(const ChallengeAcceptResponse& granted, const Message& message, const std::vector<Message>& recap) {
    const auto* speaking = message.Body<DayPlayerSpeakingResponse>();
    if (!speaking || speaking->PlayerTurnDto.CurrentTurn != granted.playerId) return false;
    const auto length = [](const PlayerTurnDto& turn) { return turn.TurnEndTime - turn.TurnStartTime; };
    // Compares with the player's last speech in the recap. With turns of 40 seconds and challenges
    // of 15: after their own 40, a speech of 15 is the challenge, and one of 10 after that is what
    // is left of it. A speech of 40 after the 15 is an ordinary turn, so the grant is over. An
    // equal length counts as over too.
    return std::ranges::none_of(recap, [&](const Message& old) {
        const auto* last = old.Body<DayPlayerSpeakingResponse>();
        return last && last->PlayerTurnDto.CurrentTurn == granted.playerId &&
               length(last->PlayerTurnDto) <= length(speaking->PlayerTurnDto);
    });
}

/// A client shows everything that is replayed, so the recap must hold nothing that is over. For most kinds of message,
/// the last one is enough.
void AddToRecap(std::vector<Message>& recap, const Message& message) {
    if (IsTransient(message)) return;
    // The end itself isn't kept either: a newcomer then sees no auction at all.
    if (message.Body<SpecialChallengeAuctionEndedResponse>()) {
        std::erase_if(recap, BelongsToAuction);
        return;
    }
    const bool chapter = OpensChapter(message), turn = chapter || OpensTurn(message);
    // The offer to ask for a challenge comes before the turn that it is for.
    const bool endsOffer = turn && !message.Body<DayPlayerSpeakingResponse>();
    const bool addsUp = IsOneOf<ChallengeDemandResponse, ChaosHandshakeSelectResponse>(message);
    const auto granted =
        std::ranges::find_if(recap, [](auto& old) { return old.template Body<ChallengeAcceptResponse>(); });
    // Has to be worked out before the erasing below, which may remove the grant and the speech
    // that it is compared with.
    const bool isGranted =
        granted != recap.end() && IsTurnOf(*granted->Body<ChallengeAcceptResponse>(), message, recap);
    // The first rule that fits decides, so their order matters. A grant outlives the start of its
    // own turn, and trial messages outlive turns but not chapters. Demands add up: three in one
    // turn are all kept, until the next turn drops them together.
    std::erase_if(recap, [&](const Message& old) {
        if (old.Body<ChallengeAcceptResponse>() && isGranted) return false;
        if (old.Body<PlayerChallengeAvailabilityResponse>() && endsOffer) return true;
        if (BelongsToTrial(old)) return chapter || (old.kind == message.kind && !addsUp);
        if (message.Phase() == Phase::Dusk && kVotes.Has(old.Phase())) return false;  // dusk tells what it came to
        return (old.kind == message.kind && !addsUp) || (turn && BelongsToTurn(old));
    });
    recap.push_back(message);
}

template <class Offer, class... Requests> bool Answers(const Message& request, const Message& offer) {
    return offer.Body<Offer>() && IsOneOf<Requests...>(request);
}

// Any one of the listed requests closes its offer: an inquiry ends by asking for it or by
// skipping, the mayor's question by any of three decisions. The day's vote and the chaos handshake
// aren't listed, because CloseQuestion changes those messages instead of dropping them.
bool IsAnswerTo(const Message& offer, const Message& request) {
    return Answers<UseHealAbilityResponse, DoctorHealAbilityRequest>(request, offer) ||
           Answers<UseProfessionalAbilityResponse, ProfessionalShotAbilityRequest>(request, offer) ||
           Answers<UsePsychiatristMuteAbilityResponse, PsychiatristMuteRequest>(request, offer) ||
           Answers<UseInspectionAbilityResponse, DetectiveInspectionAbilityRequest>(request, offer) ||
           Answers<UseDieHardInquiryResponse, DieHardInquiryExecutionRequest, SkippingSpeakRequestModel>(request,
                                                                                                         offer) ||
           Answers<UseDoctorLecterVavuzPendingHealResponse, DoctorLecterHealAbilityRequest>(request, offer) ||
           Answers<UseDoctorLecterPendingShotResponse, DoctorLecterShotAbilityRequest>(request, offer) ||
           Answers<UseNormalVavuzPendingShotResponse, NormalVavuzShotAbilityRequest>(request, offer) ||
           Answers<UseGodFatherAbilityResponse, GodFatherShotAbilityRequest, SixthSenseAbilityRequest>(request,
                                                                                                       offer) ||
           Answers<MidDayMayorDecisionMakingPendingResponse, MayorCancelVotingRequest, MayorDirectEliminationRequest,
                   MayorRefusingToMakeDecisionRequest>(request, offer);
}

/// Changes the messages of that kind.
template <class T, class F> void Amend(std::vector<Message>& recap, F change) {
    // The change is made in a copy, which is wrapped anew and put in the same place, so the order
    // of the replay stays as it was.
    for (Message& message : recap) {
        if (!message.Body<T>()) continue;
        T amended = *message.Body<T>();
        change(amended);
        message = GeneralResponseModel<T>{std::move(amended)};
    }
}

/// What was answered isn't asked again. Where the question has begun a phase, that goes on.
void CloseQuestion(std::vector<Message>& recap, const Message& request) {
    std::erase_if(recap, [&](const Message& old) { return IsAnswerTo(old, request); });
    // The message stays and only the chance to vote is taken back. For the handshake below, an end
    // equal to the start leaves no time to choose.
    if (request.Body<MidDayEliminationVoteDemandRequest>())
        Amend<MidDayEliminationVotingResponse>(recap, [](auto& voting) { voting.IsVoteAvailable = false; });
    if (request.Body<ChaosHandshakingSelectionRequest>())
        Amend<ChaosHandshakingResponse>(recap, [](auto& question) { question.EndTime = question.StartTime; });
}

}  // namespace

// Members are made in the order of their declaration, so the referee draws its seed before the
// chat room, and the practice players draw after both; another order would change what a given
// seed plays. The callbacks hold this table's address, so it must stay where it is. Chat messages
// go straight to people who are here and enter no recap.
Table::Table(MatchRules rules, Guid id, std::uint64_t seed, std::vector<Guest> guests, Lines lines, Send send)
    : rules_(rules),
      id_(id),
      random_(seed),
      send_(std::move(send)),
      referee_(rules, id, random_(), [this](int seat, const Message& message) { Deliver(seat, message); }),
      chat_(rules, id, random_(), std::move(lines), [this](int seat, const Message& message) {
          if (At(seat).here) send_(seat, message);
      }) {
    // Comes before the places are made, since their number is the referee's.
    if (guests.size() > kMaster) referee_.AddMaster();
    referee_.SetPeople([this](int seat) { return At(seat).here; });
    places_.resize(std::size_t(referee_.Size()));
    for (int i = 0; i < Size(); ++i) {
        auto& guest = guests.at(std::size_t(i));
        guest.profile.playerId = i;
        At(i).profile = std::move(guest.profile);
        At(i).person = guest.person;
        At(i).isNew = guest.isNew;
    }
    // Needs a loop of its own: a practice player looks at isNew of the other seats, so all of them
    // must be filled in by now.
    for (int i = 0; i < Size(); ++i)
        if (!At(i).person) SeatPracticePlayer(i);
}

/// A practice player takes the seat, and knows what the seat knows.
void Table::SeatPracticePlayer(int seat) {
    auto& place = At(seat);
    place.left.reset();
    // Only a person with something left to play can abandon a seat: someone who is dead, or leaves
    // after the end, doesn't. The master is tested for first, so that kMaster is never looked up
    // in AllSeats.
    place.abandoned = place.person && !Finished() && (seat == kMaster || referee_.AllSeats()[std::size_t(seat)].lives);
    if (seat == kMaster) {
        master_.emplace(rules_, [this](const Message& request) { Act(kMaster, request); });
        return;
    }
    place.player.emplace(seat, rules_, Temper::Of(place.profile.sId), random_(), [this, seat](const Message& request) {
        const bool spendsForPerson = At(seat).person && request.Body<BidOnSpecialChallengeRequest>();
        if (!spendsForPerson) Act(seat, request);
    });
    for (int other = 0; other < Size(); ++other)
        if (At(other).isNew) place.player->SpareFirstNight(other);
    if (hurried_) place.player->Hurry();
    for (auto& message : place.recap)
        place.player->HandleMessage(message, now_);
}

/// A table that never had a person keeps its pace: it is there to be watched.
void Table::HurryIfPeopleAreOut() {
    if (hurried_ || std::ranges::none_of(places_, &Place::person)) return;
    for (int i = 0; i < Size(); ++i)
        if (At(i).person && (i == kMaster || referee_.AllSeats()[std::size_t(i)].lives)) return;
    hurried_ = true;
    referee_.Hurry();
    for (auto& place : places_)
        if (place.player) place.player->Hurry();
}

void Table::Deliver(int seat, const Message& message) {
    // Spectators have no place, so this must return before At is reached.
    if (seat == Referee::kWatchers) {
        AddToRecap(spectatorRecap_, message);
        return send_(seat, message);
    }
    auto& place = At(seat);
    // A practice player in a person's place asks its own questions.
    const bool answersStandIn = place.player && message.Body<InspectionResultResponse>();
    if (place.person && !answersStandIn) AddToRecap(place.recap, message);
    if (place.here) send_(seat, message);
    if (place.player) place.player->HandleMessage(message, now_);
    if (seat == kMaster && master_) master_->HandleMessage(message, now_);
}

void Table::Advance(DateTime now) {
    // Counted from the first call, and not divided by speed as TimeAfter does.
    if (now_ == DateTime()) waitsUntil_ = now + foundation::TimeSpan(std::int64_t(rules_.patience * 1000));
    // Time never runs backwards here, even if the caller's clock does.
    now_ = std::max(now_, now);
    if (!begun_) {
        // A table without people passes at once, as standsAt_ is only set by Join.
        const bool all = std::ranges::all_of(places_, [](auto& place) { return place.here || !place.person; });
        if ((all && now_ >= standsAt_) || now_ >= waitsUntil_) Begin();
        return;
    }
    for (int i = 0; i < Size(); ++i)
        if (At(i).left && *At(i).left <= now_) SeatPracticePlayer(i);
    referee_.Advance(now_);
    HurryIfPeopleAreOut();
    // Finished is asked again for each player, since the one before may have ended the match with
    // a request.
    for (auto& place : places_)
        if (place.player && !Finished()) place.player->Advance(now_);
    if (master_ && !Finished()) master_->Advance(now_);

    // Happens once, in the step that finds the match over: ends_ is set here and stays set.
    if (Finished() && !ends_) {
        ends_ = TimeAfter(rules_.after);
        std::vector<ChatRoom::Member> members;
        for (int i = 0; i < kSeats; ++i) {
            RoleType role = referee_.AllSeats()[std::size_t(i)].role;
            members.push_back({At(i).profile, role, At(i).person, SideOf(role) == referee_.Winner()});
        }
        if (Size() > kMaster)
            members.push_back(
                {.profile = At(kMaster).profile, .role = RoleType::GameMasterRoleType, .person = true, .won = true});
        if (rules_.chat) chat_.Open(std::move(members), now_);
    }
    chat_.Advance(now_);
    // The exchange is reached only when the time is up and gives the old value, so GameEnded goes
    // out once.
    if (ends_ && now_ >= *ends_ && !std::exchange(closed_, true)) Broadcast(GameEnded());
}

DateTime Table::Due() const {
    // Due at once before the first Advance. With a patience of 30, a standing of 2.5 and a speed
    // of 1, an arrival at second 20 makes it due at 22.5, and one at 29 makes it due at 30. When
    // that moment has passed and somebody is still missing, only the end of the wait is left.
    if (!begun_) return now_ == DateTime() ? now_ : standsAt_ > now_ ? std::min(standsAt_, waitsUntil_) : waitsUntil_;
    if (closed_) return DateTime::max();
    if (ends_) return std::min(*ends_, chat_.Due());
    DateTime due = referee_.Due();
    if (master_) due = std::min(due, master_->Due());
    for (auto& place : places_) {
        if (place.player) due = std::min(due, place.player->Due());
        if (place.left) due = std::min(due, *place.left);
    }
    return due;
}

void Table::Begin() {
    begun_ = true;
    for (int i = 0; i < Size(); ++i) {
        if (At(i).person) SendStart(i);
        if (At(i).person && !At(i).here) SeatPracticePlayer(i);
    }
    auto roles = Deal(random_);
    std::istringstream wishes(rules_.role);  // for the people in the order of their seats, separated by spaces
    for (int seat = 0; seat < kSeats; ++seat) {
        std::string wish;
        // Only people use up a wish: with two wishes and people on seats 2 and 5, the first goes
        // to seat 2 and the second to seat 5. A wish for a role that wasn't dealt is used up
        // without effect. Roles are swapped, not replaced, so the deal keeps its mix.
        if (!At(seat).person || !(wishes >> wish)) continue;
        if (auto role = std::ranges::find(roles, engine::EnumValue<RoleType>(wish)); role != roles.end())
            std::swap(*role, roles[std::size_t(seat)]);
    }
    referee_.Begin(now_, roles);
}

void Table::SendStart(int seat) {
    // Not a broadcast, because each person is told their own seat number.
    auto send = [&]<class Start>(Start start) {
        start.playerLogicalId = seat;
        start.reduvOdAvailable = true;
        Deliver(seat, GeneralResponseModel<Start>{std::move(start)});
    };
    if (Size() > kMaster)
        send(StartMessage<GameMasterModeStartGameSuccessResponseModel>());
    else
        send(StartMessage<StartGameSuccessResponseModel>());
}

template <class Start> Start Table::StartMessage() const {
    Start start;
    start.MatchId = id_;
    start.playersVoiceChats = Voices();
    // Lets one template serve start messages with and without this field.
    if constexpr (requires { start.gameMasterLogicalId; })
        if (Size() > kMaster) start.gameMasterLogicalId = kMaster;
    for (int i = 0; i < Size(); ++i) {
        start.allPlayerLogicalIds.push_back(i);
        start.profiles.push_back(At(i).profile);
    }
    return start;
}

std::vector<PlayerVoiceChatDto> Table::Voices() const {
    std::vector<PlayerVoiceChatDto> voices;
    for (int i = 0; i < Size(); ++i)
        if (!At(i).voice.empty()) voices.push_back({.matchId = id_, .playerId = i, .voiceChatId = At(i).voice});
    return voices;
}

void Table::Join(int seat, std::string voice) {
    auto& place = At(seat);
    place.voice = std::move(voice);
    place.left.reset();
    place.player.reset();
    if (seat == kMaster) master_.reset();
    place.here = true;
    // Coming back after the end doesn't clear the mark.
    if (!Finished()) place.abandoned = false;
    if (!begun_) {
        // Each arrival moves this moment on, but waitsUntil_ still limits the wait.
        standsAt_ = TimeAfter(rules_.standing);  // the client still builds its table
        return;
    }
    // The recap goes first, as the coins and the news of the return build on it. The person
    // already counts as here, so the broadcast below reaches them too.
    for (auto& message : Recap(seat))
        send_(seat, message);
    referee_.RestateCoins(seat);
    RejoinNotificationResponse back{.RejoinedPlayer = seat, .PlayersVoiceChats = Voices()};
    for (int i = 0; i < Size(); ++i)
        if (At(i).here || !At(i).person) back.OnlinePlayers.push_back(i);
    Broadcast(std::move(back));
}

void Table::Leave(int seat) {
    if (!std::exchange(At(seat).here, false) || !begun_) return;
    At(seat).left = TimeAfter(rules_.absence);
    Broadcast(LeftGameResponseModel{.InactivePlayerId = seat});
}

void Table::HearSpeech(int seat) {
    // Sound from anyone but the current speaker is ignored, and so is the master's.
    if (referee_.Speaker() != seat || seat == kMaster) return;
    for (auto& place : places_)
        if (place.player) place.player->HearSpeech(seat);
}

bool Table::Act(int seat, const Message& request) {
    // A refused request leaves its question in the recap, so a returning client is asked again.
    if (!referee_.HandleRequest(seat, request)) return false;
    CloseQuestion(At(seat).recap, request);
    return true;
}

bool Table::HandleRequest(int seat, const Message& request) {
    // While the match runs, the referee judges every request; after the end only the two chat
    // requests count, until the table closes.
    if (!Finished()) return begun_ && Act(seat, request);
    if (request.Body<JoinToChatRoomRequest>()) return !closed_ && chat_.Join(seat, now_);
    if (auto* said = request.Body<SendMessageRequest>())
        return !closed_ && chat_.Say(seat, said->ChannelId, said->Message, now_);
    return false;
}

std::vector<Message> Table::Recap(int seat) const {
    std::vector<Message> recap;
    // People have their start message in the recap through SendStart. Spectators were never sent
    // one, so it is made here and put first.
    if (seat == Referee::kWatchers)
        recap.push_back(GeneralResponseModel<SpectatorStartGameResponse>{StartMessage<SpectatorStartGameResponse>()});
    for (auto& message : seat == Referee::kWatchers ? spectatorRecap_ : At(seat).recap)
        recap.push_back(message.In(Envelope::Rejoin));
    // Absences aren't in the recap, as IsTransient keeps them out, so they are told from the seats
    // as they are now.
    for (int i = 0; seat == Referee::kWatchers && i < Size(); ++i) {
        if (At(i).here || !At(i).person) continue;
        LeftGameResponseModel absent{.InactivePlayerId = i};
        absent.MatchId = Id();
        recap.push_back(GeneralResponseModel<LeftGameResponseModel>{std::move(absent)});
    }
    return recap;
}

}  // namespace practice
