#include "net/http/jwt.h"

#include "engine/kernel/strings.h"

namespace net {

engine::Json ClaimsOf(const std::string& token) {
    const auto parts = engine::Split(token, '.');
    if (parts.size() != 3) return engine::Json::Object();
    const auto claims = engine::Json::TryParse(engine::FromBase64(parts[1], engine::Base64Alphabet::Url).value_or(""));
    return claims && claims->IsMap() ? *claims : engine::Json::Object();
}

}  // namespace net
