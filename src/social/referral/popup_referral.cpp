/*
 * Shows the player's invitations and lets them send another. Open creates the popup, connects the
 * retry button and starts Setup, which loads the rows through ReferralManager and moves the list
 * from loading to failed, empty or filled. Each row then builds its own rewards, so data flows
 * from the manager down to the smallest view.
 */
#include "social/referral/popup_referral.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "engine/kernel/utf8.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "inventory/cosmetics/cosmetic_views.h"
#include "rewards/result/wallet_refresh.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/toasts.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social {

// Setup uses both refs without a null check, so they must be bound under these names before it
// runs.
const TypeOf<ReferralReward> ReferralReward::type{
    "Features.Referral.ReferralReward",
    {Field("picture", &ReferralReward::picture), Field("rewardAmount", &ReferralReward::rewardAmount)}};

void ReferralReward::Setup(const ReferralRewardDataStructure& reward) {
    using enum ReferralRewardType;
    rewardAmount->SetText(utf8::PersianDigits(reward.rewardAmount));
    switch (reward.type) {
    case Coin: picture->sprite = Sprite::Named("coin"); break;
    case Gem: picture->sprite = Sprite::Named("gem"); break;
    case Supporter: picture->sprite = Sprite::Named("crown"); break;
    // rewardAvatarID is read only for avatars and stickers; the other kinds have a fixed picture.
    case Avatar: assets::AvatarImage::SetAvatarIcon(*picture, reward.rewardAvatarID); break;
    case Sticker: inventory::StickerView::SetSticker(*picture, reward.rewardAvatarID); break;
    }
    // Avatars and stickers come without an amount, so the picture takes the room of the text as
    // well, with a margin of 8 on each side. A coin reward of "x100" keeps its layout.
    if (reward.rewardAmount.empty()) picture->GetNode().rect.Stretch(8, 8, 8, 8);
}

const TypeOf<ReferralRowItem> ReferralRowItem::type{
    "Features.Referral.ReferralRowItem",
    {Field("done", &ReferralRowItem::done), Field("undone", &ReferralRowItem::undone),
     Field("rewardsParent", &ReferralRowItem::rewardsParent), Field("avatarImage", &ReferralRowItem::avatarImage),
     Field("avatarName", &ReferralRowItem::avatarName), Field("description", &ReferralRowItem::description),
     Field("placement", &ReferralRowItem::placement)}};

void ReferralRowItem::Setup(const ReferralRowItemDataStructure& row) {
    // The two nodes are always set to opposite states, so a row shows either the friend or the
    // step.
    done->SetActive(row.done);
    undone->SetActive(!row.done);
    if (row.done) {
        assets::AvatarImage::SetAvatarIcon(*avatarImage, row.avatarID);
        avatarName->SetText(foundation::DisplayName(row.avatarName));
    } else {
        const std::string key = "referral.steps." + std::to_string(row.placement);
        placement->SetText(ui::NumberText(row.placement));
        // Placement 3 looks for "referral.steps.3". If there is no such text, the general one is
        // used with the number as its argument, which is read back from the placement label and so
        // has to be set first.
        description->SetKey(Texts::Has(key) ? key : "referral.later_step", {placement->Text()});
    }
    // Rewards are added without removing earlier ones, so Setup is meant to run once for each
    // built row.
    for (const ReferralRewardDataStructure& reward : row.referralRewards)
        Templates::Build<ReferralReward>(*rewardsParent).Setup(reward);
}

const TypeOf<Popup_Referral> Popup_Referral::type{
    "Features.Referral.Popup_Referral",
    {Base<ui::BasePopup>(), Field("header", &Popup_Referral::header), Field("list", &Popup_Referral::list),
     Operation("OnInviteButtonClick", &Popup_Referral::OnInviteButtonClick),
     Operation("OnHintButtonClick", &Popup_Referral::OnHintButtonClick)}};

void Popup_Referral::Open() {
    auto* popup = foundation::Popups().OpenPopup<Popup_Referral>();
    if (!popup) return;
    // Connected before the first load starts, so even an immediate failure can be retried. A retry
    // runs the whole Setup again on the same popup.
    popup->list->retryClicked.Add(popup, [popup] { popup->Setup().Forget(); });
    popup->Setup().Forget();
}

/// It is never wider than what the screen shows.
void Popup_Referral::FitHeader() {
    // With 1080 visible, a header of 1200 is cut to 1080 and one of 900 stays as it is.
    const double visible = GetNode().rect.Size().x;
    if (header->rect.Size().x > visible) header->rect.sizeDelta.x = visible;
}

Task<> Popup_Referral::Setup() {
    FitHeader();
    auto& manager = foundation::ServiceLocator::Find<ReferralManager>();
    list->SetState(ui::ListState::Loading);
    // The manager may still hold rows from an earlier load, but they aren't shown after a failure.
    if (!co_await manager.LoadReferralRows()) co_return list->SetState(ui::ListState::Failed);
    rewards::RefreshWalletAndHud().Forget();  // each friend who has joined brought a reward
    list->SetState(manager.GetReferralRows().empty() ? ui::ListState::Empty : ui::ListState::Rows);
    // A failed attempt returns before this point, so a retry finds no rows left by it. Nothing is
    // awaited inside the loop, so a new load can't replace the rows while they are read.
    for (const ReferralRowItemDataStructure& row : manager.GetReferralRows())
        Templates::Build<ReferralRowItem>(list->Content()).Setup(row);
}

void Popup_Referral::OnInviteButtonClick() {
    const std::string text = ReferralManager::ShareText();
    // Copied before sharing, so the text is in the clipboard even if the player picks nothing in
    // the share dialog.
    Device::Get().SetClipboard(text);
    Device::Get().Share(text, Texts::Get("referral.title"));
    ui::Toast(Texts::Get("referral.copied"));
}

void Popup_Referral::OnHintButtonClick() {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    ui::Popup_Message::Show({.Title = PopupTexts::title_ReferralHint, .Content = PopupTexts::message_ReferralHint});
}

}  // namespace social
