#include "account/signin/single_avatar_controller.h"

#include "assets/avatars/avatar_image.h"
#include "engine/kernel/utf8.h"
#include "foundation/util/string_extension_methods.h"
#include "foundation/util/utility.h"
#include "ui/texts/localized_text.h"

using namespace engine;
using foundation::StringExtensionMethods;
using foundation::Utility::GetRemainedDay;
using foundation::Utility::GetTimeInStringFormat;

namespace account {

using Tile = SingleAvatarController;
const TypeOf<Tile> Tile::type{"Features.Authentication.SingleAvatarController",
                              {Field("avatarImage", &Tile::avatarImage), Optional("chosen", &Tile::chosen),
                               Field("button", &Tile::button), Optional("countdown", &Tile::countdown)}};

void Tile::OnCreate() {
    button->clicked.Add(this, [this] { tapped_(avatarId_); });
}

void Tile::Setup(const std::string& id, Tapped tapped, bool isSelectable) {
    avatarId_ = id;
    tapped_ = std::move(tapped);
    isSelectable_ = isSelectable;
    assets::AvatarImage::SetAvatarIcon(*avatarImage, id);
    avatarImage->grey = isSelectable ? 0 : 1;
    DisableAvatar();
    SetupExpiration({});
}

void Tile::SetupExpiration(std::optional<foundation::DateTime> end) {
    expiresAt_ = end;
    shownSeconds_ = -1;
    if (countdown) countdown->GetNode().SetActive(end.has_value());
}

void Tile::OnFrame(double) {
    if (!expiresAt_ || !countdown) return;
    const auto left = std::chrono::ceil<std::chrono::seconds>(*expiresAt_ - foundation::Utility::GetDateTimeUtc());
    const std::int64_t remaining = std::max<std::int64_t>(0, left.count());
    if (std::exchange(shownSeconds_, remaining) == remaining) return;
    const int days = GetRemainedDay(remaining);
    const std::string text = days > 0 ? StringExtensionMethods::InsertSpaceAfter(std::to_string(days)) +
                                            std::string(ui::GeneralStaticTexts::Day)
                                      : GetTimeInStringFormat(remaining);
    countdown->SetText(utf8::PersianDigits(text));
}

void Tile::ShowChosen(bool isChosen) {
    if (chosen) chosen->SetActive(isChosen);
    button->interactable = !isChosen;
}

void Tile::ResetForReuse() {
    tapped_ = {};
    avatarId_.clear();
    isSelectable_ = false;
    DisableAvatar();
    SetupExpiration({});
}

}  // namespace account
