#include "account/user/user_presenters.h"

#include "account/user/user_model_container.h"
#include "assets/avatars/avatar_image.h"
#include "ui/util/number_text.h"
#include "ui/util/player_golden_name.h"

using namespace engine;

namespace account {

const TypeOf<MetaUserPresenter> MetaUserPresenter::type{"Zolvane.Features.User.Adapters.Presenters.MetaUserPresenter",
                                                        {}};
const TypeOf<UserAvatarPresenter> UserAvatarPresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.UserAvatarPresenter",
    {Field("avatarImage", &UserAvatarPresenter::avatarImage)}};
const TypeOf<UserNamePresenter> UserNamePresenter::type{"Zolvane.Features.User.Adapters.Presenters.UserNamePresenter",
                                                        {Field("nameText", &UserNamePresenter::nameText)}};
const TypeOf<UserPlatePresenter> UserPlatePresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.UserPlatePresenter", {}};
const TypeOf<UserCupPresenter> UserCupPresenter::type{"Zolvane.Features.User.Adapters.Presenters.UserCupPresenter",
                                                      {Field("text", &UserCupPresenter::text)}};
const TypeOf<UserTagPresenter> UserTagPresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.UserTagPresenter",
    {Field("tagNameText", &UserTagPresenter::tagNameText), Field("topAssetImage", &UserTagPresenter::topAssetImage)}};

void UserPresenterBuilder::BuildPresentersForUserAttributes(Node& view, const UserModel& user) {
    for (auto* presenter : view.FindAll<UserPresenter>())
        presenter->GetNode().SetActive(presenter->Present(user));
}

void MetaUserPresenter::OnEnable() {
    auto& me = foundation::ServiceLocator::Find<UserModelContainer>();
    auto show = [this, &me] { UserPresenterBuilder::BuildPresentersForUserAttributes(GetNode(), me.User()); };
    me.changed.Add(&WhileEnabled(), show);
    show();
}

bool UserAvatarPresenter::Present(const UserModel& user) {
    if (!user.cosmetic || user.cosmetic->avatar.empty()) return false;
    assets::AvatarImage::SetAvatarIcon(*avatarImage, user.cosmetic->avatar);
    return true;
}

bool UserNamePresenter::Present(const UserModel& user) {
    if (!user.profile) return false;
    nameText->SetText(user.profile->name);
    ui::PlayerGoldenNameTheme::Apply(*nameText, user.profile->isNameThemeVisible ? user.profile->theme : "");
    return true;
}

bool UserCupPresenter::Present(const UserModel& user) {
    if (user.progression) text->SetText(ui::NumberText(user.progression->cupCount));
    return user.progression.has_value();
}

/// The picture above a clan's tag.
struct TopAssetSpriteRepository {
    static Sprite RetriveSprite(TagTopAsset top) {
        if (top == TagTopAsset::None) return {};
        return Sprite::Named(top == TagTopAsset::Crown ? "crown" : "hat");
    }
};

bool UserTagPresenter::Present(const UserModel& user) {
    if (!user.tag) return false;
    tagNameText->SetText(user.tag->tagName);
    const TagTopAsset top = user.tag->tagCosmetic.top;
    topAssetImage->GetNode().SetActive(top != TagTopAsset::None);
    topAssetImage->sprite = TopAssetSpriteRepository::RetriveSprite(top);
    return true;
}

}  // namespace account
