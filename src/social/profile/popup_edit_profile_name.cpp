/*
 * Checks a new player name on the device, sends it to the server and reports the price once the
 * server has accepted it. A tap on the confirm button runs the checks first, and a problem found
 * there is shown in the popup without a request. The request itself runs in a free function that
 * holds its own copies of the name and the price.
 */
#include "social/profile/popup_edit_profile_name.h"

#include "account/auth/user_account_manager.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/sounds.h"
#include "social/popups/social_base_popup.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/rtl/input_checks.h"
#include "ui/texts/message_popup_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/late_outcome.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace social {

using NamePopup = Popup_EditProfileName;

const TypeOf<Popup_EditProfileName> Popup_EditProfileName::type{
    "Features.Profile.Popup_EditProfileName",
    {Base<ui::BasePopup>(), Field("inputName", &NamePopup::inputName), Field("errorText", &NamePopup::errorText),
     Field("costText", &NamePopup::costText),
     Operation("OnInputNewNameConfirmButtonClick", &NamePopup::OnInputNewNameConfirmButtonClick)}};

/// Goes on after the popup has closed: what was paid for must be told.
static Task<bool> ChangeName(std::string name, int cost) {
    using PopupTexts = ui::MessagePopupTitleAndContentContainer;
    using namespace analytics;
    // The overlay lasts as long as this object, so every way out of the coroutine removes it.
    const ui::Loading loading(Texts::Get("busy.saving"));
    const net::RawReply renamed =
        co_await foundation::ServiceLocator::Find<account::UserAccountManager>().SendEditProfileNameRequest(name);
    // A late reply gets a toast whether it succeeded or not, and the dialog below is left to
    // failures that came in time. A late success still raises the events and returns true.
    if (renamed.isLate) ui::ToastLateOutcome(Texts::Get("profile.name.title"), renamed.success);
    if (!renamed.success) {
        foundation::PlaySound(foundation::SoundType::HardError);
        if (!renamed.isLate)
            ui::Popup_Message::Show({.Title = PopupTexts::title_ChangeProfileNameError,
                                     .Content = ui::FailureText(renamed),
                                     .Kind = ui::DialogKind::Error});
        co_return false;
    }
    foundation::Raise(OnChangeName());
    foundation::Raise(
        ResourceChangedEvent(ResourceFlow::Sink, ResourceCurrencyType::Coin, float(cost), "ChangeName", "ChangeName"));
    co_return true;
}

std::string Popup_EditProfileName::FindProblem(const std::string& name) {
    using Checker = ui::InputFieldChecker;
    // The length check returns 0 for a good length, here 2 to 12.
    if (Checker::IsInputFieldLengthValid(name, kMaxLength, kMinLength) != 0)
        return "profile.name.ProfileNameLengthIsntCorrect";
    if (!Checker::IsNameValid(name)) return "profile.name.ProfileNamePatternIsntCorrect";
    return "";
}

Popup_EditProfileName& Popup_EditProfileName::Setup(int cost) {
    cost_ = cost;
    costText->SetText(ui::NumberText(cost));
    return *this;
}

Task<> Popup_EditProfileName::Rename() {
    // After a success the popup stays open for the close delay, and a tap in that time must not
    // send another paid request.
    if (isRenamed_) co_return;
    errorText->SetText("");
    const std::string name = inputName->Text();
    if (const std::string problem = FindProblem(name); !problem.empty())
        co_return ShowInputError(*errorText, Texts::Get(problem));
    // Spaces around the name don't make it a new one: " Sam " is refused while the stored name is
    // "Sam".
    if (Trimmed(name) == foundation::Data<foundation::ProfileName>())
        co_return ShowInputError(*errorText, Texts::Get("profile.name.unchanged"));

    isRenamed_ = co_await ChangeName(name, cost_);
    if (isRenamed_) Close({}, kCloseDelay);
}

}  // namespace social
