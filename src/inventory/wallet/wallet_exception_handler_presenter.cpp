/*
 * Turns the wallet's two failure events into a dialog whose confirm button leads to the shop. A
 * currency that was not found takes the same path as a shortage, under the name "-1". The dialog's
 * texts are chosen by the currency's name, in any letter case.
 */
#include "inventory/wallet/wallet_exception_handler_presenter.h"

#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace inventory {
namespace {

// Names other than gem and coin, "-1" among them, get the texts about credits but share the Coins
// kind of dialog.
ui::DialogDto ShortageDialog(const std::string& currencyName) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    if (engine::EqualsIgnoringCase(currencyName, "gem"))
        return {.Title = Texts::title_notEnoughGem,
                .Content = Texts::message_notEnoughGem,
                .Kind = ui::DialogKind::Gems,
                .ConfirmButtonTitle = Texts::title_notEnoughGemConfirmButtontitle};
    if (engine::EqualsIgnoringCase(currencyName, "coin"))
        return {.Title = Texts::title_notEnoughCoin,
                .Content = Texts::message_notEnoughCoin,
                .Kind = ui::DialogKind::Coins,
                .ConfirmButtonTitle = Texts::title_notEnoughCoinConfirmButtontitle};
    return {.Title = Texts::title_notEnoughCredits,
            .Content = Texts::message_notEnoughCredits,
            .Kind = ui::DialogKind::Coins,
            .ConfirmButtonTitle = Texts::title_notEnoughCreditsConfirmButtontitle};
}

}  // namespace

WalletExceptionHandlerPresenter::WalletExceptionHandlerPresenter() {
    // The wallet must be available when this is constructed, because the constructor subscribes to
    // its events.
    auto& wallet = foundation::ServiceLocator::Find<InventoryWalletContainer>();
    wallet.notEnough.Add(this, &WalletExceptionHandlerPresenter::HandleNotEnoughCurrencyException);
    wallet.notFound.Add(this, &WalletExceptionHandlerPresenter::HandleCurrencyNotFoundException);
}

void WalletExceptionHandlerPresenter::HandleNotEnoughCurrencyException(const std::string& currencyName) {
    foundation::Raise(analytics::NotEnoughCredit(currencyName), this);
    ui::DialogDto dialog = ShortageDialog(currencyName);
    // The name is captured by value: the button is pressed after this method has returned, when
    // the caller's string may be gone.
    dialog.ConfirmButtonAction = {this,
                                  [currencyName] { foundation::Raise(ui::GoToShopEvent::ForCurrency(currencyName)); }};
    ui::Popup_Message::Show(dialog);
}

}  // namespace inventory
