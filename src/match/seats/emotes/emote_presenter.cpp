#include "match/seats/emotes/emote_presenter.h"

#include "match/core/texts/locale_provider.h"
#include "match/seats/emotes/emote_view.h"
#include "match/seats/emotes/player_emote_button_view.h"
#include "matchside/items/match_item_consumer.h"

namespace match {

void EmotePresenter::Present(const GeneralResponseModel<PlayerEmoteResponse>& message) {
    const PlayerEmoteResponse& emote = message.response;
    const int receiver = emote.ReceiverId;
    if (LocaleProvider::IsForeignLanguage() || !seats_->HasSeat(emote.PlayerId) || !seats_->HasSeat(receiver)) return;

    auto* items = foundation::ServiceLocator::TryFind<matchside::MatchItemConsumeService>();
    if (items && model_->IsMe(emote.PlayerId)) items->Consume(emote.EmoteName);

    const auto asset = EmoteAssetContainer::GetAsset(emote.EmoteName);
    if (!asset) return;
    auto& view = screen_->Create<EmoteView>();
    view.GetNode().MakeFirst();  // over the seats, but below a card that all look at
    view.GetNode().rect.SetWorldPosition(seats_->SeatOf(emote.PlayerId).rect.WorldPosition());
    view.SetEmoteAsset(*asset);
    view.MoveTo(seats_->SeatOf(receiver), {this, [this, receiver, asset] { ShowOnButton(receiver, *asset); }});
}

void EmotePresenter::Present(const RejoinResponseModel<PlayerEmoteResponse>& message) {
    if (LocaleProvider::IsForeignLanguage()) return;
    const PlayerEmoteResponse& emote = message.response;
    auto records = emote.EmoteRecordData;
    if (records.empty()) records.push_back({.ReceiverId = emote.ReceiverId, .EmoteName = emote.EmoteName});
    engine::Guarded("[EmotePresenter] emote replay failed", [&] {
        for (auto& record : records)
            if (auto asset = EmoteAssetContainer::GetAsset(record.EmoteName)) ShowOnButton(record.ReceiverId, *asset);
    });
}

void EmotePresenter::ShowOnButton(int receiver, const EmoteAsset& asset) {
    if (auto* button = seats_->TryGetView<PlayerEmoteButtonView>(receiver)) button->SetIconAsset(asset);
}

}  // namespace match
