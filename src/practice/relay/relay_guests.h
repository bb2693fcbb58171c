#pragma once
#include <list>

#include "hosted/wire/command_data.h"
#include "match/rules/choices.h"
#include "practice/server.h"

namespace practice {

class Relay;
struct RelayRoom;

/// The practice players of one relayed match. They read the host's commands and answer a few seconds later, as a
/// person's client would. Each decides by a mind of its own, which learns only what its seat may know.
class RelayGuests : public std::enable_shared_from_this<RelayGuests> {
public:
    RelayGuests(Server& server, Relay& relay, const RelayRoom& room);

    /// A deciphered command. One that can't be read, or names no seat, is ignored.
    void Hear(const Json& command);
    /// Somebody talks. It counts in that player's turn.
    void HearSpeech(int seat);
    /// Sends the answers of the running phase to a new host.
    void AnswerAgain();
    bool IsInGame(int seat) const { return !out_.contains(seat); }
    /// How a match ends that all people have left, in place of a host's report. Nothing before the roles are dealt.
    std::optional<hosted::MatchStatsData> PlayOut();

private:
    using Kind = hosted::MessageOpcodes;
    struct Guest {
        Guest(int seat, int seats, std::int64_t player, std::mt19937_64& random);
        match::rules::Temper temper;
        match::rules::Mind mind;
        match::rules::Choices choices;
        bool healedSelf = false;
    };
    struct Opinion {
        int of = hosted::kNobody;
        bool isAgainst = false, insists = false;
        match::rules::Grounds grounds{};
    };
    struct Answer {
        int seat = 0;
        std::string text;
    };

    template <class... Data> void Dispatch(const Json& command);
    void On(const hosted::StartGameCommandData& data);
    void On(const hosted::ActivateVoiceCommandData& data);
    void On(const hosted::AnnounceChallengeCommandData& data);
    void On(const hosted::SendReactCommandData& data);
    void On(const hosted::AnnounceSendEmoteCommandData& data);
    void On(const hosted::AnnounceStartVoteCommandData& data);
    void On(const hosted::WaitForInitialVoteCommandData& data);
    void On(const hosted::UpdateInitialVotesCommandData& data);
    void On(const hosted::WaitForFinalVoteCommandData& data);
    void On(const hosted::WaitForMayorActionCommandData& data);
    void On(const hosted::WaitForLastMoveSelectCommandData& data);
    void On(const hosted::AnnounceLastMoveCommandData& data);
    void On(const hosted::WaitForVertigoSelectCommandData& data);
    void On(const hosted::WaitForGreenPathSelectCommandData& data);
    void On(const hosted::WaitForRedCarpetSelectCommandData& data);
    void On(const hosted::WaitForBeautifulMindSelectCommandData& data);
    void On(const hosted::AnnounceBeautifulMindCommandData& data);
    void On(const hosted::SetFinalShotCommandData& data) { finalShooter_ = data.exitPlayerId; }
    void On(const hosted::WaitForNightActionsCommandData& data);
    void On(const hosted::EndOfTheNightCommandData& data);
    void On(const hosted::DayAnnouncementCommandData& data);
    void On(const hosted::WaitForHandshakeCommandData& data);
    void On(const hosted::AnnounceHandshakeSelectCommandData& data);
    void On(const hosted::UpdateGodActionCommandData& data);
    void On(const hosted::UpdateCancelMatchReportCommandData& data);
    void On(const hosted::FinishGameCommandData& data) { TalkAfterMatch(data.isVavuzWon); }
    void On(const hosted::FinishGodModeGameCommandData& data) { TalkAfterMatch(data.isVavuzWon); }

    Opinion FormOpinion(Guest& guest);
    void Speak(Guest& guest, const Json& endOfTurn);
    std::string StickerFor(match::rules::Grounds reason, int seat) const;
    void ActAtNight(Guest& guest);
    void TalkAfterMatch(int isVavuzWon);
    /// Forgets the answers that are planned or were given.
    void BeginPhase();
    /// After about that many seconds, unless the phase is over by then.
    void Later(double seconds, std::function<void(RelayRoom&)> act);
    void Tell(int seat, Kind kind, const Json& choice, double seconds);
    template <class T> void Tell(int seat, Kind kind, const T& choice);
    template <class Data> std::string Encipher(Data data);
    Guest* GuestAt(int seat);
    hosted::SeatIds Living() const;
    hosted::RoleList RoleOf(int seat) const { return roles_.at(std::size_t(seat)); }

    Server& server_;
    Relay& relay_;
    std::string roomId_;
    std::mt19937_64 random_;
    hosted::TableShape table_;
    std::list<Guest> guests_;
    bool masterIsGuest_ = false;

    std::vector<hosted::RoleList> roles_;  // empty until they are dealt
    std::vector<hosted::LastMove> cards_;
    std::set<int> out_;
    hosted::SeatIds defendants_;
    int day_ = 1, silenced_ = hosted::kNobody, finalShooter_ = hosted::kNobody;
    int phase_ = 0, commandNumber_ = 0;
    std::vector<Answer> answers_;
};

}  // namespace practice
