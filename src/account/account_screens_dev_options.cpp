#include "account/progress/popup_xp_report.h"
#include "account/signin/linking/popup_change_account_by_email.h"
#include "account/signin/linking/popup_register_email.h"
#include "account/user/profile_toggles.h"
#include "engine/kernel/template.h"
#include "foundation/devtools/dev_options.h"
#include "ui/popups/popup_message.h"

namespace account {
namespace {

using foundation::Popups;

void OpenXpReport() {
    Popups().OpenPopup<Popup_XpReport>()->Setup({{"پیروزی شهروند", 25}, {"رأی درست", 10}, {"زنده ماندن", 5}});
}

void OpenProfileSwitches() {
    auto& popup = ui::Popup_Message::Show({.Title = "Profile", .Content = "For a golden name and a clan tag"});
    engine::Node& switches = engine::Templates::Build("Profile_Switches", popup.GetNode().At("Panel/Body"));
    switches.Find<ProfileGoldenNameTogglePresenter>()->Setup();
    switches.Find<ProfileHiddingTagPresenter>()->Setup();
}

const devtools::DevelopmentOptionsDefinition kAccountScreens{
    "Features.Authentication.AccountScreensDevOptions",
    {{"Popups", "Register Email", [] { Popups().OpenPopup<Popup_RegisterEmail>(); }},
     {"Popups", "Change Account By Email", [] { Popups().OpenPopup<Popup_ChangeAccountByEmail>(); }},
     {"Popups", "Xp Report", OpenXpReport},
     {"Popups", "Profile Switches", OpenProfileSwitches}}};

}  // namespace
}  // namespace account
