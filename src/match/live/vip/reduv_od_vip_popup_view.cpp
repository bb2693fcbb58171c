/*
 * Fills a payment popup from a model and switches it between waiting for a click and waiting for
 * an answer. The confirm action belongs to the caller, who also turns the processing state on and
 * off after Setup.
 */
#include "match/live/vip/reduv_od_vip_popup_view.h"

#include "engine/kernel/utf8.h"
#include "inventory/wallet/currencies_image_config.h"

using namespace engine;

namespace match {

const TypeOf<ReduvOdVipPopupView> ReduvOdVipPopupView::type{
    "Vorn.ReduvOdVipPopupView",
    {Base<PopupView>(), Field("titleText", &ReduvOdVipPopupView::titleText),
     Field("bodyText", &ReduvOdVipPopupView::bodyText), Field("costText", &ReduvOdVipPopupView::costText),
     Field("currencyIcon", &ReduvOdVipPopupView::currencyIcon),
     Field("confirmButton", &ReduvOdVipPopupView::confirmButton),
     Field("processingSpinner", &ReduvOdVipPopupView::processingSpinner)}};

void ReduvOdVipPopupView::Setup(const ReduvOdVipPopupViewModel& model) {
    titleText->SetText(model.TitleText);
    bodyText->SetText(model.BodyText);
    costText->SetText(utf8::PersianDigits(std::to_string(model.Cost)));
    auto* pictures = foundation::ServiceLocator::TryFind<inventory::CurrenciesImageConfig>();
    currencyIcon->sprite = pictures ? pictures->FindCurrencySprite(model.CurrencyName) : Sprite();
    // With no picture service or no sprite for the currency, the icon is hidden and the cost
    // stands alone.
    currencyIcon->GetNode().SetActive(bool(currencyIcon->sprite));
    // Cleared first, so that a second Setup replaces the action; otherwise one click would run
    // both.
    confirmButton->clicked.Clear();
    confirmButton->clicked.Add(model.OnConfirmClicked);
    // A popup set up again starts ready for a click, even if it was processing before.
    SetProcessing(false);
}

void ReduvOdVipPopupView::SetProcessing(bool processing) {
    processingSpinner->SetActive(processing);
    confirmButton->interactable = !processing;
}

}  // namespace match
