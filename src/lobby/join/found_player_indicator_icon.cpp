/*
 * Shows one seat as empty, taken by somebody unnamed, or taken by a known player. Every change of
 * occupant goes through Show, which resets the seat before Seat and ShowProfile fill in the name
 * and avatar. `player_` says whose profile may appear, so an answer that arrives late can't
 * overwrite a newer occupant.
 */
#include "lobby/join/found_player_indicator_icon.h"

#include "account/auth/profile_requests.h"
#include "assets/avatars/avatar_image.h"
#include "engine/kernel/strings.h"
#include "engine/motion/tween.h"

using namespace engine;
using foundation::Data;

namespace lobby {
namespace {
constexpr unsigned kRing = 0xF1ECFF, kOwnRing = 0xFFCB45;
}  // namespace

const TypeOf<FoundPlayerIndicatorIcon> FoundPlayerIndicatorIcon::type{
    "Features.MatchMaking.FoundPlayerIndicatorIcon",
    {Field("activeIcon", &FoundPlayerIndicatorIcon::activeIcon),
     Field("deactiveIcon", &FoundPlayerIndicatorIcon::deactiveIcon), Field("plate", &FoundPlayerIndicatorIcon::plate),
     Field("portrait", &FoundPlayerIndicatorIcon::portrait),
     Field("playerName", &FoundPlayerIndicatorIcon::playerName)}};

void FoundPlayerIndicatorIcon::Show(bool taken) {
    // Must be read before the icons change below, since Taken() looks at activeIcon.
    const bool appears = taken && !Taken();
    // Also makes a profile request that is still running drop its answer.
    player_.clear();
    plate->GetNode().SetActive(false);
    assets::AvatarImage::SetAvatarIcon(*portrait, "");  // cancels the previous avatar's download
    portrait->ring = Color::Hex(kRing);
    activeIcon->SetActive(taken);
    deactiveIcon->SetActive(!taken);
    // Only a seat that was empty plays the animation; a change from one player to another doesn't.
    if (!appears) return;
    activeIcon->rect.scale = {0.4, 0.4};
    Tween::Scale(*activeIcon, {1, 1}, 0.35).SetEase(Ease::OutBack);
}

void FoundPlayerIndicatorIcon::Seat(const std::string& player) {
    // Seating the same player again neither resets the seat nor repeats the request.
    if (Taken() && player_ == player) return;
    Show(true);
    // Has to follow Show, which clears the id.
    player_ = player;
    // The player's own name and avatar come from stored data, without a request.
    if (player == Data<foundation::ID>())
        ShowProfile(Data<foundation::ProfileName>(), Data<foundation::AvatarID>(), true);
    else if (engine::IsDigits(player))
        WhileEnabled(LoadProfile(player)).Forget();
}

// Takes the id by value, because the coroutine needs it after the caller's string may be gone.
Task<> FoundPlayerIndicatorIcon::LoadProfile(std::string player) {
    auto profile = co_await account::GetOtherUserProfileInfoRequest(player).Send();
    // The seat may have changed during the request: if "12" was followed by "34", the answer for
    // "12" no longer matches and is dropped.
    if (profile && player_ == player) ShowProfile(profile->structure.ProfileName, profile->structure.AvatarId);
}

void FoundPlayerIndicatorIcon::ShowProfile(const std::string& name, const std::string& avatar, bool own) {
    assets::AvatarImage::SetAvatarIcon(*portrait, avatar);
    portrait->ring = Color::Hex(own ? kOwnRing : kRing);
    plate->style = own ? "name.own" : "name";
    playerName->color = Color::Hex(own ? 0x4F2300 : 0xFFFFFF);
    playerName->SetText(name);
    // Without a name the plate stays hidden.
    plate->GetNode().SetActive(!name.empty());
}

}  // namespace lobby
