#pragma once
#include "practice/match/rules.h"
#include "practice/server.h"

namespace practice {

/// How a match ended, whoever ran it.
struct MatchOutcome {
    struct Participant {
        std::int64_t player = 0;
        RoleType role{};
        match::MatchRewards rewards;
        bool isPerson = false;
        bool isPaid = false;  // a person who didn't give the match up
    };
    std::string id, type;
    DateTime start;
    std::optional<WinnerSide> winner;
    std::vector<Participant> seats;
    std::optional<Participant> master;
    int masterScore = 0;  // the sum of the players' ratings

    Participant* Find(std::int64_t player);
};

/// Wallets, cups and records of the people, in one transaction. Everybody's history gets the match, with what they were
/// paid.
void PayOut(Server& server, const MatchOutcome& outcome);
/// One who had no connection at the end, and has come back after the others were paid. Nobody is paid twice.
void PayLate(Server& server, MatchOutcome& outcome, std::int64_t player);

}  // namespace practice
