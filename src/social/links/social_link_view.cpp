/*
 * Turns the server's list of channels into rows and takes a tap through to its reward. AfterRead
 * filters the links, and Setup shows one of them and connects its button. A tap starts Visit,
 * which opens the page, waits until the game has focus again, records the visit as earned and then
 * claims. ClaimChannelReward sends the claim and shows the outcome, and a true result makes the
 * row switch to its claimed look. The earned record, keyed by link id, lets a later tap claim
 * without opening the page again.
 */
#include "social/links/social_link_view.h"

#include "engine/app/app.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "net/http/send_once.h"
#include "rewards/ads/earned_claims.h"
#include "rewards/result/late_claim.h"
#include "rewards/result/popup_reward_result.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social {
namespace {

/// What belongs to one of the channels that the game knows.
struct SocialLinkStatics {
    const char* name;  // as the server has it; also names its text and its picture
    analytics::SocialLink linkType;
    void (*storeClaimed)(bool);
    void (*countClick)();
    void (*countClaim)();
};

// Flag is the stored claimed state; Clicked and Claimed are the events to raise. The lambdas
// capture nothing, which is what lets them become the plain function pointers of the struct.
template <class Flag, class Clicked, class Claimed> SocialLinkStatics MakeChannel(const char* name) {
    return {name, Clicked().type, [](bool claimed) { foundation::SetData<Flag>(claimed); },
            [] { foundation::Raise(Clicked()); }, [] { foundation::Raise(Claimed()); }};
}

// The comparison is exact, so it relies on AfterRead having put the name in lower case. An unknown
// name gives nullopt; its row still works, but without a stored flag, a picture or click and claim
// events.
std::optional<SocialLinkStatics> ChannelNamed(const std::string& name) {
    using namespace analytics;
    using namespace foundation;
    for (const SocialLinkStatics& channel :
         {MakeChannel<ClaimedTelegramSubReward, FreeRewardTelegramClicked, FreeRewardTelegramClaimSuccess>("telegram"),
          MakeChannel<ClaimedInstagramSubReward, FreeRewardInstaClicked, FreeRewardInstaClaimSuccess>("instagram"),
          MakeChannel<ClaimedRubikaSubReward, FreeRewardRubikaClicked, FreeRewardRubikaClaimSuccess>("rubika")})
        if (name == channel.name) return channel;
    return std::nullopt;
}

// Has, Add and Settle must all use this same key. Link 7 gives "visit 7".
std::string VisitOf(const SocialMediaLinkData& link) { return "visit " + std::to_string(link.id); }

/// Goes on after the page has closed. True when the reward is the player's.
Task<bool> ClaimChannelReward(SocialMediaLinkData link) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    // A claimed link gives a null Json, which means claimed but without a package. The isAnswered
    // check below relies on that to fall back to the reward known from the list.
    const auto findClaimed = [](const SocialMediaLinksResponse& all, int wanted) {
        const auto found = std::ranges::find(all.links, wanted, &SocialMediaLinkData::id);
        const bool isClaimed = found != all.links.end() && found->alreadyClaimed;
        return isClaimed ? std::optional(Json()) : std::nullopt;
    };
    // Lives until the coroutine ends, so it also spans the second request for the links after a
    // failure.
    const ui::Loading loading(ui::GeneralStaticTexts::RetryingConnection);
    const auto response =
        co_await net::SendOnce(SocialMediaLinksRewardRequest(link.id), SocialMediaLinksRequest(), link.id, findClaimed);
    rewards::EarnedClaims::Get().Settle(VisitOf(link), response);
    // The late claim has been told to the player by then, so no result popup is opened here.
    if (rewards::ToldLateClaim(response)) co_return response.success;
    if (!response) {
        rewards::RefreshWalletAndHud().Forget();
        // The claim may have failed because the reward was taken before. A fresh list settles it:
        // if the link is marked claimed there, the result is true and the row changes, though this
        // request failed.
        const auto links = co_await SocialMediaLinksRequest().Send();
        if (links && findClaimed(*links.data, link.id)) {  // on another device
            ui::ToastFailure(response);
            co_return true;
        }
        ui::Popup_Message::Show({.Title = PopupTexts::title_ClaimPackage,
                                 .Content = PopupTexts::message_ClaimPackage,
                                 .Kind = ui::DialogKind::Error});
        co_return false;
    }
    const bool isAnswered = !response.data->IsNull();
    const auto granted = isAnswered ? SocialLinkReward::Read((*response.data)["package"]) : link.reward;
    // Without a currency there is nothing to show, but the claim still counts as successful.
    auto* popup = granted.currency.empty() ? nullptr : foundation::Popups().OpenPopup<rewards::Popup_RewardResult>();
    if (popup) popup->Setup(granted.currency, granted.amount, "");
    co_return true;
}

}  // namespace

// Only the first item is read. A missing or empty list gives an empty currency, and an item
// without an amount gives 0.
SocialLinkReward SocialLinkReward::Read(const Json& package) {
    const Json& items = package["items"];
    if (!items.IsList() || items.Size() == 0) return {};
    return {Lower(items[0]["currency"].Get("name", "")), items[0].Get("amount", 0)};
}

void SocialMediaLinksResponse::AfterRead(const Json& from) {
    const Json& claimed = from["already_media_link_claimed"];
    for (const Json& entry : from["links"].Items()) {
        const SocialMediaLinkData link{
            .id = entry.Get("id", 0),
            .name = Lower(entry.Get("name", "")),
            .url = entry.Get("url", ""),
            .reward = SocialLinkReward::Read(entry["reward"]),
            .alreadyClaimed = claimed.IsList() && std::ranges::count(claimed.Items(), entry["id"])};
        if (link.reward.currency == "coin" || link.reward.currency == "gem")
            links.push_back(link);
        else
            foundation::LogInfo("[SocialMediaLinksResponse] unknown reward currency '{}', skipping link {}",
                                link.reward.currency, link.id);
    }
}

const TypeOf<SocialLinkView> SocialLinkView::type{
    "Features.SocialMediaLinks.SocialLinkView",
    {Field("button", &SocialLinkView::button), Field("icon", &SocialLinkView::icon),
     Field("rewardIcon", &SocialLinkView::rewardIcon), Field("amount", &SocialLinkView::amount),
     Field("message", &SocialLinkView::message), Field("linkText", &SocialLinkView::linkText),
     Field("done", &SocialLinkView::done), Field("reward", &SocialLinkView::reward),
     Field("updateUIAfterOnFocusTime", &SocialLinkView::updateUIAfterOnFocusTime),
     Field("beforeURLActionTime", &SocialLinkView::beforeURLActionTime)}};

SocialLinkView& SocialLinkView::Setup(const SocialMediaLinkData& link) {
    // Stored first, because SetClaimed finds the channel through link_.name.
    link_ = link;
    GetNode().name = "Link " + link.name;
    // Besides the look of the row, this overwrites the stored flag of a known channel with the
    // server's answer.
    SetClaimed(link.alreadyClaimed);
    rewardIcon->sprite = Sprite::Named(link.reward.currency);
    // A negative amount leaves the label's text as it was.
    if (link.reward.amount >= 0) amount->SetText(ui::NumberText(link.reward.amount));
    if (const auto channel = ChannelNamed(link.name)) {
        icon->sprite = Sprite::Named("link_" + link.name);
        linkText->SetKey("free_rewards.channels." + link.name);
        foundation::Raise(analytics::FreeRewardPopupOpened(channel->linkType), this);
    } else {
        linkText->SetText(link.name);
        foundation::LogInfo("[SocialLinkView] unknown social link type '{}'", link.name);
    }
    App::focused.Add(this, [this](bool hasFocus) { hasFocus_ = hasFocus; });
    button->clicked.Add(this, [this] {
        // Replacing visit_ drops the task it holds, so a tap during a running visit is ignored.
        if (!net::IsStillOpen(visit_)) visit_ = Visit();
    });
    return *this;
}

void SocialLinkView::SetClaimed(bool claimed) {
    link_.alreadyClaimed = claimed;
    if (const auto channel = ChannelNamed(link_.name)) channel->storeClaimed(claimed);
    done->SetActive(claimed);
    reward->SetActive(!claimed);
    message->SetKey(claimed ? "free_rewards.claimed" : "free_rewards.visit");
}

Task<> SocialLinkView::Visit() {
    auto& earned = rewards::EarnedClaims::Get();
    // True when the page was visited earlier but the reward was not obtained, so the page is
    // skipped. A link that is already claimed still opens its page.
    const bool isOnlyClaim = !link_.alreadyClaimed && earned.Has(VisitOf(link_));
    if (!isOnlyClaim) {
        co_await Seconds(beforeURLActionTime);
        foundation::ApplicationOpenUrlHelper::OpenUrl(link_.url);
        // Opening the page takes a moment to remove the focus. Without this pause hasFocus_ could
        // still be true and the loop below would end before the player had left.
        co_await Seconds(updateUIAfterOnFocusTime);
        while (!hasFocus_)
            co_await NextFrame();
        co_await Seconds(updateUIAfterOnFocusTime);
        // Recorded before the claim is sent, so that the visit is not lost if the claim doesn't go
        // through.
        earned.Add(VisitOf(link_));
    }
    co_await ClaimSocialRewardOneOff();
}

Task<> SocialLinkView::ClaimSocialRewardOneOff() {
    const auto channel = ChannelNamed(link_.name);
    if (channel) channel->countClick();
    // A claimed link sends no request, though its click has been counted above. The claim is
    // counted only after ClaimChannelReward gives true.
    if (link_.alreadyClaimed || !co_await ClaimChannelReward(link_)) co_return;
    SetClaimed(true);
    if (channel) channel->countClaim();
}

}  // namespace social
