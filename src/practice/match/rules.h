#pragma once
#include "match/rules/night.h"
#include "match/transport/contract/flow.h"

namespace practice {

using namespace match::rules;
using foundation::DateTime;
using match::RoleType;
using match::WinnerSide;

using Seats = std::array<Seat, kSeats>;

/// How a match is played. resources/practice/match.json may change any of it.
struct MatchRules : match::Record {
    double speed = 1;  // how many times faster than for people
    int seed = 0;      // 0: another match each time
    std::string role;  // that the first person gets, such as "GodFatherRoleType"; empty: whatever is drawn

    // Seconds
    double filling = 7;         // until ten are found
    double company = 10;        // longer for the last seat, while another person is online who might search too
    double patience = 30;       // to wait for people who don't come (real ones, whatever the speed)
    double absence = 7;         // until a practice player plays on for who has gone
    double seating = 7;         // until everybody's table stands
    double dealing = 14;        // the cards fly, turn, and go
    double dawn = 4, dusk = 5;  // the city wakes up, the city sleeps
    double standing = 2.5;      // from the last person's arrival until the match starts: a slow phone builds its table
    double intro_dark = 3;      // it gets dark before the vavuz wake up
    double intro_night = 7;
    double introduction = 12;  // a turn of the blind day
    double speaking = 40, challenge = 15, defence = 25;
    double vote_call = 3;                // before the hands are asked for
    double hands = 5, hands_alone = 3;   // for or against one player; the second when no person is still to vote
    double mayor = 10, mayor_least = 6;  // the second to be asked, without an answer
    double vote = 14;
    double result = 2.5;    // for each defendant's count
    double lottery = 20;    // 0: the lot is drawn without a show
    double farewell = 5.5;  // who left, and their grave
    double night = 25, night_least = 8;
    double report = 8;
    double card = 3, card_reveal = 6.5, card_use = 12, card_effect = 3.5;
    double chaos = 20, handshake = 10;
    double late = 1.5;    // a choice may come this much after its time
    double cooldown = 3;  // between two likes, stickers and the like of one player
    double pointing = 1;  // between two accusations or defences of one player
    double after = 300;   // to talk when all is over
    double hurry = 2;     // how many times faster turns go once all people are out: no more than can be followed

    // A game master
    double master_speech = 25;                                       // seconds
    int master_removals = 2, master_votes = 3, master_speeches = 3;  // in a match

    // The auction for the day's last speaking turn
    int auction_price = 20, auction_step = 10;      // coins; a price of 0: there is none
    double auction_won = 1.5, auction_speech = 20;  // seconds
    double auction_interest = 0.05;                 // the chance that a practice player wants the turn ...
    int auction_limit = 70;                         // ... and the most that one would pay

    // Counts
    int challenges = 4;  // a day
    int doctor_self = kSelfHeals, lecter_self = kSelfHeals, inquiries = kInquiries;
    int chaos_rounds = 3;       // 0: the last three vote as ever
    double emote_chance = 0.2;  // that a practice player answers an accusation or a defence with an emote
    bool blind_day = true;
    bool chat = true;  // after the match
    std::vector<std::string> cards = {"GreenPathType", "RedCarpetType",     "InsomniaType",
                                      "VertigoType",   "BeautifulMindType", "FinalShotType"};
    /// What practice players send with an accusation or a defence, by their reason.
    std::map<std::string, std::vector<std::string>> reasons = {{"Hunch", {"think", "liar", "look"}},
                                                               {"WasSilent", {"silent"}},
                                                               {"AccusedCitizen", {"wrong_vote"}},
                                                               {"DefendedVavuz", {"partners"}},
                                                               {"AccusedMe", {"angry"}},
                                                               {"AccusedVavuz", {"clap"}},
                                                               {"DefendedMe", {"heart"}},
                                                               {"LooksHonest", {"angel", "rose"}}};
    std::vector<std::string> stickers = {"ghost", "laugh", "wink", "shock"};  // of practice players, for no reason

    FIELDS(auction_price, auction_step, auction_won, auction_speech, auction_interest, auction_limit, master_speech,
           master_removals, master_votes, master_speeches, speed, seed, role, filling, patience, absence, seating,
           dealing, dawn, dusk, standing, intro_dark, intro_night, introduction, speaking, challenge, defence,
           vote_call, hands, mayor, hands_alone, vote, result, lottery, farewell, night, night_least, report, card,
           card_reveal, card_use, card_effect, chaos, handshake, late, cooldown, pointing, after, challenges,
           doctor_self, lecter_self, inquiries, chaos_rounds, blind_day, chat, cards, reasons, stickers, emote_chance,
           company, mayor_least, hurry)
};

/// The rules for a table whose people only watch. What they have to read, and what clients animate, keeps its time.
MatchRules Hurried(MatchRules rules);

/// What a player takes home: winners more, and those a little more who lived to see it.
match::MatchRewards RewardFor(RoleType role, WinnerSide winner, bool lives);

}  // namespace practice
