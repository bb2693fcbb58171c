#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "engine/view/text_input.h"
#include "engine/view/toggle.h"
#include "social/clans/model/entities.h"

namespace social::clans {

/// A `Tab` of a `Tab_Bar` that shows its page. Opening one closes the others of its bar.
class ClanTabPresentation final : public engine::Component {
public:
    static const engine::TypeOf<ClanTabPresentation> type;
    engine::Event<> opened;

    void OpenTab() { Tab().Set(true); }
    /// It stays in the bar, but takes no taps.
    void DeactivateTab() { Tab().interactable = false; }
    void HideTab() { GetNode().SetActive(false); }
    bool IsTabActive() const { return Tab().On(); }

    void OnCreate() override;

private:
    engine::Toggle& Tab() const { return *GetNode().Find<engine::Toggle>(); }

    engine::Ref<engine::Node> content;
};
using ManageClanTabPresentation = ClanTabPresentation;
using ClanTagTabPresentation = ClanTabPresentation;

/// A text field with a search button.
class SearchPresentation final : public engine::Component {
public:
    static const engine::TypeOf<SearchPresentation> type;
    /// Replaces the actions of an earlier call, and empties the field.
    void Setup(engine::Callback<void(const std::string&)> searchAction,
               engine::Callback<void()> searchClearedAction = {});

private:
    engine::Ref<engine::TextInput> input;
    engine::Ref<engine::Button> searchButton;
};

/// A button with a price.
class PurchaseButtonPresentation final : public engine::Component {
public:
    static const engine::TypeOf<PurchaseButtonPresentation> type;
    /// Without a cost it shows no price.
    void ShowPrice(const std::optional<Cost>& cost);
    void Present(const std::optional<Cost>& cost, const char* textKey, engine::Callback<void()> onClick);

private:
    engine::Ref<engine::Label> mainText;
    engine::Ref<engine::Node> price;
    engine::Ref<engine::Label> priceAmount;
    engine::Ref<engine::Image> currencyImage;
};
using SubmitTagButtonPresentation = PurchaseButtonPresentation;

}  // namespace social::clans
