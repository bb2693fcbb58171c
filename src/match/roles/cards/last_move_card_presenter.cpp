#include "match/roles/cards/last_move_card_presenter.h"

#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/seats/widgets/item_views.h"

using engine::Task;

namespace match {
namespace {

constexpr double kSecondsPerDealtCard = 0.7, DELAY_DURATION_BETWEEN_EACH_ANIMATION = 0.5;
constexpr int kSecondsOfReveal = 10, kSecondsOfNotUsedBanner = 5;
constexpr double kSecondsOfHurriedReveal = 6;
constexpr int kMaxDealtCards = 12;  // more don't fit into the picker

}  // namespace

void LastMoveCardPickerViewManager::Show(int lastMoveCardsCount, double phaseDuration, LastMoveCardType card) {
    Hide();
    isAlreadySelectedLastMoveCard_ = false;
    cardPickerView_ = &screen_->Create<LastMoveCardPickerView>();
    for (int i = 0; i < lastMoveCardsCount; ++i)
        screen_->Create<SelectLastMoveCardIntentView>(cardPickerView_->GetViewPlacementForCards())
            .SetOnSelectLastMoveCardIntent(
                {this, [this, card](auto& tapped) { OnSelectLastMoveCard(tapped, card).Forget(); }});
    cardPickerView_->Show(phaseDuration);
}

Task<> LastMoveCardPickerViewManager::OnSelectLastMoveCard(SelectLastMoveCardIntentView& tapped,
                                                           LastMoveCardType card) {
    if (std::exchange(isAlreadySelectedLastMoveCard_, true)) co_return;
    co_await tapped.ShowCard(card);
    Hide();
}

Task<> LastMoveCardDistributorViewManager::Show(int player, int lastMoveCardsCount, double phaseDuration) {
    Hide();
    if (!seats_->HasSeat(player)) co_return;
    placement_ = &seats_->GetOrCreateView<LastMoveCardFrontPlacementView>(player);
    const engine::Ref<engine::Node> target = &placement_->GetCardsViewPlacement();
    for (int i = 0; i < lastMoveCardsCount; ++i)
        lastMoveCardViews_.emplace_back(&screen_->Create<LastMoveDistributeCardView>());

    std::vector<Task<>> flights;
    for (auto& card : Cards(lastMoveCardViews_)) {
        if (lastMoveCardViews_.empty() || !card) co_return;  // removed or revealed meanwhile
        const double flight = phaseDuration / lastMoveCardsCount - DELAY_DURATION_BETWEEN_EACH_ANIMATION;
        flights.push_back(card->MoveToTarget(*target, flight));
        co_await engine::Seconds(DELAY_DURATION_BETWEEN_EACH_ANIMATION);
    }
    co_await engine::WhenAll(std::move(flights));
}

Task<> LastMoveCardDistributorViewManager::RevealOneCard(LastMoveCardType card, double duration) {
    hurried_ = false;
    const Cards cards = std::exchange(lastMoveCardViews_, {});
    Hide();
    return announcer_->QueueResult({this, [this, cards, card, duration] { return Reveal(cards, card, duration); }});
}

Task<> LastMoveCardDistributorViewManager::Reveal(Cards cards, LastMoveCardType card, double duration) {
    if (cards.empty()) cards.emplace_back(&screen_->Create<LastMoveDistributeCardView>());  // joined after the dealing
    const engine::Ref<LastMoveCardCaptionView> caption = &screen_->Create<LastMoveCardCaptionView>();
    caption->Show(card);
    cards.back()->ShowCard(card, duration);

    const double end = engine::Loop::Get().game.now + duration;
    co_await engine::Seconds(std::min(duration, kSecondsOfHurriedReveal));
    while (!hurried_ && engine::Loop::Get().game.now < end)
        co_await engine::NextFrame();

    caption->ResetView();
    for (auto& dealt : cards)
        dealt->ResetView();
}

void LastMoveCardDistributorViewManager::Hide() {
    if (auto placement = std::exchange(placement_, {})) placement->ResetView();
    for (auto& card : std::exchange(lastMoveCardViews_, {}))
        card->ResetView();
}

void LastMoveCardPresenter::Present(const GeneralResponseModel<LastMoveCardAnnouncement>& message) {
    const LastMoveCardAnnouncement& announcement = message.response;
    if (announcement.LastMoveCardType == LastMoveCardType::None) return;
    timer_->StartTimer(announcement.StartTime, announcement.EndTime);
    title_->SetTitle(HeaderTitleTextKey::ChoosingLastMoveCard);
    lastMoveCardChooserPlayerId_ = announcement.PlayerToChooseCard;
    if (auto* item = seats_->TryGetView<TableItemView>(lastMoveCardChooserPlayerId_))
        item->HideWithAnimation().Forget();
    phase_->AtEnd({this, &LastMoveCardPresenter::EndPhase});
    dealing_ = Deal(announcement);
}

Task<> LastMoveCardPresenter::Deal(LastMoveCardAnnouncement announcement) {
    const int count = std::clamp(announcement.CardCount, 0, kMaxDealtCards);
    const double dealing = count * kSecondsPerDealtCard;
    const double left = std::chrono::duration<double>(announcement.EndTime - GameplayUtility::GetDateTimeUtc()).count();
    co_await distributor_->Show(announcement.PlayerToChooseCard, count, dealing);
    sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::ActionDecision).Forget();
    if (model_->IsMe(announcement.PlayerToChooseCard))
        picker_->Show(count, std::max(0.0, left - dealing), announcement.LastMoveCardType);
}

Task<> LastMoveCardPresenter::Present(GeneralResponseModel<LastMoveCardSelectionResultResponse> result) {
    const LastMoveCardType card = result.response.LastMoveCardType;
    EndChoosing();
    if (card == LastMoveCardType::None) co_return;
    const DateTime now = GameplayUtility::GetDateTimeUtc();
    title_->SetTitle(HeaderTitleTextKey::LastMoveCardSelected);
    timer_->StartTimer(now, now + std::chrono::seconds(kSecondsOfReveal));

    const int phase = phase_->Number();
    const auto reveal = distributor_->RevealOneCard(card, kSecondsOfReveal);
    phase_->AtEnd({this, &LastMoveCardPresenter::EndPhase});  // a rejoined client had no live announcement
    phase_->After(reveal, {this, &LastMoveCardPresenter::RestoreTableItem});
    co_await reveal;
    if (!phase_->Lasts(phase)) co_return;
    if (card == LastMoveCardType::VertigoType) co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::Vertigo);
    // Its holder hears the question meanwhile.
    if (card == LastMoveCardType::FinalShotType && !model_->IsMe(result.response.PlayerId))
        co_await sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::FinalShot);
}

Task<> LastMoveCardPresenter::Present(GeneralResponseModel<NotUsedLastCardMoveResponse>) {
    EndPhase();
    cleaner_->CleanState<DayLastMoveCardState>();
    return announcer_->PresentPhaseAnnouncerAsyncWithCustomTitle(
        kSecondsOfNotUsedBanner, PhaseAnnouncerCustomTextKey::PlayerNotUsedLastMoveCard);
}

void LastMoveCardPresenter::Present(const RejoinResponseModel<LastMoveCardSelectionResultResponse>&) {
    EndChoosing();
    distributor_->Hide();
}

/// A picker that hasn't opened yet never will.
void LastMoveCardPresenter::EndChoosing() {
    if (dealing_) dealing_->Stop();
    picker_->Hide();
}

void LastMoveCardPresenter::EndPhase() {
    EndChoosing();
    distributor_->Hide();
    distributor_->HurryReveal();
    RestoreTableItem();
    timer_->ResetTimer();
    title_->ResetTitle();
}

void LastMoveCardPresenter::RestoreTableItem() {
    const int chooser = std::exchange(lastMoveCardChooserPlayerId_, GameModel::kNobody);
    if (auto* item = seats_->TryGetView<TableItemView>(chooser)) item->ShowWithAnimation().Forget();
}

}  // namespace match
