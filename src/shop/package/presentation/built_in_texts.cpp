/*
 * Supplies Persian texts from a table compiled into the program, so that the shop has words even
 * without a configuration. TextProviderFactoryImplementation falls back on MockedTextProvider when
 * there is no shop configuration, or when the configuration has neither Persian nor the game's
 * language. The lookup lower-cases the identifier, searches a map that is built once and shared by
 * later calls, and returns a copy of the text. An unknown identifier is no error; it yields an
 * empty string.
 */
#include <map>

#include "engine/kernel/strings.h"
#include "shop/package/presentation/shop_adapters.h"

namespace shop {

// Case in the identifier doesn't matter: "Gem_Item_Amount_Text" becomes "gem_item_amount_text" and
// finds that entry. The text comes back exactly as it stands in the table. Nothing here fills
// placeholders, so {username} and {zolvane_id} are still in the gift confirmation.
std::string MockedTextProvider::BuiltInText(const std::string& identifier) {
    // Built on the first call, which C++ makes thread-safe, and kept from then on. New keys must
    // be in lower case, because a key with a capital could never match the lower-cased identifier.
    // Some texts are fragments: the one for watch_ads_currency_text ends in a colon and a space,
    // so trailing spaces matter.
    static const std::map<std::string, std::string> texts{
        {"gem_item_amount_text", "الماس"},
        {"coin_item_amount_text", "سکه"},
        {"coupon_item_amount_text", "عدد"},
        {"free_currency_text", "رایگان"},
        {"watch_ads_currency_text", "رایگان: "},
        {"tooman_currency_type_text", "ت"},
        {"remaining_count_text", "عدد باقی مانده!"},
        {"limited_remaining_count_text", "به تعداد محدود"},
        {"offer_turn_is_finished_text", "به فروشگاه سر بزن!"},
        {"bought_package_text", "خریداری شده"},
        {"avatar_section_title", "آواتار های چرخشی"},
        {"sticker_section_title", "آواتار های چرخشی"},
        {"coupon_section_title", "آواتار های چرخشی"},
        {"insufficient_coin_title", "پیام سیستم"},
        {"insufficient_coin_description", "شما سکه کافی برای خرید ندارید!"},
        {"insufficient_coin_confirm", "فروشگاه"},
        {"insufficient_gem_title", "پیام سیستم"},
        {"insufficient_gem_description", "شما الماس کافی برای خرید ندارید!"},
        {"insufficient_gem_confirm", "فروشگاه"},
        {"out_of_stock_title", "پیام سیستم"},
        {"out_of_stock_description", "موجودی این بسته تمام شده است"},
        {"out_of_stock_confirm", "تایید"},
        {"package_expired_title", "پیام سیستم"},
        {"package_expired_description", "زمان خرید این بسته تمام شده است"},
        {"package_expired_confirm", "تایید"},
        {"package_coming_soon_title", "پیام سیستم"},
        {"package_coming_soon_description", "این بسته به زودی به فروشگاه اضافه خواهد شد"},
        {"package_coming_soon_confirm", "تایید"},
        {"usage_limit_title", "پیام سیستم"},
        {"usage_limit_description", "شما به محدودیت خرید این بسته رسیده اید"},
        {"usage_limit_confirm", "تایید"},
        {"unknown_failure_title", "پیام سیستم"},
        {"unknown_failure_description", "خرید شما با خطا مواجه شد"},
        {"unknown_failure_confirm", "تایید"},
        {"purchase_was_successful_header", "پیام سیستم"},
        {"purchase_was_successful_description", "خرید شما با موفقیت انجام شد"},
        {"purchase_was_successful_confirmbutton", "تایید"},
        {"in_game_shop_popup_title_text", "فروشگاه"},
        {"in_game_shop_popup_description_text", "همین الان بسته ای که میخوای رو بخر!!!!"},
        {"not_giftable_purchase_button_text", "هدیه نمی‌شود"},
        {"decorative_section_title", "صندلی‌های امروز"},
        {"table_item_section_title", "وسایل روی میز"},
        {"gifted_player_already_have_item_title", "این را دارد"},
        {"gifted_player_already_have_item_description", "دوستت این را از قبل دارد. هدیهٔ دیگری انتخاب کن."},
        {"gifted_player_already_have_item_confirm", "باشه"},
        {"failed_in_game_shop_package_purchase", "خرید انجام نشد"},
        {"gift_purchase_confirmation_header", "فرستادن هدیه"},
        {"gift_purchase_confirmation_description", "این بسته برای {username} ({zolvane_id}) خریده شود؟"},
        {"gift_purchase_confirmation_confirm_button", "بفرست"},
        {"gift_purchase_confirmation_decline_button", "نه"},
        {"gifted_panel_title_text", "هدیه برای"},
        {"gifted_panel_cancel_gifting_title_text", "انصراف"},
        {"received_gift_popup_title", "هدیه داری!"},
        {"received_gift_popup_description", "یکی از دوستانت به یادت بوده."},
        {"received_gift_popup_receive_all_gifted_package_button_title", "دریافت همه"},
        {"received_gift_popup_receive_single_gifted_package_button_title", "دریافت"},
        {"claim_gift_failure_toast_title", "هدیه دریافت نشد"},
        {"claim_gift_succeed_toast_title", "هدیه را گرفتی"},
    };
    const auto found = texts.find(engine::Lower(identifier));
    // The map is const and a miss must not throw, so the result of find is tested. A key that is
    // absent from the table therefore shows up as blank text, not as a failure.
    return found == texts.end() ? "" : found->second;
}

}  // namespace shop
