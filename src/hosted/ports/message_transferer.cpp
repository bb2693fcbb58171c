/*
 * Carries command texts between seats, enciphered on the way out and handed to listeners still
 * enciphered. In an offline match a transferer subscribes its receiving method to the shared bus
 * when it is made. SendMessage then enciphers with the shared key, and the bus passes the text
 * straight to each subscriber, the sender included.
 */
#include "hosted/ports/message_transferer.h"

#include "engine/device/cipher.h"
#include "engine/kernel/strings.h"

namespace hosted {

EncryptionManager::EncryptionManager() : key_(engine::RandomBytes(engine::kCipherKeySize)) {}

bool EncryptionManager::SetKey(std::string key) {
    if (key.size() != engine::kCipherKeySize) return false;
    key_ = std::move(key);
    return true;
}

std::string EncryptionManager::Encrypt(std::string_view text) const {
    return engine::ToBase64(engine::Encrypt(key_, text));
}

std::optional<std::string> EncryptionManager::Decrypt(std::string_view text) const {
    // Text that is not Base64 gives nullopt here, before the key is used.
    const auto sealed = engine::FromBase64(text);
    return sealed ? engine::Decrypt(key_, *sealed) : std::nullopt;
}

void BaseMessageTransferer::OnTransfererRecieveMatchState(int opCode, const std::string& rawData, int senderId) {
    // An acknowledgement carries a seat as a bare JSON integer: "3" calls onAck_(3). Other content
    // is dropped, and listeners don't see this opcode.
    if (opCode == int(OpCode::Acknowledge)) {
        if (const auto seat = engine::Json::TryParse(rawData); seat && seat->IsInt()) onAck_(int(seat->Int()));
        return;
    }
    // Walks a copy, so a listener may append another one without invalidating the loop.
    for (const auto& listener : std::vector(listeners_))
        listener(opCode, rawData, senderId);
}

void BaseMessageTransferer::SetHost(int seat) {
    // The new host is stored before the event is raised, so handlers already read it from hostId.
    if (std::exchange(hostId, seat) != seat) hostChanged.Raise();
}

void OfflineMessageBus::BroadcastMessage(int opCode, const std::string& message, int senderId) {
    for (const auto& listener : std::vector(messageListenerCallbacks_))
        listener(opCode, message, senderId);
}

OfflineMessageTransferer::OfflineMessageTransferer(int seat) : seat_(seat) {
    OfflineMessageBus::Get().AppendToListenerCallbacks(
        {this, &OfflineMessageTransferer::OnTransfererRecieveMatchState});
}

void OfflineMessageTransferer::SendMessage(int opCode, const std::string& message, const SeatIds&) {
    OfflineMessageBus::Get().BroadcastMessage(opCode, EncryptionManager::Get().Encrypt(message), seat_);
}

}  // namespace hosted
