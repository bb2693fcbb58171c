#include "practice/match/referee.h"

namespace practice {

using namespace match;

/// Tells all that a card is being used, lets its holder choose, and gives the choice to `take`. False when none was
/// made.
template <class Announcement, class Offer, class Use, class Take>
Story<bool> Referee::PlayCard(int holder, std::vector<int> seats, Take take) {
    const DateTime end = In(rules_.card_use);
    if constexpr (!std::is_void_v<Announcement>) SayToAll(Within(Announcement(), now_, end));
    Say(holder, Among(Within(Offer(), now_, end), seats));
    bool used = false;
    {
        auto ear = Listen<Use>([&](int who, auto& wish) {
            if (who != holder || used || !Has(seats, wish.TargetId)) return false;
            take(wish);
            GoOn();
            return used = true;
        });
        co_await For(rules_.card_use + rules_.late);
    }
    if (!used) SayToAll(NotUsedLastCardMoveResponse());
    co_await For(rules_.card_effect);
    co_return used;
}

/// Who is voted out turns over the next card, and may use it.
Story<> Referee::LastMove(int holder) {
    const auto card = cards_.back();
    const int count = int(cards_.size());
    cards_.pop_back();
    const double choosing = rules_.card + 0.7 * count;  // the cards are dealt one by one
    SayToAll(
        Within(LastMoveCardAnnouncement{.PlayerToChooseCard = holder, .CardCount = count, .LastMoveCardType = card},
               now_, In(choosing)));
    co_await For(choosing);
    SayToAll(LastMoveCardSelectionResultResponse{.PlayerId = holder, .LastMoveCardType = card});
    co_await For(rules_.card_reveal);

    const auto living = Living();
    switch (card) {
    case LastMoveCardType::GreenPathType:
        co_await PlayCard<GreenPathAnnouncementResponse, GreenPathSelectAPlayerResponse, GreenPathUseRequest>(
            holder, living,
            [&](auto& wish) { SayToAll(GreenPathSelectionResult{{.PlayerId = immune_ = wish.TargetId}}); });
        break;
    case LastMoveCardType::RedCarpetType:
        co_await PlayCard<RedCarpetAnnouncementResponse, RedCarpetSelectAPlayerResponse, RedCarpetUseRequest>(
            holder, living,
            [&](auto& wish) { SayToAll(RedCarpetSelectionResponse{{.PlayerId = accused_ = wish.TargetId}}); });
        break;
    case LastMoveCardType::VertigoType: {
        auto taken = [&](auto& wish) {
            dizzy_ = wish.TargetId;
            SayToAll(VertigoSelectionResponse());
        };
        if (co_await PlayCard<VertigoAnnouncementResponse, VertigoSelectAPlayerResponse, VertigoUseRequest>(
                holder, living, taken))
            SayToAll(RemoveVertigoResponse());
        break;
    }
    case LastMoveCardType::FinalShotType:
        co_await PlayCard<void, UsePendingFinalShotResponse, FinalShotAttemptRequest>(holder, living, [&](auto& wish) {
            SayToAll(FinalShotAssignmentAnnouncementResponse{{.PlayerId = marked_ = wish.TargetId}});
        });
        break;
    case LastMoveCardType::BeautifulMindType:
        co_await PlayCard<BeautifulMindAnnouncementResponse, BeautifulMindUseAbilityResponse,
                          BeautifulMindUseAbilityRequest>(holder, living, [&](auto& wish) {
            SayToAll(BeautifulMindResultResponse{
                .PlayerId = wish.TargetId, .Role = wish.Role, .IsCorrect = wish.Role == At(wish.TargetId).role});
        });
        break;
    case LastMoveCardType::InsomniaType: sleepless_ = true; break;
    case LastMoveCardType::None: break;
    }
}

}  // namespace practice
