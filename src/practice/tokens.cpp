/*
 * Signs and checks tokens and passwords with HMAC-SHA256 under one key kept in the store. Make
 * joins header, claims and signature with dots; Read recomputes the signature before it parses any
 * claims. Password signs a fixed text with the same key, so it needn't be stored, but a lost key
 * would invalidate passwords and tokens alike.
 */
#include "practice/tokens.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include "engine/kernel/strings.h"
#include "practice/server.h"

namespace practice {
namespace {

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

std::string Encoded(std::string_view bytes) { return engine::ToBase64(bytes, engine::Base64Alphabet::Url); }

std::string Decoded(std::string_view text) {
    return engine::FromBase64(text, engine::Base64Alphabet::Url).value_or("");
}

// Takes the same time wherever the texts differ, so timing doesn't reveal how much of a signature
// matched.
bool Same(const std::string& a, const std::string& b) {
    return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

}  // namespace

std::string Tokens::Sign(const std::string& text) const {
    Json key = server_.store.Get(0, "signing_key");
    if (key.IsNull()) {
        unsigned char random[32];
        RAND_bytes(random, sizeof random);
        server_.store.Set(0, "signing_key", key = Encoded({reinterpret_cast<char*>(random), sizeof random}));
    }
    unsigned char sum[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    // The key is the encoded text itself, not the 32 bytes behind it; decoding it first would
    // change every signature.
    HMAC(EVP_sha256(), key.String().data(), int(key.String().size()), Bytes(text), text.size(), sum, &size);
    return Encoded({reinterpret_cast<char*>(sum), size});
}

std::string Tokens::Make(const Client& client, const std::string& kind, std::int64_t seconds) const {
    Json claims{{"user_id", client.player},
                {"device", client.device},
                {"token_type", kind},
                {"exp", server_.Now() / 1000 + seconds}};
    std::string text = Encoded(R"({"alg":"HS256","typ":"JWT"})") + "." + Encoded(claims.Text());
    return text + "." + Sign(text);
}

Client Tokens::Read(const std::string& token, const std::string& kind) const {
    auto first = token.find('.'), last = token.rfind('.');
    // For "a.b.c" this signs "a.b" and compares with "c". Fewer than two dots are refused.
    if (first == token.npos || first == last || !Same(Sign(token.substr(0, last)), token.substr(last + 1))) return {};
    Json claims = Json::TryParse(Decoded(token.substr(first + 1, last - first - 1))).value_or(Json());
    // Expiry is in seconds, the clock in milliseconds. A missing expiry counts as 0, long past.
    bool valid = claims.Get("token_type", "") == kind && claims.Get("exp", 0) > server_.Now() / 1000;
    return valid ? Client{claims.Get<std::int64_t>("user_id", 0), claims.Get("device", "")} : Client();
}

std::string Tokens::Password(const Client& client) const {
    const std::string text = "password of " + std::to_string(client.player);
    return client.device.empty() ? Sign(text) : client.device + "." + Sign(text + " on " + client.device);
}

std::string Tokens::DeviceIn(const std::string& password) {
    const auto end = password.find('.');
    // The signature's alphabet has no dot, so a password without one names no device.
    return end == password.npos ? "" : password.substr(0, end);
}

}  // namespace practice
