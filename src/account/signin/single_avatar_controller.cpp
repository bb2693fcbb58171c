#include "account/signin/single_avatar_controller.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/utility.h"
#include "ui/texts/localized_text.h"

using namespace engine;
using foundation::Utility::GetRemainedDay;
using foundation::Utility::GetTimeInStringFormat;

namespace account {

using Tile = SingleAvatarController;
const TypeOf<Tile> Tile::type{"Features.Authentication.SingleAvatarController",
                              {Field("avatarImage", &Tile::avatarImage), Optional("chosen", &Tile::chosen),
                               Field("button", &Tile::button), Optional("countdown", &Tile::countdown)}};

void Tile::OnCreate() {
    button->clicked.Add(this, [this] { tapped_(avatarId); });
}

void Tile::Setup(const std::string& id, Tapped tapped, bool selectable) {
    avatarId = id;
    tapped_ = std::move(tapped);
    isSelectable = selectable;
    assets::AvatarImage::SetAvatarIcon(*avatarImage, id);
    avatarImage->grey = selectable ? 0 : 1;
    DisableAvatar();
    SetupExpiration({});
}

void Tile::SetupExpiration(std::optional<foundation::DateTime> end) {
    end_ = end;
    remaining_ = -1;
    if (countdown) countdown->GetNode().SetActive(end.has_value());
}

void Tile::OnFrame(double) {
    if (!end_ || !countdown) return;
    const std::int64_t remaining = std::max<std::int64_t>(0, foundation::Utility::GetRemainedTime(*end_));
    if (std::exchange(remaining_, remaining) == remaining) return;
    const int days = GetRemainedDay(remaining);
    countdown->SetText(utf8::PersianDigits(days > 0
                                               ? std::to_string(days) + " " + std::string(ui::GeneralStaticTexts::Day)
                                               : GetTimeInStringFormat(remaining)));
}

void Tile::Mark(bool isChosen) {
    if (chosen) chosen->SetActive(isChosen);
    button->interactable = !isChosen;
}

void Tile::ResetForReuse() {
    tapped_ = {};
    avatarId.clear();
    isSelectable = false;
    DisableAvatar();
    SetupExpiration({});
}

}  // namespace account
