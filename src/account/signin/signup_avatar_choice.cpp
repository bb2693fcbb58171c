#include "account/signin/signup_avatar_choice.h"

#include "account/signin/login_signup_errors.h"
#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"

using namespace engine;

namespace account {

const TypeOf<SignupAvatarChoice> SignupAvatarChoice::type{
    "Features.Authentication.SignupAvatarChoice",
    {Field("portrait", &SignupAvatarChoice::portrait), Field("tick", &SignupAvatarChoice::tick),
     Field("visual", &SignupAvatarChoice::visual)}};

void SignupAvatarChoice::OnCreate() {
    GetNode().Find<Button>()->clicked.Add(this, [this] { onSelected_(avatarId_); });
}

void SignupAvatarChoice::Bind(const std::string& id, Callback<void(std::string)> select) {
    avatarId_ = id;
    onSelected_ = std::move(select);
    assets::AvatarImage::SetAvatarIcon(*portrait, id);
}

void SignupAvatarChoice::SetSelected(bool isSelected, bool animate) {
    const bool isNew = std::exchange(selected_, isSelected) != isSelected && isSelected;
    Tween::Kill(*visual);
    Tween::Kill(*tick);
    tick->SetActive(selected_);
    tick->rect.scale = {1, 1};
    const Vec2 target = Vec2{1, 1} * (selected_ ? 1 : kUnselectedScale);
    if (!animate) {
        visual->rect.scale = target;
        return;
    }
    Tween::Scale(*visual, target, kScaleSeconds).SetEase(selected_ ? Ease::OutBack : Ease::OutQuad).SetRealTime();
    constexpr double kTickDelay = 0.05;
    if (isNew) PopIn(*tick, kTickDelay);
}

}  // namespace account
