/*
 * Fills the settings popup from the services and wires its switches and buttons. The voice and
 * name switches write straight to SettingsManager, while the searchable switch goes to the server
 * first and then shows the stored profile value. Setup also decides which optional parts are
 * visible and sets up the volume controls and the notification section. The buttons open further
 * popups, a support contact or the page for deleting the account.
 */
#include "settings/popup/popup_user_costume_settings_settings.h"

#include "account/auth/profile_requests.h"
#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/application/scene_controller.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/util/link_opening.h"
#include "net/http/http_request.h"
#include "settings/notifications/notification_settings_section.h"
#include "settings/player/settings_manager.h"
#include "settings/popup/popup_credits.h"
#include "settings/popup/support_contact.h"
#include "settings/popup/volume_control.h"
#include "ui/popups/game_play_theme_selection_popup.h"
#include "ui/toasts/toasts.h"
#include "ui/widgets/resting.h"

using namespace engine;
using foundation::ServiceLocator;

namespace settings {

using Settings = Popup_UserCostumeSettings_Settings;

const TypeOf<Popup_UserCostumeSettings_Settings> Popup_UserCostumeSettings_Settings::type{
    "Features.Settings.Popup_UserCostumeSettings_Settings",
    {Base<ui::BasePopup>(), Field("raviVoiceToggleButton", &Settings::raviVoiceToggleButton),
     Field("showRondamNameToggleButton", &Settings::showRondamNameToggleButton),
     Field("searchableToggleButton", &Settings::searchableToggleButton),
     Field("changeThemeGameplayButton", &Settings::changeThemeGameplayButton),
     Field("deleteAccountSection", &Settings::deleteAccountSection),
     Operation("SupportButton", &Settings::SupportButton), Operation("CreditButton", &Settings::CreditButton),
     Operation("OpenGameplayThemeInfoPopup", &Settings::OpenGameplayThemeInfoPopup),
     Operation("OpenDeleteAccountURL", &Settings::OpenDeleteAccountURL)}};

namespace {

/// What the build sets for this popup.
struct SupportOptions {
    std::string mail, subject;
    FIELDS(mail, subject)
};

// Only the text "false", in upper or lower case, means no; an empty value therefore counts as
// searchable.
bool IsSearchable() { return !engine::EqualsIgnoringCase(foundation::Data<foundation::IsSearchable>(), "false"); }

/// Goes on to its end if the popup is closed meanwhile.
Task<> SaveSearchable(bool wanted) {
    const net::RawReply saved =
        co_await account::SaveProfileChanges({{"is_searchable", wanted}}, net::WhoWaits::Nobody);
    // SettingsManager gets the value that the profile data holds after the save, not the wanted
    // one. On failure it is left alone and the player sees a toast.
    if (saved.success)
        ServiceLocator::Find<SettingsManager>().SetSearchable(IsSearchable());
    else
        ui::Toast(ui::ToastKey::UserDataUpdateFailed);
}

/// The law of some countries asks for a way to delete the account.
bool MustOfferDeletion() {
    // All the conditions must hold: a deletion URL, a known time zone other than Tehran's, and the
    // Website market. With the first and last met, "Europe/Berlin" shows the section, while
    // "Asia/Tehran" or an unknown zone hides it.
    const std::string zone = Device::Get().TimeZone();
    return !foundation::Data<foundation::AnonymizeAccountURL>().empty() && !zone.empty() && zone != "Asia/Tehran" &&
           ServiceLocator::Find<foundation::ApplicationMetaDataContainer>().GetMarketType() ==
               foundation::MarketType::Website;
}

}  // namespace

Popup_UserCostumeSettings_Settings& Popup_UserCostumeSettings_Settings::Setup() {
    auto& settings = ServiceLocator::Find<SettingsManager>();
    // The current value is set before the listener is added, so filling the switch is not stored
    // as a change. SettingsManager is itself the listener, and a flip reaches it without passing
    // through this popup.
    raviVoiceToggleButton->SetSilently(settings.IsRavisVoiceOn());
    raviVoiceToggleButton->changed.Add(&settings, &SettingsManager::SetRavisVoice);
    showRondamNameToggleButton->SetSilently(settings.IsShowPlayerNumber());
    showRondamNameToggleButton->changed.Add(&settings, &SettingsManager::SetShowPlayerNumber);
    searchableToggleButton->SetSilently(IsSearchable());
    searchableToggleButton->changed.Add(this, [this](bool on) { ChangeSearchable(on).Forget(); });
    // Both services are optional. Without the theme service the button is hidden; without the
    // restriction service the player counts as unrestricted.
    auto* restriction = ServiceLocator::TryFind<foundation::RestrictionService>();
    auto* themes = ServiceLocator::TryFind<ui::GamePlayThemeSelectionService>();
    changeThemeGameplayButton->SetActive(themes && themes->CanUserChangeGameplayTheme() &&
                                         !(restriction && restriction->IsRestricted()));
    deleteAccountSection->SetActive(MustOfferDeletion());
    for (auto* volume : GetNode().FindAll<VolumeControl>())
        volume->Setup();
    GetNode().FindBelow<NotificationSettingsSection>()->Setup();
    return *this;
}

/// The server keeps this one; the switch shows what it says.
Task<> Popup_UserCostumeSettings_Settings::ChangeSearchable(bool wanted) {
    // Lives until the coroutine ends, so the switch rests until its final value has been set.
    const ui::Resting rest(*searchableToggleButton);
    co_await SaveSearchable(wanted).Finished();  // it doesn't begin while an earlier change is still being checked
    // After a failed save this puts the switch back to the value still in the profile data.
    searchableToggleButton->SetSilently(IsSearchable());
}

// Chooses between the custom URL and a mail. The URL is used only when the mail flag is off and
// the URL is not blank, so a blank one leads to the mail even with the flag off.
void Popup_UserCostumeSettings_Settings::SupportButton() {
    const std::string& url = foundation::Data<foundation::SupportButtonCustomUrl>();
    const bool byMail = foundation::ServiceLocator::Find<foundation::DataManager>()
                            .GetFieldOfType<foundation::SupportButtonShouldOpenEmail>()
                            .GetBool();
    if (!byMail && !engine::IsBlank(url)) return ContactSupport(*this, url, url).Forget();
    const auto options = FromJson<SupportOptions>(foundation::ConfigurationFile("support"));
    // Subject and body are escaped because a space, an ampersand or a line break in them would
    // otherwise break the link; the device information goes into the body.
    const std::string link = "mailto:" + options.mail + "?subject=" + engine::Escaped(options.subject) + "&body=" +
                             engine::Escaped(foundation::ApplicationMetaDataUtilities::GetDeviceInfoAsRawString());
    ContactSupport(*this, link, options.mail).Forget();
}

void Popup_UserCostumeSettings_Settings::CreditButton() {
    // No popup may come back from the call, and then there is nothing to fill.
    if (auto* credits = foundation::Popups().OpenPopup<Popup_Credits>()) credits->Setup();
}

void Popup_UserCostumeSettings_Settings::OpenGameplayThemeInfoPopup() {
    if (auto* themes = foundation::Popups().OpenPopup<ui::GamePlayThemeSelection_Popup>())
        themes->Setup({}, ui::GameplayThemeSelectorSection::HamburgerMenu);
}

// Does nothing without a URL, the same condition that hides the section in MustOfferDeletion.
// Otherwise the page is opened first, and then the game is asked to return to the intro scene.
void Popup_UserCostumeSettings_Settings::OpenDeleteAccountURL() {
    const std::string& url = foundation::Data<foundation::AnonymizeAccountURL>();
    if (url.empty()) return;
    foundation::ApplicationOpenUrlHelper::OpenUrl(url);
    ServiceLocator::Find<foundation::SceneController>().RequestToChangeSceneToIntro();
}

}  // namespace settings
