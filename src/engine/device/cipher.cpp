/*
 * Encrypts and decrypts short-lived strings in memory with AES-256-GCM from OpenSSL. Seal draws a
 * nonce and puts nonce, tag and ciphertext into one string; Unseal cuts that apart and returns the
 * text only if the tag fits. Encrypt and Decrypt wrap them with the mark of the stored format. A
 * key of the wrong size throws, while data that is damaged or sealed with another key gives
 * nullopt.
 */
#include "engine/device/cipher.h"

#include <openssl/evp.h>
#include <unistd.h>

#include <stdexcept>

namespace engine {
namespace {

// Initialised before any thread starts: a worker thread that did it would leak its thread-local state.
[[maybe_unused]] const int setUp = OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CONFIG, nullptr);

// The format: magic, nonce, tag, ciphertext.
constexpr std::string_view kMagic = "gcm1";
// The header is 28 bytes; the magic isn't part of it, since Seal doesn't write one.
constexpr std::size_t kNonceSize = 12, kTagSize = 16, kHeaderSize = kNonceSize + kTagSize;

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// The nonce's size isn't checked: OpenSSL reads 12 bytes, its default for GCM, so callers must
// pass that many.
Context NewContext(std::string_view key, std::string_view nonce, bool encrypt) {
    if (key.size() != kCipherKeySize) throw std::invalid_argument("a cipher key has 32 bytes");
    Context context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    if (!context || !EVP_CipherInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), encrypt))
        throw std::runtime_error("AES-256-GCM is not to be had");
    return context;
}

}  // namespace

// getentropy gives at most 256 bytes at a time; a larger count throws.
std::string RandomBytes(std::size_t count) {
    std::string bytes(count, '\0');
    if (getentropy(bytes.data(), count) != 0) throw std::runtime_error("the system gives no random bytes");
    return bytes;
}

std::string Encrypt(std::string_view key, std::string_view text) { return std::string(kMagic) + Seal(key, text); }

std::optional<std::string> Decrypt(std::string_view key, std::string_view sealed) {
    if (!sealed.starts_with(kMagic)) return std::nullopt;
    return Unseal(key, sealed.substr(kMagic.size()));
}

std::string Seal(std::string_view key, std::string_view text) {
    // A nonce must not be used twice with one key, so each call draws its own. The ciphertext is
    // as long as the text: 5 bytes become 33 here and 37 from Encrypt.
    std::string nonce = RandomBytes(kNonceSize), tag(kTagSize, '\0'), secret(text.size(), '\0');
    auto context = NewContext(key, nonce, true);
    int size = 0;
    bool done = EVP_CipherUpdate(context.get(), Bytes(secret), &size, Bytes(text), int(text.size())) &&
                EVP_CipherFinal_ex(context.get(), Bytes(secret) + size, &size) &&
                EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data());
    if (!done) throw std::runtime_error("encryption failed");
    return nonce + tag + secret;
}

std::optional<std::string> Unseal(std::string_view key, std::string_view sealed) {
    // Exactly 28 bytes are allowed: they are an empty text.
    if (sealed.size() < kHeaderSize) return std::nullopt;
    auto nonce = sealed.substr(0, kNonceSize), secret = sealed.substr(kHeaderSize);
    std::string tag(sealed.substr(kNonceSize, kTagSize)), text(secret.size(), '\0');
    auto context = NewContext(key, nonce, false);
    int size = 0;
    // The tag has to be set before the final call, which compares it. Until then the decrypted
    // bytes are unproven and must not leave this function.
    bool whole = EVP_CipherUpdate(context.get(), Bytes(text), &size, Bytes(secret), int(secret.size())) &&
                 EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) &&
                 EVP_CipherFinal_ex(context.get(), Bytes(text) + size, &size) > 0;
    return whole ? std::optional(text) : std::nullopt;
}

}  // namespace engine
