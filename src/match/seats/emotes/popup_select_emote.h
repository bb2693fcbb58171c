#pragma once
#include "inventory/wallet/wallet_currency_presentation.h"
#include "match/core/views/popup_view.h"
#include "matchside/items/consumable_match_item.h"
#include "matchside/items/emote_purchase_button_presentation.h"

namespace match {

struct EmoteViewModel {
    matchside::ConsumableMatchItemReadAccess EmoteReadAccess;
    inventory::Currency FinalCurrencyForPurchasing;
};

struct SelectEmoteViewModel {
    std::vector<inventory::CurrencyReadAccess> MyInventoryCurrencies;
    std::vector<EmoteViewModel> Emotes;
    engine::Callback<void(std::string, std::string)> RequestToSendEmote;  // with the emote's name and id

    /// The player's coins and gems, and the emotes at their prices of now.
    static SelectEmoteViewModel FromWallet(engine::Callback<void(std::string, std::string)> send);
};

/// The emote menu: a bubble at a seat, with the player's coins and gems and each emote's price.
class Popup_SelectEmote final : public PopupView {
public:
    static const engine::TypeOf<Popup_SelectEmote> type;

    /// Builds the template whose bubble opens from that side of the table towards its middle.
    static Popup_SelectEmote& CreateAt(engine::Node& parent, const engine::Node& seat,
                                       PlayerRelativePositionToBoard side);

    void Setup(const SelectEmoteViewModel& uiData);
    /// Gives the counters their plus buttons.
    void OfferShop(engine::Callback<void()> openShop);
    // Names match in any letter case; one without a button changes nothing.
    void SetSingleEmotePurchaseButtonAction(const std::string& emoteName, engine::Callback<void()> action);
    void SetPurchaseButtonIntractableStatus(const std::string& emoteName, bool isInteractable);

private:
    void ShowCurrencies(const std::optional<inventory::WalletCurrencyPresentation::Plus>& plus);
    void AddEmote(const EmoteViewModel& emote);
    engine::Button* FindButton(const std::string& emoteName) const;

    engine::Ref<engine::Node> panel, emotePurchaseButtonPresentationParent, inventoryCurrenciesPresentationParent;
    engine::Ref<engine::Node> noEmotes;
    SelectEmoteViewModel data_;
    std::map<std::string, engine::Ref<engine::Button>> buttons_;  // by the emote's name in lower case
};

}  // namespace match
