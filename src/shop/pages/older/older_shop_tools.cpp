#include "shop/pages/older/older_shop_tools.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/utf8.h"
#include "foundation/application/application_meta_data_container.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace shop::older {

using PopupTexts = ui::MessagePopupTitleAndContentContainer;

std::string CountdownText(std::int64_t seconds) {
    const std::chrono::seconds left(std::max<std::int64_t>(0, seconds));
    const auto days = std::chrono::floor<std::chrono::days>(left);
    const std::chrono::hh_mm_ss clock(left - days);
    char text[64];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d:%02d", int(days.count()), int(clock.hours().count()),
                  int(clock.minutes().count()), int(clock.seconds().count()));
    return engine::utf8::PersianDigits(text);
}

bool NameContains(const std::string& name, std::string_view lowerCaseWord) {
    return engine::Lower(name).find(lowerCaseWord) != std::string::npos;
}

bool IsSoldHere(const std::vector<int>& markets) {
    auto& application = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    return std::ranges::count(markets, application.GetMarketServerId()) > 0;
}

void ShowPurchaseFailed() {
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_ShopPurchase, .Content = PopupTexts::message_ShopPurchaseFailed});
}

void ShowPurchaseSuccessful() {
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_ShopPurchase, .Content = PopupTexts::message_ShopPurchaseSuccessful});
}

void ShowLimitedOfferInfo() {
    ui::Popup_Message::Show(
        {.Title = PopupTexts::title_LimitedOfferInfo, .Content = PopupTexts::message_LimitedOfferInfo});
}

}  // namespace shop::older
