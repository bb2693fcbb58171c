/*
 * Connects the chat's ports to the game: account data, message ids, phone verification, threads,
 * toasts, the clipboard and the profile event. Phone verification and the toasts look up their
 * service at each call, so they still work when it is registered late or not at all.
 */
#include "chat/runtime/chat_adapters.h"

#include "account/lookup/show_profile_requested.h"
#include "account/user/chat_phone_number_restriction_activation_service.h"
#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

namespace chat {

using foundation::ServiceLocator;

namespace {

ChatParticipantId SignedInParticipant() {
    // This check gives a missing DataManager its own error; an id that is not a number makes
    // std::stoi throw instead.
    if (!ServiceLocator::TryFind<foundation::DataManager>()) throw std::logic_error("DataManager is not registered.");
    return {std::stoi(foundation::Data<foundation::ID>())};
}

}  // namespace

DataManagerChatParticipantProvider::DataManagerChatParticipantProvider()
    : FixedChatParticipantProvider(SignedInParticipant()) {}

ChatClientMessageId UniqueChatClientMessageIdProvider::Create() {
    std::random_device random;
    std::string id = "xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx";
    // Only each 'x' is replaced, so the hyphens and the fixed 4 and 8 of a version 4 UUID stay in
    // place.
    for (char& digit : id)
        if (digit == 'x') digit = "0123456789abcdef"[random() % 16];
    return ChatClientMessageId(id);
}

bool ServiceBackedChatPhoneVerificationProvider::HasVerifiedPhoneNumber() const {
    // The lookup and the question share one try, so a service that throws gives the same
    // configured answer as a missing one.
    try {
        auto* restriction = ServiceLocator::TryFind<account::ChatPhoneNumberRestrictionActivationService>();
        return restriction ? !restriction->MustRegisterPhoneNumber() : verified;
    } catch (const std::exception&) {
        return verified;
    }
}

void SynchronizationContextChatMainThreadDispatcher::Dispatch(std::function<void()> action) {
    if (engine::Loop::OnMainThread())
        action();
    else
        engine::Loop::Post(std::move(action));
}

void ShowChatToast(std::string_view key) {
    if (ServiceLocator::TryFind<ui::ToastController>()) ui::Toast(engine::Texts::Get(key));
}

void ShowChatTrouble() {
    if (ServiceLocator::TryFind<ui::ToastController>()) ui::Toast(ui::PresentTrouble().text);
}

void VornChatClipboardGateway::Copy(const std::string& text) { engine::Device::Get().SetClipboard(text); }

void ProfileOpenerAdapter::OpenProfile(int userId) { foundation::Raise(account::ShowProfileRequested(userId)); }

}  // namespace chat
