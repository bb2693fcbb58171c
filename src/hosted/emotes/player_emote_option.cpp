#include "hosted/emotes/player_emote_option.h"

#include "engine/kernel/template.h"
#include "match/seats/emotes/emote_menu.h"
#include "match/seats/emotes/emote_view.h"
#include "matchside/items/match_item_consumer.h"
#include "matchside/items/match_item_container.h"

namespace hosted {

using namespace engine;
using foundation::ServiceLocator;

namespace {

bool CanPayForEmote(const matchside::ConsumableMatchItem& emote) {
    const auto price = matchside::MatchItemConsumer::PriceOf(emote);
    auto& wallet = ServiceLocator::Find<inventory::WalletCurrencyAmountCheckerService>();
    return price && emote.CanConsume() && wallet.DoIHaveEnoughCurrency(price->name, price->amount);
}

match::PlayerRelativePositionToBoard BubbleSideOf(BoardRelatedPosition position) {
    using enum match::PlayerRelativePositionToBoard;
    constexpr std::array kSides{NorthWest, NorthEast, SouthWest, SouthEast, North, South};
    return kSides.at(std::size_t(position));
}

}  // namespace

void PlayerEmoteOption::AddTo(PlayerInfoPresenter& seat, Node& popups) {
    auto& view = seat.GetOption<match::PlayerEmoteButtonView>();
    auto& option = view.GetNode().FindOrAdd<PlayerEmoteOption>();
    option.view_ = &view;
    option.seat_ = &seat;
    option.popups_ = &popups;
    option.SetEmoteEnabled(false);
    view.GetNode().name = "EmoteOption_" + std::to_string(seat.Id() + 1);
    view.SetButtonAction({&option, &PlayerEmoteOption::OpenSelectEmotePopup});
    seat.emoteOption = &option;
}

void PlayerEmoteOption::SetEmoteEnabled(bool enabled) {
    if (enabled) return view_->Show();
    view_->Hide();
    if (bubble_) bubble_->ClosePopup();
}

void PlayerEmoteOption::OpenSelectEmotePopup() {
    auto& bubble = match::Popup_SelectEmote::CreateAt(*popups_, seat_->GetNode(),
                                                      BubbleSideOf(seat_->playerTransformSide.boardRelatedPosition));
    bubble_ = &bubble;
    const auto data = match::SelectEmoteViewModel::FromWallet(
        {this, [this](std::string emoteName, std::string) { RequestToSendEmote(emoteName); }});
    bubble.Setup(data);
    for (auto& emote : data.Emotes)
        bubble.SetPurchaseButtonIntractableStatus(
            emote.EmoteReadAccess->GetName(), CanPayForEmote(*emote.EmoteReadAccess) &&
                                                  !seat_->callbacks.isEmoteOnItsWay(emote.EmoteReadAccess->GetName()));
    bubble.OpenPopup();
}

void PlayerEmoteOption::RequestToSendEmote(const std::string& emoteName) {
    const auto emote = ServiceLocator::Find<matchside::MatchItemContainer>().RetrieveMatchItemWithReadAccess(emoteName);
    if (emote && CanPayForEmote(*emote)) seat_->callbacks.sendEmote(seat_->Id(), emoteName);
}

void PlayerEmoteOption::ChangeIcon(const std::string& emoteName) {
    if (const auto asset = match::EmoteAssetContainer::GetAsset(emoteName)) view_->SetIconAsset(*asset);
}

void EmoteMotionPresenter::SendEmote(const PlayerInfoPresenter& sender, PlayerInfoPresenter& receiver,
                                     const std::string& emoteName, Node& layer) {
    const auto asset = match::EmoteAssetContainer::GetAsset(emoteName);
    if (!asset) return;
    auto& emote = Templates::Build<match::EmoteView>(layer);
    emote.GetNode().rect.SetWorldPosition(sender.GetNode().rect.WorldPosition());
    emote.SetEmoteAsset(*asset);
    emote.MoveTo(receiver.GetNode(), {&receiver, [&receiver, emoteName] { receiver.ChangeEmoteOptionIcon(emoteName); }},
                 Ease::OutCubic);
}

}  // namespace hosted
