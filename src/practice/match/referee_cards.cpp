/*
 * Plays the card that a voted-out player turns over. `LastMove` draws it from the back of the
 * deck, shows it, and for a card that needs a target runs `PlayCard`, which offers the seats and
 * listens until a choice is made or time runs out. Most choices are only noted in fields such as
 * `immune_` or `marked_`, for the day or night that follows.
 */
#include "practice/match/referee.h"

namespace practice {

using namespace match;

/// Announces a card, lets its holder choose a target, and passes the choice to `apply`. False if none was made.
template <class Announcement, class Offer, class Use, class Apply>
Story<bool> Referee::PlayCard(int holder, std::vector<int> seats, Apply apply) {
    const DateTime end = TimeAfter(rules_.card_use);
    // A card with `void` here isn't announced before its use.
    if constexpr (!std::is_void_v<Announcement>) Broadcast(WithWindow(Announcement(), now_, end));
    SendTo(holder, WithTargets(WithWindow(Offer(), now_, end), seats));
    bool used = false;
    {
        // The handler refers to locals, which live on in the coroutine's frame during the pause.
        // The block ends the subscription before they go and before the effect is shown, so no
        // choice is taken after that.
        auto subscription = Listen<Use>([&](int who, auto& request) {
            if (who != holder || used || !Has(seats, request.TargetId)) return false;
            apply(request);
            // Only makes the pause due; the story resumes at the next `Advance`. Until then the
            // listener is still there, which is why `used` has to refuse a second choice.
            EndPause();
            used = true;
            return true;
        });
        // Waits a little longer than the window that was told, so that a choice made at the last
        // moment still counts.
        co_await Wait(rules_.card_use + rules_.late);
    }
    if (!used) Broadcast(NotUsedLastCardMoveResponse());
    co_await Wait(rules_.card_effect);
    co_return used;
}

/// The development console names the card that is turned over next, as long as it is still in the deck.
void Referee::ListenToCardTests() {
    subscriptions_.push_back(Listen<TestLastMoveCardSelection>([this](int seat, auto& test) {
        const auto card = std::ranges::find(cards_, test.CardType);
        if (!Lives(seat) || card == cards_.end()) return false;
        // Moves the card to the back, where the next one is drawn, and keeps the others in order:
        // naming B in A B C D gives A C D B.
        std::rotate(card, card + 1, cards_.end());
        return true;
    }));
}

/// Who is voted out turns over the next card, and may use it.
Story<> Referee::LastMove(int holder) {
    constexpr double kSecondsToDealCard = 0.7;
    // Needs at least one card in the deck, as `back` and `pop_back` are undefined on an empty one.
    const auto card = cards_.back();
    const int count = int(cards_.size());
    cards_.pop_back();
    // `count` was taken before the draw and includes this card: with 5 cards, dealing adds 3.5
    // seconds.
    const double choosing = rules_.card + kSecondsToDealCard * count;  // the cards are dealt one by one
    Broadcast(
        WithWindow(LastMoveCardAnnouncement{.PlayerToChooseCard = holder, .CardCount = count, .LastMoveCardType = card},
                   now_, TimeAfter(choosing)));
    co_await Wait(choosing);
    Broadcast(LastMoveCardSelectionResultResponse{.PlayerId = holder, .LastMoveCardType = card});
    co_await Wait(rules_.card_reveal);

    const auto living = Living();
    switch (card) {
    case LastMoveCardType::GreenPathType:
        co_await PlayCard<GreenPathAnnouncementResponse, GreenPathSelectAPlayerResponse, GreenPathUseRequest>(
            holder, living, [&](auto& request) {
                immune_ = request.TargetId;
                Broadcast(GreenPathSelectionResult{{.PlayerId = immune_}});
            });
        break;
    case LastMoveCardType::RedCarpetType:
        co_await PlayCard<RedCarpetAnnouncementResponse, RedCarpetSelectAPlayerResponse, RedCarpetUseRequest>(
            holder, living, [&](auto& request) {
                accused_ = request.TargetId;
                Broadcast(RedCarpetSelectionResponse{{.PlayerId = accused_}});
            });
        break;
    case LastMoveCardType::VertigoType: {
        auto taken = [&](auto& request) {
            dizzy_ = request.TargetId;
            // Unlike the other selections, this one doesn't tell who was chosen.
            Broadcast(VertigoSelectionResponse());
        };
        if (co_await PlayCard<VertigoAnnouncementResponse, VertigoSelectAPlayerResponse, VertigoUseRequest>(
                holder, living, taken)) {
            co_await Wait(rules_.card_effect);  // the overlay comes only after the banner
            Broadcast(RemoveVertigoResponse());
        }
        break;
    }
    case LastMoveCardType::FinalShotType:
        co_await PlayCard<void, UsePendingFinalShotResponse, FinalShotAttemptRequest>(
            holder, living, [&](auto& request) {
                marked_ = request.TargetId;
                Broadcast(FinalShotAssignmentAnnouncementResponse{{.PlayerId = marked_}});
            });
        break;
    case LastMoveCardType::BeautifulMindType:
        co_await PlayCard<BeautifulMindAnnouncementResponse, BeautifulMindUseAbilityResponse,
                          BeautifulMindUseAbilityRequest>(holder, living, [&](auto& request) {
            // The guess and whether it is right are told to everybody, and nothing is kept.
            Broadcast(BeautifulMindResultResponse{.PlayerId = request.TargetId,
                                                  .Role = request.Role,
                                                  .IsCorrect = request.Role == At(request.TargetId).role});
        });
        break;
    // Needs no target: `Play` skips the night while this is set.
    case LastMoveCardType::InsomniaType: sleepless_ = true; break;
    case LastMoveCardType::None: break;
    }
}

}  // namespace practice
