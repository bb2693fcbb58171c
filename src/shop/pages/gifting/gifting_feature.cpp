/*
 * Joins gifting to the popups and the shop page: it asks for a recipient, shows that player in a
 * panel, has the purchase confirmed and reports the sent gift. The confirmation takes the
 * recipient's name and id from the stored data, not from a parameter, so both must be stored
 * before it is asked for.
 */
#include "shop/pages/gifting/gifting_feature.h"

#include "foundation/application/feature_setup.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "shop/pages/gifting/gifting_views.h"
#include "shop/pages/page/shop_feature_initializer.h"
#include "shop/pages/received_gifts/received_gifts_controller_service.h"
#include "ui/popups/popup_message.h"

namespace shop {

using foundation::Data;
using foundation::Popups;

static std::string FillIn(std::string text, const std::string& placeholder, const std::string& value) {
    // The search goes on behind the inserted value, so a value that contains the placeholder can't
    // cause an endless loop. In "To {username}" the match is at 3; after "Sam" is put in, the
    // search resumes at 6.
    for (auto at = text.find(placeholder); at != text.npos; at = text.find(placeholder, at + value.size()))
        text.replace(at, placeholder.size(), value);
    return text;
}

engine::Task<std::optional<PlayerInfoModel>> GiftingScreensImplementation::GetGiftedPlayerInfo() {
    return Popups().OpenPopup<Popup_FindPlayertoSendGift>()->Answer();
}

void GiftingScreensImplementation::PresentRecipient(const PlayerInfoModel& recipient, const ViewPlacement& placement,
                                                    engine::Callback<void()> onCancelGifting) {
    auto& panel = engine::Templates::Build<GiftedPlayerPanelVornView>(*placement.container);
    // The texts object lives only until this statement ends, so Present has to finish with it
    // before returning.
    GiftedPlayerPanelPresenter::Present(recipient, panel, *engine::Make<CurrentShopTexts>(),
                                        std::move(onCancelGifting));
}

void GiftingScreensImplementation::ShowSentGift(const PlayerInfoModel& giver, const PlayerInfoModel& recipient) {
    Popups().OpenPopup<Popup_ShowSentGiftSuccessfully>()->Setup(giver, recipient);
}

engine::Task<bool> GiftingPurchaseConfirmerImplementation::ConfirmGiftingPurchase() {
    const auto texts = engine::Make<CurrentShopTexts>();
    // Adds the common start of the keys: "header" becomes gift_purchase_confirmation_header.
    const auto text = [&](const std::string& part) { return texts->GetText("gift_purchase_confirmation_" + part); };
    std::string question = FillIn(text("description"), "{username}", Data<foundation::GiftedPlayerProfileName>());
    question = FillIn(question, "{zolvane_id}", Data<foundation::GiftedPlayerZolvaneId>());
    return ui::Popup_Message::Ask({.Title = text("header"),
                                   .Content = question,
                                   .ConfirmButtonTitle = text("confirm_button"),
                                   .CancelButtonTitle = text("decline_button"),
                                   .MustDisableBackgroundButton = true});
}

// Has to run before the first lookup of these services.
void InstallGifting() {
    foundation::AddServices<GiftingScreensImplementation, GiftingPurchaseConfirmerImplementation,
                            ReceivedGiftsControllerService>();
}

}  // namespace shop
