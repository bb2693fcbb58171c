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
};

/// Wallets, cups and records of the people, in one transaction.
void PayOut(Server& server, const MatchOutcome& outcome);
/// One who had no connection at the end, and has come back after the others were paid.
void PayLate(Server& server, const MatchOutcome& outcome, std::int64_t player);

}  // namespace practice
