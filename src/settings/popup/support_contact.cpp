#include "settings/popup/support_contact.h"

#include "engine/app/app.h"
#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/util/link_opening.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace settings {
namespace {

constexpr double kAppStartSeconds = 1.5;

void ShowAddress(const std::string& address) {
    auto copy = [address] {
        Device::Get().SetClipboard(address);
        ui::Toast(Texts::Get("settings.contact.copied"));
    };
    ui::Popup_Message::Show({.Title = Texts::Get("settings.contact.title"),
                             .Content = Texts::Get("settings.contact.text", {address}),
                             .ConfirmButtonTitle = Texts::Get("settings.contact.copy"),
                             .ConfirmButtonAction = {&World::Get(), copy}});
}

}  // namespace

/// A desktop's link opener reports no failure, so the loss of focus is the only sign of success.
Task<> ContactSupport(Object&, std::string link, std::string address) {
    const auto listener = Make<Object>();
    bool left = false;
    App::focused.Add(listener.get(), [&left](bool focused) { left |= !focused; });
    foundation::ApplicationOpenUrlHelper::OpenUrl(link);
    co_await RealSeconds(kAppStartSeconds);
    if (!left && !foundation::Popups().GetPopup<ui::Popup_Message>()) ShowAddress(address);
}

}  // namespace settings
