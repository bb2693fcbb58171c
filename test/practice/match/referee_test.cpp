#include "practice/match/referee.h"

#include <gtest/gtest.h>

using namespace practice;
using namespace match;

namespace {

/// Plays with seats that ask for anything at random, allowed or not.
struct Chaotic {
    std::mt19937_64 random;
    std::vector<std::pair<int, Message>> heard;
    Referee referee;
    explicit Chaotic(std::uint64_t seed)
        : random(seed), referee(MatchRules(), Guid::New(), seed, [this](int seat, const Message& m) { heard.emplace_back(seat, m); }) {}
};

}  // namespace

TEST(RefereeTrial, runs) {
    for (int seed = 0; seed < 50; ++seed) {
        Chaotic c(std::uint64_t(seed) + 1);
        c.referee.Begin(DateTime());
        int steps = 0;
        while (!c.referee.Over() && ++steps < 100000) {
            for (int i = 0; i < 20; ++i) {
                int who = int(c.random() % 10), whom = int(c.random() % 10);
                auto wish = [&]<class R>(R r) { c.referee.Take(who, GeneralGameRequestModel<R>{{}, r}); };
                switch (c.random() % 12) {
                    case 0: wish(DefenseVoteDemandRequest{.Candidate = whom}); break;
                    case 1: wish(NormalEliminationVoteDemandRequest()); break;
                    case 2: wish(MidDayEliminationVoteDemandRequest{.Candidate = whom}); break;
                    case 3: wish(GodFatherShotAbilityRequest{{.TargetId = whom}}); break;
                    case 4: wish(DoctorHealAbilityRequest{{.TargetId = whom}}); break;
                    case 5: wish(ProfessionalShotAbilityRequest{{.TargetId = whom}}); break;
                    case 6: wish(DoctorLecterHealAbilityRequest{{.TargetId = whom}}); break;
                    case 7: wish(DoctorLecterShotAbilityRequest{{.TargetId = whom}}); break;
                    case 8: wish(NormalVavuzShotAbilityRequest{{.TargetId = whom}}); break;
                    case 9: wish(ChaosHandshakingSelectionRequest{.selectedPlayer = whom}); break;
                    case 10: wish(MayorRefusingToMakeDecisionRequest()); break;
                }
            }
            c.referee.Advance(c.referee.Due());
        }
        EXPECT_TRUE(c.referee.Over()) << seed;
    }
}
