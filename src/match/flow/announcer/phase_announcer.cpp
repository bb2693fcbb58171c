/*
 * Decides when a banner may be shown and fills it with content. Results pass through QueueResult,
 * which chains each one behind the task in `lastResult_`; a banner that only opens a phase is
 * shown directly, or dropped while that chain is still running. ShowBanner handles plain titles
 * and ShowPlayers those with player cards, and both return the task of the view's Show. Work on
 * single cards, such as loading frames or raising graves, is started without being awaited, so it
 * does not hold up the banner.
 */
#include "match/flow/announcer/phase_announcer.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/utf8.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/texts/player_names.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result_view.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {
namespace {

constexpr double kSecondsAfterTitle = 1, kSecondsPerLetter = 0.05;
constexpr double kSecondsToReadCards = 1.2;  // names and numbers under the title

/// How long a banner's title takes, and how long it is shown in all.
struct Timing {
    // The asset's duration means the whole title if its type is fixed, otherwise one letter. For
    // ten letters, a fixed 2 gives 0.2 seconds a letter and 3 in all; an unfixed 0.05 gives 0.5 of
    // typing and 1.5 in all.
    explicit Timing(const PhaseAnnouncerAsset& asset) : title(asset.GetTitleText()) {
        const int letters = utf8::Units(title);
        const double duration = asset.GetPhaseAnnouncerDuration();
        // The lower bound of 1 keeps an empty title from dividing by zero.
        letter = asset.GetFixTypeDuration() ? duration / std::max(1, letters) : duration;
        shown = (asset.GetFixTypeDuration() ? duration : duration * letters) + kSecondsAfterTitle;
    }
    std::string title;
    double letter, shown;
};

// Banners listed here are queued. One left out can be skipped or cut short by a phase change.
bool CarriesResult(PhaseAnnouncerAssetUniqueIdentifiers banner) {
    using enum PhaseAnnouncerAssetUniqueIdentifiers;
    constexpr std::array kResults{CitizenWin, VavuzWin, IndependentWin, MayorCancelVotingAnnouncement,
                                  ChaosShouldBeRepeated};
    return std::ranges::find(kResults, banner) != kResults.end();
}

}  // namespace

Task<> PhaseAnnouncerViewManager::PresentPhaseAnnouncerAsync(Id id) {
    const Timing timing(GetAsset(id));
    // Holds copies of the id and timing, since a queued banner may run long after this call.
    auto show = [this, id, timing] { return ShowBanner(id, timing.title, timing.letter, timing.shown); };
    // If neither branch applies, the banner is dropped and the task completes without showing
    // anything.
    if (CarriesResult(id))
        co_await QueueResult({this, show});
    else if (!ShowsResults())
        co_await show();
}

Task<> PhaseAnnouncerViewManager::PresentPhaseAnnouncerAsyncWithCustomTitle(int seconds,
                                                                            PhaseAnnouncerCustomTextKey key,
                                                                            std::vector<std::string> arguments) {
    // The text is resolved now, not when its turn comes. `seconds` is the whole time on screen,
    // with no extra for the length of the title.
    return QueueResult({this, [this, seconds, title = GetText(key, arguments)] {
                            return ShowBanner({}, title, kSecondsPerLetter, seconds);
                        }});
}

Task<> PhaseAnnouncerViewManager::AnnounceEliminatedPlayers(std::vector<int> players, Id id) {
    // Half of the time without the extra for reading cards: if `shown` is 3, the graves come after
    // 1.5 seconds while the banner stays for 4.2.
    const double halfway = Timing(GetAsset(id)).shown / 2;
    return AnnouncePlayers(std::move(players), id, [this, halfway](AnnouncedPlayerView& card, int player) {
        ShowGrave(card, player, halfway).Forget();
        RaiseGraveAtSeat(player).Forget();
    });
}

Task<> PhaseAnnouncerViewManager::AnnouncePlayersRoleReveal(std::vector<int> players, Id id) {
    return AnnouncePlayers(std::move(players), id,
                           [this](AnnouncedPlayerView& card, int player) { ShowRole(card, player); });
}

Task<> PhaseAnnouncerViewManager::AnnouncePlayers(std::vector<int> players, Id id, DecorateCard decorate) {
    return QueueResult({this, [this, players, id, decorate] { return ShowPlayers(players, id, decorate); }});
}

Task<> PhaseAnnouncerViewManager::QueueResult(Callback<Task<>()> show) {
    // Must come before `lastResult_` is set: once a result is pending, GiveWay does nothing, and
    // the phase banner would stay in the way.
    GiveWay();
    // The new task becomes the end of the queue, so of three results the third waits for the
    // second, which waits for the first.
    lastResult_ = ShowAfter(lastResult_, std::move(show));
    return *lastResult_;
}

// Takes both by value, because the coroutine outlives the call and `show` has to last until its
// own task is done.
Task<> PhaseAnnouncerViewManager::ShowAfter(std::optional<Task<>> before, Callback<Task<>()> show) {
    if (before && !before->Done()) co_await before->Finished();
    before.reset();
    co_await show();
}

void PhaseAnnouncerViewManager::GiveWay() {
    // Winners and custom titles use the same view as phase banners, so without the second check a
    // new phase would cut them short.
    if (banner_ && !ShowsResults()) banner_->GiveWay();
}

Task<> PhaseAnnouncerViewManager::ShowBanner(std::optional<Id> picture, std::string title, double secondsPerLetter,
                                             double seconds) {
    banner_ = &screen_->GetOrCreate<PhaseAnnouncerView>();
    banner_->SetContent(picture ? &GetAsset(*picture) : nullptr);
    return banner_->Show(title, secondsPerLetter, seconds);
}

Task<> PhaseAnnouncerViewManager::ShowPlayers(const std::vector<int>& players, Id id, const DecorateCard& decorate) {
    const auto& asset = GetAsset(id);
    const Timing timing(asset);
    auto& banner = screen_->GetOrCreate<PlayerVisualPhaseAnnouncerView>();
    // GetOrCreate can return the view of an earlier announcement, with its cards still in it.
    banner.RemovePlayers();
    banner.SetContent(&asset);
    for (int player : players) {
        const auto seated = model_->Players.find(player);
        // An id that the model does not know gets no card, and the others are still shown.
        if (seated == model_->Players.end()) continue;
        const PlayerVisualAttributes& who = seated->second;
        auto& card = banner.AddPlayer();
        assets::AvatarImage::SetAvatarIcon(*card.portrait, who.AvatarId);
        ShowName(*card.playerName, who);
        card.playerNumber->SetText(SeatNumber(player));
        // Not awaited: the card appears without its frame, which follows once loaded.
        ShowFrame(card, who.ItemUrl(CosmeticItemsType::AvatarFrameItem)).Forget();
        // Comes last, so the decoration finds the card already filled in.
        decorate(card, player);
    }
    return banner.Show(timing.title, timing.letter, timing.shown + kSecondsToReadCards);
}

void PhaseAnnouncerViewManager::ShowRole(AnnouncedPlayerView& card, int player) {
    const auto revealed = model_->RevealedRoles.find(player);
    // A player whose role is not revealed keeps a card without one.
    if (revealed == model_->RevealedRoles.end()) return;
    auto& role = Templates::Build<RevealedRoleView>(*card.role);
    role.SetRoleText(RoleMappings::GetRoleName(revealed->second));
    role.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(revealed->second)));
    role.playScaleUpAnimation().Forget();
}

Task<> PhaseAnnouncerViewManager::ShowFrame(AnnouncedPlayerView& card, std::string url) {
    if (url.empty()) co_return;
    card.avatarFrame->sprite = co_await Cosmetics::AvatarFrame(url);
    // Shows the frame's node only if loading gave a sprite.
    card.avatarFrame->GetNode().SetActive(bool(card.avatarFrame->sprite));
}

Task<> PhaseAnnouncerViewManager::ShowGrave(AnnouncedPlayerView& card, int player, double delay) {
    // Requested before the wait, so that loading can make use of the delay. The grave appears once
    // both are over.
    auto loading = PlayerEliminationAssetResolver::Resolve(*model_, player);
    co_await Seconds(delay);
    const auto grave = co_await loading;
    card.TurnIntoGrave(grave);
}

Task<> PhaseAnnouncerViewManager::RaiseGraveAtSeat(int player) {
    co_await Seconds(1);
    eliminations_->RaiseGrave(player);
}

}  // namespace match
