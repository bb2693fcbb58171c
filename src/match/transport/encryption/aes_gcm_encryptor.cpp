/*
 * Checks the sizes of key and input, and leaves the encryption itself to the engine's Seal and
 * Unseal.
 */
#include "match/transport/encryption/aes_gcm_encryptor.h"

#include "engine/device/cipher.h"

namespace match {
namespace {

void RequireValue(std::string_view value) {
    if (value.empty()) throw std::invalid_argument("value");
}

}  // namespace

AesGcmEncryptor::AesGcmEncryptor(std::string key) : key_(std::move(key)) {
    // Looks at key_ because key has already been moved from.
    if (key_.size() != KeySize) throw std::invalid_argument(fmt::format("Key must be {} bytes (256 bits).", KeySize));
}

std::string AesGcmEncryptor::Encrypt(std::string_view value) const {
    RequireValue(value);
    return engine::Seal(key_, value);
}

std::string AesGcmEncryptor::Decrypt(std::string_view value) const {
    RequireValue(value);
    // Nonce and tag take 12 + 16 = 28 bytes, so a shorter packet can't hold both. One of exactly
    // 28 has no ciphertext and still goes on to Unseal.
    if (value.size() < NonceSize + TagSize) throw std::invalid_argument("Invalid ciphertext.");
    if (auto plain = engine::Unseal(key_, value)) return *plain;
    throw std::runtime_error("the packet's authentication tag doesn't match");
}

}  // namespace match
