/*
 * Tells the player how a clan action ended, in a toast or a popup. The outcome's enum name picks
 * an entry from the repository, and Show turns that entry into a text and a way to present it. A
 * failure that brings its own text can bypass the entries: Present shows that text in a popup,
 * PresentServerMessageError in a toast.
 */
#include "social/clans/screens/common/clan_message_presenter_service.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "engine/kernel/log.h"
#include "foundation/services/configuration_manager.h"
#include "ui/navigation/navigation_events.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace social::clans {
namespace {

// The configured string must equal the enum value's name, so renaming a value means changing the
// configuration too. The pointer leads into the repository's vector and doesn't outlive a
// SetRepository call.
const MessagePresentationConfig* FindMessage(const std::vector<MessagePresentationConfig>& configs,
                                             const std::string& kindName) {
    const auto found = std::ranges::find(configs, kindName, &MessagePresentationConfig::messageType);
    return found == configs.end() ? nullptr : &*found;
}

/// One that is known only as trouble of the connection has the configured text, in the game's language.
bool HasReason(const ClanActionFailureResult& failure) {
    return failure.errorMessage != ClanActionFailureResult::kConnectionError;
}

// Takes a finished message but a text key for the button, so callers look up a configured message
// first.
void ShowErrorPopup(const std::string& message, const char* buttonKey, Callback<void()> action) {
    ui::Popup_Message::Show({.Title = Texts::Get("clans.error"),
                             .Content = message,
                             .Kind = ui::DialogKind::Error,
                             .ConfirmButtonTitle = Texts::Get(buttonKey),
                             .ConfirmButtonAction = std::move(action)});
}

}  // namespace

const MessagePresentationConfig* MessagesRepository::Retrieve(SucceedKind kind) const {
    return FindMessage(successesConfig, EnumName(kind));
}

const MessagePresentationConfig* MessagesRepository::Retrieve(FailureKind kind) const {
    return FindMessage(errorsConfig, EnumName(kind));
}

// Reads the configuration once, when the service is made.
ClanMessagePresenterService::ClanMessagePresenterService()
    : repository_(FromJson<MessagesRepository>(foundation::ConfigurationFile("clan_messages"))) {}

ClanMessagePresenterService& ClanMessagePresenterService::Get() {
    return foundation::ServiceLocator::Find<ClanMessagePresenterService>();
}

void ClanMessagePresenterService::Present(SucceedKind kind) { Show(repository_.Retrieve(kind), EnumName(kind)); }

void ClanMessagePresenterService::Present(FailureKind kind) { Show(repository_.Retrieve(kind), EnumName(kind)); }

void ClanMessagePresenterService::Present(const ClanActionFailureResult& failure) {
    // The failure's own text is used only for a RequesterFailureError whose text isn't
    // kConnectionError. A ClanIsFullError with some text still gets its configured message, and so
    // does a RequesterFailureError with the default text.
    if (failure.kind != FailureKind::RequesterFailureError || !HasReason(failure)) return Present(failure.kind);
    ShowErrorPopup(failure.errorMessage, "clans.ok", [] {});
}

void ClanMessagePresenterService::PresentServerMessageError(const ClanActionFailureResult& failure) {
    // Ignores the kind: any failure that still has the default text gets the general request
    // failure message.
    ui::Toast(HasReason(failure) ? failure.errorMessage : Texts::Get("clans.failure.RequesterFailureError"));
}

void ClanMessagePresenterService::PresentWithServerText(const ClanActionFailureResult& failure) {
    if (failure.kind == FailureKind::RequesterFailureError)
        PresentServerMessageError(failure);
    else
        Present(failure.kind);
}

void ClanMessagePresenterService::Show(const MessagePresentationConfig* config, const std::string& kindName) {
    // A kind without an entry is only logged, and the player sees nothing.
    if (!config) return errorLog("Error " + kindName + " dosen't have a configuration.");
    const std::string message = Texts::Get(config->message);
    const auto goToShop = [this] {
        foundation::Popups().CloseAllClosablePopup();  // they would cover the shop
        foundation::Raise(ui::GoToShopEvent::ForCurrency(""), this);
    };
    switch (config->messagePresentationType) {
    case MessagePresentationType::Toast: return ui::Toast(message);
    case MessagePresentationType::MessagePopup: return ShowErrorPopup(message, "clans.ok", [] {});
    // The shop opens only when the player confirms, as goToShop is the button's action.
    case MessagePresentationType::NotEnoughCreditPopup: return ShowErrorPopup(message, "clans.shop", {this, goToShop});
    }
}

}  // namespace social::clans
