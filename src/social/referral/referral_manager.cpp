/*
 * Reads invitations and their rewards from the server, and turns a stored referral code into a
 * reward. The startup event and a referral link both lead to RedeemStoredCode, which starts at
 * most one redeeming task at a time. That task sends the code, clears it once the answer is final
 * and tells the player the outcome. The rows take a separate path: LoadReferralRows replaces them
 * and the popup reads them afterwards.
 */
#include "social/referral/referral_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "net/address/domain_resolver_service.h"
#include "net/http/send_once.h"
#include "rewards/result/late_claim.h"
#include "rewards/result/popup_reward_result.h"
#include "social/api/friendship_requests.h"
#include "social/referral/popup_referral.h"
#include "ui/home/home_board.h"
#include "ui/links/deep_link_manager.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;

namespace social {
namespace {

// A package without a list of items counts as empty, so a step without rewards still gives a row.
Json::List ItemsOfPackage(const Json& package) {
    return package["items"].IsList() ? package["items"].Items() : Json::List();
}

// The kind is searched for inside the lower-case currency name, so "Gold Coins" counts as coins.
// The first match wins, and a name without any match gives nothing, which the caller skips.
std::optional<ReferralRewardDataStructure> ReadReferralReward(const Json& item) {
    using enum ReferralRewardType;
    const auto is = [name = Lower(item["currency"].Get("name", ""))](const char* kind) {
        return name.find(kind) != std::string::npos;
    };
    const std::string amount = "x" + item["amount"].Or(item["amount"].Text());
    const Json& image = item["currency"]["image"]["id"];
    if (is("coin")) return {{Coin, amount}};
    if (is("gem")) return {{Gem, amount}};
    // The amount stays empty on purpose: ReferralReward then lets the picture fill the whole view.
    if (is("avatar")) return {{Avatar, "", image.Or(image.Text())}};
    if (is("sticker")) return {{Sticker, "", image.Or(image.Text())}};
    return std::nullopt;
}

}  // namespace

ReferralRows ReadReferralRows(const Json& steps) {
    ReferralRows rows;
    for (const Json& step : steps.Items()) {
        const PlayerProfile invited = SocialProfilesDeserializer::GetDeserializedProfile(step["invited"]);
        // The number is taken before the row is added, so the first one gets 1. Every step adds a
        // row, even without readable rewards, which keeps the numbers in line with the response.
        // An empty `invited` means that nobody has joined yet.
        ReferralRowItemDataStructure row{.placement = int(rows.size()) + 1,
                                         .done = step["invited"].Size() > 0,
                                         .avatarName = invited.ProfileName,
                                         .avatarID = invited.AvatarId};
        for (const Json& item : ItemsOfPackage(step["reward"]))
            if (const auto reward = ReadReferralReward(item)) row.referralRewards.push_back(*reward);
        rows.push_back(std::move(row));
    }
    return rows;
}

void ReferralDeepLinkResponse::AfterRead(const Json& from) {
    const Json::List items = ItemsOfPackage(from["package"]["package"]);
    // The name then stays empty, which later means that no reward popup opens.
    if (items.empty()) return;
    rewardName = items.back()["currency"].Get("name", "");
    rewardAmount = items.back().Get("amount", 0);
}

ReferralManager::ReferralManager() {
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(this, &ReferralManager::RedeemStoredCode);
    // The handler ignores the link it is given and reads the stored code, which therefore has to
    // be stored before this runs.
    ui::DeepLinkManager::Get().Serve(ui::DeepLinkType::Referral,
                                     {this, [this](const ui::DeepLink&) { RedeemStoredCode(); }});
}

// Brings the icon in line with ReferralActive, so it has to be called again when that value
// changes.
void ReferralManager::UpdateHomeIcon() {
    constexpr int kOrder = 80;
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    if (!Data<foundation::ReferralActive>()) return home.Hide("referral");
    home.Show({.name = "referral",
               .picture = "love_letter",
               .text = "@referral.icon",
               .side = ui::HomeIcon::Side::Left,
               .order = kOrder,
               .action = [] { Popup_Referral::Open(); }});
}

Task<bool> ReferralManager::LoadReferralRows() {
    auto response = co_await GetReferralRowsRequest().Send();
    // The response is read completely before the assignment, so the old rows also survive when
    // reading throws.
    if (response) *rows_ = ReadReferralRows(*response);
    co_return bool(response);
}

std::string ReferralManager::ShareText() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    const std::string link = ui::DeepLinkManager::Get().GenerateDeepLinkUrl(ui::DeepLinkType::Referral,
                                                                            {{"id", Data<foundation::ZolvaneID>()}});
    return std::string(PopupTexts::message_ReferralDescription) +
           ServiceLocator::Find<net::DomainResolverService>().GetMetrixShareLink() + "\n" +
           std::string(PopupTexts::message_ReferralDescription2) + link;
}

void ReferralManager::RedeemStoredCode() {
    const std::string code = Data<foundation::OpenedUsingReferralDeepLink>();
    const bool isNewcomer = Data<foundation::ProfileName>().empty();  // who chooses a name first
    // None of these cases clears the code, so a later home page or link can still redeem it.
    if (code.empty() || isNewcomer || !Data<foundation::ReferralActive>() || (redeeming_ && !redeeming_->Done()))
        return;
    foundation::LogInfo("[State Main]: referral With Deep link {}", code);
    redeeming_ = InvitedPlayerUsingReferralDeepLink(code);
}

// After a failure the code stays for the next home page, unless the server has refused it for good.
Task<> ReferralManager::InvitedPlayerUsingReferralDeepLink(std::string code) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    constexpr int kConflict = 409;
    const ui::Loading loading(Texts::Get("busy.prize"));
    const SendReferralInvitationRequest request(code);
    // A newcomer is rewarded once, so sending it again tells whether that has happened.
    const auto findRedeemed = [](const net::Reply<ReferralDeepLinkResponse>& again, int) {
        // Here 409 answers the repeated request and shows that the first one got through, so it
        // counts as a success. The same status as the first answer is a refusal, handled below.
        if (again.status == kConflict) return std::optional(ReferralDeepLinkResponse{.isGivenBefore = true});
        return again.data;
    };
    auto response = co_await net::SendOnce(request, request, 0, findRedeemed);
    rewards::RefreshWalletAndHud().Forget();  // the player may close the message without looking at the reward
    const bool isRefused = response.status == 400 || response.status == 404 || response.status == kConflict;
    // Success and refusal both use up the code. After a status such as 500 it stays, no message is
    // shown, and the next startup event sends it again.
    if (response || isRefused) foundation::SetData<foundation::OpenedUsingReferralDeepLink>("");
    if (isRefused) ui::ToastFailure(response);
    if (!response) co_return foundation::LogWarning("[State_Main]: Referral use link request failed ");
    // An answer made from a conflict carries no reward name, so this outcome gets a toast instead
    // of the reward popup.
    if (response.isLate || response->isGivenBefore) co_return ui::ToastLateOutcome(Texts::Get("prizes.claiming"), true);

    // Holds a copy of the response, because this coroutine has ended by the time the player
    // confirms the message.
    const auto showReward = [reward = *response] {
        if (reward.rewardName.empty()) return;
        if (auto* popup = foundation::Popups().OpenPopup<rewards::Popup_RewardResult>())
            popup->Setup(reward.rewardName, reward.rewardAmount, "");
    };
    ui::Popup_Message::Show({.Title = PopupTexts::title_ReferralDeepLink,
                             .Content = PopupTexts::message_ReferralDeepLink,
                             .ConfirmButtonAction = {this, showReward}});
}

}  // namespace social
