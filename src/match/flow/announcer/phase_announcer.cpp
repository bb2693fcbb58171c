#include "match/flow/announcer/phase_announcer.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/utf8.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/texts/seat_number.h"
#include "match/core/views/game_result.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {
namespace {

constexpr double kSecondsAfterTitle = 1, kSecondsPerLetter = 0.05;

/// How long a banner's title takes, and how long it is shown in all.
struct Timing {
    explicit Timing(const PhaseAnnouncerAsset& asset) : title(asset.GetTitleText()) {
        const int letters = std::max(1, utf8::Units(title));
        letter = asset.GetPhaseAnnouncerDuration() / (asset.GetFixTypeDuration() ? letters : 1);
        shown = letter * letters + kSecondsAfterTitle;
    }
    std::string title;
    double letter, shown;
};

}  // namespace

Task<> PhaseAnnouncerViewManager::PresentPhaseAnnouncerAsync(Id id) {
    const auto& asset = GetAsset(id);
    const Timing timing(asset);
    auto& view = screen_->GetOrCreate<PhaseAnnouncerView>();
    view.SetContent(&asset);
    return view.Show(timing.title, timing.letter, timing.shown);
}

Task<> PhaseAnnouncerViewManager::PresentPhaseAnnouncerAsyncWithCustomTitle(int seconds, PhaseAnnouncerCustomTextKey key, std::vector<std::string> arguments) {
    auto& view = screen_->GetOrCreate<PhaseAnnouncerView>();
    view.SetContent(nullptr);
    return view.Show(GetText(key, arguments), kSecondsPerLetter, seconds);
}

Task<> PhaseAnnouncerViewManager::AnnounceEliminatedPlayers(std::vector<int> players, Id id) {
    const auto& asset = GetAsset(id);
    const Timing timing(asset);
    auto& view = screen_->GetOrCreate<PlayerVisualPhaseAnnouncerView>();
    view.RemovePlayers();
    view.SetContent(&asset);
    for (int player : players) ShowGrave(AddPlayer(view, player), player, timing.shown / 2).Forget();
    return view.Show(timing.title, timing.letter, timing.shown);
}

Task<> PhaseAnnouncerViewManager::AnnouncePlayersRoleReveal(std::vector<int> players, Id id) {
    const auto& asset = GetAsset(id);
    const Timing timing(asset);
    auto& view = screen_->GetOrCreate<PlayerVisualPhaseAnnouncerView>();
    view.RemovePlayers();
    view.SetContent(&asset);
    for (int player : players) {
        auto& card = AddPlayer(view, player);
        auto revealed = model_->RevealedRoles.find(player);
        if (revealed == model_->RevealedRoles.end()) continue;
        auto& role = Templates::Build<RevealedRoleView>(*card.role);
        role.SetRoleText(RoleMappings::GetRoleName(revealed->second));
        role.SetRoleSideCosmetic(GetAsset(RoleMappings::GetSide(revealed->second)));
        role.playScaleUpAnimation().Forget();
    }
    return view.Show(timing.title, timing.letter, timing.shown);
}

AnnouncedPlayerView& PhaseAnnouncerViewManager::AddPlayer(PlayerVisualPhaseAnnouncerView& view, int player) {
    const auto& who = model_->Players.at(player);
    auto& card = view.AddPlayer();
    assets::AvatarImage::SetAvatarIcon(*card.portrait, who.AvatarId);
    card.playerName->SetText(who.Name);
    card.playerNumber->SetText(SeatNumber(player));
    ShowFrame(card, who.ItemUrl(CosmeticItemsType::AvatarFrameItem)).Forget();
    return card;
}

Task<> PhaseAnnouncerViewManager::ShowFrame(AnnouncedPlayerView& card, std::string url) {
    if (url.empty()) co_return;
    card.avatarFrame->sprite = co_await Cosmetics::AvatarFrame(url);
    card.avatarFrame->GetNode().SetActive(bool(card.avatarFrame->sprite));
}

Task<> PhaseAnnouncerViewManager::ShowGrave(AnnouncedPlayerView& card, int player, double delay) {
    auto loading = Cosmetics::Grave(model_->Players.at(player).ItemUrl(CosmeticItemsType::GraveItem));
    co_await Seconds(delay);
    const auto grave = co_await loading;
    card.TurnIntoGrave(grave);
}

}  // namespace match
