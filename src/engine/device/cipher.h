#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

constexpr std::size_t kCipherKeySize = 32;
std::string RandomBytes(std::size_t count);  // cryptographically secure

/// AES-256-GCM: nobody without the key can read the text or change it unnoticed.
std::string Encrypt(std::string_view key, std::string_view text);
std::optional<std::string> Decrypt(std::string_view key, std::string_view sealed);

/// The same without the mark of our stored format: the nonce (12 bytes), the tag (16) and the ciphertext.
std::string Seal(std::string_view key, std::string_view text);
std::optional<std::string> Unseal(std::string_view key, std::string_view sealed);

}  // namespace engine
