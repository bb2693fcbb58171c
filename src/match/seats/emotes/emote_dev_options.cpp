#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "match/live/sponsor/sponsorship_presenter.h"
#include "match/seats/emotes/emote_presenter.h"
#include "match/seats/shop/purchase_result_presenters.h"

namespace match {
namespace {

template <class Presenter, class... Arguments> void PresentInMatch(const Arguments&... arguments) {
    if (auto* presenter = MatchObjects::TryFind<Presenter>())
        presenter->Present(arguments...);
    else
        foundation::LogWarning("This option needs a running match.");
}

void SendEmote(int sender, int receiver, std::string emoteName) {
    const PlayerEmoteResponse emote{.PlayerId = sender, .EmoteName = emoteName, .ReceiverId = receiver};
    PresentInMatch<EmotePresenter>(GeneralResponseModel<PlayerEmoteResponse>{emote});
}

void Rejoin_SendEmote() {
    PlayerEmoteResponse emote;
    for (auto [receiver, name] : {std::pair{0, "egg"}, {1, "bomb"}, {2, "egg"}, {3, "tomato"}, {0, "cake"}})
        emote.EmoteRecordData.push_back({.ReceiverId = receiver, .EmoteName = name});
    PresentInMatch<EmotePresenter>(RejoinResponseModel<PlayerEmoteResponse>{emote});
}

void ShowPurchase(std::string item, int amount) { PresentInMatch<SucceedPurchaseResultPresenter>(item, amount); }

const devtools::DevelopmentOptionsDefinition kEmoteDevTool{
    "Vorn.EmoteDevTool",
    {{"Emotes", "Send Emote", SendEmote, {"sender", "receiver", "emote"}},
     {"Emotes", "Rejoin Send Emote", Rejoin_SendEmote}}};

const devtools::DevelopmentOptionsDefinition kPurchaseDevTool{
    "Vorn.PurchaseDevTool",
    {{"In-match Purchase", "Succeeded", ShowPurchase, {"item", "amount"}},
     {"In-match Purchase", "Failed", [] { PresentInMatch<FailedPurchaseResultPresenter>(); }}}};

const devtools::DevelopmentOptionsDefinition kSponsorshipDevTool{
    "Vorn.SponsorshipDevTool", {{"Sponsorship", "Show ads", [] { PresentInMatch<SponsorshipPresenter>(); }}}};

}  // namespace
}  // namespace match
