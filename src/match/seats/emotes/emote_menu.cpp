#include "match/seats/emotes/emote_menu.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "match/core/link/health_checker.h"
#include "match/core/model/gameplay_states.h"
#include "match/core/texts/locale_provider.h"
#include "match/seats/emotes/player_emote_button_view.h"
#include "match/transport/link/events.h"
#include "matchside/items/match_item_consumer.h"
#include "ui/util/number_text.h"

using foundation::ServiceLocator;

namespace match {
namespace {

constexpr double kEmoteToastSeconds = 3, kEmoteEchoTimeout = 4;

std::vector<inventory::CurrencyReadAccess> RetrieveCoinAndGemInventoryCurrencies() {
    auto currencies = ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>().RetrieveAllCurrencies();
    std::erase_if(currencies, [](auto& currency) {
        const std::string name = engine::Lower(currency->name);
        return name != "coin" && name != "gem";
    });
    return currencies;
}

/// An emote without a price is not offered.
std::vector<EmoteViewModel> GenerateEmoteUIData() {
    auto& items = ServiceLocator::Find<matchside::MatchItemRetrieverService>();
    std::vector<EmoteViewModel> emotes;
    for (auto& emote : items.RetrieveMatchItemsWithReadAccess(matchside::MatchItemType::Emote))
        if (auto price = matchside::MatchItemConsumer::PriceOf(*emote)) emotes.push_back({emote, *price});
    return emotes;
}

}  // namespace

SelectEmoteViewModel SelectEmoteViewModel::FromWallet(engine::Callback<void(std::string, std::string)> send) {
    return {RetrieveCoinAndGemInventoryCurrencies(), GenerateEmoteUIData(), std::move(send)};
}

int EmoteOptionAccessibilityChecker::GetRemainedRequiredMatchCountToSendEmote() {
    using namespace foundation;
    const int played = std::max(0, Data<TotalPlayedGamesCount>());  // -1 while it is unknown
    return std::max(0, Data<MinMatchCountToSendEmote>() - played);
}

EmoteMenu::EmoteMenu() {
    players_->SeatCreated.Add(this, &EmoteMenu::CreateAndRegisterEmoteOptionView);
    foundation::Listen<PongReceivedEvent>(this, [this] { ++pongs_; });
}

void EmoteMenu::CreateAndRegisterEmoteOptionView(int logicalId) {
    if (LocaleProvider::IsForeignLanguage()) return;
    auto& button = seats_->CreateView<PlayerEmoteButtonView>(logicalId);
    button.Hide();
    if (model_->IsGameMaster()) button.WaitForHit();
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(button);
    if (!model_->IsSpectator) button.SetButtonAction({this, [this, logicalId] { Open(logicalId); }});
}

void EmoteMenu::Open(int receiverId) {
    if (!EmoteOptionAccessibilityChecker::CanSendEmote()) {
        const int matches = EmoteOptionAccessibilityChecker::GetRemainedRequiredMatchCountToSendEmote();
        return toasts_->Show(engine::Texts::Get("match_emotes.locked", {ui::NumberText(matches)}), kEmoteToastSeconds);
    }
    const auto seatIndex = std::size_t(seats_->GetLogicalIdToSeatIdMapping().at(receiverId));
    const PlayerPositionConfig& seat = *seats_->playerPositionConfigs.at(seatIndex);
    auto& popup = Popup_SelectEmote::CreateAt(*screen_->popups, seat.GetNode(), seat.playerRelativePositionToBoard);
    cleaner_->RegisterViewToGetClean<DayState>(popup);        // at night it would cover the seats to choose from
    cleaner_->RegisterViewToGetClean<OverSeatsState>(popup);  // nothing is bought once the match is over
    Fill(popup, receiverId);
    popup.OpenPopup();
    popup_ = &popup;
    receiverId_ = receiverId;
}

void EmoteMenu::Fill(Popup_SelectEmote& popup, int receiverId) {
    const SelectEmoteViewModel data = GenerateSelectEmoteUIData(receiverId);
    popup.Setup(data);
    SetEmotesPurchaseButtonIntractableState(popup, data.Emotes).Forget();
}

engine::Task<> EmoteMenu::UpdatePrices(Popup_SelectEmote& popup, int receiverId) {
    co_await engine::NextFrame();
    Fill(popup, receiverId);
}

bool EmoteMenu::IsUnanswered(const std::string& emoteName) const {
    return std::ranges::any_of(
        unanswered_, [&](auto& sent) { return engine::EqualsIgnoringCase(sent.second.EmoteName, emoteName); });
}

SelectEmoteViewModel EmoteMenu::GenerateSelectEmoteUIData(int receiverId) {
    auto send = [this, receiverId](std::string name, std::string id) {
        Send({.EmoteName = name, .EmoteId = id, .ReceiverId = receiverId}).Forget();
    };
    return SelectEmoteViewModel::FromWallet({this, send});
}

engine::Task<> EmoteMenu::Send(PlayerEmoteRequest request) {
    const int number = ++sentCount_;
    unanswered_.emplace(number, request);
    server_->SendRequest(model_->FromMe(request));
    co_await engine::Seconds(kEmoteEchoTimeout);
    for (const int pongs = pongs_; unanswered_.contains(number) && pongs == pongs_;) {
        GameServerPingPongHealthChecker::SendPing();  // on a slow link the emote may still fly
        co_await engine::Seconds(1);
    }
    if (unanswered_.erase(number)) toasts_->Show(engine::Texts::Get("match_emotes.not_sent"), kEmoteToastSeconds);
}

void EmoteMenu::Present(const GeneralResponseModel<PlayerEmoteResponse>& echo) {
    const PlayerEmoteResponse& emote = echo.response;
    if (!model_->IsMe(emote.PlayerId)) return;
    const auto answered = std::ranges::find_if(unanswered_, [&](auto& sent) {
        return sent.second.ReceiverId == emote.ReceiverId &&
               engine::EqualsIgnoringCase(sent.second.EmoteName, emote.EmoteName);
    });
    if (answered != unanswered_.end()) unanswered_.erase(answered);
    if (popup_) UpdatePrices(*popup_, receiverId_).Forget();
}

/// An emote that is too dear is switched off, or leads to the shop if there is one. One that is still on its way rests:
/// the coupon or the price that the wallet shows is already its.
engine::Task<> EmoteMenu::SetEmotesPurchaseButtonIntractableState(Popup_SelectEmote& popup,
                                                                  std::vector<EmoteViewModel> emotes) {
    auto& wallet = ServiceLocator::Find<inventory::WalletCurrencyAmountCheckerService>();
    std::vector<std::string> tooDear;
    for (auto& [emote, price] : emotes) {
        const bool canPay = wallet.DoIHaveEnoughCurrency(price.name, price.amount);
        const bool canThrow = emote->CanConsume() && !IsUnanswered(emote->GetName());
        popup.SetPurchaseButtonIntractableStatus(emote->GetName(), canPay && canThrow);
        if (!canPay && canThrow) tooDear.push_back(emote->GetName());
    }

    const bool hasShop = co_await shop_->CheckInGameShopFeatureAvailability();
    if (!hasShop) co_return;
    const engine::Callback<void()> openShop{this, [this, &popup] { HandleInGameShopPopup(popup); }};
    popup.OfferShop(openShop);
    for (auto& name : tooDear) {
        popup.SetSingleEmotePurchaseButtonAction(name, openShop);
        popup.SetPurchaseButtonIntractableStatus(name, true);
    }
}

void EmoteMenu::HandleInGameShopPopup(Popup_SelectEmote& popup) {
    popup.ClosePopup();
    shop_->OpenInGameShopPopup();
}

}  // namespace match
