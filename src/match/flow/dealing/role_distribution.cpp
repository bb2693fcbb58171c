#include "match/flow/dealing/role_distribution.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/views/loading_overlay_view.h"
#include "match/seats/widgets/item_views.h"

using namespace engine;
using Sounds = match::SoundTypeAssetUniqueIdentifier;

namespace match {

constexpr double kSecondsBetweenCards = 0.2;

Task<> RoleDistributionPresenter::Present(GeneralResponseModel<RoleDistributionResponse> dealt) {
    const RoleType role = dealt.response.Role;
    HideLoading();
    RecordRole(role);
    if (role != RoleType::None) GetAsset(role).roleTexture.Prepare();
    sounds_->PlaySFXSound(Sounds::StartCardDistribution).Forget();
    co_await announcer_->PresentPhaseAnnouncerAsync(PhaseAnnouncerAssetUniqueIdentifiers::RoleDistribution);
    co_await DistributeTableRoleCards(role);
    co_await SetTableItems(true);
}

void RoleDistributionPresenter::Present(const RejoinResponseModel<RoleDistributionResponse>& dealt) {
    HideLoading();
    if (!model_->IsSpectator) {
        RecordRole(dealt.response.Role);
        description_->SetDescriptionButton(model_->MyRole);
    }
    SetTableItems(false).Forget();
}

void RoleDistributionPresenter::HideLoading() {
    if (auto* loading = World::Get().Find<LoadingOverlayView>()) loading->HideLoading();
}

/// The first role of a match stays.
void RoleDistributionPresenter::RecordRole(RoleType role) {
    if (model_->MyRole == RoleType::None) model_->MyRole = role;
}

/// On the felt before each player, around the table; this player's place is the last. There is one even if no seat
/// stands yet.
std::vector<Vec2> RoleDistributionPresenter::CardPlaces() const {
    constexpr double kWayToSeat = 0.6;
    const Vec2 middle = screen_->table->rect.WorldPosition();
    std::map<int, Vec2> bySeat;
    for (auto& [player, seat] : seats_->GetLogicalIdToSeatIdMapping())
        if (player != model_->GameMasterId)
            bySeat[seat] = middle + (seats_->SeatOf(player).rect.WorldPosition() - middle) * kWayToSeat;
    if (bySeat.empty()) return {middle};
    std::vector<Vec2> places;
    for (auto& [seat, place] : bySeat)
        places.push_back(place);
    std::ranges::rotate(places, places.begin() + 1);  // the own seat is the first
    return places;
}

/// Until the player has read the own one, which covers the table.
Task<> RoleDistributionPresenter::DistributeTableRoleCards(RoleType role) {
    const std::vector<Vec2> places = CardPlaces();
    Cards deck;
    while (deck.size() < places.size()) {
        auto& card = screen_->Create<TableDistributionRoleCardView>();
        card.LieInDeck(int(deck.size()));
        deck.push_back(&card);
    }
    std::size_t left = deck.size();
    std::optional<Task<>> revealed;
    for (Vec2 place : places) {
        auto landed = deck[--left]->FlyTo(place);
        if (left == 0) revealed = Reveal(std::move(landed), role, deck);
        co_await Seconds(kSecondsBetweenCards);
    }
    sounds_->PlaySFXSound(Sounds::DuringCardDistribution).Forget();
    co_await *revealed;
}

Task<> RoleDistributionPresenter::Reveal(Task<> landed, RoleType role, Cards cards) {
    co_await landed;
    for (auto& card : cards)
        card->DestroyRoleCard();
    if (role == RoleType::None) co_return;
    co_await screen_->Create<RevealedRoleCardView>().Reveal(role, &cards.front()->GetNode(),
                                                            description_->RolePosition());
    description_->SetDescriptionButton(role);
}

/// The game master has seen what lies there since the beginning.
Task<> RoleDistributionPresenter::SetTableItems(bool oneByOne) {
    for (auto& [player, who] : std::map(model_->Players)) {
        if (player == model_->GameMasterId || !seats_->TryGetView<PlayerInfoParentView>(player)) continue;
        auto& view = seats_->GetOrCreateView<TableItemView>(player);
        const std::string url = who.ItemUrl(CosmeticItemsType::TableItem);
        if (url.empty()) {
            view.ResetView();
            continue;
        }
        view.LoadItem(url).Forget();
        auto shown = view.ShowWithAnimationForFirstTime();
        if (oneByOne) co_await shown;
    }
}

}  // namespace match
