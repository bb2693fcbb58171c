/*
 * Small helpers shared by the older shop's code: countdown texts, name matching, the market check
 * and ready-made message popups. They keep no state of their own; the market comes from the
 * application's metadata at each call.
 */
#include "shop/pages/older/older_shop_tools.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/util/clock_text.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace shop::older {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

// 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds, written in Persian digits.
std::string CountdownText(std::int64_t seconds) {
    return engine::utf8::PersianDigits(foundation::ClockTextWithDays(std::chrono::seconds(seconds)));
}

// Only the name is lowered, so the word must already be in lower case: "gem" is found in "BigGem",
// but "Gem" never is.
bool NameContains(const std::string& name, std::string_view lowerCaseWord) {
    return engine::Lower(name).find(lowerCaseWord) != std::string::npos;
}

// An empty list means sold nowhere, not everywhere.
bool IsSoldHere(const std::vector<int>& markets) {
    auto& application = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    return std::ranges::count(markets, application.GetMarketServerId()) > 0;
}

void ShowPurchaseFailed() {
    ui::Popup_Message::Show({.Title = PopupTexts::title_ShopPurchase,
                             .Content = PopupTexts::message_ShopPurchaseFailed,
                             .Kind = ui::DialogKind::Error});
}

void ShowPurchaseSuccessful() {
    ui::Popup_Message::Show({.Title = PopupTexts::title_ShopPurchase,
                             .Content = PopupTexts::message_ShopPurchaseSuccessful,
                             .Kind = ui::DialogKind::GoodNews});
}

void ShowLimitedOfferInfo() {
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_LimitedOfferInfo, .Content = PopupTexts::message_LimitedOfferInfo});
}

}  // namespace shop::older
