/*
 * Fills player cards and runs the two popups of gifting. The search popup looks up a typed ID,
 * stores the player it finds in the data fields, gives that player as its answer and closes; after
 * a failed search it stays open for another try. The other popup fills a card for the giver and
 * one for the recipient, then plays a timed sequence in which the gift icon travels between them.
 * The cards in the shop's panel and in the sent-gift popup are all filled by DisplayPlayerInfo.
 */
#include "shop/pages/gifting/gifting_views.h"

#include "account/lookup/player_profile_getter_request_service.h"
#include "account/lookup/show_profile_requested.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"

namespace shop {

using engine::Field;
using engine::Task;
using engine::Tween;
using engine::TypeOf;
using SentGift = Popup_ShowSentGiftSuccessfully;

// Only the button is optional, and SetOnOpenProfileAction checks it before use. The setters use
// the image and the two labels without a check, so a card has to have them.
const TypeOf<PlayerInfoVornView> PlayerInfoVornView::type{
    "Features.Shop.PlayerInfoVornView",
    {Field("avatarImage", &PlayerInfoVornView::avatarImage),
     Field("profileNameText", &PlayerInfoVornView::profileNameText),
     Field("zolvaneIdText", &PlayerInfoVornView::zolvaneIdText),
     engine::Optional("openProfileButton", &PlayerInfoVornView::openProfileButton)}};

const TypeOf<GiftedPlayerPanelVornView> GiftedPlayerPanelVornView::type{
    "Features.Shop.GiftedPlayerPanelVornView",
    {Field("titleText", &GiftedPlayerPanelVornView::titleText),
     Field("cancelButtonText", &GiftedPlayerPanelVornView::cancelButtonText),
     Field("cancelButton", &GiftedPlayerPanelVornView::cancelButton),
     Field("playerInfo", &GiftedPlayerPanelVornView::playerInfo)}};

const TypeOf<Popup_FindPlayertoSendGift> Popup_FindPlayertoSendGift::type{
    "Features.Shop.Popup_FindPlayertoSendGift",
    {engine::Base<ui::BasePopup>(), Field("zolvaneIdInputField", &Popup_FindPlayertoSendGift::zolvaneIdInputField),
     engine::Operation("OnConfirmButtonClicked", &Popup_FindPlayertoSendGift::OnConfirmButtonClicked)}};

const TypeOf<Popup_ShowSentGiftSuccessfully> Popup_ShowSentGiftSuccessfully::type{
    "Features.Shop.Popup_ShowSentGiftSuccessfully",
    {engine::Base<ui::BasePopup>(), Field("gifter", &SentGift::gifter), Field("giftee", &SentGift::giftee),
     Field("gifterAnimator", &SentGift::gifterAnimator), Field("gifteeAnimator", &SentGift::gifteeAnimator),
     Field("firework", &SentGift::firework), Field("hollow", &SentGift::hollow), Field("giftIcon", &SentGift::giftIcon),
     Field("heartParticle", &SentGift::heartParticle),
     Field("successfullySentTextTransform", &SentGift::successfullySentTextTransform),
     Field("continueTextTransform", &SentGift::continueTextTransform),
     Field("giftRevealDuration", &SentGift::giftRevealDuration),
     Field("giftTravelDuration", &SentGift::giftTravelDuration), Field("giftJumpPower", &SentGift::giftJumpPower),
     Field("textRevealDuration", &SentGift::textRevealDuration)}};

void PlayerInfoVornView::SetAvatarIcon(const std::string& avatarId) {
    assets::AvatarImage::SetAvatarIcon(*avatarImage, avatarId);
}

void PlayerInfoVornView::SetOnOpenProfileAction(engine::Callback<void()> action) {
    if (openProfileButton) openProfileButton->SetClick(this, [action] { action(); });
}

void PlayerInfoViewManager::DisplayPlayerInfo(const PlayerInfoModel& player, PlayerInfoVornView& view) {
    view.SetProfileNameText(player.PlayerName);
    view.SetZolvaneIdText(player.PlayerZolvaneId);
    view.SetAvatarIcon(player.AvatarSlug);
    // Copies the ID instead of keeping a reference, because the tap comes long after this call,
    // when the player's model may be gone. A player with ID 0 still gets a filled card, but a tap
    // on it raises nothing.
    const auto openProfile = [id = player.PlayerId] {
        if (id != 0) foundation::Raise(account::ShowProfileRequested(id));
    };
    view.SetOnOpenProfileAction({&view, openProfile});
}

void GiftedPlayerPanelPresenter::Present(const PlayerInfoModel& recipient, GiftedPlayerPanelVornView& panel,
                                         const TextProvider& texts, engine::Callback<void()> onCancelGifting) {
    // The lambda holds its own copy of the callback, since the parameter ends with this call and
    // the click comes later.
    panel.cancelButton->SetClick(&panel, [onCancelGifting] { onCancelGifting(); });
    PlayerInfoViewManager::DisplayPlayerInfo(recipient, *panel.playerInfo);
    panel.titleText->SetText(texts.GetText("gifted_panel_title_text"));
    panel.cancelButtonText->SetText(texts.GetText("gifted_panel_cancel_gifting_title_text"));
}

// The search

void Popup_FindPlayertoSendGift::OnConfirmButtonClicked() {
    // One search at a time: a tap while the last one is still running is ignored. Once it is done,
    // for example after a wrong ID, the next tap replaces it.
    if (search_ && !search_->Done()) return;
    // Trimming comes before the check for an empty ID, so a field with only spaces counts as empty
    // and sends no request.
    search_ = FindPlayer(engine::Trimmed(zolvaneIdInputField->Text()));
}

Task<> Popup_FindPlayertoSendGift::FindPlayer(std::string id) {
    using namespace foundation;
    // Starts as answered but without a profile. An empty ID skips the request and so ends at the
    // wrong-ID message below, not at the connection popup.
    account::ProfileLookup found{.WasAnswered = true};
    if (!id.empty()) {
        // Lives only in this block, so the overlay is gone before an error or the result is shown.
        const ui::Loading loading(engine::Texts::Get("busy.searching"));
        found =
            co_await ServiceLocator::Find<account::PlayerProfileGetterWithOrganizationIdRequestService>().SendRequest(
                id);
    }
    // No answer says nothing about the ID, so the trouble is shown in a popup of its own and the
    // input field gets no error.
    if (!found.WasAnswered) {
        const auto [title, text] = ui::PresentTrouble();
        ui::Popup_Message::Show({.Title = title, .Content = text, .Kind = ui::DialogKind::Connection});
        co_return;
    }
    const std::optional<account::ProfileResponse>& profile = found.Profile;
    // The test for a missing profile must come first, as the second half reads it. The same
    // pointer-like check then picks the text: a profile that reaches this branch can only be the
    // player's own.
    if (!profile || profile->ZolvaneId == Data<ZolvaneID>()) {
        zolvaneIdInputField->InvokeError(engine::Texts::Get(profile ? "shop_gifts.own_id" : "shop_gifts.wrong_id"));
        co_return;
    }
    // The data fields are set before Give, so they already match the recipient when the answer
    // goes out.
    SetData<GiftedPlayerZolvaneId>(profile->ZolvaneId);
    SetData<GiftedPlayerAvatarId>(profile->Avatar.Current);
    SetData<GiftedPlayerProfileName>(profile->ProfileName);
    Give(PlayerInfoModel{profile->Id, id, profile->ProfileName, profile->Avatar.Current});
    Close({}, kCloseDelay);
}

// The sent gift

void Popup_ShowSentGiftSuccessfully::Setup(const PlayerInfoModel& gifterInfo, const PlayerInfoModel& gifteeInfo) {
    PlayerInfoViewManager::DisplayPlayerInfo(gifterInfo, *gifter);
    PlayerInfoViewManager::DisplayPlayerInfo(gifteeInfo, *giftee);
    // Not awaited: Setup returns with both cards filled while the sequence runs on by itself.
    PlaySequence().Forget();
}

Task<> Popup_ShowSentGiftSuccessfully::PlaySequence() {
    // With the default durations, the flight takes 0.3 + 0.8 + 0.15 = 1.25 seconds and each text
    // 0.4. The pauses of 1, 0.5 and 1 second and the two cards' animations come on top.
    constexpr double kLongPause = 1, kShortPause = 0.5;
    co_await engine::Seconds(kLongPause);
    // Both animations are started before either is awaited, so they run side by side and the
    // sequence goes on when the longer one ends. Awaiting each call directly would play them in
    // turn.
    auto gifterShown = gifterAnimator->PlayAnimation();
    auto gifteeShown = gifteeAnimator->PlayAnimation();
    co_await gifterShown;
    co_await gifteeShown;
    co_await engine::Seconds(kShortPause);

    // The firework, the hearts and the sound mark the arrival, so they wait for the whole flight.
    co_await FlyGift();
    firework->SetActive(true);
    heartParticle->SetActive(true);
    foundation::PlaySound(foundation::SoundType::PrizeSFX);
    co_await Reveal(*successfullySentTextTransform, textRevealDuration);

    co_await engine::Seconds(kLongPause);
    // Nothing follows this last step, so it needs no wait.
    Reveal(*continueTextTransform, textRevealDuration).Forget();
}

Task<> Popup_ShowSentGiftSuccessfully::FlyGift() {
    // The icon moves to the giver before Reveal turns it on, or it would appear elsewhere first.
    // Positions are copied without conversion, so the icon and both cards must share one frame of
    // reference.
    giftIcon->rect.position = gifter->GetNode().rect.position;
    co_await Reveal(*giftIcon, giftRevealDuration);
    const Tween jump = Tween::Jump(*giftIcon, giftee->GetNode().rect.position, giftJumpPower, 1, giftTravelDuration)
                           .SetEase(engine::Ease::Linear);
    co_await jump.Finished();
    hollow->SetActive(true);
    // The icon leaves in half the time it took to appear, 0.15 seconds by default. InBack makes it
    // swell slightly before it shrinks to nothing.
    const Tween shrink = Tween::Scale(*giftIcon, {0, 0}, giftRevealDuration / 2).SetEase(engine::Ease::InBack);
    co_await shrink.Finished();
    giftIcon->SetActive(false);
}

Task<> Popup_ShowSentGiftSuccessfully::Reveal(engine::Node& node, double seconds) {
    // The scale is zeroed before the node is turned on, so it doesn't flash at full size. OutBack
    // then carries it a little past 1 before it settles.
    node.rect.scale = {0, 0};
    node.SetActive(true);
    return Tween::Scale(node, {1, 1}, seconds).SetEase(engine::Ease::OutBack).Finished();
}

}  // namespace shop
