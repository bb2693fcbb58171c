#pragma once
#include "match/transport/contract/message.h"

namespace match {

/// What the whole table is doing. The message that begins a phase names it: `struct X : PhaseResponse<Phase::Night>`.
/// Who has to know all of them registers for Phase (`PresenterRegistry`).
enum class Phase {
    None,  // before the roles are dealt
    Dealing,

    // Turns to speak. They alone have a speaker.
    Introduction,  // on the first day, before anybody can be accused
    Speech,
    AuctionedSpeech,  // the day's last one, which goes to who pays most
    GameMasterSpeech,
    Defence,

    // The day around them
    FirstDay,
    Day,
    DayWithoutNight,  // it follows a day at once
    VoteCall,
    HandVote,  // on one player
    SecretVoteCall,
    MayorDecision,
    SecretVote,  // on all defendants together
    VoteResult,
    Lottery,  // among equals
    Farewell,
    LastMoveCard,
    Chaos,
    Handshake,
    HandshakeResult,
    Dusk,

    IntroNight,
    Night,
    Dawn,
    NightReport,
    NightFarewell,

    End
};

/// A set of phases.
class Phases {
public:
    constexpr Phases(std::initializer_list<Phase> phases) {
        for (Phase phase : phases)
            bits_ |= Bit(phase);
    }
    static constexpr Phases All() { return Phases(~std::uint64_t(0)); }
    constexpr bool Has(Phase phase) const { return bits_ & Bit(phase); }
    constexpr Phases operator|(Phases others) const { return Phases(bits_ | others.bits_); }
    constexpr Phases Without(Phases others) const { return Phases(bits_ & ~others.bits_); }

private:
    constexpr explicit Phases(std::uint64_t bits) : bits_(bits) {}
    static constexpr std::uint64_t Bit(Phase phase) { return std::uint64_t(1) << int(phase); }
    std::uint64_t bits_ = 0;
};

inline constexpr Phases kSpeeches{Phase::Introduction, Phase::Speech, Phase::AuctionedSpeech, Phase::GameMasterSpeech,
                                  Phase::Defence};
inline constexpr Phases kTrial{Phase::HandVote,      Phase::Defence,    Phase::GameMasterSpeech, Phase::SecretVoteCall,
                               Phase::MayorDecision, Phase::SecretVote, Phase::VoteResult,       Phase::Lottery};
inline constexpr Phases kVotes = kTrial | Phases{Phase::VoteCall};
inline constexpr Phases kEveryPhase = Phases::All();

/// Begins a phase of the match.
template <Phase Begun> struct PhaseResponse : Response {
    static constexpr Phase phase = Begun;
};

}  // namespace match
