#include "practice/match/table.h"

#include <gtest/gtest.h>

#include "match/transport/contract/abilities.h"
#include "match/transport/contract/session.h"

using namespace practice;
using namespace match;

namespace {

/// A table with two people, on the first seats.
struct Sitting {
    std::map<int, std::vector<Message>> sent;
    DateTime now{std::chrono::hours(1)};
    Table table;
    explicit Sitting(MatchRules rules = {})
        : table(std::move(rules), Guid::New(), 5, Guests(), {.winner = {"a", "b"}, .loser = {"c", "d"}, .vavuz = {"e"}},
                [this](int seat, const Message& m) { sent[seat].push_back(m); }) {
        table.Advance(now);
    }
    static std::vector<Table::Guest> Guests() {
        std::vector<Table::Guest> guests;
        for (int i = 0; i < kSeats; ++i)
            guests.push_back({{.name = "p" + std::to_string(i), .avatarId = "1", .sId = i + 1}, i < 2});
        return guests;
    }
    template <class T> const Message* Last(int seat) const {
        auto found = sent.find(seat);
        if (found != sent.end())
            for (auto& m : found->second)
                if (m.Body<T>()) return &m;
        return nullptr;
    }
    bool Until(const std::function<bool()>& done) {
        for (int steps = 0; steps < 20000; ++steps) {
            if (done()) return true;
            table.Advance(now = std::max(now, table.Due()));
        }
        return false;
    }
};

}  // namespace

TEST(PracticeTable, BeginsWhenAllAreHereOrHaveBeenWaitedFor) {
    Sitting one;
    one.table.Join(0);
    one.table.Advance(one.now);
    EXPECT_FALSE(one.table.Begun());
    one.table.Join(1);
    one.table.Advance(one.now);
    EXPECT_FALSE(one.table.Begun()) << "the last one's table is still being built";
    one.table.Advance(one.now + std::chrono::seconds(3));
    EXPECT_TRUE(one.table.Begun());
    EXPECT_EQ(one.Last<StartGameSuccessResponseModel>(1)->Body<StartGameSuccessResponseModel>()->playerLogicalId, 1);

    Sitting other;
    other.table.Join(0);
    other.table.Advance(other.now + std::chrono::seconds(31));
    EXPECT_TRUE(other.table.Begun());
    EXPECT_FALSE(other.Last<StartGameSuccessResponseModel>(1));
}

TEST(PracticeTable, SomebodyPlaysOnForWhoHasGoneAndGivesTheSeatBack) {
    Sitting sitting;
    sitting.table.Join(0);
    sitting.table.Join(1);
    auto speaks = [&](int who) {
        auto* last = sitting.Last<DayPlayerSpeakingResponse>(0);
        return last && last->Body<DayPlayerSpeakingResponse>()->PlayerTurnDto.CurrentTurn == who;
    };
    ASSERT_TRUE(sitting.Until([&] { return speaks(0); }));
    DateTime began = sitting.now;
    sitting.table.Leave(0);
    EXPECT_EQ(sitting.Last<LeftGameResponseModel>(1)->Body<LeftGameResponseModel>()->InactivePlayerId, 0);
    auto& other = sitting.sent[1];
    other.clear();
    ASSERT_TRUE(sitting.Until([&] { return sitting.Last<DayPlayerSpeakingResponse>(1); }));
    EXPECT_LT(sitting.now - began, std::chrono::seconds(25));  // the practice player has spoken for 0, and is done

    sitting.sent[0].clear();
    sitting.table.Join(0);
    std::set<const WireType*> kinds;
    for (auto& message : sitting.sent[0])
        if (message.kind.envelope == Envelope::Rejoin)
            EXPECT_TRUE(kinds.insert(message.kind.type).second) << message.kind.Name();
    EXPECT_TRUE(kinds.contains(&WireTypeOf<StartGameSuccessResponseModel>()));
    EXPECT_TRUE(kinds.contains(&WireTypeOf<DayPlayerSpeakingResponse>()));
    EXPECT_TRUE(sitting.table.HandleRequest(1, GeneralGameRequestModel<SkippingSpeakRequestModel>{}));
}

TEST(PracticeTable, WhoComesBackReadsOnlyTheAnswersToTheirOwnQuestions) {
    for (bool asks : {true, false}) {
        Sitting sitting({.role = "DetectiveRoleType"});
        sitting.table.Join(0);
        sitting.table.Join(1);
        ASSERT_TRUE(sitting.Until([&] { return sitting.Last<UseInspectionAbilityResponse>(0); }));
        if (asks) {
            GeneralGameRequestModel<DetectiveInspectionAbilityRequest> question;
            question.request.TargetId = 4;
            EXPECT_TRUE(sitting.table.HandleRequest(0, question));
        }
        sitting.table.Leave(0);
        sitting.sent[1].clear();
        bool isAnswered = false;  // within the night, in which a practice player asks
        ASSERT_TRUE(sitting.Until([&] {
            for (auto& message : sitting.table.Recap(0))
                isAnswered |= message.Body<InspectionResultResponse>() != nullptr;
            return sitting.Last<NightToDayTransitionResponse>(1);
        }));
        EXPECT_EQ(isAnswered, asks);
    }
}

TEST(PracticeTable, AMatchTakesAboutElevenMinutesAndHurriesOnceItsPersonIsOutButCanStillBeFollowed) {
    constexpr int kMatches = 30;
    constexpr std::chrono::seconds kToRead{2};  // the header has erased the last name and written the next
    bool sawTurn = false, sawCard = false;
    auto averageMinutes = [&](const MatchRules& rules) {
        std::chrono::duration<double, std::ratio<60>> sum{};
        for (std::uint64_t seed = 1; seed <= kMatches; ++seed) {
            auto guests = Sitting::Guests();
            guests[1].person = false;
            const DateTime start{std::chrono::hours(1)};
            DateTime now = start;
            std::optional<DateTime> turnBegan;
            bool isOut = false;
            const auto watch = [&](int seat, const Message& message) {
                if (seat != Referee::kWatchers) return;
                const bool isTurn =
                    message.Body<DayPlayerSpeakingResponse>() || message.Body<SpectatorDefenseVotePlayerTurnResponse>();
                if (isTurn && isOut && turnBegan) {
                    EXPECT_GE(now - *turnBegan, kToRead);
                    sawTurn = true;
                }
                if (isTurn) turnBegan = now;
                if (auto* leaver = message.Body<EliminatedPlayerAnnouncementResponse>())
                    isOut |= leaver->EliminatedPlayerId == 0;
                if (auto* card = message.Body<LastMoveCardAnnouncement>(); card && card->PlayerToChooseCard == 0) {
                    EXPECT_GE(card->EndTime - card->StartTime, std::chrono::seconds(3));
                    sawCard = true;
                }
            };
            Table table(rules, Guid::New(), seed, guests, {}, watch);
            table.Advance(now);  // the person never comes, and a practice player plays the seat
            while (!table.Finished())
                table.Advance(now = std::max(now, table.Due()));
            sum += now - start;
        }
        return sum.count() / kMatches;
    };
    const double usual = averageMinutes({.patience = 0});
    EXPECT_NEAR(usual, 11, 1);
    EXPECT_LT(usual + 0.3, averageMinutes({.patience = 0, .hurry = 1}));
    EXPECT_TRUE(sawTurn && sawCard);
}

TEST(PracticeTable, WhoTalksAloudIsJudgedLikeAPracticePlayerAndNotForSilence) {
    constexpr int kMatches = 300;
    std::map<bool, int> seated, votedOut;  // by whether the talker is one of the vavuz
    for (std::uint64_t seed = 1; seed <= kMatches; ++seed) {
        const int me = int(seed % kSeats);
        auto guests = Sitting::Guests();
        for (auto& guest : guests)
            guest.person = guest.profile.sId == me + 1;
        DateTime now{std::chrono::hours(1)};
        std::vector<Message> heard;
        Table table({}, Guid::New(), seed, guests, {}, [&](int seat, const Message& message) {
            if (seat == me) heard.push_back(message);
        });
        // A person who has a practice player's wits and votes, but gives no sign.
        PracticePlayer person(me, {}, Temper::Of(me + 1), seed, [&](const Message& request) {
            const bool isSign = request.Body<PlayerPingRequest>() || request.Body<PlayerLikeRequest>() ||
                                request.Body<PlayerDisLikeRequest>() || request.Body<PlayerStickerRequest>();
            if (!isSign) table.HandleRequest(me, request);
        });
        table.Advance(now);
        table.Join(me);
        bool isOut = false;
        while (!table.Finished()) {
            table.Advance(now = std::max(now, std::min(table.Due(), person.Due())));
            table.HearSpeech(me);  // counts only in the own turns
            for (auto& message : std::exchange(heard, {})) {
                auto* leaver = message.Body<EliminatedPlayerAnnouncementResponse>();
                isOut |= leaver && leaver->EliminatedPlayerId == me;
                person.HandleMessage(message, now);
            }
            person.Advance(now);
        }
        const bool isVavuz = IsVavuz(table.GetReferee().AllSeats()[std::size_t(me)].role);
        ++seated[isVavuz];
        votedOut[isVavuz] += isOut;
    }
    // Of practice players the city votes out one citizen in four, and every second of the vavuz.
    EXPECT_LT(votedOut[false], seated[false] * 0.4);
    EXPECT_GT(votedOut[true], seated[true] * 0.3);
}

TEST(PracticeTable, NobodyIsShotInTheFirstNightOfTheirFirstMatch) {
    constexpr int kMatches = 60;
    auto countVictims = [](bool isNew) {
        int victims = 0;
        for (int seed = 1; seed <= kMatches; ++seed) {
            auto guests = Sitting::Guests();
            for (auto& guest : guests)
                guest.person = false;
            guests[0].isNew = isNew;
            std::optional<std::vector<int>> shot;
            Table table({.cards = {}}, Guid::New(), std::uint64_t(seed), guests, {}, [&](int, const Message& message) {
                auto* night = message.Body<NightActionResultResponse>();
                if (night && !shot) shot = night->PlayersEliminatedByNightActions;
            });
            DateTime now{std::chrono::hours(1)};
            for (int steps = 0; !shot && steps < 20000; ++steps)
                table.Advance(now = std::max(now, table.Due()));
            EXPECT_TRUE(shot);
            victims += shot && std::ranges::count(*shot, 0);
        }
        return victims;
    };
    EXPECT_GT(countVictims(/*isNew=*/false), 0);
    EXPECT_EQ(countVictims(/*isNew=*/true), 0);
}

TEST(PracticeTable, TellsAgainNothingThatIsOver) {
    Sitting sitting;
    sitting.table.Join(0);
    auto told = [&]<class T>(T) {
        return std::ranges::any_of(sitting.table.Recap(0), [](auto& m) { return m.template Body<T>() != nullptr; });
    };
    ASSERT_TRUE(sitting.Until([&] { return told(DefenseSpeakingTurnResponse()); }));
    EXPECT_TRUE(told(RoleDistributionResponse()) && told(DayAnnouncementResponse()) &&
                told(VoteDefendantIndicatorResponse()));
    EXPECT_FALSE(told(BlindDayPlayerSpeakingResponse()) || told(DayPlayerSpeakingResponse()) ||
                 told(VoteDemandResponse()));
    ASSERT_TRUE(sitting.Until([&] { return told(EliminatedPlayerAnnouncementResponse()); }));
    EXPECT_FALSE(told(DefenseSpeakingTurnResponse()) || told(VoteDefendantIndicatorResponse()) ||
                 told(VoteDemandResponse()));
}

TEST(PracticeTable, AllTalkWhenItIsOverUntilTheDoorCloses) {
    Sitting sitting;
    sitting.table.Join(0);
    sitting.table.Join(1);
    EXPECT_FALSE(sitting.table.HandleRequest(0, JoinToChatRoomRequest()));
    ASSERT_TRUE(sitting.Until([&] { return sitting.table.Finished(); }));
    sitting.table.Advance(sitting.now);
    ASSERT_TRUE(sitting.table.HandleRequest(0, JoinToChatRoomRequest()));
    auto* joined = sitting.Last<JoinedChatResponse>(0)->Body<JoinedChatResponse>();
    SendMessageRequest said;
    said.ChannelId = joined->ChannelId;
    for (auto text : {"", " \n"}) {
        said.Message = text;
        EXPECT_FALSE(sitting.table.HandleRequest(0, said));
    }
    said.Message = "سلام";
    EXPECT_TRUE(sitting.table.HandleRequest(0, said));
    EXPECT_FALSE(sitting.table.HandleRequest(1, said));  // not in the room
    ASSERT_TRUE(sitting.table.HandleRequest(1, JoinToChatRoomRequest()));
    EXPECT_EQ(sitting.Last<JoinedChatResponse>(1)->Body<JoinedChatResponse>()->History.ChatMessages.at(0).Message,
              "سلام");
    EXPECT_TRUE(sitting.Until([&] { return sitting.table.Closed(); }));
    EXPECT_TRUE(sitting.Last<GameEnded>(0));
    EXPECT_GT(std::ranges::count_if(sitting.sent[0], [](auto& m) { return m.template Body<SendMessageResponse>(); }),
              1);
}
