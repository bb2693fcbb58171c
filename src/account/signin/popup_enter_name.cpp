/*
 * Collects a new player's avatar, name and age range and saves them to the account. OnCreate sets
 * up what lasts as long as the popup, while OnEnable puts the form back to its start each time it
 * is shown. The handlers change the state, and RefreshAgeSelection turns that state into what can
 * be pressed. The continue button checks the form and starts Save, which sends the age, then the
 * name and avatar, and then refreshes the user model. From that press until a failure, submitting_
 * keeps the form from being changed.
 */
#include "account/signin/popup_enter_name.h"

#include "account/auth/user_account_manager.h"
#include "account/progress/signup_reward_flow.h"
#include "account/signin/login_signup_errors.h"
#include "account/signin/profile_form.h"
#include "account/user/user_model_container.h"
#include "assets/avatars/avatar_image.h"
#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "foundation/analytics/ftue_funnel.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "inventory/assets/inventory_container.h"
#include "ui/loading/loading_overlay.h"
#include "ui/toasts/failure_text.h"

using namespace engine;
using namespace foundation;
using analytics::FtueFunnel;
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
constexpr ui::LocalizedText ConfirmLabel{kTexts, "ConfirmButton"};
constexpr ui::LocalizedText ConfirmAndClaimRewardLabel{kTexts, "ConfirmAndClaimReward"};
constexpr ui::LocalizedText AgeRequiredMessage{kTexts, "AgeRequired"};
constexpr ui::LocalizedText AgeSaveFailedMessage{kTexts, "AgeSaveFailed"};

constexpr auto kTypedName = "Signup.TypedName";  // what was typed, until the server has it

CanvasGroup& Group(Node& page) { return page.FindOrAdd<CanvasGroup>(); }

/// Those that the player may wear and the server offers, or all that the player may wear if it offers none of them.
/// Women's first, the other way round, so that the two kinds meet in the middle.
std::vector<std::string> OfferedAvatars() {
    // Comes before the inventory is read, so the default avatars count as owned below.
    inventory::InventoryContainer::AppendDefaultAvatarsToInventory();
    auto& owned = inventory::InventoryContainer::GetAvatarInventory();
    auto& offered = Data<ServerActiveAvatars>();
    // One offered avatar that the player owns is enough to use the server's list; without this
    // test, a list of unowned ones would leave nothing to choose.
    const bool hasOffered = std::ranges::any_of(offered, [&](auto& id) { return std::ranges::count(owned, id) > 0; });
    std::vector<std::string> women, others;
    for (auto& id : hasOffered ? offered : owned) {
        // The ownership test matters for the server's list, which may name avatars the player
        // doesn't have.
        if (id.empty() || !std::ranges::count(owned, id) || IsAvatarRestricted(id)) continue;
        auto& kind = assets::GetGender(id) == assets::Gender::Woman ? women : others;
        if (!std::ranges::count(kind, id)) kind.push_back(id);
    }
    // Women w1, w2 and others m1, m2 become w2, w1, m1, m2, so the first of each kind stand side
    // by side.
    std::ranges::reverse(women);
    women.insert(women.end(), others.begin(), others.end());
    return women;
}

}  // namespace

void Popup_EnterName::OnCreate() {
    isBackgroundClickable = false;
    BasePopup::OnCreate();
    avatarChoices_ = Make<RowPool>(*avatarScroll->content, "SignupAvatarChoice");
    TextInput& name = *signupSignInConfirmRulesController->profileNameInputField;
    // The saved text goes in before the handler is attached, so restoring it isn't taken for
    // typing.
    name.Set(Preferences::Text(kTypedName), false);
    name.changed.Add(this, [](const std::string& typed) { Preferences::Set(kTypedName, typed); });
    signupSignInConfirmRulesController->edited.Add(this, [this] {
        // Editing clears an error, but not the age hint, which typing a name does nothing to
        // settle.
        if (!showingAgeHint_) HideLine(*stepThreeErrorMessageText);
    });
}

void Popup_EnterName::OnEnable() {
    submitButtonLabel->SetKey((SignupRewardFlow::IsEligible() ? ConfirmAndClaimRewardLabel : ConfirmLabel).Key());
    // The age and submitting_ are reset before RefreshAgeSelection, which derives the state of the
    // controls from them.
    selectedAgeCode_ = kAgeUnknown;
    submitting_ = false;
    RefreshAgeSelection();
    ShowHint(*stepThreeErrorMessageText, AgeRequiredMessage);
    showingAgeHint_ = true;
    signupSignInConfirmRulesController->ResetConfirmation();
    ResetPages();
    SetupAvatars();
    BasePopup::OnEnable();
}

void Popup_EnterName::OnDisable() {
    // A page change may be cut off halfway here; ResetPages repairs what it left when the popup is
    // next enabled.
    pageTransition_.Kill();
    BasePopup::OnDisable();
}

/// There is no way around the form.
void Popup_EnterName::Back() {
    // Leads from the rules back to the form; on the form itself it does nothing.
    if (rulesPage->ActiveSelf()) OnHideRules();
}

// Avatars. The chosen one is always the one in the middle.

void Popup_EnterName::SetupAvatars() {
    availableAvatars_ = OfferedAvatars();
    // Starts with the first man, or the first avatar if there is none. In w2, w1, m1, m2 that is
    // m1, at index 2. With an empty list the ID stays empty, and the continue button reports a
    // missing avatar.
    auto man = std::ranges::find(availableAvatars_, assets::Gender::Man, assets::GetGender);
    if (man == availableAvatars_.end()) man = availableAvatars_.begin();
    avatarID_ = availableAvatars_.empty() ? "" : *man;
    // The rows of the last time go back to the pool first, otherwise every opening would add to
    // them.
    avatarChoices_->GiveAll();
    for (auto& id : availableAvatars_) {
        auto& choice = avatarChoices_->Take<SignupAvatarChoice>();
        choice.Bind(id, {this, &Popup_EnterName::SelectAvatar});
        choice.SetSelected(id == avatarID_, false);
    }
    // Needs the finished rows, taken in the order of availableAvatars_: OnCenteredAvatarChanged
    // uses one index for both lists.
    avatarSnap->Configure(avatarChoices_->InUse(), {this, &Popup_EnterName::OnCenteredAvatarChanged});
    avatarSnap->Focus(IndexOfAvatar(avatarID_), false);
}

int Popup_EnterName::IndexOfAvatar(const std::string& id) const {
    auto found = std::ranges::find(availableAvatars_, id);
    return found == availableAvatars_.end() ? -1 : int(found - availableAvatars_.begin());
}

void Popup_EnterName::SelectAvatar(const std::string& id) {
    // A tap only scrolls. The choice itself changes in OnCenteredAvatarChanged, when the avatar
    // becomes the centred one.
    if (!submitting_) avatarSnap->Focus(IndexOfAvatar(id), true);
}

void Popup_EnterName::OnCenteredAvatarChanged(int index) {
    // Keeps the choice on the screen equal to the profile being saved, should the scroll still
    // report a move.
    if (submitting_) return;
    avatarID_ = availableAvatars_[std::size_t(index)];
    auto& choices = avatarChoices_->InUse();
    for (std::size_t i = 0; i < choices.size(); ++i)
        choices[i]->FindBelow<SignupAvatarChoice>()->SetSelected(int(i) == index, true);
}

// Age

void Popup_EnterName::SelectAge(int code) {
    if (submitting_) return;
    // Stores the new code and compares it with the old one in a single step. Pressing the same age
    // again still moves the button, but the tick doesn't grow anew.
    const bool isNew = std::exchange(selectedAgeCode_, code) != code;
    RefreshAgeSelection();
    Tween::PunchScale((code == kOfAge ? aboveAge : underAge)->GetNode(), {-0.06, -0.06}, 0.2, 1, 0).SetRealTime();
    if (isNew) PopIn(code == kOfAge ? *aboveAgeTick : *underAgeTick);
    // Clears the line only if it holds the age hint; an error about something else stays.
    if (std::exchange(showingAgeHint_, false)) HideLine(*stepThreeErrorMessageText);
}

void Popup_EnterName::RefreshAgeSelection() {
    aboveAgeTick->SetActive(selectedAgeCode_ == kOfAge);
    underAgeTick->SetActive(selectedAgeCode_ == kUnderAge);
    // Continuing needs an age and no save in progress; the other controls depend on the save
    // alone.
    optionalButton1->interactable = selectedAgeCode_ != kAgeUnknown && !submitting_;
    aboveAge->interactable = underAge->interactable = !submitting_;
    signupSignInConfirmRulesController->profileNameInputField->interactable = !submitting_;
    avatarScroll->SetEnabled(!submitting_);
    avatarSnap->SetEnabled(!submitting_);
}

// The rules are on a second page

void Popup_EnterName::OnShowRules() {
    if (submitting_) return;
    SwitchPage(*registrationPage, *rulesPage);
    rulesScroll->SetVertical(1);
}

void Popup_EnterName::OnHideRules() { SwitchPage(*rulesPage, *registrationPage); }

void Popup_EnterName::ResetPages() {
    pageTransition_.Kill();
    // Resets size, opacity and input on both pages, since a stopped change can leave any of them
    // halfway, and shows the form first.
    for (Node* page : {&*registrationPage, &*rulesPage}) {
        page->rect.scale = {1, 1};
        Group(*page).alpha = 1;
        Group(*page).interactable = true;
        page->SetActive(page == registrationPage.Get());
    }
}

void Popup_EnterName::SwitchPage(Node& outgoing, Node& incoming) {
    // A page that is already showing, or a change still running, makes the request void, so two
    // sequences never work on the same pages.
    if (incoming.ActiveSelf() || pageTransition_.Running()) return;
    // Neither page takes input during the change, so a tap can't land on one that is leaving or
    // still growing.
    Group(outgoing).interactable = Group(incoming).interactable = false;
    Group(incoming).alpha = 0;
    incoming.rect.scale = {0.86, 0.86};
    Sequence change(*this);
    change.SetRealTime();
    // The old page fades and shrinks, the two swap while neither can be seen, and the new one
    // grows in. Its fade takes 60% of the opening time: with 1 second, it is opaque after 0.6 and
    // goes on settling to full size until the end.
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
            // The old page regains its size and opacity while inactive. It stays closed to input
            // until it is the incoming page of a later change.
            Group(incoming).interactable = true;
            Group(outgoing).alpha = 1;
            outgoing.rect.scale = {1, 1};
        });
    // Kept so that SwitchPage can tell whether a change is running, and OnDisable and ResetPages
    // can stop it.
    pageTransition_ = change;
}

// Submitting

void Popup_EnterName::ShowProblem(const std::string& reason, const std::string& message) {
    FtueFunnel::OnProfileFailed(reason);
    ShowError(*stepThreeErrorMessageText, message);
    // A missing age counts as the hint again: typing leaves it standing, and choosing an age
    // removes it.
    showingAgeHint_ = reason == "AgeMissing";
}

void Popup_EnterName::OnContinueConfirmRulesClick() {
    if (submitting_) return;
    // Doesn't rely on the button being disabled. The checks run in the order age, name and rules,
    // avatar, and the first problem ends them.
    if (selectedAgeCode_ == kAgeUnknown) return ShowProblem("AgeMissing", AgeRequiredMessage);
    const std::string name = signupSignInConfirmRulesController->TrimmedName();
    Raise(analytics::EnterNameForSignupFunnel(), this);
    if (const auto problem = FindProfileProblem(name, signupSignInConfirmRulesController->ifConfirmedRules))
        return ShowProblem(problem->reason, problem->message);
    if (avatarID_.empty()) return ShowProblem("AvatarMissing", Errors::chooseAvatar);

    HideLine(*stepThreeErrorMessageText);
    // Settles the scroll on the chosen avatar before RefreshAgeSelection switches it off, so it
    // doesn't come to rest between two.
    avatarSnap->Focus(IndexOfAvatar(avatarID_), false);
    submitting_ = true;
    RefreshAgeSelection();
    Save(this, {name, avatarID_, selectedAgeCode_}).Forget();
}

// Works on a reference and a copy of the profile, not on members, so the save can run to its end
// after the popup has gone. The popup has to be tested before each use that follows a wait.
Task<> Popup_EnterName::Save(Ref<Popup_EnterName> popup, Profile profile) {
    bool rewardPending = false;
    {
        // The inner block ends the overlay before the popup closes and the reward takes over.
        ui::Loading loading(Texts::Get("busy.saving"));
        auto& account = ServiceLocator::Find<UserAccountManager>();
        auto fail = [&popup](const std::string& message) {
            if (popup) popup->OnSignUpFailure(message);
        };
        // The age goes first: if it fails, the name and avatar are never sent. If they fail after
        // it, the next attempt sends the age again.
        if (!co_await account.ChangeUserProfileAgeRange(profile.age)) co_return fail(AgeSaveFailedMessage);
        SetData<AgeClassificationCode>(profile.age);

        // The reward flow is told before the request goes out, and its answer decides whether
        // handOver does anything. A failed save must release the popup queue again, or it would
        // stay held.
        rewardPending = SignupRewardFlow::OnProfileSaving();
        const net::RawReply saved = co_await account.ChangeAvatarIDAndProfileName(profile.name, profile.avatar);
        if (!saved.success) {
            SignupRewardFlow::HoldPopupQueue(false);
            co_return fail(ui::FailureText(saved));
        }
        // Runs before Complete, so the values the server has just accepted are written over
        // whatever the refresh brought.
        co_await RefreshUserModel();
        Guarded("the end of the sign-up", [&] { Complete(profile); });
    }
    // Captures only the flag, so it works without the popup: it is passed to Close if the popup
    // still exists, and is otherwise called directly.
    auto handOver = [rewardPending] {
        if (rewardPending) SignupRewardFlow::OnProfileSaveCompleted();
    };
    if (popup)
        popup->Close({popup.Get(), handOver}, 0.1f);
    else
        handOver();
}

Task<> Popup_EnterName::RefreshUserModel() {
    auto refreshed = ServiceLocator::Find<UserModelDataGetterRequestService>().SendUserDataGetterRequest();
    // WhenAny gives the index of the task that ended first, so 0 means the refresh answered in
    // time. Both a timeout and a failure are only logged, because the profile itself is already
    // saved.
    const bool inTime = co_await WhenAny(refreshed, RealSeconds(kProfileRefreshTimeout)) == 0;
    if (!inTime)
        LogWarning(
            "[Signup] Profile refresh did not answer after a successful save; retaining confirmed local values.");
    else if (!co_await refreshed)
        LogWarning("[Signup] Profile refresh failed after a successful save; retaining confirmed local values.");
}

void Popup_EnterName::Complete(const Profile& profile) {
    SetData<ProfileName>(profile.name);
    SetData<AgeClassificationCode>(profile.age);
    SetData<HasChooseName>(true);
    SetData<AvatarID>(profile.avatar);
    // The draft goes only now that the server has the name; after a failed save it is still there
    // for the next opening.
    Preferences::Remove(kTypedName);
    // Raised after the data is set, so listeners that read it find the new profile.
    Raise(UserProfileWasUpdated());
    ReportSignupCoins();
    FtueFunnel::OnProfileSaved();
}

/// All that was entered stays.
void Popup_EnterName::OnSignUpFailure(const std::string& message) {
    // Cleared before the refresh, which would otherwise leave every control disabled and the
    // player unable to try again.
    submitting_ = false;
    RefreshAgeSelection();
    ShowProblem("ServerError", message);
}

}  // namespace account
