#include "foundation/devtools/dev_options.h"
#include "match/live/sponsor/sponsorship_presenter.h"
#include "match/seats/emotes/emote_presenter.h"
#include "match/seats/shop/purchase_result_presenters.h"
#include "match/tools/dev_tool.h"

namespace match {
namespace {

void SendEmote(int sender, int receiver, std::string emoteName) {
    DevTool::Play(PlayerEmoteResponse{.PlayerId = sender, .EmoteName = emoteName, .ReceiverId = receiver});
}

void Rejoin_SendEmote() {
    PlayerEmoteResponse emote;
    for (auto [receiver, name] : {std::pair{0, "egg"}, {1, "bomb"}, {2, "egg"}, {3, "tomato"}, {0, "cake"}})
        emote.EmoteRecordData.push_back({.ReceiverId = receiver, .EmoteName = name});
    DevTool::Replay(emote);
}

void ShowPurchase(std::string item, int amount) {
    DevTool::Running<SucceedPurchaseResultPresenter>().Present(item, amount);
}

const devtools::DevelopmentOptionsDefinition kEmoteDevTool{
    "Vorn.EmoteDevTool",
    {{"Emotes", "Send Emote", SendEmote, {"sender", "receiver", "emote"}},
     {"Emotes", "Rejoin Send Emote", Rejoin_SendEmote}}};

const devtools::DevelopmentOptionsDefinition kPurchaseDevTool{
    "Vorn.PurchaseDevTool",
    {{"In-match Purchase", "Succeeded", ShowPurchase, {"item", "amount"}},
     {"In-match Purchase", "Failed", [] { DevTool::Running<FailedPurchaseResultPresenter>().Present(); }}}};

const devtools::DevelopmentOptionsDefinition kSponsorshipDevTool{
    "Vorn.SponsorshipDevTool",
    {{"Sponsorship", "Show ads", [] { DevTool::Running<SponsorshipPresenter>().Present(); }}}};

}  // namespace
}  // namespace match
