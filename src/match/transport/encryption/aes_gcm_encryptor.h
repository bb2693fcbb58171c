// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <string>
#include <string_view>

namespace match {

/// Encrypts whole packets with AES-256-GCM, for a server that wants that; ours relies on the transport. A packet is the
/// nonce, the tag and the ciphertext. May be used from any thread.
class AesGcmEncryptor {
public:
    static constexpr std::size_t KeySize = 32, NonceSize = 12, TagSize = 16;

    explicit AesGcmEncryptor(std::string key);
    std::string Encrypt(std::string_view value) const;
    /// Throws for a packet that was changed, or made with another key.
    std::string Decrypt(std::string_view value) const;

private:
    std::string key_;
};

// Texts are UTF-8 bytes here, so one class serves both.
using JsonEncryption = AesGcmEncryptor;
using AesByteEncryption = AesGcmEncryptor;

}  // namespace match
