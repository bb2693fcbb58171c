#include "account/user/profile_toggles.h"

#include "account/user/own_clan_tag.h"
#include "account/user/user_model_container.h"
#include "engine/kernel/strings.h"
#include "engine/motion/tween.h"
#include "foundation/settings/feature_switches.h"
#include "foundation/util/log.h"
#include "ui/navigation/meta_hud_controller.h"
#include "ui/toasts/toasts.h"
#include "ui/widgets/resting.h"

using namespace engine;
using foundation::ServiceLocator;

namespace account {

const TypeOf<ProfileGoldenNameTogglePresenter> ProfileGoldenNameTogglePresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.ProfileGoldenNameTogglePresenter",
    {Field("goldenNameToggleButton", &ProfileGoldenNameTogglePresenter::goldenNameToggleButton)}};
const TypeOf<ProfileTagPresenter> ProfileTagPresenter::type{
    "ProfileTagPresenter", {Field("userTagPresenter", &ProfileTagPresenter::userTagPresenter)}};
const TypeOf<ProfileTagToggleButtonPresenter> ProfileTagToggleButtonPresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.ProfileTagToggleButtonPresenter",
    {Field("tagHiddenToggleButton", &ProfileTagToggleButtonPresenter::tagHiddenToggleButton),
     Field("tagGroup", &ProfileTagToggleButtonPresenter::tagGroup)}};
const TypeOf<ProfileHiddingTagPresenter> ProfileHiddingTagPresenter::type{
    "Zolvane.Features.User.Adapters.Presenters.ProfileHiddingTagPresenter",
    {Field("profileTagPresenter", &ProfileHiddingTagPresenter::profileTagPresenter),
     Field("profileTagToggleButtonPresenter", &ProfileHiddingTagPresenter::profileTagToggleButtonPresenter),
     Field("userTagPresenterSection", &ProfileHiddingTagPresenter::userTagPresenterSection)}};

// The golden name

namespace {

void ShowNameThemeInHud(bool isVisible) {
    if (auto* hud = ServiceLocator::TryFind<ui::MetaHUDController>()) hud->SetNameThemeVisible(isVisible);
}

/// Outlives the switch, so that the HUD goes back even when the profile is closed before a refusal arrives.
Task<bool> ChangeNameThemeVisibility(bool isVisible) {
    auto& me = ServiceLocator::Find<UserModelContainer>();
    UserProfile wanted = me.User().profile.value_or(UserProfile());
    wanted.isNameThemeVisible = isVisible;
    auto accepted = me.UpdateUserAttribute(wanted);
    ShowNameThemeInHud(isVisible);
    if (co_await accepted) co_return true;
    foundation::LogWarning("[ProfileGoldenNameTogglePresenter]: visible_name_theme update failed: not accepted");
    ShowNameThemeInHud(!isVisible);
    co_return false;
}

/// Outlives the switch, too, so that a failure is told.
Task<bool> ChangeTagVisibility(bool isShown) {
    const bool accepted = co_await ServiceLocator::Find<OwnClanTagPort>().ChangeAppearanceStatus(!isShown);
    if (!accepted) ui::Toast(ui::ToastKey::UserDataUpdateFailed);
    co_return accepted;
}

}  // namespace

void ProfileGoldenNameTogglePresenter::OnCreate() {
    goldenNameToggleButton->changed.Add(this, [this](bool isOn) { OnToggleChanged(isOn).Forget(); });
}

void ProfileGoldenNameTogglePresenter::Setup(Callback<void(bool)> onVisibilityChanged) {
    onVisibilityChanged_ = std::move(onVisibilityChanged);
    const auto& profile = ServiceLocator::Find<UserModelContainer>().User().profile;
    const bool hasTheme = profile && !profile->theme.empty();
    goldenNameToggleButton->GetNode().SetActive(hasTheme);
    if (hasTheme) goldenNameToggleButton->SetSilently(profile->isNameThemeVisible);
}

Task<> ProfileGoldenNameTogglePresenter::OnToggleChanged(bool isNameThemeVisible) {
    auto accepted = ChangeNameThemeVisibility(isNameThemeVisible);
    ShowNameTheme(isNameThemeVisible);

    const ui::Resting rest(*goldenNameToggleButton);
    if (!co_await accepted) ShowNameTheme(!isNameThemeVisible);
}

void ProfileGoldenNameTogglePresenter::ShowNameTheme(bool isVisible) {
    goldenNameToggleButton->SetSilently(isVisible);
    onVisibilityChanged_(isVisible);
}

// The clan tag

void ProfileHiddingTagPresenter::Setup() {
    userTagPresenterSection->SetActive(false);
    auto* clans = ServiceLocator::TryFind<OwnClanTagPort>();
    if (!clans) return;
    if (!std::exchange(isRegistered_, true)) clans->tagLoaded.Add(this, &ProfileHiddingTagPresenter::PropagateData);
    clans->RequestTag();
}

void ProfileHiddingTagPresenter::PropagateData(std::optional<UserTag> tag) {
    const bool isShown =
        tag && !Trimmed(tag->tagName).empty() && ServiceLocator::Find<foundation::ClanActivationService>().IsActive();
    userTagPresenterSection->SetActive(isShown);
    if (!isShown) return;
    profileTagPresenter->SetupProfileTag(*tag);
    profileTagToggleButtonPresenter->SetupProfileTagToggleButton(tag->isHidden);
}

void ProfileTagToggleButtonPresenter::OnCreate() {
    tagHiddenToggleButton->changed.Add(this, [this](bool isOn) { OnToggleChanged(isOn).Forget(); });
}

void ProfileTagToggleButtonPresenter::SetupProfileTagToggleButton(bool isTagHidden) {
    constexpr double kFadeSeconds = 0.2;
    constexpr double kHiddenOpacity = 0.5;
    tagHiddenToggleButton->SetSilently(!isTagHidden);
    Tween::Kill(*tagGroup);
    Tween::Fade(*tagGroup, isTagHidden ? kHiddenOpacity : 1, kFadeSeconds);
}

Task<> ProfileTagToggleButtonPresenter::OnToggleChanged(bool isTagShown) {
    auto accepted = ChangeTagVisibility(isTagShown);
    SetupProfileTagToggleButton(!isTagShown);

    const ui::Resting rest(*tagHiddenToggleButton);
    if (!co_await accepted) SetupProfileTagToggleButton(isTagShown);
}

}  // namespace account
