/*
 * Animates two kinds of cards on the table: role cards dealt to the seats, and last-move cards
 * thrown before one seat. Deal builds a deck, flies the cards out, clears them and has the
 * viewer's role revealed, ending in JustShowRole, which also works alone. ThrowCardsFrontPlayer
 * starts Throw and keeps its task in throwing_; ShowSelectedLastMoveCardToOthers waits for that
 * task before it turns a card over. These methods share currentLastMoveCards_, which
 * CheckLastMoveCardsRemainsOnTable empties.
 */
#include "hosted/screen/table_cards.h"

#include "foundation/util/utility.h"
#include "match/flow/dealing/dealt_cards.h"
#include "match/flow/dealing/role_description.h"

using namespace engine;
using foundation::SoundType;

namespace hosted {
namespace {

/// On the felt before a seat, in the world.
Vec2 InFrontOf(const Node& anchor, const match::MatchScreen& screen) {
    constexpr double kShareOfWayToSeat = 0.55;
    const Vec2 middle = screen.table->rect.WorldPosition();
    // With the middle at (0, 0) and a seat at (100, 200), the card lands at (55, 110).
    return middle + (anchor.rect.WorldPosition() - middle) * kShareOfWayToSeat;
}

}  // namespace

const TypeOf<RoleCardPresenterController> RoleCardPresenterController::type{
    "Features.Hosted.RoleCardPresenterController",
    {Base<BasePresenter>(), Field("screen", &RoleCardPresenterController::screen),
     Field("roleNamePresenter", &RoleCardPresenterController::roleNamePresenter)}};
const TypeOf<LastMoveCardPresenterController> LastMoveCardPresenterController::type{
    "Features.Hosted.LastMoveCardPresenterController",
    {Base<BasePresenter>(), Field("screen", &LastMoveCardPresenterController::screen)}};

Task<> RoleCardPresenterController::Deal(RoleList myRole, PlayerInfoPresenterController& seats) {
    using RoleCardPresenter = match::TableDistributionRoleCardView;
    constexpr double kSecondsBetweenCards = 0.25;
    constexpr double kSecondsUntilLanded = 0.6;
    const match::RoleType role = ToRoleType(myRole);
    if (role != match::RoleType::None) match::GetAsset(role).roleTexture.Prepare();
    std::vector<Ref<RoleCardPresenter>> deck;
    std::vector<Vec2> places;
    Ref<Node> myCard;
    for (auto& seat : seats.GetInGamePlayers()) {
        // The kGodSeat seat gets a card only when it is the viewer's own.
        if (seat->Id() == kGodSeat && !seat->IsThisMe()) continue;
        auto& card = screen->Create<RoleCardPresenter>();
        card.LieInDeck(int(deck.size()));
        deck.push_back(&card);
        // Grows in step with deck, so one index finds both a card and its landing place.
        places.push_back(InFrontOf(*seat->playerTransformSide.transform, *screen));
        if (seat->IsThisMe()) myCard = &card.GetNode();
    }
    // Counts from the size down to 1, so the unsigned index left - 1 can't wrap. Three cards leave
    // in the order 2, 1, 0, after 0.25, 0.5 and 0.75 seconds.
    for (std::size_t left = deck.size(); left > 0; --left) {
        co_await Seconds(kSecondsBetweenCards);
        // Not awaited, so the next card can leave while this one is still in the air.
        deck[left - 1]->FlyTo(places[left - 1]).Forget();
    }
    co_await Seconds(kSecondsUntilLanded);
    for (auto& card : deck)
        card->DestroyRoleCard();

    if (!myCard || role == match::RoleType::None) co_return;
    foundation::PlaySound(IsVavuz(myRole) ? SoundType::SeeVavuzRoles : SoundType::SeeCityRoles, 1, 1);
    const Vec2 finalPlace = roleNamePresenter->medal->GetNode().rect.WorldPosition();
    // Awaited, so the medal takes on the role only after the reveal towards its place is over.
    co_await screen->Create<match::RevealedRoleCardView>().Reveal(role, myCard, finalPlace);
    JustShowRole(myRole);
}

void RoleCardPresenterController::JustShowRole(RoleList role) {
    if (ToRoleType(role) == match::RoleType::None) return;
    roleNamePresenter->SetRoleName(PresenterUtility::TranslateRoleToPersian(role));
    roleNamePresenter->medal->SetRole(ToRoleType(role));
    roleNamePresenter->SetDescriptionButtonAction({this, [this, role] { roleTapped.Raise(role); }});
    roleNamePresenter->ShowRoleDescription(1, 1);
}

void LastMoveCardPresenterController::ThrowCardsFrontPlayer(const LastMoveCardPresenterModel& model) {
    // Ends an earlier throw first, or its task would go on adding cards to the shared list.
    CheckLastMoveCardsRemainsOnTable();
    throwing_ = Throw(InFrontOf(*model.transformSide.transform, *screen), int(model.avaliableLastMoves.size()));
}

Task<> LastMoveCardPresenterController::Throw(Vec2 world, int count) {
    constexpr double kSecondsBetweenCards = 0.17;
    constexpr double kSecondsOfFlight = 0.7;
    constexpr double kScatter = 24;
    auto scatter = [] { return foundation::Utility::GetRandomNumber(-kScatter, kScatter); };
    for (int thrown = 0; thrown < count; ++thrown) {
        co_await Seconds(kSecondsBetweenCards);
        auto& card = screen->Create<match::LastMoveDistributeCardView>();
        // Listed as soon as it exists, so a throw stopped halfway leaves no card that can't be
        // cleared.
        currentLastMoveCards_.push_back(&card);
        foundation::PlaySound(SoundType::CardPlace);
        // MoveLocal takes a local position, hence the conversion. Each axis gets its own offset
        // between -24 and 24, which spreads the cards.
        const Vec2 landing = screen->effects->rect.FromWorld(world) + Vec2{scatter(), scatter()};
        Tween::MoveLocal(card.GetNode(), landing, kSecondsOfFlight).SetEase(Ease::InOutQuint);
        Tween::Turn(card.GetNode(), foundation::Utility::GetRandomNumber(0.0, 360.0), kSecondsOfFlight);
    }
    // The loop doesn't wait for the flights, so the last one is waited for here. Three cards take
    // 3 * 0.17 + 0.7 = 1.21 seconds.
    co_await Seconds(kSecondsOfFlight);
}

/// The cards lie face down, so any of them can become the chosen one.
Task<> LastMoveCardPresenterController::ShowSelectedLastMoveCardToOthers(LastMove lastMove) {
    constexpr double kSecondsShown = 9.5;
    // The clearing further down stops a running throw, so it has to finish before that.
    if (throwing_) co_await throwing_->Finished();
    const Ref<match::LastMoveCardCaptionView> caption = &screen->Create<match::LastMoveCardCaptionView>();
    // A player who has just rejoined saw no throw.
    if (currentLastMoveCards_.empty())
        currentLastMoveCards_.push_back(&screen->Create<match::LastMoveDistributeCardView>());
    const auto chosen = currentLastMoveCards_.back();
    // Taken off the list so that the clearing spares it; this method resets it itself at the end.
    currentLastMoveCards_.pop_back();
    CheckLastMoveCardsRemainsOnTable();
    caption->Show(ToCardType(lastMove));
    chosen->ShowCard(ToCardType(lastMove), kSecondsShown);
    co_await Seconds(kSecondsShown);
    caption->ResetView();
    chosen->ResetView();
}

void LastMoveCardPresenterController::CheckLastMoveCardsRemainsOnTable() {
    // Stopped before the list is emptied, or the throw could put new cards on it.
    if (throwing_) throwing_->Stop();
    throwing_.reset();
    for (auto& card : std::exchange(currentLastMoveCards_, {}))
        card->ResetView();
}

}  // namespace hosted
