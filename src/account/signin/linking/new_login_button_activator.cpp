/*
 * Sets the visibility of the login buttons from stored flags each time the component is enabled,
 * so a flag that changes later shows at the next enabling.
 */
#include "account/signin/linking/new_login_button_activator.h"

#include "foundation/data/data_manager.h"

using namespace engine;
using namespace foundation;

namespace account {

const TypeOf<NewLoginButtonActivator> NewLoginButtonActivator::type{
    "Features.Authentication.NewLoginButtonActivator",
    {Field("emailButton", &NewLoginButtonActivator::emailButton),
     Optional("mobileButton", &NewLoginButtonActivator::mobileButton)}};

void NewLoginButtonActivator::OnEnable() {
    if (!ServiceLocator::IsInited() || !ServiceLocator::TryFind<DataManager>()) return;  // drawn outside the game
    emailButton->SetActive(Data<IsEmailActiveForNewLogin>());
    // This button is an optional field and may be unset; emailButton is used unchecked and must be
    // assigned.
    if (mobileButton) mobileButton->SetActive(Data<IsMobileActiveForNewLogin>());
}

}  // namespace account
