/*
 * Runs three small controls: a tab that shows its page, a search field and a button with a price.
 * They hold no clan data; the caller hands in the callbacks and costs, or listens to the tab's
 * `opened` event.
 */
#include "social/clans/screens/common/clan_controls.h"

#include "inventory/wallet/currencies_image_config.h"
#include "ui/util/number_text.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;

namespace social::clans {

const TypeOf<ClanTabPresentation> ClanTabPresentation::type{"Features.Clan.ClanTabPresentation",
                                                            {Field("content", &ClanTabPresentation::content)}};

void ClanTabPresentation::OnCreate() {
    ui::TabSelectionMotion::Follow(Tab());
    // Matches the page to the tab's starting state without raising `opened`. Whoever loads data on
    // `opened` must check IsTabActive for a tab that starts open.
    content->SetActive(IsTabActive());
    Tab().changed.Add(this, [this](bool isOpen) {
        content->SetActive(isOpen);
        if (isOpen) opened.Raise();
    });
}

const TypeOf<SearchPresentation> SearchPresentation::type{
    "Features.Clan.SearchPresentation",
    {Field("input", &SearchPresentation::input), Field("searchButton", &SearchPresentation::searchButton)}};

void SearchPresentation::Setup(Callback<void(const std::string&)> searchAction, Callback<void()> searchClearedAction) {
    // Reads the field when it runs, so the button and a submit both search for the current text,
    // even an empty one.
    const auto search = [this, searchAction] { searchAction(input->Text()); };
    // The old handlers go before the field is emptied and the new ones come after it, so that
    // emptying it can't run a cleared action.
    input->changed.Remove(this);
    input->submitted.Remove(this);
    input->Set("");
    searchButton->SetClick(this, search);
    input->submitted.Add(this, [search](const std::string&) { search(); });
    input->changed.Add(this, [searchClearedAction](const std::string& text) {
        if (text.empty()) searchClearedAction();
    });
}

const TypeOf<PurchaseButtonPresentation> PurchaseButtonPresentation::type{
    "Features.Clan.PurchaseButtonPresentation",
    {Field("mainText", &PurchaseButtonPresentation::mainText), Field("price", &PurchaseButtonPresentation::price),
     Field("priceAmount", &PurchaseButtonPresentation::priceAmount),
     Field("currencyImage", &PurchaseButtonPresentation::currencyImage)}};

void PurchaseButtonPresentation::ShowPrice(const std::optional<Cost>& cost) {
    // Set both ways, so a reused button that had a price loses it when the next cost is empty.
    price->SetActive(cost.has_value());
    if (!cost) return;
    priceAmount->SetText(ui::NumberText(cost->amount));
    const auto& currencies = foundation::ServiceLocator::Find<inventory::CurrenciesImageConfig>();
    currencyImage->sprite = currencies.FindCurrencySprite(cost->currencyName);
}

void PurchaseButtonPresentation::Present(const std::optional<Cost>& cost, const char* textKey,
                                         Callback<void()> onClick) {
    ShowPrice(cost);
    mainText->SetKey(textKey);
    // The result of Find isn't checked, so the node must have a Button.
    GetNode().Find<Button>()->SetClick(this, [onClick] { onClick(); });
}

}  // namespace social::clans
