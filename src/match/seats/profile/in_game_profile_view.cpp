/*
 * Fills the card in two steps. SetPlayer shows the avatar and name known at the table and puts
 * placeholders in the other labels; SetProfile then replaces all of them. The ID button follows
 * the same steps, since its tap copies whatever text the ID label holds.
 */
#include "match/seats/profile/in_game_profile_view.h"

#include "assets/avatars/avatar_image.h"
#include "engine/device/device.h"
#include "foundation/settings/player_name_localization.h"
#include "match/core/texts/player_names.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace match {

constexpr int kMedalCount = 200;  // the server's profile has no medals yet

const TypeOf<InGameProfileView> InGameProfileView::type{
    "Vorn.InGameProfileView",
    {Base<PopupView>(), Field("avatar", &InGameProfileView::avatar), Field("username", &InGameProfileView::username),
     Field("zolvaneId", &InGameProfileView::zolvaneId), Field("medalCount", &InGameProfileView::medalCount),
     Field("trophyCount", &InGameProfileView::trophyCount), Field("cityWinCount", &InGameProfileView::cityWinCount),
     Field("vavuzWinCount", &InGameProfileView::vavuzWinCount),
     Field("sendFriendRequest", &InGameProfileView::sendFriendRequest),
     Field("zolvaneIdButton", &InGameProfileView::zolvaneIdButton)}};

void InGameProfileView::SetPlayer(const PlayerVisualAttributes& who) {
    assets::AvatarImage::SetAvatarIcon(*avatar, who.AvatarId);
    ShowName(*username, who);
    for (Label* unknown :
         {zolvaneId.Get(), medalCount.Get(), trophyCount.Get(), cityWinCount.Get(), vavuzWinCount.Get()})
        unknown->SetText("…");
    // Locked until the profile is in, or a tap would copy the placeholder.
    zolvaneIdButton->interactable = false;
}

void InGameProfileView::SetProfile(const account::ProfileResponse& profile) {
    // Avatar and name are set again, as the profile's values take the place of those from the
    // table.
    assets::AvatarImage::SetAvatarIcon(*avatar, profile.Avatar.Current);
    username->SetText(foundation::DisplayName(profile.ProfileName));
    ui::PlayerGoldenNameTheme::Apply(*username, profile.ProfileTheme);
    zolvaneId->SetText(profile.ZolvaneId);
    zolvaneIdButton->interactable = true;
    // The same number for whichever player the card shows.
    medalCount->SetText(ui::NumberText(kMedalCount));
    trophyCount->SetText(ui::NumberText(profile.Cup));
    cityWinCount->SetText(ui::NumberText(profile.CityWins));
    vavuzWinCount->SetText(ui::NumberText(profile.VavuzWins));
}

void InGameProfileView::SetSendFriendRequestAction(Callback<void()> action) {
    sendFriendRequest->SetClick(this, std::move(action));
}

void InGameProfileView::SetZolvaneIdClickAction(Callback<void()> action) {
    // The label is read at the tap and not here, so the action can be set before the profile has
    // come. The clipboard is filled first, so the action can already report the copy.
    zolvaneIdButton->SetClick(this, [this, action] {
        Device::Get().SetClipboard(zolvaneId->Text());
        action();
    });
}

}  // namespace match
