#include "foundation/devtools/dev_options.h"
#include "match/roles/cards/card_announcements.h"
#include "match/tools/dev_tool.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/votes.h"
#include "match/transport/link/game_server.h"

namespace match {
namespace {

constexpr auto kCardGroup = "Last Move Cards", kChaos = "Chaos", kLottery = "Lottery";
constexpr int kSecondsOfChaosWindow = 10;

template <class T> void PlayFor(int seconds, T message = {}) {
    const DateTime now = DevTool::In(0), end = DevTool::In(seconds);
    if constexpr (requires { message.Start; })
        std::tie(message.Start, message.End) = std::pair(now, end);
    else
        std::tie(message.StartTime, message.EndTime) = std::pair(now, end);
    DevTool::Play(message);
}

template <class T> devtools::DevOption OfferOption(std::string name) {
    auto offer = [](std::string ids, int seconds) {
        T message;
        if constexpr (requires { message.AvailableTargets; })
            message.AvailableTargets = DevTool::Ids(ids);
        else
            message.AvailablePlayers = DevTool::Ids(ids);
        PlayFor(seconds, message);
    };
    return {kCardGroup, name, offer, {"availablePlayerIds", "duration"}};
}

template <class T> devtools::DevOption ChoosingOption(std::string name) {
    return {kCardGroup, name, [](int seconds) { PlayFor<T>(seconds); }, {"duration"}};
}

template <class T> devtools::DevOption EffectOption(std::string name) {
    return {kCardGroup, name, [](int player) { DevTool::Play(T{{.PlayerId = player}}); }, {"playerId"}};
}

LastMoveCardType GetCardTypeByNumber(int cardNumber) {
    using enum LastMoveCardType;
    constexpr std::array kNumbered{FinalShotType, BeautifulMindType, GreenPathType, InsomniaType, RedCarpetType};
    return cardNumber >= 1 && cardNumber <= int(kNumbered.size()) ? kNumbered[std::size_t(cardNumber - 1)]
                                                                  : VertigoType;
}

void AnnounceCard(int count, int player, int seconds, int cardNumber) {
    PlayFor(seconds,
            LastMoveCardAnnouncement{
                .PlayerToChooseCard = player, .CardCount = count, .LastMoveCardType = GetCardTypeByNumber(cardNumber)});
}

void RevealFinalShot() {
    DevTool::Play(LastMoveCardSelectionResultResponse{.LastMoveCardType = LastMoveCardType::FinalShotType});
}

void AskServerForCard(int cardNumber) {
    const TestLastMoveCardSelection request{.CardType = GetCardTypeByNumber(cardNumber)};
    Needs<GameServer>()->SendRequest(Needs<GameModel>()->FromMe(request));
}

void ReplayVertigo() {
    DevTool::Replay(VertigoAnnouncementResponse());
    DevTool::Replay(VertigoSelectionResponse());
    DevTool::Replay(RemoveVertigoResponse());
}

void AnnounceInsomnia() { Needs<InsomniaLastMoveCardPresenter>()->Present({}); }

void AnnounceGuess(int player, int isCorrect, std::string roleType) {
    DevTool::Play(
        BeautifulMindResultResponse{.PlayerId = player, .Role = DevTool::Role(roleType), .IsCorrect = isCorrect != 0});
}

void ShowChaosSpeaking(std::string ids) {
    PlayFor(kSecondsOfChaosWindow, ChaosStartedAnnouncementResponse{.InChaosPlayers = DevTool::Ids(ids)});
}

void ShowChaosPopupForSelect(std::string ids) {
    PlayFor(kSecondsOfChaosWindow, ChaosHandshakingResponse{.CandidatePlayers = DevTool::Ids(ids)});
}

void ShowChaosHandshakeResult(int voter, int target) {
    DevTool::Play(ChaosHandshakeSelectResponse{.VoterId = voter, .CandidateId = target});
}

void ShowChaosResult(int isOver) { DevTool::Play(ChaosHandshakingResultResponse{.IsOver = isOver != 0}); }

void DrawLottery(int victim, std::string ids, int seconds) {
    PlayFor(seconds, RandomExitAnnouncementResponse{.Participants = DevTool::Ids(ids), .Victim = victim});
}

const devtools::DevelopmentOptionsDefinition kCardOptions{
    "Features.LastMoveCards.LastMoveCardDevTool",
    {
        {kCardGroup, "LastMoveCardAnnouncement", AnnounceCard, {"count", "playerId", "duration", "cardNumber"}},
        {kCardGroup, "LastMoveCardSelectionResult", RevealFinalShot},
        {kCardGroup, "TestLastMoveCards", AskServerForCard, {"whichCardNumber"}},
        OfferOption<RedCarpetSelectAPlayerResponse>("UseRedCarpetAbility"),
        ChoosingOption<RedCarpetAnnouncementResponse>("RedCarpetAnnouncement"),
        EffectOption<RedCarpetSelectionResponse>("RedCarpetResultAnnouncement"),
        EffectOption<RemoveRedCarpetEffectResponse>("RedCarpetExpireAnnouncement"),
        OfferOption<GreenPathSelectAPlayerResponse>("UseGreenPathAbility"),
        ChoosingOption<GreenPathAnnouncementResponse>("GreenPathAnnouncement"),
        EffectOption<GreenPathSelectionResult>("GreenPathResultAnnouncement"),
        EffectOption<RemoveGreenPathEffectResponse>("GreenPathExpireAnnouncement"),
        OfferOption<UsePendingFinalShotResponse>("UseFinalShotAbility"),
        EffectOption<FinalShotAssignmentAnnouncementResponse>("FinalShotResultAnnouncement"),
        EffectOption<RemoveFinalShotEffectResponse>("FinalShotExpireAnnouncement"),
        OfferOption<VertigoSelectAPlayerResponse>("UseVertigoAbility"),
        {kCardGroup, "VertigoAnnouncement", DevTool::PlayEmpty<VertigoAnnouncementResponse>},
        {kCardGroup, "VertigoResultAnnouncement", DevTool::PlayEmpty<VertigoSelectionResponse>},
        {kCardGroup, "VertigoExpireAnnouncement", DevTool::PlayEmpty<RemoveVertigoResponse>},
        {kCardGroup, "Rejoin_VertigoAnnounce", ReplayVertigo},
        OfferOption<BeautifulMindUseAbilityResponse>("UseBeautifulMindAbility"),
        ChoosingOption<BeautifulMindAnnouncementResponse>("BeautifulMindAnnouncement"),
        {kCardGroup, "BeautifulMindResultAnnouncement", AnnounceGuess, {"playerId", "isCorrect (0 or 1)", "roleType"}},
        {kCardGroup, "AnnounceInsomnia", AnnounceInsomnia},
    }};

const devtools::DevelopmentOptionsDefinition kChaosOptions{
    "Features.Chaos.ChaosSpeakingDevTool",
    {
        {kChaos, "ShowChaosSpeaking", ShowChaosSpeaking, {"ids"}},
        {kChaos, "ShowChaosPopupForSelect", ShowChaosPopupForSelect, {"ids"}},
        {kChaos, "ShowChaosHandshakeResult", ShowChaosHandshakeResult, {"voterId", "targetId"}},
        {kChaos, "ShowChaosResult", ShowChaosResult, {"isOver (0 or 1)"}},
    }};

const devtools::DevelopmentOptionsDefinition kLotteryOptions{
    "Features.LotteryOfDeath.LotteryOfDeathDevTool",
    {
        {kLottery, "LotteryOfDeath - Ready", [](int seconds) { DrawLottery(2, "1,2,3", seconds); }, {"duration"}},
        {kLottery, "LotteryOfDeath - Inputs", DrawLottery, {"victimId", "onDeathRowPlayerIds", "duration"}},
    }};

}  // namespace
}  // namespace match
