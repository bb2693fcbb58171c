#include "practice/match/practice_player.h"

#include <gtest/gtest.h>

#include <deque>

#include "practice/match/referee.h"

using namespace practice;
using namespace match;

namespace {

/// Looks over the shoulders of all seats and finds what must not be.
class Inspector {
public:
    const Referee* referee = nullptr;
    std::set<int> dead;
    std::set<std::string> faults;
    bool readsAll = false;  // slow
    int speaker = kNobody;
    std::string face;  // the speaker's last sticker in this turn

    void See(int seat, const Message& message) {
        if (seat == Referee::kWatchers)
            Public(message);
        else
            Private(seat, message);
        if (!readsAll || message.Body<FinishGameResponse>() || message.Body<SpectatorFinishGameResponse>()) return;
        // Roles are told by name, so no other message may hold one. What the inquiry and a guess reveal names no seat,
        // or is a guess.
        bool may = message.Body<RoleDistributionResponse>() || message.Body<IntroNightVisiblePlayersResponse>() ||
                   message.Body<NightActionResultResponse>() || message.Body<BeautifulMindResultResponse>();
        if (!may && message.Payload().Text().find("RoleType") != std::string::npos)
            Fault("a role in " + message.kind.Name());
    }

private:
    void Fault(std::string what) { faults.insert(std::move(what)); }
    void Acts(int seat, const char* what) {
        if (dead.contains(seat)) Fault(std::string("one who is out ") + what);
    }
    RoleType Role(int seat) const { return referee->AllSeats()[std::size_t(seat)].role; }
    void Only(int seat, RoleType role, const char* what) {
        if (Role(seat) != role || dead.contains(seat)) Fault(std::string("offered to the wrong one: ") + what);
    }

    void Public(const Message& message) {
        Dispatch(
            message,
            [&](const DayPlayerSpeakingResponse& m) {
                Acts(m.PlayerTurnDto.CurrentTurn, "speaks");
                speaker = m.PlayerTurnDto.CurrentTurn;
                face.clear();
            },
            [&](const SpecialChallengeSpeakingResponse&) { speaker = kNobody; },
            [&](const DefenseVotingAnnouncementResponse&) { speaker = kNobody; },
            [&](const VoteDemandResponse& m) {
                Acts(m.LastVoterId, "votes");
                if (Has(m.PreviousVoters, m.LastVoterId)) Fault("two hands");
            },
            [&](const PlayerPingResponse& m) {
                Acts(m.PlayerId, "points");
                Acts(m.ReceiverId, "is pointed at");
                if (m.PlayerId == speaker)
                    ShowsReason(m.PingType);
                else if (speaker != kNobody)
                    Fault("points in another's turn");
            },
            [&](const PlayerStickerResponse& m) {
                Acts(m.PlayerId, "sends stickers");
                if (m.PlayerId == speaker) face = m.StickerId;
            },
            [&](const ChallengeAcceptResponse& m) { Acts(m.playerId, "takes a challenge"); },
            [&](const MidDayEliminationVoteResultResponse& m) {
                int sum = 0;
                for (auto& count : m.PlayerVoteDtoCollection)
                    sum += count.VoteCount;
                if (sum > int(kSeats - dead.size() - m.PlayerVoteDtoCollection.size())) Fault("more votes than voters");
            },
            [&](const EliminatedPlayerAnnouncementResponse& m) { Dies(m.EliminatedPlayerId, m.DeadPlayers); },
            [&](const NightEliminationResponse& m) {
                for (int seat : m.NewEliminatedPlayers)
                    Dies(seat, m.AlreadyDeadPlayers);
            });
    }
    /// The face is the only reason that a speaker gives.
    void ShowsReason(PingType type) {
        static const std::set<std::string> kKind{"angel", "rose", "heart", "clap"};
        if (face.empty()) Fault("no reason");
        if (kKind.contains(face) != (type == PingType::Vindicate)) Fault("the wrong face: " + face);
    }
    void Dies(int seat, std::vector<int> before) {
        for (int old : before)
            if (!dead.contains(old)) Fault("dead, but never told");
        if (!dead.insert(seat).second) Fault("dies twice");
    }
    void Private(int seat, const Message& message) {
        Dispatch(
            message,
            [&](const RoleDistributionResponse& m) {
                if (m.Role != Role(seat)) Fault("another's role");
            },
            [&](const IntroNightVisiblePlayersResponse& m) {
                if (m.visiblePlayers.size() != (IsVavuz(Role(seat)) ? 3u : 0u)) Fault("the vavuz are known");
            },
            [&](const InspectionResultResponse&) { Only(seat, RoleType::DetectiveRoleType, "an inspection's result"); },
            [&](const UseGodFatherAbilityResponse&) {
                Only(seat, RoleType::GodFatherRoleType, "the godfather's choice");
            },
            [&](const UseHealAbilityResponse&) { Only(seat, RoleType::DoctorRoleType, "a heal"); },
            [&](const UseDoctorLecterPendingShotResponse&) {
                Only(seat, RoleType::DoctorLecterRoleType, "the heir's shot");
            },
            [&](const UseProfessionalAbilityResponse&) { Only(seat, RoleType::ProfessionalRoleType, "a shot"); },
            [&](const MidDayMayorDecisionMakingPendingResponse&) {
                Only(seat, RoleType::MayorRoleType, "the mayor's decision");
            });
    }
};

/// Ten practice players play a match to its end. Gives the winner, if they come to one.
std::optional<WinnerSide> Play(const MatchRules& rules, std::uint64_t seed, Inspector& inspector,
                               std::function<void(const Message&)> watch) {
    DateTime now{std::chrono::hours(1)};
    std::deque<PracticePlayer> players;
    Referee referee(rules, Guid::New(), seed, [&](int seat, const Message& message) {
        inspector.See(seat, message);
        if (seat == Referee::kWatchers)
            watch(message);
        else
            players[std::size_t(seat)].HandleMessage(message, now);
    });
    inspector.referee = &referee;
    for (int i = 0; i < kSeats; ++i)
        players.emplace_back(i, rules, Temper::Of(std::int64_t(seed) * 10 + i), seed * 10 + std::uint64_t(i),
                             [&referee, i](const Message& request) { referee.HandleRequest(i, request); });
    std::mt19937_64 random(seed);
    referee.Begin(now, Deal(random));
    for (int steps = 0; !referee.Over() && steps < 20000; ++steps) {
        DateTime due = referee.Due();
        for (auto& player : players)
            due = std::min(due, player.Due());
        now = std::max(now, due);
        referee.Advance(now);
        for (auto& player : players)
            player.Advance(now);
    }
    return referee.Over() ? referee.Winner() : std::nullopt;
}

}  // namespace

TEST(PracticePlayers, PlayWholeMatchesByTheRules) {
    int vavuz = 0, chaos = 0;
#if __has_feature(address_sanitizer)
    constexpr int kMatches = 100;  // the sanitizer makes each forty times as long
#else
    constexpr int kMatches = 500;
#endif
    for (std::uint64_t seed = 1; seed <= kMatches; ++seed) {
        Inspector inspector{.readsAll = seed <= 2};
        auto winner = Play({}, seed, inspector, [&](const Message& message) {
            chaos += message.Body<ChaosHandshakingResultResponse>() != nullptr;
        });
        ASSERT_TRUE(winner) << seed;
        EXPECT_EQ(inspector.faults, std::set<std::string>()) << seed;
        vavuz += winner == WinnerSide::Vavuz;
    }
    EXPECT_GT(vavuz, kMatches * 35 / 100);
    EXPECT_LT(vavuz, kMatches * 65 / 100);
    EXPECT_GT(chaos, 0);
}

TEST(PracticePlayers, DoWithoutCardsChaosAndLots) {
    for (std::uint64_t seed = 1; seed <= 20; ++seed) {
        Inspector inspector;
        EXPECT_TRUE(Play({.lottery = 0, .chaos_rounds = 0, .blind_day = false, .cards = {}}, seed, inspector,
                         [](const Message& message) {
                             EXPECT_FALSE(message.Body<LastMoveCardAnnouncement>() ||
                                          message.Body<ChaosStartedAnnouncementResponse>() ||
                                          message.Body<RandomExitAnnouncementResponse>() ||
                                          message.Body<BlindDayAnnouncementResponse>());
                         }));
        EXPECT_EQ(inspector.faults, std::set<std::string>()) << seed;
    }
}

TEST(PracticePlayers, AccuseNobodyOnceTheirTurnWasCutShort) {
    const auto pingsOf = [](bool isCutShort) {
        int pings = 0;
        for (std::uint64_t seed = 1; seed <= 20; ++seed) {
            const DateTime begin{std::chrono::hours(1)};
            PracticePlayer player(0, {}, {}, seed, [&](const Message& request) {
                pings += request.Body<PlayerPingRequest>() != nullptr;
            });
            const auto speak = [&](int seat, DateTime now) {
                player.HandleMessage(DayPlayerSpeakingResponse{.PlayerTurnDto = {.CurrentTurn = seat}}, now);
            };
            speak(0, begin);
            if (isCutShort) speak(1, begin + std::chrono::seconds(1));
            player.Advance(begin + std::chrono::seconds(30));
        }
        return pings;
    };
    EXPECT_GT(pingsOf(false), 0);
    EXPECT_EQ(pingsOf(true), 0);
}

TEST(PracticePlayers, HaveReasonsThatTheWholeTableHasSeen) {
    using rules::Grounds;
    rules::Mind mind(0, {}, 1);
    mind.DayBegan(1);
    mind.Accused(1, 5);
    mind.Defended(2, 6);
    mind.Accused(3, 6);
    mind.silenced = 7;
    mind.TalkEnded();
    const auto reasons = [&] {
        std::vector<Grounds> all;
        for (int who : {1, 2, 3, 4, 7})
            all.push_back(mind.GroundsAgainst(who));
        return all;
    };
    EXPECT_EQ(reasons(),
              (std::vector{Grounds::Hunch, Grounds::Hunch, Grounds::Hunch, Grounds::WasSilent, Grounds::Hunch}));
    mind.DiedAtNight(5);
    mind.Exposed(6, RoleType::GodFatherRoleType);
    mind.Accused(4, 0);
    EXPECT_EQ(reasons(), (std::vector{Grounds::AccusedCitizen, Grounds::DefendedVavuz, Grounds::Hunch,
                                      Grounds::AccusedMe, Grounds::Hunch}));
    EXPECT_EQ(mind.GroundsFor(3), Grounds::AccusedVavuz);
}

TEST(PracticePlayers, GrowImpatientSoThatAMatchWithoutDeathsEnds) {
    const auto handsOfHundred = [](int day) {
        std::mt19937_64 random(1);
        rules::Mind mind(0, {}, 1);
        mind.DayBegan(day);
        rules::Choices choices(mind, {}, random);
        int hands = 0;
        for (int time = 0; time < 100; ++time)
            hands += choices.RaisesHand(1, /*trial=*/true);
        return hands;
    };
    EXPECT_LT(handsOfHundred(3), 50);
    EXPECT_GT(handsOfHundred(14), 90);
}
