#include "match/flow/dealing/role_distribution.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/views/loading_overlay.h"
#include "match/flow/dealing/dealt_cards.h"
#include "match/seats/widgets/item_views.h"

using namespace engine;
using Sounds = match::SoundTypeAssetUniqueIdentifier;

namespace match {

Task<> RoleDistributionPresenter::Present(GeneralResponseModel<RoleDistributionResponse> dealt) {
    const RoleType role = dealt.response.Role;
    HideLoading();
    model_->MyRole = role;
    sounds_->PlaySFXSound(Sounds::StartCardDistribution).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::RoleDistribution);
    co_await DistributeTableRoleCards(role);
    sounds_->PlaySFXSound(Sounds::DuringCardDistribution).Forget();
    co_await Seconds(8);
    co_await SetTableItems(true);
}

void RoleDistributionPresenter::Present(const RejoinResponseModel<RoleDistributionResponse>& dealt) {
    HideLoading();
    if (!model_->IsSpectator) {
        model_->MyRole = dealt.response.Role;
        description_->SetDescriptionButton(model_->MyRole);
    }
    SetTableItems(false).Forget();
}

void RoleDistributionPresenter::HideLoading() {
    if (auto* loading = World::Get().Find<LoadingOverlayView>()) loading->HideLoading();
}

/// Around the table, this player last.
std::vector<int> RoleDistributionPresenter::SeatsInOrder() const {
    std::vector<std::pair<int, int>> places;
    for (auto& [player, place] : seats_->GetLogicalIdToSeatIdMapping()) if (player != model_->GameMasterId) places.emplace_back(place, player);
    std::ranges::sort(places);
    if (!places.empty()) std::ranges::rotate(places, places.begin() + 1);
    std::vector<int> players;
    for (auto& [place, player] : places) players.push_back(player);
    return players;
}

Task<> RoleDistributionPresenter::DistributeTableRoleCards(RoleType role) {
    const std::vector<int> players = SeatsInOrder();
    const Vec2 middle = screen_->table->rect.WorldPosition();
    cards_.clear();
    for (int player : players) {
        auto& card = screen_->Create<TableDistributionRoleCardView>();
        cards_.push_back(&card.GetNode());
        const Vec2 seat = seats_->SeatOf(player).rect.WorldPosition();
        auto landed = card.FlyTo(middle + (seat - middle) * 0.6);  // before its player
        if (player == players.back()) Reveal(std::move(landed), role).Forget();
        co_await Seconds(0.2);
    }
}

Task<> RoleDistributionPresenter::Reveal(Task<> landed, RoleType role) {
    co_await landed;
    for (auto& node : cards_) if (node) node->Find<TableDistributionRoleCardView>()->DestroyRoleCard();
    if (role == RoleType::None || !cards_.back()) co_return;
    const Rect& own = cards_.back()->rect;
    co_await screen_->Create<RevealedRoleCardView>().Reveal(role, own.WorldPosition(), own.rotation, screen_->footer->rect.WorldPosition());
    description_->SetDescriptionButton(role);
}

/// The game master has seen what lies there since the beginning.
Task<> RoleDistributionPresenter::SetTableItems(bool one_by_one) {
    for (auto& [player, who] : std::map(model_->Players)) {
        if (player == model_->GameMasterId || !seats_->TryGetView<PlayerInfoParentView>(player)) continue;
        auto& view = seats_->GetOrCreateView<TableItemView>(player);
        const std::string url = who.ItemUrl(CosmeticItemsType::TableItem);
        if (url.empty()) {
            view.ResetView();
            continue;
        }
        SetupTableItemAsset(url, player).Forget();
        auto shown = view.ShowWithAnimationForFirstTime();
        if (one_by_one) co_await shown;
    }
}

Task<> RoleDistributionPresenter::SetupTableItemAsset(std::string url, int player) {
    const auto item = co_await Cosmetics::TableItem(url);
    seats_->GetView<TableItemView>(player).SetItem(item);
}

}  // namespace match
