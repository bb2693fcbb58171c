#pragma once
#include "engine/kernel/json.h"

namespace practice {

class Server;

/// The document with this server's URLs in place of "{http}", "{ws}", "{match}" and "{voice_port}".
engine::Json WithAddresses(engine::Json document, const Server& server);

}  // namespace practice
