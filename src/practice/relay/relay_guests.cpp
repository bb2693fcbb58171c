#include "practice/relay/relay_guests.h"

#include "engine/kernel/enums.h"
#include "practice/match/rules.h"
#include "practice/relay/relay.h"

namespace practice {

using namespace hosted;
using match::rules::Choices;
using match::rules::Grounds;

namespace {

const std::vector<std::string> kRudeEmotes{"tomato", "egg", "slipper", "boxing", "soda", "bomb", "cake"};
const std::vector<std::string> kKindEmotes{"heart", "balloon", "kiss"};
constexpr double kChatChance = 0.4, kJoinCancelVoteChance = 0.6;

}  // namespace

RelayGuests::Guest::Guest(int seat, int seats, std::int64_t player, std::mt19937_64& random)
    : temper(match::rules::Temper::Of(player)), mind(seat, temper, random(), seats), choices(mind, temper, random) {}

RelayGuests::RelayGuests(Server& server, Relay& relay, const RelayRoom& room)
    : server_(server), relay_(relay), roomId_(room.id), random_(server.random()) {
    for (auto& member : room.members) {
        table_.players += member.seat < kGodSeat;
        table_.hasGod |= member.seat == kGodSeat;
        masterIsGuest_ |= member.seat == kGodSeat && member.isGuest;
    }
    for (auto& member : room.members)
        if (member.isGuest && member.seat < kGodSeat)
            guests_.emplace_back(member.seat, table_.players, member.player, random_);
}

template <class... Data> void RelayGuests::Dispatch(const Json& command) {
    const auto opCode = OpCode(command.Get("opCode", -1));
    if (roles_.empty() && opCode != OpCode::StartGame) return;
    const auto handle = [&]<class D>(std::type_identity<D>) {
        if (D::kOpCode != opCode) return;
        const auto data = engine::FromJson<D>(command);
        if (!data.Fits(table_)) return;
        if (opCode != OpCode::SendReact) day_ = data.dayNumber;
        for (auto& guest : guests_)
            guest.mind.dead = out_;
        On(data);
    };
    (handle(std::type_identity<Data>()), ...);
}

void RelayGuests::Hear(const Json& command) {
    try {
        Dispatch<StartGameCommandData, ActivateVoiceCommandData, AnnounceChallengeCommandData, SendReactCommandData,
                 AnnounceSendEmoteCommandData, AnnounceStartVoteCommandData, WaitForInitialVoteCommandData,
                 UpdateInitialVotesCommandData, WaitForFinalVoteCommandData, WaitForMayorActionCommandData,
                 WaitForLastMoveSelectCommandData, AnnounceLastMoveCommandData, WaitForVertigoSelectCommandData,
                 WaitForGreenPathSelectCommandData, WaitForRedCarpetSelectCommandData,
                 WaitForBeautifulMindSelectCommandData, AnnounceBeautifulMindCommandData, SetFinalShotCommandData,
                 WaitForNightActionsCommandData, EndOfTheNightCommandData, DayAnnouncementCommandData,
                 WaitForHandshakeCommandData, AnnounceHandshakeSelectCommandData, UpdateGodActionCommandData,
                 UpdateCancelMatchReportCommandData, FinishGameCommandData, FinishGodModeGameCommandData>(command);
    } catch (const engine::JsonError&) {
        server_.Say("relay: a command can't be read");
    }
}

// Answering

void RelayGuests::BeginPhase() {
    ++phase_;
    answers_.clear();
}

void RelayGuests::Later(double seconds, std::function<void(RelayRoom&)> act) {
    const double wait = seconds * std::uniform_real_distribution<>(0.5, 1.5)(random_);
    server_.After(wait, [weak = weak_from_this(), phase = phase_, act = std::move(act)] {
        const auto self = weak.lock();
        RelayRoom* room = self && self->phase_ == phase ? self->relay_.Find(self->roomId_) : nullptr;
        if (room) act(*room);
    });
}

template <class Data> std::string RelayGuests::Encipher(Data data) {
    data.opCode = Data::kOpCode;
    data.commandNumber = ++commandNumber_;
    data.dayNumber = day_;
    return relay_.Encipher(engine::ToJson(data));
}

void RelayGuests::Tell(int seat, Kind kind, const Json& choice, double seconds) {
    const Answer answer{seat, Encipher(MessageCommandData{.message = choice.Text(), .messageOpcode = kind})};
    Later(seconds, [this, answer](RelayRoom& room) {
        answers_.push_back(answer);
        relay_.Forward(room, answer.seat, int(OpCode::MessageCommand), answer.text, {room.host});
    });
}

template <class T> void RelayGuests::Tell(int seat, Kind kind, const T& choice) {
    Tell(seat, kind, engine::ToJson(choice), relay_.Seconds("answer"));
}

void RelayGuests::AnswerAgain() {
    RelayRoom& room = *relay_.Find(roomId_);
    for (auto& answer : answers_)
        relay_.Forward(room, answer.seat, int(OpCode::MessageCommand), answer.text, {room.host});
}

RelayGuests::Guest* RelayGuests::GuestAt(int seat) {
    const auto guest = std::ranges::find_if(guests_, [&](auto& one) { return one.mind.seat == seat; });
    return guest == guests_.end() ? nullptr : &*guest;
}

SeatIds RelayGuests::Living() const {
    SeatIds living;
    for (int seat = 0; seat < table_.players; ++seat)
        if (IsInGame(seat)) living.push_back(seat);
    return living;
}

std::optional<MatchStatsData> RelayGuests::PlayOut() {
    if (roles_.empty()) return std::nullopt;
    MatchStatsData stats{.match_status = "finished", .winner_side = int(random_() % 2)};
    for (int seat = 0; seat < table_.players; ++seat)
        stats.players.push_back({.seat = seat, .role = RoleOf(seat), .is_alive = IsInGame(seat)});
    return stats;
}

// The start and the speeches

void RelayGuests::On(const StartGameCommandData& data) {
    roles_ = data.playerRoles;
    cards_ = data.shuffledLastMoves;
    for (auto& guest : guests_) {
        guest.mind.deck = ToRoleTypes(roles_);
        const int me = guest.mind.seat;
        for (int seat : Living())
            if (seat == me || (IsVavuz(RoleOf(me)) && IsVavuz(RoleOf(seat))))
                guest.mind.known[std::size_t(seat)] = ToRoleType(RoleOf(seat));
        guest.mind.DayBegan(day_);
    }
}

void RelayGuests::On(const ActivateVoiceCommandData& data) {
    BeginPhase();
    const int speaker = data.currentSpeakerId;
    const Json turn = engine::ToJson(EndOfTurn{data.isDefence, speaker, data.isChallenge});
    if (Guest* guest = GuestAt(speaker); guest && !data.isDefence)
        Speak(*guest, turn);
    else if (guest || (speaker == kGodSeat && masterIsGuest_))
        Tell(speaker, Kind::ActivateVoiceChat, turn, relay_.Seconds("speech"));
    for (auto& guest : guests_) {
        const int me = guest.mind.seat;
        guest.mind.speaker = speaker == kGodSeat ? kNobody : speaker;
        if (me == speaker || speaker == kGodSeat || !IsInGame(me) || data.isDefence) continue;
        using enum Choices::Reaction;
        if (const auto reaction = guest.choices.ReactTo(speaker); reaction != None) {
            const std::string react =
                Encipher(SendReactCommandData{.ids = {speaker, me}, .react = reaction == Like ? kLike : kDislike});
            Later(relay_.Seconds("answer"), [this, me, react](RelayRoom& room) {
                if (room.host != kNobody) relay_.Forward(room, me, int(OpCode::SendReact), react);
            });
        }
        if (!data.isChallenge && me != silenced_ && guest.choices.AsksForChallenge())
            Tell(me, Kind::RequestChallenge, IntPair{me, speaker});
    }
}

/// Whom a practice player speaks about. The vavuz like to stand by each other, and are found out by it.
RelayGuests::Opinion RelayGuests::FormOpinion(Guest& guest) {
    constexpr double kSure = 0.95, kStandsByMate = 0.9;
    const match::rules::Mind& mind = guest.mind;
    const match::rules::Temper& temper = guest.temper;
    const SeatIds others = mind.Others();
    if (others.empty()) return {};
    const int suspect = guest.choices.Suspect(others);
    // Who knows insists, and now and then one who only wants to be believed.
    const bool insists = mind.Vavuz() ? guest.choices.WithChance(0.04 * temper.bold) : mind.Chance(suspect) > kSure;
    if (insists || guest.choices.WithChance(0.6 + 0.4 * temper.bold))
        return {suspect, /*isAgainst=*/true, insists, mind.GroundsAgainst(suspect)};
    SeatIds mates = others;
    std::erase_if(mates, [&](int who) { return !mind.Mate(who); });
    const bool standsByMate = !mates.empty() && guest.choices.WithChance(kStandsByMate);
    const int trusted = standsByMate ? guest.choices.PickRandom(mates) : guest.choices.Trusted(others);
    return {trusted, /*isAgainst=*/false, /*insists=*/false, mind.GroundsFor(trusted)};
}

/// Without a voice, a turn is a sticker that gives the reason, and an emote at whom it is about.
void RelayGuests::Speak(Guest& guest, const Json& endOfTurn) {
    constexpr double kShareOfSticker = 0.2, kShareOfEmote = 0.2;
    constexpr int kEmotesOfWhoInsists = 3;
    const int me = guest.mind.seat;
    const double length = relay_.Seconds("speech");
    const Opinion opinion = FormOpinion(guest);
    if (opinion.of == kNobody) return Tell(me, Kind::ActivateVoiceChat, endOfTurn, length);

    const std::string sticker =
        Encipher(SendReactCommandData{.ids = {me, me}, .react = StickerFor(opinion.grounds, me)});
    const auto& emotes = opinion.isAgainst ? kRudeEmotes : kKindEmotes;
    const SendEmoteMessageData emote{me, opinion.of, emotes[random_() % emotes.size()]};
    Later(kShareOfSticker * length, [=, this](RelayRoom& room) {
        if (room.host != kNobody) relay_.Forward(room, me, int(OpCode::SendReact), sticker);
        for (int count = opinion.insists ? kEmotesOfWhoInsists : 1; count > 0; --count)
            Tell(me, Kind::SendEmote, engine::ToJson(emote), count * kShareOfEmote * length);
        Tell(me, Kind::ActivateVoiceChat, endOfTurn, (1 - kShareOfSticker) * length);
    });
}

std::string RelayGuests::StickerFor(Grounds reason, int seat) const {
    const auto looks = engine::FromJson<MatchRules>(server_.Data("match.json")["rules"]).reasons;
    const auto found = looks.find(engine::EnumName(reason));
    if (found == looks.end() || found->second.empty()) return "think";
    return found->second[std::size_t(seat) % found->second.size()];
}

void RelayGuests::On(const AnnounceSendEmoteCommandData& data) {
    const auto& [sender, getter, name] = data.emote;
    if (!table_.Player(sender) || !table_.Player(getter) || sender == getter) return;
    for (auto& guest : guests_)
        if (std::ranges::count(kKindEmotes, name))
            guest.mind.Defended(sender, getter);
        else
            guest.mind.Accused(sender, getter);
}

void RelayGuests::On(const AnnounceChallengeCommandData& data) {
    Guest* giver = GuestAt(data.getterGiverIds.Item2);
    if (giver && giver->choices.GrantsChallenge())
        Tell(giver->mind.seat, Kind::AcceptChallenge, engine::ToJson(data.getterGiverIds),
             relay_.Seconds("answer") / 3);
}

void RelayGuests::HearSpeech(int seat) {
    for (auto& guest : guests_)
        if (seat != kNobody && guest.mind.speaker == seat) guest.mind.SpokeAloud(seat);
}

void RelayGuests::On(const SendReactCommandData& data) {
    const auto [speaker, giver] = data.ids;
    if (!table_.Player(speaker) || !table_.Player(giver)) return;
    for (auto& guest : guests_) {
        if (data.react == kLike) guest.mind.Liked(giver);
        if (data.react == kDislike) guest.mind.Disliked(giver);
    }
}

// Votes

void RelayGuests::On(const AnnounceStartVoteCommandData&) {
    BeginPhase();
    for (auto& guest : guests_)
        guest.mind.TalkEnded();
}

void RelayGuests::On(const WaitForInitialVoteCommandData& data) {
    BeginPhase();
    for (auto& guest : guests_) {
        const int me = guest.mind.seat;
        guest.mind.VoteBegan(data.toBeVoted);
        if (IsInGame(me) && me != data.toBeVoted && guest.choices.RaisesHand(data.toBeVoted, /*trial=*/false))
            Tell(me, Kind::InitialVote, IntTriple{1, me, data.toBeVoted});
    }
}

void RelayGuests::On(const UpdateInitialVotesCommandData& data) {
    for (auto& guest : guests_)
        if (data.voteOfPlayerToPlayer.Item1 == 1) guest.mind.Voted(data.voteOfPlayerToPlayer.Item2);
}

void RelayGuests::On(const WaitForFinalVoteCommandData& data) {
    BeginPhase();
    defendants_ = data.inDefensePlayers;
    for (auto& guest : guests_) {
        const int me = guest.mind.seat;
        if (!IsInGame(me) || defendants_.empty() || Contains(defendants_, me)) continue;
        const int suspect = guest.choices.Suspect(defendants_);
        guest.mind.VoteBegan(suspect);
        if (defendants_.size() > 1 || guest.choices.RaisesHand(suspect, /*trial=*/true))
            Tell(me, Kind::FinalVote, IntPair{me, suspect});
    }
}

void RelayGuests::On(const WaitForMayorActionCommandData& data) {
    BeginPhase();
    Guest* mayor = GuestAt(data.mayorId);
    if (!mayor || !IsInGame(data.mayorId) || defendants_.empty()) return;
    const int worst = mayor->choices.Suspect(defendants_);
    const double chance = mayor->mind.Chance(worst);
    const int decision = chance > Choices::kMayorRemoves   ? worst
                         : chance < Choices::kMayorCancels ? kSecondAnswer
                                                           : kNobody;
    Tell(data.mayorId, Kind::MayorAction, MayorRole::GenerateMayorAction(decision));
}

// Last moves

void RelayGuests::On(const WaitForLastMoveSelectCommandData& data) {
    BeginPhase();
    const int leaver = data.exitPlayerId;
    out_.insert(leaver);
    for (auto& guest : guests_)
        guest.mind.VotedOut(leaver);
    if (GuestAt(leaver) && !cards_.empty())
        Tell(leaver, Kind::LastMove, Pair<int, LastMove>{leaver, cards_[random_() % cards_.size()]});
}

void RelayGuests::On(const AnnounceLastMoveCommandData& data) {
    BeginPhase();
    std::erase(cards_, data.selectorLastMove.Item2);
}

void RelayGuests::On(const WaitForVertigoSelectCommandData& data) {
    if (Guest* leaver = GuestAt(data.exitPlayerId))
        Tell(data.exitPlayerId, Kind::VertigoSelect, leaver->choices.Suspect(Living()));
}

void RelayGuests::On(const WaitForGreenPathSelectCommandData& data) {
    if (Guest* leaver = GuestAt(data.exitPlayerId))
        Tell(data.exitPlayerId, Kind::GreenPath, leaver->choices.Trusted(Living()));
}

void RelayGuests::On(const WaitForRedCarpetSelectCommandData& data) {
    if (Guest* leaver = GuestAt(data.exitPlayerId))
        Tell(data.exitPlayerId, Kind::RedPath, leaver->choices.Suspect(Living()));
}

void RelayGuests::On(const WaitForBeautifulMindSelectCommandData& data) {
    Guest* leaver = GuestAt(data.exitPlayerId);
    const int seat = leaver ? leaver->choices.Suspect(Living()) : kNobody;
    if (seat != kNobody)
        Tell(data.exitPlayerId, Kind::BeautifulMind,
             Pair<int, RoleList>{seat, ToRoleList(leaver->choices.GuessRole(seat))});
}

void RelayGuests::On(const AnnounceBeautifulMindCommandData& data) {
    if (!data.success) return;
    out_.erase(data.exitPlayerId);
    for (auto& guest : guests_)
        guest.mind.Exposed(data.beautifulMindData.Item1, ToRoleType(data.beautifulMindData.Item2));
}

// Night and morning

void RelayGuests::On(const WaitForNightActionsCommandData& data) {
    BeginPhase();
    for (int seat : Living())
        if (!Contains(data.inGamePlayerIds, seat)) out_.insert(seat);
    for (auto& guest : guests_)
        ActAtNight(guest);
}

void RelayGuests::ActAtNight(Guest& guest) {
    const int me = guest.mind.seat;
    const SeatIds living = Living();
    const auto act = [&](Kind kind, int target) {
        const RoleList role = me == finalShooter_ ? RoleList::TempVavuz : RoleOf(me);
        if (target != kNobody) Tell(me, kind, RoleActionsData{me, role, target});
    };
    const auto heal = [&](Kind kind, int patient) {
        guest.healedSelf |= patient == me;
        act(kind, patient);
    };
    if (me == finalShooter_) return act(Kind::FinalShot, guest.choices.Suspect(living));
    if (!IsInGame(me)) return;

    std::vector<match::rules::Seat> seats;
    SeatIds vavuz, city;
    for (int seat = 0; seat < table_.players; ++seat)
        seats.push_back({ToRoleType(RoleOf(seat)), IsInGame(seat)});
    for (int seat : living)
        (IsVavuz(RoleOf(seat)) ? vavuz : city).push_back(seat);
    const SeatIds others = Without(living, me);
    const int notToHeal = guest.healedSelf ? me : kNobody;
    if (others.empty()) return;
    switch (RoleOf(me)) {
    case RoleList::Doctor: heal(Kind::DoctorHeal, guest.choices.DoctorPatient(Without(living, notToHeal))); break;
    case RoleList::DrLecter: heal(Kind::DrLecterHeal, guest.choices.LecterPatient(Without(vavuz, notToHeal))); break;
    case RoleList::Detective: act(Kind::DetectiveInquiry, guest.choices.InspectionTarget(others)); break;
    case RoleList::Professional: act(Kind::SniperShot, guest.choices.ProfessionalTarget(others)); break;
    case RoleList::Psychiatrist:
        act(Kind::PsychiatristSilence, guest.choices.Suspect(Without(others, silenced_)));
        break;
    case RoleList::DieHard: act(Kind::DieHardInquiry, guest.choices.Inquires()); break;
    default: break;
    }
    if (me == match::rules::Shooter(seats)) act(Kind::VavuzTarget, guest.choices.GodfatherTarget(city));
}

void RelayGuests::On(const EndOfTheNightCommandData& data) {
    BeginPhase();
    finalShooter_ = kNobody;
    const AbilityUse& inspection = data.nightResults.detectiveSuccess;
    for (auto& guest : guests_)
        if (inspection.isUsed && RoleOf(guest.mind.seat) == RoleList::Detective)
            guest.mind.InspectionAnswered(inspection.success);
}

void RelayGuests::On(const DayAnnouncementCommandData& data) {
    const DayAnnouncementData& news = data.dayAnnouncementData;
    for (const SeatIds* leavers : {&news.lastNightKilledIds, &news.godKickPlayerIds, &data.deadOfflines})
        out_.insert(leavers->begin(), leavers->end());
    silenced_ = news.silencedId;
    const int vavuzOut = int(std::ranges::count_if(out_, [this](int seat) { return IsVavuz(RoleOf(seat)); }));
    for (auto& guest : guests_) {
        guest.mind.DayBegan(day_ + 1);
        guest.mind.silenced = silenced_;
        for (int seat : news.lastNightKilledIds)
            guest.mind.DiedAtNight(seat);
        if (news.hasDieHardInquired) guest.mind.InquiryAnswered(vavuzOut);
    }
}

/// Some join a person's request to cancel the match, if it names somebody who has left the table.
void RelayGuests::On(const UpdateCancelMatchReportCommandData& data) {
    CancelMatchReportData vote = data.cancelMatchReportData;
    RelayRoom* room = relay_.Find(roomId_);
    if (GuestAt(vote.reporter) || !room) return;
    for (auto& [reason, accused] : vote.reports)
        std::erase_if(accused, [&](auto& player) {
            const RelayMember* member = room->AtSeat(player.localId);
            return !member || member->state != RelayMember::State::Away;
        });
    std::erase_if(vote.reports, [](auto& report) { return report.second.empty(); });
    if (vote.reports.empty()) return;
    for (auto& guest : guests_) {
        vote.reporter = guest.mind.seat;
        if (guest.choices.WithChance(kJoinCancelVoteChance)) Tell(vote.reporter, Kind::UpdateCancelMatchData, vote);
    }
}

void RelayGuests::On(const UpdateGodActionCommandData& data) {
    if (GodAction(data.action.Item1) == GodAction::InstantKick && table_.Player(data.action.Item2))
        out_.insert(data.action.Item2);
}

// The end

void RelayGuests::On(const WaitForHandshakeCommandData& data) {
    BeginPhase();
    if (Guest* chooser = GuestAt(data.voterId))
        Tell(data.voterId, Kind::Handshake,
             IntPair{data.voterId, chooser->choices.Handshake(Without(Without(data.inGames, kGodSeat), data.voterId))});
}

void RelayGuests::On(const AnnounceHandshakeSelectCommandData& data) {
    for (auto& guest : guests_)
        guest.mind.offered[data.selectorSelected.Item1] = data.selectorSelected.Item2;
}

void RelayGuests::TalkAfterMatch(int isVavuzWon) {
    BeginPhase();
    if (isVavuzWon < 0) return;
    double seconds = 0;
    for (auto& guest : guests_) {
        if (!guest.choices.WithChance(kChatChance)) continue;
        const int me = guest.mind.seat;
        const bool isVavuz = IsVavuz(RoleOf(me)), won = isVavuz == (isVavuzWon == 1);
        const Json& lines = server_.Data("match.json")["lines"][won ? isVavuz ? "vavuz" : "winner" : "loser"];
        const Json line = server_.PickLine(lines);
        const Json role = server_.Data("relay.json")["role_names"][engine::EnumName(ToRoleType(RoleOf(me)))];
        seconds += relay_.Seconds("speech");
        Later(seconds, [this, me, line, role](RelayRoom& room) {
            const Json card = server_.players.Card(room.AtSeat(me)->player);
            const Json author{{"pn", card["profile_name"]},
                              {"ad", card["avatar"]["current"]},
                              {"lg", me},
                              {"nn", role},
                              {"nr", int(RoleOf(me))},
                              {"ru", card["uuid"]}};
            const std::string now = Timestamp(server_.Now());
            const std::string timeOfDay = now.substr(now.find('T') + 1, std::string_view("hh:mm:ss").size());
            relay_.Chat(room, {{"m", line}, {"ts", timeOfDay}, {"sd", author}});
        });
    }
}

}  // namespace practice
