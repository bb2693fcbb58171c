/*
 * Builds the tester's bar and runs its sign-in and rejoin flows. Sign-in takes two steps joined
 * only by the input fields: SendCode checks the number and requests a code, then SignIn verifies
 * that code and restarts with the new account. A tap on a listed number fills the field and starts
 * the first step. The flows are tasks that the button handlers start and don't wait for.
 */
#include "app/devtools/dev_login.h"

#include "account/auth/user_account_manager.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/view/button.h"
#include "foundation/application/scene_controller.h"
#include "foundation/data/data_manager.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/settings/sounds.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/transport/link/game_server_connection_service.h"
#include "net/http/server_connection.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;
using namespace foundation;

namespace app {

const TypeOf<DraggableButton> DraggableButton::type{"_____NEW.UITools.EasyLogin.DraggableButton", {}};

const TypeOf<DevLogin> DevLogin::type{
    "_____NEW.UITools.EasyLogin.DevLogin",
    {Field("bar", &DevLogin::bar), Field("menu", &DevLogin::menu), Field("accounts", &DevLogin::accounts),
     Field("numberInput", &DevLogin::numberInput), Field("otpInput", &DevLogin::otpInput), Field("ip", &DevLogin::ip),
     Field("port", &DevLogin::port), Operation("CloseMenu", &DevLogin::CloseMenu),
     Operation("SendCode", &DevLogin::SendCode), Operation("SignIn", &DevLogin::SignIn)}};

namespace {

account::UserAccountManager& Accounts() { return ServiceLocator::Find<account::UserAccountManager>(); }
ui::LoadingOverlay& Overlay() { return ServiceLocator::Find<ui::LoadingOverlay>(); }
match::GameServerConnectionService& GameServer() { return ServiceLocator::Find<match::GameServerConnectionService>(); }

void ClosePopups() {
    constexpr double kCloseDelay = 0.1;
    LogInfo("Close Popups");
    Popups().CloseAllPopups(kCloseDelay);
}

// The first use builds the bar under the lasting node. Later uses flip that same bar's own active
// flag, so the search has to find it while it is hidden, or a second bar would be built.
void ToggleQuickLoginBar() {
    World& world = World::Get();
    if (auto* login = world.Find<DevLogin>(true))
        login->GetNode().SetActive(!login->GetNode().ActiveSelf());
    else
        Templates::Build<DevLogin>(world.Lasting());
}

const devtools::DevelopmentOptionsDefinition kDevLoginOptions{"Features.DevTools.DevLoginOptions",
                                                              {{"Login", "Quick Login Bar", ToggleQuickLoginBar}}};

}  // namespace

// Keeps the distance from the button's position to the finger, in the parent's space, so that the
// button doesn't jump when a drag begins. Pressed at (110, 5) while at (100, 0), it keeps (10, 5);
// a finger at (160, 25) then puts it at (150, 20).
void DraggableButton::OnPress(Touch& touch) { dragOffset_ = touch.In(*GetNode().Parent()) - GetNode().rect.position; }

void DraggableButton::OnDrag(Touch& touch) { GetNode().rect.position = touch.In(*GetNode().Parent()) - dragOffset_; }

void DevLogin::OnCreate() {
    MakeButtons();
    ListAccounts();
    // Without this entry in the configuration the field starts empty and the code has to be typed.
    otpInput->Set(ConfigurationFile("user_account").Get("fakeOtp", ""));
}

void DevLogin::MakeButtons() {
    const std::pair<const char*, Callback<void()>> buttons[] = {
        {"Login Easy", {this, [this] { menu->SetActive(true); }}},
        {"Close Popups", [] { ClosePopups(); }},
        {"Rejoin", {this, [this] { Rejoin().Forget(); }}},
        {"DC Peers", [] { GameServer().GetClient().DisconnectFromServer(); }},
    };
    // Sizes are worked out in canvas units, not pixels. A screen 1080 pixels wide at scale 2 gives
    // 540 units: buttons 54 wide with a step of 63, placed at 0, 63, 126 and 189. Division is
    // between integers, so fractions are dropped.
    const double pixelsPerUnit = CanvasOf(*bar)->Scale();
    const int screenWidth = int(Screen::width / pixelsPerUnit);
    const int screenHeight = int(Screen::height / pixelsPerUnit);
    const int width = screenWidth / 10;
    const int height = screenHeight / 25;
    const int step = width + screenWidth / 60;
    int x = 0;
    for (const auto& [label, action] : buttons) {
        Node& button = Templates::Build("DraggableButton", *bar);
        button.name = label;
        button.rect.sizeDelta = {double(width), double(height)};
        button.rect.position = {double(x), 0};
        button.FindBelow<Label>()->SetText(label);
        button.Find<DraggableButton>()->onClick.Add(action);
        x += step;
    }
}

void DevLogin::ListAccounts() {
    const Json developer = ConfigurationFile("developer");
    for (const Json& item : developer["numbers"].Items()) {
        Node& row = Templates::Build("DevLogin_Account", *accounts);
        row.FindBelow<Label>()->SetText(item.String());
        // The number is captured by value, since the Json it comes from ends with this method
        // while the handler lives on. SendCode reads the number from the field, so the field must
        // be filled first.
        row.Find<Button>()->clicked.Add(this, [this, number = item.String()] {
            numberInput->Set(number);
            SendCode();
        });
    }
}

Task<> DevLogin::SendCodeTo(std::string number) {
    // The server's address changes only when an ip is given; a port alone is ignored. An empty
    // port adds nothing, and 8000 adds ":8000".
    if (!ip->Text().empty()) {
        const std::string atPort = port->Text().empty() ? "" : ":" + port->Text();
        ServiceLocator::Find<net::ServerConnection>().SetUrl("http://" + ip->Text() + atPort);
    }
    const bool hasAccount = co_await CheckPhoneExistState(number);
    co_await RequestOtpCode(number, hasAccount);
}

Task<> DevLogin::SignInAs(std::string number, std::string otp) {
    // A refused code ends the flow here with the menu still open, so another can be tried.
    if (!co_await CheckOtp(number, otp)) co_return;
    CloseMenu();
    Accounts().RestartWithNewAccount().Forget();
}

Task<bool> DevLogin::CheckPhoneExistState(std::string number) {
    Overlay().StartShowingLoadingOverlay("");
    const std::optional<bool> answer = co_await Accounts().DoesThisAccountExistWithMobile(number);
    if (!answer.has_value()) Overlay().StopShowingLoadingOverlay();
    // No answer counts as an existing account, so the next step requests a sign-in code and
    // doesn't begin a sign-up for a number that may already be taken.
    co_return answer.value_or(true);
}

Task<> DevLogin::RequestOtpCode(std::string number, bool hasAccount) {
    // Read before the request is made and written back as soon as the call returns, before its
    // result is awaited. Awaiting the call directly would leave no room for that step.
    const std::string ownNumber = Data<MobileNumber>();
    auto requested = hasAccount ? Accounts().SigninByMobile(number, "sms") : Accounts().SignupByMobile(number, "sms");
    SetData<MobileNumber>(ownNumber);  // the account on this device keeps its own until the code is verified
    const bool sent = co_await requested;
    Overlay().StopShowingLoadingOverlay();
    if (sent)
        LogInfo("login complete");
    else
        PlaySound(SoundType::HardError);
}

Task<bool> DevLogin::CheckOtp(std::string phoneNumberHolder, std::string otp) {
    const bool accepted = co_await Accounts().VerifyNormalAccountOTP(phoneNumberHolder, otp);
    // Only a refusal takes the overlay down here; after an accepted code SignInAs goes on to the
    // restart.
    if (!accepted) Overlay().StopShowingLoadingOverlay();
    LogInfo(accepted ? "OTP verification done." : "OTP verification failed.");
    co_return accepted;
}

/// The match's scene sends the request to join, and needs the ids and the connection for it.
Task<> DevLogin::Rejoin() {
    LogInfo("Rejoin");
    // Both stored ids must parse before the connection is tried. The client's id is only checked,
    // and its value is kept out of the log.
    const auto matchId = match::Guid::Parse(Data<RiziMatchId>());
    if (!matchId || !match::Guid::Parse(Data<ClientGuid>()))
        throw std::runtime_error("Rejoin: no match is stored on this device");
    LogInfo("MatchId {}, ClientId <hidden>", matchId->Text());
    if (!co_await GameServer().EnsureConfiguredTransportAsync())
        throw std::runtime_error("Rejoin: the game server can't be reached");
    // A match that can be rejoined in place needs no scene change, and the flag stays untouched.
    // Otherwise the flag is set before the scene is requested, so that it is already there when
    // the scene starts.
    if (match::InMatchReconnect::RejoinMatchInPlace("the tester's bar")) co_return;
    SetData<IsRejoining>(true);
    ServiceLocator::Find<SceneController>().RequestToChangeScene(EnumName(Scenes::ServerAuthoritativeGameplay));
}

}  // namespace app
