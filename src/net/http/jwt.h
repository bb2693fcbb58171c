#pragma once

namespace net {

/// What a JWT says of itself; an empty object for any other text. Only the server can tell whether it is true.
engine::Json ClaimsOf(const std::string& token);

}  // namespace net
