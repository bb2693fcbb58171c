/*
 * Builds the emote menu at a seat and fills it from a SelectEmoteViewModel. CreateAt comes first
 * and picks and places the template, then Setup copies the data and makes the counters and cells,
 * and OfferShop may follow to remake the counters with a plus button. Each cell's button is kept
 * in buttons_ under the lower-case name, and the later calls by name go through that map. A tap
 * checks that the emote is ready before it runs its action, which by default sends the emote and
 * closes the menu.
 */
#include "match/seats/emotes/popup_select_emote.h"

#include "assets/emotes/emote_asset_service.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "inventory/wallet/currencies_image_config.h"
#include "ui/toasts/toasts.h"

using namespace engine;
using foundation::ServiceLocator;
using inventory::WalletCurrencyPresentation;

namespace match {
namespace {

// West and NorthWest share a template, and a side without a case of its own gets the plain one.
std::string EmotePopupTemplateFor(PlayerRelativePositionToBoard side) {
    using enum PlayerRelativePositionToBoard;
    switch (side) {
    case North: return "Popup_SelectEmote_UpCenter";
    case South: return "Popup_SelectEmote_DownCenter";
    case SouthEast: return "Popup_SelectEmote_LowerRight";
    case SouthWest: return "Popup_SelectEmote_LowerLeft";
    case West:
    case NorthWest: return "Popup_SelectEmote_UpperLeft";
    default: return "Popup_SelectEmote";
    }
}

// Without the config the result is an empty Sprite, so prices and counters are still built.
Sprite FindCurrencyPicture(const std::string& currencyName) {
    auto* pictures = ServiceLocator::TryFind<inventory::CurrenciesImageConfig>();
    return pictures ? pictures->FindCurrencySprite(currencyName) : Sprite();
}

/// In the order of the player's coupons; emotes without a place in it come last.
void SortEmotes(std::vector<EmoteViewModel>& emotes) {
    auto* sorter = ServiceLocator::TryFind<inventory::InventoryDataSorterService>();
    if (!sorter) return;
    const inventory::PriorityMap order = sorter->LoadSortedData<inventory::Coupon>();
    // Names are looked up in lower case, so the keys of the order must be lower case too. Emotes
    // at places 2, none and 0 come out as 0, 2, none. Those without a place share the highest int,
    // and the stable sort keeps them in the order they came in.
    std::ranges::stable_sort(emotes, {}, [&](const EmoteViewModel& emote) {
        const auto place = order.find(Lower(emote.EmoteReadAccess->GetName()));
        return place == order.end() ? std::numeric_limits<int>::max() : place->second;
    });
}

}  // namespace

const TypeOf<Popup_SelectEmote> Popup_SelectEmote::type{
    "Vorn.Popup_SelectEmote",
    {Base<PopupView>(), Field("panel", &Popup_SelectEmote::panel), Field("noEmotes", &Popup_SelectEmote::noEmotes),
     Field("emotePurchaseButtonPresentationParent", &Popup_SelectEmote::emotePurchaseButtonPresentationParent),
     Field("inventoryCurrenciesPresentationParent", &Popup_SelectEmote::inventoryCurrenciesPresentationParent)}};

Popup_SelectEmote& Popup_SelectEmote::CreateAt(Node& parent, const Node& seat, PlayerRelativePositionToBoard side) {
    // Each of the templates must hold a Popup_SelectEmote, because the result is dereferenced at
    // once.
    auto& popup = *Templates::Build(EmotePopupTemplateFor(side), parent).Find<Popup_SelectEmote>();
    const Rect& screen = popup.GetNode().rect;
    // The seat's offset from the middle of the screen is added, not assigned, so the template's
    // own offset stays. A panel at (0, 40) for a seat at (300, 100) ends at (300, 140).
    popup.panel->rect.position += screen.FromWorld(seat.rect.WorldPosition()) - screen.Local().Center();
    return popup;
}

void Popup_SelectEmote::Setup(const SelectEmoteViewModel& uiData) {
    // The copy is needed after this call: OfferShop reads the currencies again, and a tap calls
    // RequestToSendEmote.
    data_ = uiData;
    // Draws the counters without plus buttons, so OfferShop has to come after Setup or its buttons
    // are lost.
    ShowCurrencies(std::nullopt);

    buttons_.clear();
    emotePurchaseButtonPresentationParent->DestroyChildren();
    SortEmotes(data_.Emotes);
    auto& emotes = ServiceLocator::Find<assets::EmoteAssetService>();
    // Emotes that the asset service does not know get no cell. The notice below therefore goes by
    // the buttons made, not by the emotes passed in.
    for (auto& emote : data_.Emotes)
        if (emotes.IsKnown(emote.EmoteReadAccess->GetName())) AddEmote(emote);
    noEmotes->SetActive(buttons_.empty());
}

void Popup_SelectEmote::OfferShop(Callback<void()> openShop) {
    ShowCurrencies(WalletCurrencyPresentation::Plus{std::move(openShop)});
}

// Remakes all counters from data_ each time, which keeps a second call from doubling them. Before
// Setup there are no currencies to show.
void Popup_SelectEmote::ShowCurrencies(const std::optional<WalletCurrencyPresentation::Plus>& plus) {
    inventoryCurrenciesPresentationParent->DestroyChildren();
    for (auto& currency : data_.MyInventoryCurrencies) {
        auto& counter = Templates::Build<WalletCurrencyPresentation>(*inventoryCurrenciesPresentationParent);
        counter.Setup(currency->amount, currency->name, FindCurrencyPicture(currency->name), plus);
    }
}

void Popup_SelectEmote::AddEmote(const EmoteViewModel& emote) {
    const std::string name = emote.EmoteReadAccess->GetName();
    const std::string id = std::to_string(emote.EmoteReadAccess->GetID());
    const inventory::Currency& price = emote.FinalCurrencyForPurchasing;
    auto& cell = Templates::Build<matchside::EmotePurchaseButtonPresentation>(*emotePurchaseButtonPresentationParent);
    cell.GetNode().name = "Emote_" + Lower(name);
    cell.SetupEmote(name, price, FindCurrencyPicture(price.name));
    // Has to come before the action is set, since that finds the button through this map. Names
    // that differ only in case share one entry, and the later cell takes it.
    buttons_[Lower(name)] = cell.button;
    // Only the default: a later call with the same name replaces it. The name and id are captured
    // as copies, so the action does not depend on the emote reference.
    SetSingleEmotePurchaseButtonAction(name, {this, [this, name, id] {
                                                  data_.RequestToSendEmote(name, id);
                                                  ClosePopup();
                                              }});
}

void Popup_SelectEmote::SetSingleEmotePurchaseButtonAction(const std::string& emoteName, Callback<void()> action) {
    Button* button = FindButton(emoteName);
    if (!button) return;
    button->SetClick(this, [this, emoteName, action] {
        // A tap that lands while the menu closes is dropped, so a quick second tap does not send
        // again.
        if (IsClosing()) return;
        // Asked at the tap and not when the cell is made, so an emote that becomes ready while the
        // menu is open can be sent. Otherwise a toast appears and the menu stays open.
        if (ServiceLocator::Find<assets::EmoteAssetService>().TryGetReady(emoteName))
            action();
        else
            ui::Toast(Texts::Get("match_emotes.not_ready"));
    });
}

void Popup_SelectEmote::SetPurchaseButtonIntractableStatus(const std::string& emoteName, bool isInteractable) {
    if (Button* button = FindButton(emoteName)) button->interactable = isInteractable;
}

Button* Popup_SelectEmote::FindButton(const std::string& emoteName) const {
    const auto button = buttons_.find(Lower(emoteName));
    return button == buttons_.end() ? nullptr : button->second.Get();
}

}  // namespace match
