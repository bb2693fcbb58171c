/*
 * Lets a developer act out the auction by hand. Buttons build the auction's responses and hand
 * them to DevTool, which plays them as live messages or replays them as after a rejoin, depending
 * on one switch. The current price and the last owner are kept between clicks, so successive bids
 * read as one auction, and the scripted flow shares that state with the buttons. A second
 * component builds a scene with its own model, mock server and presenter, where the same messages
 * can be tried outside a match.
 */
#include "match/roles/auction/special_challenge_simulator.h"

#include "foundation/application/feature_setup.h"
#include "foundation/application/scene_controller.h"
#include "foundation/devtools/dev_options.h"
#include "match/tools/dev_tool.h"

using namespace engine;
using foundation::LogInfo;

namespace match {

const TypeOf<SpecialChallengeSimulator> SpecialChallengeSimulator::type{
    "Vorn.SpecialChallengeSimulator", {Field("buttons", &SpecialChallengeSimulator::buttons)}};
const TypeOf<SpecialChallengeTestRig> SpecialChallengeTestRig::type{
    "Vorn.SpecialChallengeTestRig",
    {Field("screen", &SpecialChallengeTestRig::screen), Operation("Leave", &SpecialChallengeTestRig::Leave)}};

namespace {

struct MockPlayer {
    int playerId;
    const char* displayName;
};
constexpr MockPlayer kMockPlayers[] = {{1, "A"}, {2, "B"}, {3, "C"}};

// A request is logged and dropped, so a bid made in the rig gets no answer until a simulator
// button dispatches one.
class MockGameServer final : public Object, public GameServer {
public:
    void Send(const Message& message) override {
        LogInfo("[MockGameServer] SendRequest<{}> — no-op in test rig.", message.kind.Name());
    }
    Task<bool> ConnectAsync() override { co_return true; }
    Task<> DisconnectAsync() override { co_return; }
};

// Plays live whatever the panel's rejoin switch says, and leaves the panel's price and last owner
// untouched.
void ActiveSpecialChallenge() {
    DevTool::Play(SpecialChallengeAuctionOpenedResponse{
        .initialPriceOptions = {{.name = "coin", .amount = 100}, {.name = "gem", .amount = 10}}});
}

// The overlay is searched for the panel, so no flag has to be kept. Hiding destroys the component:
// a panel shown again starts with rejoin mode off, price 0 and no owner.
void ToggleAuctionSimulator() {
    auto& screen = DevTool::Running<MatchScreen>();
    if (auto* shown = screen.overlay->FindBelow<SpecialChallengeSimulator>())
        shown->GetNode().Destroy();
    else
        screen.Create<SpecialChallengeSimulator>(*screen.overlay);
}

void OpenAuctionTestRig() {
    // The rig empties the PresenterRegistry when it starts, so it is not opened while a
    // MatchScreen exists.
    if (MatchObjects::TryFind<MatchScreen>()) return LogInfo("Leave the match first.");
    foundation::AddScene(SpecialChallengeTestRig::kScene);
    World::Get().Load(SpecialChallengeTestRig::kScene);
}

const devtools::DevelopmentOptionsDefinition kAuctionOptions{
    "Features.SpecialChallenge.specialChallengeDevTool",
    {{"Auction", "active special challenge", ActiveSpecialChallenge},
     {"Auction", "Show or Hide Simulator", ToggleAuctionSimulator},
     {"Auction", "Open Test Rig", OpenAuctionTestRig}}};

}  // namespace

// The switch is read at the moment of dispatch, so toggling it in the middle of RunFullFlow
// changes how the remaining steps are sent.
template <class R> void SpecialChallengeSimulator::Dispatch(R response) {
    if (sendAsRejoin_)
        DevTool::Replay(std::move(response));
    else
        DevTool::Play(std::move(response));
    // The name is taken from the type R, because the response itself has been moved from by now.
    LogInfo("[SpecialChallengeSimulator] Dispatched {}{}>", sendAsRejoin_ ? "Rejoin<" : "General<",
            WireTypeOf<R>().shortName);
}

void SpecialChallengeSimulator::OnCreate() {
    using enum CannotBuySpecialChallengeReason;
    constexpr std::pair<const char*, CannotBuySpecialChallengeReason> kRefusals[] = {
        {"CannotBuyInsufficientFunds", InsufficientBidCredit},
        {"CannotBuyAlreadyBought", AlreadyBought},
        {"CannotBuyAuctionClosed", AuctionClosed},
        {"CannotBuyIsMuted", IsMutedByPsychiatrist},
        {"CannotBuyBidProcessing", YourBidProcessing},
        {"CannotBuySomeoneElse", SomeBodyElseOnTheDeal},
        {"CannotBuyDead", IsDead},
        {"CannotBuyInactive", Inactive},
        {"CannotBuyFailed", Failed}};

    AddButton("OpenAuction", [this] { OpenAuction(); });
    AddButton("EndAuction", [this] { Dispatch(SpecialChallengeAuctionEndedResponse()); });
    AddButton("RunFullFlow", [this] { RunFullFlow().Forget(); });
    for (auto& [player, name] : kMockPlayers) {
        AddButton(std::string("BidBy") + name, [this, player] { BidBy(player); });
        AddButton(std::string("AuctionWonBy") + name, [this, player] { AuctionWonBy(player); });
        AddButton(std::string("SendSpeaking") + name, [this, player] { SendSpeaking(player); });
    }
    AddButton("SendUpdateInventory", [this] {
        Dispatch(
            UpdateInventoryResponse{.newInventory = {{.name = "coin", .amount = 999}, {.name = "gem", .amount = 500}}});
    });
    // LastOwner() runs at the click, not when the button is made, so it follows the bids sent in
    // between.
    AddButton("AuctionWonByLastOwner", [this] { AuctionWonBy(LastOwner()); });
    AddButton("SendSpeakingLastOwner", [this] { SendSpeaking(LastOwner()); });
    // The table is local to OnCreate, so the callback copies its reason instead of referring to
    // it.
    for (auto& [name, reason] : kRefusals)
        AddButton(name, [this, reason] { Dispatch(CannotBuySpecialChallengeResponse{.reason = reason}); });
    AddButton("ToggleRejoinMode", [this] { sendAsRejoin_ = !sendAsRejoin_; });
}

// Expects the template to have a Button on its root node and a Label somewhere below, since both
// are used without a check.
void SpecialChallengeSimulator::AddButton(const std::string& name, std::function<void()> operation) {
    Node& button = Templates::Build("Auction_SimulatorButton", *buttons);
    button.name = name;
    button.FindBelow<Label>()->SetText(name);
    button.Find<Button>()->SetClick(this, std::move(operation));
}

// Integer division drops the remainder, and the minimum of 1 keeps a price under 10 coins from
// becoming 0 gems. A price of 150 gives 150 coins or 15 gems.
std::vector<Inventory::Currency> SpecialChallengeSimulator::PriceOptions() const {
    constexpr int kCoinsPerGem = 10;
    return {{.name = "coin", .amount = currentPrice_},
            {.name = "gem", .amount = std::max(1, currentPrice_ / kCoinsPerGem)}};
}

void SpecialChallengeSimulator::OpenAuction() {
    constexpr int kInitialPrice = 100;
    currentPrice_ = kInitialPrice;
    lastOwnerId_ = GameModel::kNobody;
    Dispatch(SpecialChallengeAuctionOpenedResponse{.initialPriceOptions = PriceOptions()});
}

// The price rises before the dispatch because the message carries what the next bid will cost, not
// what this one paid. After an opening at 100, the first bid announces 150 coins or 15 gems;
// without an opening it starts from 0 and announces 50 or 5.
void SpecialChallengeSimulator::BidBy(int player) {
    constexpr int kBidIncrement = 50;
    currentPrice_ += kBidIncrement;
    lastOwnerId_ = player;
    Dispatch(
        SpecialChallengeBidAcceptedResponse{.newOwnerPlayerId = player, .nextChallengePriceOptions = PriceOptions()});
}

void SpecialChallengeSimulator::AuctionWonBy(int player) {
    lastOwnerId_ = player;
    Dispatch(SpecialChallengeAuctionWonResponse{.winnerPlayerId = player});
}

void SpecialChallengeSimulator::SendSpeaking(int player) {
    constexpr double kSpeakingSeconds = 30;
    Dispatch(
        SpecialChallengeSpeakingResponse{.PlayerTurnDto = DevTool::Turn(player, kSpeakingSeconds, GameModel::kNobody)});
}

// Falls back to the first mock player, id 1, when nobody has bid since the opening.
int SpecialChallengeSimulator::LastOwner() const {
    return lastOwnerId_ == GameModel::kNobody ? kMockPlayers[0].playerId : lastOwnerId_;
}

// The auction opens at once, the bids follow at 2.5, 5 and 7.5 seconds announcing 150, 200 and 250
// coins, then come the win at 10, the speech at 12.5 and the end at 15. The owner is looked up at
// the later steps, so a button pressed meanwhile can change who wins.
Task<> SpecialChallengeSimulator::RunFullFlow() {
    constexpr double kSecondsBetweenSteps = 2.5;
    OpenAuction();
    for (auto& player : kMockPlayers) {
        co_await Seconds(kSecondsBetweenSteps);
        BidBy(player.playerId);
    }
    co_await Seconds(kSecondsBetweenSteps);
    AuctionWonBy(LastOwner());
    co_await Seconds(kSecondsBetweenSteps);
    SendSpeaking(LastOwner());
    co_await Seconds(kSecondsBetweenSteps);
    Dispatch(SpecialChallengeAuctionEndedResponse());
}

void SpecialChallengeTestRig::OnStart() {
    // Has to come before the presenter is made, because the presenter registers itself in its
    // constructor and clearing later would drop it again.
    PresenterRegistry::Clear();
    model_ = Make<GameModel>();
    // The mock ids run from 1 to 3, so 0 makes every mock bid somebody else's.
    model_->MyLogicalId = 0;
    for (auto& player : kMockPlayers)
        model_->Players[player.playerId].Name = player.displayName;
    // The pointer is passed on while the type is still MockGameServer. The class is local to this
    // file, so the header can hold its owner merely as an Object.
    auto server = Make<MockGameServer>();
    presenter_ = Make<SpecialChallengePresenter>(
        SpecialChallengePresenter::Dependencies{.server = server.get(), .screen = screen, .model = model_.get()});
    server_ = std::move(server);
    PresenterRegistry::SetReady();
    LogInfo("[SpecialChallengeTestRig] Presenter registered. Use the simulator to dispatch events.");
}

void SpecialChallengeTestRig::Leave() {
    PresenterRegistry::Clear();
    foundation::ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToMeta(false);
}

}  // namespace match
