#include "engine/kernel/census.h"
#include "engine/kernel/resources.h"
#include "foundation/settings/flags_holder.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/model/game_model.h"
#include "match/flow/phases/current_phase.h"
#include "match/live/spectator/spectator_remote_config_cache.h"
#include "match/live/vip/reduv_od_vip_ports.h"
#include "match/seats/reactions/pings.h"
#include "match/transport/contract/spectators.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "practice/match/table.h"
#include "test/match/occasional_features.h"
#include "test/support/match_test.h"
#include "test/support/reactions.h"

namespace match {
namespace {

using foundation::FlagsHolder;
using matchside::ReduvOdVipRemoteConfigCache;

struct Spectating : test::MatchTest {
    void EnterAsSpectator() {
        foundation::SetData<foundation::RiziMatchId>(id.Text());
        foundation::SetData<foundation::ClientGuid>(Guid().Text());
        foundation::SetData<foundation::IsServerAuthoritativeSpectator>(true);
        SpectatorErrorExit::Reset();
        server->sent.clear();
        EnterMatch();
    }
    SpectatorStartGameResponse Snapshot(int gameMaster = GameModel::kNobody) const {
        const auto start = StartMessage();
        return {.spectatorId = 1000,
                .allPlayerLogicalIds = start.allPlayerLogicalIds,
                .profiles = start.profiles,
                .gameMasterLogicalId = gameMaster};
    }
    const GameModel& Model() const { return *MatchObjects::TryFind<GameModel>(); }
    bool GoesHomeToTheList() const {
        return world.ActiveScene() == "Meta" && !SpectatorReadOnlyGuard::IsSpectatorSession() &&
               std::exchange(FlagsHolder::Get().MustOpenReduvOdOnMeta, false);
    }
};

TEST_F(Spectating, TheSnapshotBuildsTheTableFromTheFirstPlayersPlace) {
    for (auto [gameMaster, place] : {std::pair(GameModel::kNobody, 0), {0, 1}}) {
        EnterAsSpectator();
        Tell(Snapshot(gameMaster));
        loop.Run(10);
        EXPECT_TRUE(Model().IsSpectator);
        EXPECT_EQ(Model().MyLogicalId, place);
        EXPECT_EQ(Model().GameMasterId, gameMaster);
        EXPECT_EQ(Model().MyRole, RoleType::None);
        EXPECT_TRUE(Shows("کاوه"));
        EXPECT_FALSE(Shows("تماشای بازی"));
    }
    Tap("LeaveButton");
    ASSERT_EQ(Sent<LeaveSpectatorFromRoomRequest>().size(), 1u);
    EXPECT_EQ(Sent<LeaveSpectatorFromRoomRequest>()[0].matchId, id);
    EXPECT_TRUE(GoesHomeToTheList());
}

TEST_F(Spectating, EachFailureHasItsOwnTextAndOnlyTheFirstIsShown) {
    ReduvOdVipRemoteConfigCache::SetRawJson(R"({"texts": {
        "spectator_join_error_LimitReached": "full", "spectator_join_error_9": "nine", "spectator_join_error_Failed": "",
        "spectator_join_error_timeout": "late", "spectator_join_error_network": "offline"}})");
    auto refuse = [&](int reason) {
        return [=, this] { Tell(CannotJoinAsSpectatorResponse{.reason = CannotJoinAsSpectatorReason(reason)}); };
    };
    const std::pair<std::string, std::function<void()>> cases[]{
        {"full", refuse(3)},
        {"nine", refuse(9)},
        {"ممکن نشد", refuse(0)},
        {"late", [&] { Tell(SpectatorStartGameResponse()); }},  // without players
        {"offline", {}}};
    for (auto& [text, fail] : cases) {
        SCOPED_TRACE(text);
        server->connected = bool(fail);
        EnterAsSpectator();
        if (fail) fail();
        loop.Run(10);
        EXPECT_TRUE(Shows(text));
        EXPECT_EQ(Shows("late"), text == "late");
        Tap("بازگشت");
        EXPECT_TRUE(GoesHomeToTheList());
    }
}

TEST_F(Spectating, TheConfigurationFallsBack) {
    for (auto [json, available, timeout] : {std::tuple("", false, 7),
                                            {"{oops", false, 7},
                                            {R"({"spectator_available": true, "join_timeout_seconds": 0})", true, 7},
                                            {R"({"join_timeout_seconds": 12})", false, 12}}) {
        SpectatorRemoteConfigCache::SetRawJson(json);
        EXPECT_EQ(SpectatorRemoteConfigCache::IsAvailable(), available) << json;
        EXPECT_EQ(SpectatorRemoteConfigCache::GetJoinTimeoutSeconds(), timeout) << json;
    }
}

TEST_F(Spectating, TheEndStopsATurnThatStillWaitsForItsCue) {
    EnterAsSpectator();
    Tell(Snapshot());
    Tell(DayPlayerSpeakingResponse{.PlayerTurnDto = Turn(2)});
    const auto phase = MatchObjects::TryFind<CurrentPhase>()->Number();
    Tell(SpectatorFinishGameResponse{.side = WinnerSide::Citizen});
    EXPECT_FALSE(MatchObjects::TryFind<CurrentPhase>()->Lasts(phase));
}

/// Whole matches by the real rules, seen from a spectator who comes at some time in their course.
struct WatchedMatches : Spectating {
    void Deal(std::uint64_t seed, bool withGameMaster) {
        const auto file = engine::Json::Parse(engine::Resources::Text("practice/match.json"));
        std::vector<practice::Table::Guest> guests;
        for (auto& profile : StartMessage().profiles)
            guests.push_back({profile});
        if (withGameMaster) guests.push_back({{.name = "ناظر", .avatarId = "12", .sId = 200}});
        told.clear();
        table.emplace(engine::FromJson<practice::MatchRules>(file["rules"]), id, seed, guests,
                      engine::FromJson<practice::Lines>(file["lines"]), [this](int seat, const Message& message) {
                          if (seat == practice::Referee::kWatchers) told.push_back(message);
                      });
    }
    void Join() {
        EnterAsSpectator();
        told = table->Recap(practice::Referee::kWatchers);
    }
    void WatchFor(double seconds) {
        const auto end = In(seconds);
        for (; Now() < end && !table->Finished(); loop.Run(0.1, 0.1)) {
            table->Advance(Now());
            for (auto& message : std::exchange(told, {})) {
                if (!PresenterRegistry::IsHeard(message.kind)) unheard.insert(message.kind.Name());
                features.Note(message);
                PresenterRegistry::InvokePresenters(
                    RpcProtocolV2_0::UnpackMessage(RpcProtocolV2_0::PackMessage(message)));
            }
        }
    }
    std::set<int> Out() const {
        std::set<int> out;
        for (int seat = 0; seat < practice::kSeats; ++seat)
            if (!table->GetReferee().AllSeats()[std::size_t(seat)].lives) out.insert(seat);
        return out;
    }

    std::optional<practice::Table> table;
    std::vector<Message> told;
    std::set<std::string> unheard;
    test::OccasionalFeatures features;
};

TEST_F(WatchedMatches, AreHeardWholeFromAnyMomentAndLeaveNothingBehind) {
    constexpr int kMatches = 8;
    test::SwitchReactionsOn();
    std::optional<std::size_t> atHome;
    for (int seed = 1; seed <= kMatches || !features.Missing().empty(); ++seed) {
        ASSERT_LE(seed, features.kMostMatches) << "no match had " << testing::PrintToString(features.Missing());
        SCOPED_TRACE("seed " + std::to_string(seed));
        Deal(std::uint64_t(seed), seed % 2 == 1);
        table->Advance(Now());
        Join();
        WatchFor(seed * 37);
        if (!table->Finished()) Join();  // as after a lost link
        WatchFor(3600);
        ASSERT_TRUE(table->Finished());
        ASSERT_TRUE(test::RunUntil([&] { return Has("بازگشت به خانه"); }, 60, 0.1));
        EXPECT_EQ(Model().EliminatedPlayers, Out());
        EXPECT_EQ(server->sent.size(), 1u);  // the join
        Tap("بازگشت به خانه");
        EXPECT_TRUE(GoesHomeToTheList());

        loop.Run(5, 0.1);
        EXPECT_EQ(engine::LivingObjects(), atHome.value_or(engine::LivingObjects()));
        atHome = engine::LivingObjects();
    }
    EXPECT_EQ(unheard, std::set<std::string>());
}

struct VipTagging : Spectating {
    struct MatchTypes final : engine::Object, ReduvOdVipFeatureFlag {
        bool IsEnabled(const std::string&) override { return tvAvailable; }
        bool tvAvailable = true;
    };
    void Start(bool mayBeTagged = true) {
        auto start = StartMessage();
        start.reduvOdAvailable = mayBeTagged;
        TellAgain(start);
        Settle(1.5);
    }
    static constexpr auto kOffer = "بازی رو ویژه کن";
    MatchTypes& types = foundation::ServiceLocator::Register(engine::Make<MatchTypes>());
};

TEST_F(VipTagging, IsOfferedOnlyWhereMatchAndTypeAllowIt) {
    for (auto [match, type] : {std::pair(true, true), {false, true}, {true, false}}) {
        types.tvAvailable = type;
        Start(match);
        EXPECT_EQ(Shows(kOffer), match && type);
    }
}

TEST_F(VipTagging, TheOfferCoversNoPingOfTheUpperSeats) {
    test::SwitchReactionsOn();
    Start();
    const engine::Area offer = Root().Named("CtaRoot")->rect.WorldBounds();
    for (const PingType type : {PingType::Accuse, PingType::Vindicate}) {
        Tell(PlayerPingResponse{.PlayerId = 0, .ReceiverId = 5, .PingType = type});
        Settle();
        const auto& pings = world.Find<PingingIndicatorView>()->GetNode();
        EXPECT_FALSE(offer.Overlaps(pings.Children().back()->At("Badge/Background").rect.WorldBounds()));
    }
}

TEST_F(VipTagging, AsksOnceAndCanBeTriedAgainAfterARefusal) {
    Start();
    Tap("CtaRoot");
    Tap("ConfirmButton");
    Tap("ConfirmButton");
    ASSERT_EQ(Sent<MakeMatchVipRequest>().size(), 1u);
    Tell(CannotTagMatchAsVipResponse{.reason = CannotTagMatchAsVipReason::InsufficientWallet});
    Settle();
    EXPECT_TRUE(Shows("موجودی شما کافی نیست."));
    Tap("ConfirmButton");
    EXPECT_EQ(Sent<MakeMatchVipRequest>().size(), 2u);

    Tell(MatchTaggedAsVipResponse{.taggedByPlayerId = 0});
    Settle();
    EXPECT_TRUE(Shows("شما این بازی رو"));
    EXPECT_FALSE(Has("ConfirmButton"));
    Start();
    EXPECT_FALSE(Shows(kOffer));
}

TEST_F(VipTagging, NamesTheTaggerToOthersButNotInAReplay) {
    ReduvOdVipRemoteConfigCache::SetRawJson(R"({"texts": {"notify_others_tagged": "{0}/{player_name}"}})");
    Start();
    TellAgain(MatchTaggedAsVipResponse{.taggedByPlayerId = 2});
    Settle();
    EXPECT_FALSE(Shows("۳/کاوه") || Shows(kOffer));
    Tell(MatchTaggedAsVipResponse{.taggedByPlayerId = 2});
    Settle();
    EXPECT_TRUE(Shows("۳/کاوه"));
}

TEST_F(VipTagging, TheCountGetsItsTurnHoweverOftenItChanges) {
    Start();
    for (int count = 1; count <= 6; ++count) {
        Tell(SpectatorPresenceResponse{.presentSpectatorCount = count});
        loop.Run(1);
    }
    EXPECT_TRUE(Shows("۶ تماشاگر"));
    EXPECT_FALSE(Shows(kOffer));
    loop.Run(21);
    EXPECT_TRUE(Shows(kOffer));
    EXPECT_FALSE(Shows("۶ تماشاگر"));
}

}  // namespace
}  // namespace match
