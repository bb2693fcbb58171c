/*
 * Cuts the link in the middle of matches played over real sockets, by UDP and by WebSocket, and
 * checks that the game returns to the match as it stands, or leads home where it must. Step moves
 * a match on by a second and hands over the messages told in it; Cut closes the connections on the
 * server's side, and ComeBack waits for the rebuilt scene. The checks compare Standing values:
 * Shown reads the game's model, Truth asks the server's referee, and Follow builds one from the
 * messages. The derived fixtures make us a player, the game master or a spectator.
 */
#include <gmock/gmock.h>

#include "engine/kernel/enums.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/model/game_model.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result_view.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/live/chat/match_chat_panel_view.h"
#include "match/live/master/game_master_controls.h"
#include "match/live/spectator/spectator_match_entry_service.h"
#include "match/roles/auction/special_challenge_icon_view.h"
#include "match/roles/ties/popup_lottery_of_death_view.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/requests.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "practice/match/match_rooms.h"
#include "test/support/match_test.h"
#include "test/support/practice_server.h"
#include "ui/toasts/toasts.h"

using namespace foundation;

namespace match {
namespace {

/// How a match stands for one of its players.
struct Standing {
    // GameModel::kNobody in Truth while the server has us at no seat.
    int seat = 0;
    RoleType role{};
    std::set<int> out;
    bool night = false;
    int day = 0;  // or the number of the night
    bool finished = false;
    bool operator==(const Standing&) const = default;
};
void PrintTo(const Standing& s, std::ostream* to) {
    *to << "seat " << s.seat << ", " << engine::EnumName(s.role) << (s.night ? ", night " : ", day ") << s.day
        << (s.finished ? ", finished" : "") << ", out: " << testing::PrintToString(s.out);
}

/// A match with all its features on the practice server, over real sockets.
///
/// Nothing here races: the calendar, by which the server leads the match, moves only in Step, and no time passes in the
/// game while something is on the wire.
class LinkedMatch : public test::MatchTest, public testing::WithParamInterface<const char*> {
protected:
    // The order matters: the clock is set first, so what is made later reads the calendar, and the
    // connection service is exchanged at home, outside any match. Connect comes after the sign-up,
    // which gives the access token, and after SetReachable, which gives the addresses.
    LinkedMatch() {
        engine::unixClock = [this] { return calendar; };
        MetaNavigator::NavigateToMeta();
        loop.Run(0.1);
        ServiceLocator::UnRegister<GameServerConnectionService>();
        ServiceLocator::Register(engine::Make<GameServerConnectionServiceImplementation>());
        ServiceLocator::Register(engine::Make<ui::ToastController>());
        ServiceLocator::Find<EventManager>().Register(pongs.get());
        PresenterRegistry::Arrived().Add(pongs.get(), [this](const Message& message) { arrived.push_back(message); });

        const engine::Json own = practice.SignUp();
        ownId = own["id"].Int();
        SetData<AccessToken>(own["credentials"]["access"].String());
        SetData<LiteNetLibConnectionTimeout>(kNever);
        SetReachable(true);
        Connect();
        practice.Do([&] { rooms->ChangeRules({{"speed", 4}, {"seed", kSeed}, {"standing", 0}}); });
    }

    /// The link's last events come after this fixture has ended.
    ~LinkedMatch() override {
        // The constructor's clock reads a member of this fixture. A copy of its last value takes
        // over before that member is gone.
        engine::unixClock = [last = calendar] { return last; };
    }

    void Connect() {
        auto connecting = Link().ConnectAsync();
        Await([&] { return connecting.Done(); });
        Flush();
    }
    /// The server makes a match for us, and the game goes to its scene.
    void MakeOwnMatch(const std::string& type, std::int64_t master = 0) {
        // Set before the match is made, so that Truth asks about this one from the start.
        followed = id;
        practice.Do([&] { rooms->Make(id, type, {{ownId}}, practice.players.People(), master); });
        Await([&] { return world.ActiveScene() == kScene; });
    }
    /// After the end of a match.
    void DealAgain(int seed) {
        // The old scene and its data go before the link is closed, so the closing doesn't look
        // like a cut in a running match. The new id keeps Truth from finding the finished match,
        // and the seed is changed before Make so that it holds for this deal.
        MetaNavigator::NavigateToMeta();
        MatchDataCleaner::CleanMatch();
        loop.Run(1, 0.25);
        auto closing = Link().GetClient().DisconnectAsync();
        Await([&] { return closing.Done(); });
        Connect();
        followed = Guid::New();
        practice.Do([&] {
            rooms->ChangeRules({{"seed", seed}});
            rooms->Make(followed, "simple", {{ownId}}, practice.players.People());
        });
        Await([&] { return world.ActiveScene() == kScene; });
    }

    void SetReachable(bool reachable) {
        const engine::Json how{
            {"force_transport", GetParam()},
            {"udp", "127.0.0.1:" + std::to_string(reachable ? practice.MatchPort() : 9)},
            {"ws_url", reachable ? "ws" + practice.Address().substr(4) + "/match" : "ws://127.0.0.1:1/"},
            {"connect_timeout_ms", reachable ? kNever : 1},
            {"ws_close_after_no_message_ms", kNever}};
        const engine::Json reconnect{{"enabled", true}, {"grace_period_seconds", 30}};
        SetData<GameServerNetworkConfigJson>(engine::Json{{"transport", how}, {"reconnect", reconnect}}.Text());
    }

    /// Waits for the sockets.
    void Await(const std::function<bool()>& done) {
        // Every check first lets the server handle its sockets, then asks the condition, while the
        // game's clock is held. If the condition never comes true, the exception ends the test
        // rather than letting it go on from a wrong state.
        auto served = [&] {
            practice.Do([this] { practice.Matches().Serve(); });  // sooner than it would by itself
            return done();
        };
        if (!RunUntil(served, test::kHoldClock)) throw std::runtime_error("it never came to that");
    }
    /// All that either side has said so far arrives.
    void Flush() {
        // Rests on messages keeping their order: the ping reaches the server after all we sent
        // before it, and its pong reaches us after all the server had said by then.
        const int before = pongs->count;
        Link().Send(Ping());
        Await([&] { return pongs->count > before; });
    }
    void AdvanceServer(int seconds) {
        // The calendar counts milliseconds, so 3 seconds add 3000. With 0 the server acts on what
        // has reached it without any time passing.
        practice.SetTime(calendar += 1000 * seconds);
        practice.Do([this] { rooms->Advance(); });
    }
    /// A second of the match; gives what was told in it.
    std::vector<Message> Step() {
        // What arrived since the last step, for instance while coming back, is dropped here. The
        // first Flush brings our requests to the server before its second passes, the second one
        // fetches what came of it, and then the game gets a second to show it. The result is a
        // copy, so a caller may cut the link while going through it, though new messages are
        // stored meanwhile.
        arrived.clear();
        Flush();
        AdvanceServer(1);
        Flush();
        loop.Run(1, 0.25);
        return arrived;
    }
    template <class T> void PlayUntil() {
        // The messages are looked through before the end is checked, so a message told in the last
        // second still counts.
        while (std::ranges::none_of(Step(), [](auto& message) { return message.template Body<T>() != nullptr; }))
            if (Truth().finished) throw std::runtime_error("the match is over");
    }

    void Cut() {
        // Remembers the present scene by a reference that becomes empty when the scene is
        // destroyed. Waiting for the reconnection to begin keeps ComeBack from taking the state
        // before the cut for the one after it. The second condition covers a scene that is gone
        // before the reconnection was seen.
        scene = &Root();
        practice.Do([this] { rooms->CloseConnections(); });
        Await([&] { return InMatchReconnect::IsInProgress() || !scene; });
    }
    /// Until the scene has begun anew and was told how the match stands.
    void ComeBack() {
        // Both are needed: the old scene must be gone and the reconnection over, or SitDown would
        // run in a scene about to be replaced.
        Await([&] { return !scene && !InMatchReconnect::IsInProgress(); });
        ASSERT_EQ(world.ActiveScene(), kScene);
        SitDown();
    }
    // The frames let the game send its joining, the Flush brings it to the server,
    // AdvanceServer(0) has it dealt with, and the last Flush fetches the answer. The game runs 4.5
    // seconds here, but the calendar stands still, so coming back costs the match no time.
    void SitDown() {
        Flush();
        loop.Run(2.5, 0.1);  // it joins, and builds a few features in each frame
        Flush();
        AdvanceServer(0);
        Flush();
        loop.Run(2, 0.1);
    }

    // Needs a scene whose match objects are built, so it is called after SitDown.
    Standing Shown() {
        auto& model = *MatchObjects::TryFind<GameModel>();
        return {model.MyLogicalId,       model.MyRole,
                model.EliminatedPlayers, model.DayTimeSection == DayTimeSection::Night,
                model.SectionNumber,     MatchObjects::TryFind<ResultScreen>()->HasStartedFinishFlow()};
    }
    /// As the referee has it by day.
    Standing Truth() {
        // Runs inside practice.Do, as the other reads of the server's state do. The night is left
        // false, so the result equals Shown only by day. A master has no role here, and the table
        // is asked for that seat only if it is large enough to have one.
        return practice.Do([this] {
            auto& table = *rooms->Find(followed.Text());
            auto& referee = table.GetReferee();
            Standing truth{.seat = GameModel::kNobody, .day = referee.Day(), .finished = table.Finished()};
            for (int seat = 0; seat < practice::kSeats; ++seat) {
                auto& player = referee.AllSeats()[std::size_t(seat)];
                if (table.Here(seat)) {
                    truth.seat = seat;
                    truth.role = player.role;
                }
                if (!player.lives) truth.out.insert(seat);
            }
            if (table.Size() > practice::kMaster && table.Here(practice::kMaster)) truth.seat = practice::kMaster;
            return truth;
        });
    }
    /// The style of the auction's icon and the seat on its badge; empty without an icon.
    std::string ShownAuction() {
        auto* icon = world.Find<SpecialChallengeIconView>();
        if (!icon) return "";
        auto& badge = *icon->GetNode().Named("SeatBadgeText");
        // While the badge is hidden only the style is given, as in "badge.gold"; otherwise the
        // seat's number follows directly.
        return icon->GetNode().Named("IconImage")->Find<engine::Panel>()->style +
               (badge.Active() ? badge.Find<engine::Label>()->Text() : "");
    }
    /// Keeps a standing by what is told as it happens.
    void Follow(Standing& standing, const Message& message) {
        if (auto* dealt = message.Body<RoleDistributionResponse>()) standing.role = dealt->Role;
        if (message.Body<IntroNightAnnouncementResponse>() || message.Body<NightAnnouncementResponse>())
            standing.night = true;
        if (auto* day = message.Body<DayAnnouncementResponse>()) {
            standing.night = false;
            standing.day = day->Day;
        }
        // Whichever message tells of an elimination, the whole list is taken from the referee.
        // That is right as long as Follow runs before the server's time moves on.
        if (message.Body<EliminatedPlayerAnnouncementResponse>() || message.Body<NightEliminationResponse>() ||
            message.Body<GameMasterInstantEliminationResponse>() || message.Body<GameMasterNightEliminationResponse>())
            standing.out = Truth().out;
        if (message.Body<FinishGameResponse>()) standing.finished = true;
    }
    bool IsCovered() { return world.Find<LoadingOverlayView>() || world.Find<ui::Popup_Loading>(); }
    GameServerConnectionService& Link() { return ServiceLocator::Find<GameServerConnectionService>(); }

    struct Pongs final : engine::Object, EventListener {
        // Other events add 0.
        void OnEvent(const GameEvent& event, engine::Object*) override { count += bool(event.As<PongReceivedEvent>()); }
        int count = 0;
    };
    static constexpr int kSeed = 3;
    static constexpr int kNever = 600'000;  // milliseconds
    // Initialised before the constructor puts this calendar in the clock's place, so it doesn't
    // read itself.
    std::int64_t calendar = engine::UnixMillis();
    test::ListeningServer practice;
    /// Takes the server's lines over from the match-maker's rooms, which a test can't reach.
    practice::MatchRooms* rooms = practice.Do([this] {
        // The raw pointer holds only while the server keeps the object, which is why it is handed
        // to Keep. The initializer needs practice, which must stay declared above it.
        auto made = std::make_shared<practice::MatchRooms>(practice);
        practice.Keep(made);
        return made.get();
    });
    engine::Own<Pongs> pongs = engine::Make<Pongs>();
    // Filled by the constructor's listener and emptied at the start of each Step.
    std::vector<Message> arrived;
    std::int64_t ownId = 0;
    engine::Ref<engine::Node> scene;  // in which the link was cut
    Guid followed;                    // the match of which Truth tells
};

const auto kTransports = testing::Values("udp", "ws");
std::string TransportName(const testing::TestParamInfo<const char*>& transport) { return transport.param; }

// The scene is loaded but nobody has joined yet. Tests call SitDown themselves, so that one of
// them can cut the link before it.
struct CutLink : LinkedMatch {
    CutLink() { MakeOwnMatch("simple"); }
};
INSTANTIATE_TEST_SUITE_P(Over, CutLink, kTransports, TransportName);

TEST_P(CutLink, InEveryPhaseThePlayerComesBackToTheMatchAsItStands) {
    // Keyed by the message with which a phase is taken to be reached; the names serve the traces
    // and the pictures.
    std::map<const WireType*, std::string> phases{
        {&WireTypeOf<RoleDistributionResponse>(), "dealing"},
        {&WireTypeOf<BlindDayPlayerSpeakingResponse>(), "blind_day"},
        {&WireTypeOf<IntroNightVisiblePlayersResponse>(), "introduction_night"},
        {&WireTypeOf<DayPlayerSpeakingResponse>(), "speaking"},
        {&WireTypeOf<VoteDemandResponse>(), "votes"},
        {&WireTypeOf<DefenseSpeakingTurnResponse>(), "defence"},
        {&WireTypeOf<MidDayMayorDecisionMakingAnnouncementResponse>(), "mayor"},
        {&WireTypeOf<EliminatedPlayerAnnouncementResponse>(), "farewell"},
        {&WireTypeOf<NightAnnouncementResponse>(), "night"},
        {&WireTypeOf<NightActionResultResponse>(), "report"},
        {&WireTypeOf<NightEliminationResponse>(), "morning"}};
    Standing expected;  // by what was told as it happened
    // Expected is captured by reference, so each cut compares with all that has been followed up
    // to then.
    auto cutIn = [&](const std::string& phase) {
        SCOPED_TRACE(phase);
        Cut();
        ComeBack();
        EXPECT_EQ(Shown(), expected);
        EXPECT_EQ(Truth().seat, expected.seat) << "the server has the player back";
        EXPECT_FALSE(IsCovered());
        Picture(std::string("back_") + GetParam() + "_" + phase);
    };

    SitDown();
    // Asked once: Follow doesn't touch the seat, so every later comparison also checks that it is
    // the same one.
    expected.seat = Truth().seat;
    cutIn("seating");
    while (!expected.finished) {
        std::vector<std::string> reached;
        // The cuts wait until the whole second has been followed. If an elimination and the night
        // come together, expected has both before the first cut; the game has heard both as well.
        for (auto& message : Step()) {
            Follow(expected, message);
            // extract takes the entry out, so each phase is cut once, and what remains at the end
            // was never reached.
            if (auto phase = phases.extract(message.kind.type)) reached.push_back(phase.mapped());
        }
        // After the finish no such cut is made, because the scene isn't rebuilt then; that case
        // follows below.
        for (auto& phase : reached)
            if (!expected.finished) cutIn(phase);
    }
    for (auto& [message, phase] : phases)
        ADD_FAILURE() << "this match had no " << phase << "; take another seed";

    // At the result the scene stays, and the talk goes on.
    loop.Run(15, 0.1);
    Tap("دیدن نتیجه");
    loop.Run(2, 0.1);
    Tap("TalkButton");
    Await([&] { return world.Find<MatchChatPanelView>(); });
    // Cut would wait for a reconnection in progress or a lost scene, but here the scene stays and
    // another flag tells of the return.
    scene = &Root();
    practice.Do([this] { rooms->CloseConnections(); });
    // First the start, then the end: waiting for the end alone could succeed before the loss was
    // even noticed.
    Await([&] { return InMatchReconnect::IsReturningToTalk(); });
    Await([&] { return !InMatchReconnect::IsReturningToTalk(); });
    Flush();
    EXPECT_EQ(Truth().seat, expected.seat) << "the server has the player back";
    EXPECT_EQ(Shown(), expected);
    // Still the same scene, since the reference would be empty had it been rebuilt. The message
    // sent next shows that the new link carries the talk.
    ASSERT_TRUE(scene);
    world.Find<MatchChatPanelView>()->GetNode().Named("InputField")->Find<engine::TextInput>()->Set("برگشتم");
    Tap("SendButton");
    Flush();
    EXPECT_TRUE(Shows("برگشتم"));
    Picture(std::string("back_") + GetParam() + "_end");
}

TEST_P(CutLink, InAnAuctionThePlayerKeepsTheBidAndPaysForItOnce) {
    auto coinsOnServer = [&] { return practice.Do([&] { return int(practice.players.Amount(ownId, "coin")); }); };
    const int coins = coinsOnServer();
    auto& wallet = ServiceLocator::Register(engine::Make<inventory::InventoryWalletContainer>());
    // The game's wallet starts with the server's sum, so any later difference comes from the
    // auction.
    wallet.InitializeCurrencies({{1, "coin", coins}});
    auto cutAndExpect = [&](const std::string& auction) {
        Cut();
        ComeBack();
        EXPECT_EQ(ShownAuction(), auction);
        EXPECT_EQ(wallet.AmountOf("coin"), coinsOnServer()) << auction;
    };
    SitDown();
    PlayUntil<SpecialChallengeAuctionOpenedResponse>();
    cutAndExpect("badge.gold");

    Tap("AuctionButton");
    Tap("BuyButton");
    Flush();
    // Taken from the server's books, so the test doesn't depend on what a bid costs.
    const int price = coins - coinsOnServer();
    EXPECT_GT(price, 0);
    // With 100 coins and a price of 30, the server has 70 and the wallet is 30 above its sum.
    // Coming back must set it to 70 without charging again.
    wallet.Deposit("coin", price);  // as if the charge had been lost with the link
    int owner = Truth().seat;
    // No second of the match has passed since the purchase, so nobody else can have outbid us yet.
    cutAndExpect("badge.violet" + SeatNumber(owner));
    EXPECT_EQ(coinsOnServer(), coins - price);

    for (bool isWon = false; !isWon;) {
        ASSERT_FALSE(Truth().finished);
        for (auto& message : Step()) {
            // Others may bid until the auction is won, so the owner is whoever made the last
            // accepted bid.
            if (auto* bid = message.Body<SpecialChallengeBidAcceptedResponse>()) owner = bid->newOwnerPlayerId;
            isWon |= message.Body<SpecialChallengeAuctionWonResponse>() != nullptr;
        }
    }
    cutAndExpect("badge.green" + SeatNumber(owner));
    // With the same numbers, the winner has 70 left, while somebody outbid has 100 again.
    EXPECT_EQ(coinsOnServer(), owner == Truth().seat ? coins - price : coins) << "who is outbid is refunded";
    PlayUntil<SpecialChallengeAuctionEndedResponse>();
    cutAndExpect("");
}

TEST_P(CutLink, InCardsChaosAndTheLotteryThePlayerComesBack) {
    // Hides the match's own Phase inside this test. Where no check is given, isShownAgain is true
    // and the Standing has to suffice.
    struct Phase {
        std::string name;
        std::function<bool()> isShownAgain = [] { return true; };
    };
    std::map<const WireType*, Phase> phases{
        {&WireTypeOf<LastMoveCardAnnouncement>(), {"card_dealing"}},
        {&WireTypeOf<LastMoveCardSelectionResultResponse>(), {"card_reveal"}},
        {&WireTypeOf<RandomExitAnnouncementResponse>(),
         {"lottery", [&] { return world.Find<Popup_LotteryOfDeathView>() && Shows("قرعه می‌کشیم"); }}},
        {&WireTypeOf<ChaosStartedAnnouncementResponse>(), {"chaos", [&] { return Shows("همه با هم حرف بزنید"); }}},
        {&WireTypeOf<ChaosHandshakeSelectResponse>(), {"handshake"}}};

    // One match after another, until each has occurred. Only about one in twenty has a lottery.
    constexpr int kSeedWithLottery = 21, kLastSeed = 150;
    // Seed 3 comes first, then max(4, 21) = 21, and from there 22, 23 and so on up to 150. The
    // loop stops as soon as every phase has occurred.
    for (int seed = kSeed; seed <= kLastSeed && !phases.empty(); seed = std::max(seed + 1, kSeedWithLottery)) {
        // The fixture has already made the match for the first seed.
        if (seed != kSeed) DealAgain(seed);
        SitDown();
        while (!phases.empty() && !Truth().finished)
            for (auto& message : Step()) {
                // The extracted node owns the name and the check, so phase stays valid though the
                // map no longer has it.
                const auto reached = phases.extract(message.kind.type);
                if (!reached) continue;
                const Phase& phase = reached.mapped();
                SCOPED_TRACE(fmt::format("{}, seed {}", phase.name, seed));
                Cut();
                ComeBack();
                // Truth can be asked in the middle of a step's messages, because neither Cut nor
                // ComeBack moves the server's time.
                EXPECT_EQ(Shown(), Truth());
                EXPECT_FALSE(IsCovered());
                EXPECT_TRUE(phase.isShownAgain());
            }
    }
    for (auto& [message, phase] : phases)
        ADD_FAILURE() << "no match had a " << phase.name;
}

TEST_P(CutLink, BeforeThePlayerHasJoinedTheMatchStillBegins) {
    // SitDown is left out on purpose: the link breaks before the game has joined, and the first
    // joining happens in the rebuilt scene.
    Cut();
    ComeBack();
    PlayUntil<RoleDistributionResponse>();
    EXPECT_EQ(Shown(), Truth());
    EXPECT_FALSE(IsCovered());
}

TEST_P(CutLink, WhoWasAwayForLongLearnsWhatHasHappened) {
    SitDown();
    PlayUntil<DayPlayerSpeakingResponse>();
    SetReachable(false);
    Cut();
    // The server must have noticed the loss, or the days that follow would pass with the player
    // still at the table.
    Await([&] { return Truth().seat == GameModel::kNobody; });
    Picture("reconnecting");
    // Only the server moves; the game runs no frames and learns nothing. The inner loop plays a
    // day to its end, and only then is the list looked at: somebody voted out on day 1 ends the
    // loop when day 2 begins.
    for (int day = 1; Truth().out.empty(); ++day)  // until a day begins without somebody
        while (Truth().day == day && !Truth().finished)
            AdvanceServer(1);

    SetReachable(true);
    // The frames let the wait between attempts pass, while Await holds the clock until an attempt
    // has ended. Failed attempts thus use up none of the game's time.
    while (scene && !InMatchReconnect::IsReloadingScene()) {  // the next attempt comes after a wait, and takes no time
        loop.Frame(0.25);
        Await([&] { return !Link().GetClient().IsConnecting(); });
    }
    ComeBack();
    EXPECT_EQ(Shown(), Truth());
    Picture(std::string("back_") + GetParam() + "_next_day");
}

TEST_P(CutLink, AServerThatStaysAwayLeadsHomeAndThePlayerIsToldWhy) {
    SitDown();
    PlayUntil<RoleDistributionResponse>();
    SetReachable(false);
    Cut();
    const double lost = loop.real.now;
    EXPECT_TRUE(Shows("در حال اتصال مجدد"));
    while (world.ActiveScene() != "Meta") {
        // Keeps a game that never gives up from running this loop forever.
        ASSERT_LT(loop.real.now - lost, 120);
        loop.Frame(0.25);
        Await([&] { return !Link().GetClient().IsConnecting(); });
    }
    // The grace period is set to 30 seconds in SetReachable; 25 leaves some room below it.
    EXPECT_GE(loop.real.now - lost, 25) << "the server keeps the seat for so long";
    // The notice is looked for after this event, which the test raises itself.
    Raise(MetaSceneWasLoaded());
    EXPECT_TRUE(Shows("ارتباطت با بازی قطع شد"));
    EXPECT_FALSE(IsCovered());
    EXPECT_EQ(Data<RiziMatchId>(), id.Text()) << "the way back from home stays open";
}

struct GameMastersCutLink : LinkedMatch {
    GameMastersCutLink() { MakeOwnMatch("server_authoritative_god", ownId); }

    // In the same form as the model's PlayersRoles, seat to role, so that the two can be compared
    // directly.
    std::map<int, RoleType> Roles() {
        return practice.Do([this] {
            std::map<int, RoleType> roles;
            for (int seat = 0; seat < practice::kSeats; ++seat)
                roles[seat] = rooms->Find(id.Text())->GetReferee().AllSeats()[std::size_t(seat)].role;
            return roles;
        });
    }
    // The role must have been dealt to somebody. If several have it, the lowest seat is given, as
    // the map is sorted by seat.
    int SeatWith(RoleType role) {
        const auto roles = Roles();
        return std::ranges::find_if(roles, [&](auto& seat) { return seat.second == role; })->first;
    }
    // Without the panel's view the answer is no, so a panel that didn't come back fails the
    // comparison when acting is allowed.
    bool MayAct() {
        auto* kick = world.Find<KickAbilityView>();
        return kick && kick->GetNode().FindBelow<engine::Button>()->interactable;
    }
};
INSTANTIATE_TEST_SUITE_P(Over, GameMastersCutLink, kTransports, TransportName);

TEST_P(GameMastersCutLink, AfterEachKindOfMessageTheRolesAndThePanelAreBack) {
    SitDown();
    // The role stays at its default unless Follow hears of one being dealt to us.
    Standing expected{.seat = practice::kMaster};
    std::set<std::string> told;
    bool mayAct = false, acted = false;
    while (!expected.finished && !HasFailure()) {
        std::string news;
        for (auto& message : Step()) {
            Follow(expected, message);
            if (message.Body<GameMasterActionPermissionGrantedResponse>()) mayAct = true;
            if (message.Body<GameMasterActionsPermissionRevokeResponse>()) mayAct = false;
            // Several new kinds in one second lead to a single cut, named after the last of them.
            // A kind already told leads to none, which limits the number of cuts.
            if (told.emplace(message.kind.type->shortName).second) news = message.kind.type->shortName;
        }
        if (!news.empty() && !expected.finished) {
            SCOPED_TRACE(news);
            Cut();
            ComeBack();
            EXPECT_EQ(Shown(), expected);
            EXPECT_EQ(Truth().seat, practice::kMaster) << "the server has the game master back";
            EXPECT_EQ(MayAct(), mayAct);
            EXPECT_FALSE(IsCovered());
            // Before the master has been told the roles, the model can't be expected to have them.
            if (told.contains("GameMasterPlayerRoleBinding")) {
                EXPECT_EQ(MatchObjects::TryFind<GameModel>()->PlayersRoles, Roles());
            }
            Picture(std::string("master_back_") + GetParam() + "_" + news);
        }
        // While acting isn't allowed, exchange isn't reached and acted stays false. The first time
        // it is allowed, exchange gives false and the requests go out; after that it gives true
        // and they aren't sent again.
        if (!mayAct || std::exchange(acted, true)) continue;
        Link().SendRequest(GameMasterReserveChallengeSpeakingRequest());
        Link().SendAsBaseRequest(GameMasterNightEliminationRequest{{.Target = SeatWith(RoleType::CitizenRoleType)}});
        Link().SendAsBaseRequest(
            GameMasterInstantEliminationRequest{{.Target = SeatWith(RoleType::NormalVavuzRoleType)}});
    }
    // The answers to the three requests must have come, or the loop wouldn't have tried a cut
    // after them.
    EXPECT_THAT(told,
                testing::IsSupersetOf({"GameMasterChallengeSpeakingResponse", "GameMasterInstantEliminationResponse",
                                       "GameMasterNightEliminationResponse", "NightAnnouncementResponse"}));
}

/// Another person's match, which goes on without them.
struct SpectatorsCutLink : LinkedMatch {
    struct Reconnection final : engine::Object, GameServerSocketReconnectionService {
        engine::Task<> Reconnect() override { co_await link.ConnectAsync(); }
        bool IsSocketConnected() override { return link.GetClient().IsConnected(); }
        GameServerConnectionService& link = ServiceLocator::Find<GameServerConnectionService>();
    };
    SpectatorsCutLink() {
        ServiceLocator::Register(engine::Make<Reconnection>());
        SetData<IsServerAuthoritativeSpectatorAvailable>(true);
        // A fresh id leaves the fixture's own one free for the match that MakeOwnMatch makes
        // later.
        followed = Guid::New();
        const auto other = practice.SignUp("other")["id"].Int();
        // The changed patience is meant for this match alone, so the default is put back in the
        // same call, before another match can be made.
        practice.Do([&] {
            rooms->ChangeRules({{"patience", 0}});
            rooms->Make(followed, "server_authoritative", {{other}}, practice.players.People());
            rooms->ChangeRules({{"patience", practice::MatchRules().patience}});
        });
        AdvanceServer(0);
    }
    // The entry object is held here until its task is done. The wait goes through Await, so the
    // server answers while the game's time stands still.
    void Watch() {
        const auto entry = engine::Make<SpectatorMatchEntryService>();
        auto entering = entry->EnterAsync(followed);
        Await([&] { return entering.Done(); });
        ASSERT_EQ(world.ActiveScene(), kScene);
        SitDown();
    }
    /// A spectator is not reconnected in place.
    void CutAndGoHome() {
        Cut();
        // The server must have let the spectator go as well, or the old seat could pass for the
        // new one after the next Watch.
        Await([&] { return world.ActiveScene() == "Meta" && !IsWatching(); });
    }
    bool IsWatching() {
        return practice.Do([this] { return rooms->SeatOf(followed.Text(), ownId).has_value(); });
    }
};
INSTANTIATE_TEST_SUITE_P(Over, SpectatorsCutLink, kTransports, TransportName);

TEST_P(SpectatorsCutLink, LeadsHomeFromWhereTheMatchIsFoundAsItStands) {
    Watch();
    // A spectator comes to a match that others began, so the first picture is taken from the game,
    // and Follow carries it on from there.
    Standing expected = Shown();
    std::set<const WireType*> told;
    while (!HasFailure()) {
        std::string news;
        for (auto& message : Step()) {
            Follow(expected, message);
            if (told.insert(message.kind.type).second) news = message.kind.type->shortName;
        }
        // Checked after the messages were followed, so expected is complete, and before the cut,
        // since a finished match can't be watched again.
        if (Truth().finished) break;
        if (news.empty()) continue;
        SCOPED_TRACE(news);
        CutAndGoHome();
        Watch();
        EXPECT_TRUE(IsWatching());
        EXPECT_EQ(Shown(), expected);
        EXPECT_FALSE(IsCovered());
        if (news == "MidDayEliminationVotingResponse") {
            EXPECT_FALSE(Shows("شهر بیدار شد")) << "the table still shows the morning";
        }
        Picture(std::string("spectator_back_") + GetParam() + "_" + news);
    }
    // Otherwise the comparisons above would have held for empty lists of the eliminated alone.
    EXPECT_FALSE(expected.out.empty());
}

TEST_P(SpectatorsCutLink, IsToldAtHomeAndTheNextMatchIsPlayedNotWatched) {
    Watch();
    CutAndGoHome();
    EXPECT_TRUE(FlagsHolder::Get().MustOpenReduvOdOnMeta) << "the list, to watch on";
    Raise(MetaSceneWasLoaded());
    loop.Run(1);
    EXPECT_TRUE(Shows("ارتباطت با بازی قطع شد"));

    // A cut leaves a spectator without a link, so it has to be opened again before the server can
    // call us to a match. MakeOwnMatch also turns Truth to the new one.
    Connect();
    MakeOwnMatch("simple");
    SitDown();
    PlayUntil<RoleDistributionResponse>();
    EXPECT_EQ(Shown(), Truth());
}

}  // namespace
}  // namespace match
