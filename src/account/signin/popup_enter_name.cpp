#include "account/signin/popup_enter_name.h"

#include "account/auth/user_account_manager.h"
#include "account/progress/signup_reward_flow.h"
#include "account/signin/login_signup_errors.h"
#include "account/user/user_model_container.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/store.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_container.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "ui/loading/loading_overlay.h"
#include "ui/rtl/input_checks.h"

using namespace engine;
using namespace foundation;
using analytics::FtueFunnel;
using ui::InputFieldChecker;
using Errors = account::LoginSignupErrorMassages;

namespace account {

const TypeOf<Popup_EnterName> Popup_EnterName::type{
    "Features.Authentication.Popup_EnterName",
    {Base<ui::BasePopup>(),
     Field("stepThreeErrorMessageText", &Popup_EnterName::stepThreeErrorMessageText),
     Field("signupSignInConfirmRulesController", &Popup_EnterName::signupSignInConfirmRulesController),
     Field("aboveAge", &Popup_EnterName::aboveAge),
     Field("underAge", &Popup_EnterName::underAge),
     Field("aboveAgeTick", &Popup_EnterName::aboveAgeTick),
     Field("underAgeTick", &Popup_EnterName::underAgeTick),
     Field("optionalButton1", &Popup_EnterName::optionalButton1),
     Field("submitButtonLabel", &Popup_EnterName::submitButtonLabel),
     Field("registrationPage", &Popup_EnterName::registrationPage),
     Field("rulesPage", &Popup_EnterName::rulesPage),
     Field("rulesScroll", &Popup_EnterName::rulesScroll),
     Field("avatarScroll", &Popup_EnterName::avatarScroll),
     Field("avatarSnap", &Popup_EnterName::avatarSnap),
     Field("pageOpenDuration", &Popup_EnterName::pageOpenDuration),
     Field("pageCloseDuration", &Popup_EnterName::pageCloseDuration),
     Operation("OnShowRules", &Popup_EnterName::OnShowRules),
     Operation("OnHideRules", &Popup_EnterName::OnHideRules),
     Operation("OnAboveAgeClick", &Popup_EnterName::OnAboveAgeClick),
     Operation("OnUnderAgeClick", &Popup_EnterName::OnUnderAgeClick),
     Operation("OnContinueConfirmRulesClick", &Popup_EnterName::OnContinueConfirmRulesClick)}};

namespace {

constexpr const char* kTexts = "Meta.Popup_Entername.";
constexpr ui::LocalizedText ConfirmLabel{kTexts, "ConfirmButton"},
    ConfirmAndClaimRewardLabel{kTexts, "ConfirmAndClaimReward"}, AgeRequiredMessage{kTexts, "AgeRequired"},
    AgeSaveFailedMessage{kTexts, "AgeSaveFailed"};

constexpr auto kTypedName = "Signup.TypedName";  // what was typed, until the server has it

CanvasGroup& Group(Node& page) { return page.FindOrAdd<CanvasGroup>(); }

/// Those that the player may wear and the server offers: women's first, the other way round, so that the two kinds meet
/// in the middle.
std::vector<std::string> OfferedAvatars() {
    inventory::InventoryContainer::AppendDefaultAvatarsToInventory();
    auto& owned = inventory::InventoryContainer::GetAvatarInventory();
    auto& offered = Data<ServerActiveAvatars>();
    std::vector<std::string> women, others;
    for (auto& id : offered.empty() ? owned : offered) {
        if (id.empty() || !std::ranges::count(owned, id) || IsAvatarRestricted(id)) continue;
        auto& kind = assets::GetGender(id) == assets::Gender::Woman ? women : others;
        if (!std::ranges::count(kind, id)) kind.push_back(id);
    }
    std::ranges::reverse(women);
    women.insert(women.end(), others.begin(), others.end());
    return women;
}

}  // namespace

void Popup_EnterName::OnCreate() {
    isBackgroundClickable = false;
    BasePopup::OnCreate();
    avatarChoices = Make<RowPool>(*avatarScroll->content, "SignupAvatarChoice");
    TextInput& name = *signupSignInConfirmRulesController->profileNameInputField;
    name.Set(Preferences::Text(kTypedName), false);
    name.changed.Add(this, [](const std::string& typed) { Preferences::Set(kTypedName, typed); });
}

void Popup_EnterName::OnEnable() {
    submitButtonLabel->SetKey((SignupRewardFlow::IsEligible() ? ConfirmAndClaimRewardLabel : ConfirmLabel).Key());
    selectedAgeCode = 0;
    submitting = false;
    RefreshAgeSelection();
    ShowHint(*stepThreeErrorMessageText, AgeRequiredMessage);
    showingAgeHint = true;
    signupSignInConfirmRulesController->ResetConfirmation();
    ResetPages();
    SetupAvatars();
    BasePopup::OnEnable();
}

void Popup_EnterName::OnDisable() {
    pageTransition.Kill();
    BasePopup::OnDisable();
}

/// There is no way around the form.
void Popup_EnterName::Back() {
    if (rulesPage->ActiveSelf()) OnHideRules();
}

// ---- Avatars. The chosen one is always the one in the middle.

void Popup_EnterName::SetupAvatars() {
    availableAvatars = OfferedAvatars();
    auto man = std::ranges::find(availableAvatars, assets::Gender::Man, assets::GetGender);
    avatarID = man != availableAvatars.end() ? *man : availableAvatars.empty() ? "" : availableAvatars[0];
    avatarChoices->GiveAll();
    for (auto& id : availableAvatars) {
        auto& choice = avatarChoices->Take<SignupAvatarChoice>();
        choice.Bind(id, {this, &Popup_EnterName::SelectAvatar});
        choice.SetSelected(id == avatarID, false);
    }
    avatarSnap->Configure(avatarChoices->InUse(), {this, &Popup_EnterName::OnCenteredAvatarChanged});
    avatarSnap->Focus(IndexOfAvatar(avatarID), false);
}

int Popup_EnterName::IndexOfAvatar(const std::string& id) const {
    auto found = std::ranges::find(availableAvatars, id);
    return found == availableAvatars.end() ? -1 : int(found - availableAvatars.begin());
}

void Popup_EnterName::SelectAvatar(const std::string& id) {
    if (!submitting) avatarSnap->Focus(IndexOfAvatar(id), true);
}

void Popup_EnterName::OnCenteredAvatarChanged(int index) {
    if (submitting) return;
    avatarID = availableAvatars[std::size_t(index)];
    auto& choices = avatarChoices->InUse();
    for (std::size_t i = 0; i < choices.size(); ++i)
        choices[i]->FindBelow<SignupAvatarChoice>()->SetSelected(int(i) == index, true);
}

// ---- Age

void Popup_EnterName::SelectAge(int code) {
    if (submitting) return;
    const bool isNew = std::exchange(selectedAgeCode, code) != code;
    RefreshAgeSelection();
    Tween::PunchScale((code == 2 ? aboveAge : underAge)->GetNode(), {-0.06, -0.06}, 0.2, 1, 0).SetRealTime();
    if (isNew) PopIn(code == 2 ? *aboveAgeTick : *underAgeTick);
    if (std::exchange(showingAgeHint, false)) HideLine(*stepThreeErrorMessageText);
}

void Popup_EnterName::RefreshAgeSelection() {
    aboveAgeTick->SetActive(selectedAgeCode == 2);
    underAgeTick->SetActive(selectedAgeCode == 1);
    optionalButton1->interactable = selectedAgeCode != 0 && !submitting;
    aboveAge->interactable = underAge->interactable = !submitting;
    signupSignInConfirmRulesController->profileNameInputField->interactable = !submitting;
    avatarScroll->SetEnabled(!submitting);
    avatarSnap->SetEnabled(!submitting);
}

// ---- The rules are on a second page

void Popup_EnterName::OnShowRules() {
    if (submitting) return;
    SwitchPage(*registrationPage, *rulesPage);
    rulesScroll->SetVertical(1);
}

void Popup_EnterName::OnHideRules() { SwitchPage(*rulesPage, *registrationPage); }

void Popup_EnterName::ResetPages() {
    pageTransition.Kill();
    for (Node* page : {&*registrationPage, &*rulesPage}) {
        page->rect.scale = {1, 1};
        Group(*page).alpha = 1;
        Group(*page).interactable = true;
        page->SetActive(page == registrationPage.Get());
    }
}

void Popup_EnterName::SwitchPage(Node& outgoing, Node& incoming) {
    if (incoming.ActiveSelf() || pageTransition.Running()) return;
    Group(outgoing).interactable = Group(incoming).interactable = false;
    Group(incoming).alpha = 0;
    incoming.rect.scale = {0.86, 0.86};
    Sequence change(*this);
    change.SetRealTime();
    change.Append(Tween::Fade(Group(outgoing), 0, pageCloseDuration))
        .Join(Tween::Scale(outgoing, {0.96, 0.96}, pageCloseDuration).SetEase(Ease::InQuad))
        .Call(this,
              [&outgoing, &incoming] {
                  outgoing.SetActive(false);
                  incoming.SetActive(true);
              })
        .Append(Tween::Fade(Group(incoming), 1, 0.6 * pageOpenDuration))
        .Join(Tween::Scale(incoming, {1, 1}, pageOpenDuration).SetEase(Ease::OutBack, 1.15))
        .Call(this, [&outgoing, &incoming] {
            Group(incoming).interactable = true;
            Group(outgoing).alpha = 1;
            outgoing.rect.scale = {1, 1};
        });
    pageTransition = change;
}

// ---- Submitting

void Popup_EnterName::Refuse(const std::string& reason, const ui::LocalizedText& message) {
    FtueFunnel::OnProfileFailed(reason);
    ShowError(*stepThreeErrorMessageText, message);
    showingAgeHint = reason == "AgeMissing";
}

void Popup_EnterName::OnContinueConfirmRulesClick() {
    if (submitting) return;
    if (selectedAgeCode == 0) return Refuse("AgeMissing", AgeRequiredMessage);
    const std::string name = signupSignInConfirmRulesController->TrimmedName();
    Raise(analytics::EnterNameForSignupFunnel(), this);
    if (!signupSignInConfirmRulesController->ifConfirmedRules) return Refuse("RulesNotAccepted", Errors::confirmRules);
    if (name.empty()) return Refuse("NameEmpty", Errors::chooseUsername);
    const int length = InputFieldChecker::IsInputFieldLengthValid(name, 12, 2);
    if (length < 0) return Refuse("NameTooShort", Errors::chooseLongerUsername);
    if (length > 0) return Refuse("NameTooLong", Errors::chooseShorterUsername);
    if (!InputFieldChecker::IsInputFieldMatchedWithRegex(name, "^[آا-یA-Za-z0-9_ ]+$"))
        return Refuse("InvalidChars", Errors::profileNamePatternIncorrect);
    if (avatarID.empty()) return Refuse("AvatarMissing", Errors::chooseAvatar);

    HideLine(*stepThreeErrorMessageText);
    avatarSnap->Focus(IndexOfAvatar(avatarID), false);
    submitting = true;
    RefreshAgeSelection();
    Save(this, {name, avatarID, selectedAgeCode}).Forget();
}

Task<> Popup_EnterName::Save(Ref<Popup_EnterName> popup, Profile profile) {
    bool rewardPending = false;
    {
        ui::Loading loading;
        auto& account = ServiceLocator::Find<UserAccountManager>();
        auto fail = [&popup](const ui::LocalizedText& message) {
            if (popup) popup->OnSignUpFailure(message);
        };
        auto aged = account.ChangeUserProfileAgeRange(profile.age);
        if (!co_await aged) co_return fail(AgeSaveFailedMessage);
        SetData<AgeClassificationCode>(profile.age);

        rewardPending = SignupRewardFlow::OnProfileSaving();
        auto named = account.ChangeAvatarIDAndProfileName(profile.name, profile.avatar);
        if (!co_await named) {
            SignupRewardFlow::HoldPopupQueue(false);
            co_return fail(Errors::SignupUnsuccessful);
        }
        auto refreshed = ServiceLocator::Find<UserModelDataGetterRequestService>().SendUserDataGetterRequest();
        const bool inTime = co_await WhenAny(refreshed, RealSeconds(ProfileRefreshTimeout)) == 0;
        if (!inTime)
            LogWarning(
                "[Signup] Profile refresh did not answer after a successful save; retaining confirmed local values.");
        else if (!co_await refreshed)
            LogWarning("[Signup] Profile refresh failed after a successful save; retaining confirmed local values.");
        Guarded("the end of the sign-up", [&] { Complete(profile); });
    }
    auto handOver = [rewardPending] {
        if (rewardPending) SignupRewardFlow::OnProfileSaveCompleted();
    };
    if (popup)
        popup->Close({popup.Get(), handOver}, 0.1f);
    else
        handOver();
}

void Popup_EnterName::Complete(const Profile& profile) {
    SetData<ProfileName>(profile.name);
    SetData<AgeClassificationCode>(profile.age);
    SetData<HasChooseName>(true);
    SetData<AvatarID>(profile.avatar);
    Preferences::Remove(kTypedName);
    Raise(UserProfileWasUpdated());
    if (auto coins =
            ServiceLocator::Find<inventory::WalletCurrencyRetrieverService>().RetrieveCurrencyWithReadAccess("coin"))
        Raise(analytics::ResourceChangedEvent(analytics::ResourceFlow::Source, analytics::ResourceCurrencyType::Coin,
                                              float(coins->amount), "Sign-up", "Sign-up"));
    FtueFunnel::OnProfileSaved();
}

/// All that was entered stays.
void Popup_EnterName::OnSignUpFailure(const ui::LocalizedText& message) {
    submitting = false;
    RefreshAgeSelection();
    Refuse("ServerError", message);
}

}  // namespace account
