// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "net/socket/social_records.h"

namespace net {

/// The "lobby" of a GroupGameStartedResponse, with the match servers that it may use: `FromJson<Lobby>(event.lobby)`.
/// Those who hear of a lobby load the list anew, so nothing reads it yet.
///
/// Holds credentials: never log it.
struct Lobby {
    struct Owner {
        int id = 0;
        std::string profile_name, zolvane_id;
        ChatAvatar avatar;
        FIELDS(id, profile_name, zolvane_id, avatar)
    };
    struct ServerType {
        int id = 0;
        std::string name;
        FIELDS(id, name)
    };
    struct ConfigInConfig {
        std::string key, scheme, uid, url, port;
        bool active = false;
        FIELDS(key, scheme, uid, url, port, active)
    };
    struct Config {
        int id = 0, min_client_version = 0, max_client_version = 0;
        std::string uuid, name, created_time, updated_time;
        bool is_active = false;
        ConfigInConfig config;
        FIELDS(id, min_client_version, max_client_version, uuid, name, created_time, updated_time, is_active, config)
    };
    struct Server {
        int id = 0, priority = 0, port = 0, max_concurrency = 0;
        std::string server_key, uuid, name, url, ip, created_time, updated_time;
        bool is_active = false;
        ServerType type;
        std::vector<Config> configs;
        FIELDS(id, priority, port, max_concurrency, server_key, uuid, name, url, ip, created_time, updated_time,
               is_active, type, configs)
    };
    int id = 0, visibility = 0, match_type = 0, group = 0;
    std::string uuid, link, name, created_at;
    bool shared = false;
    Owner owner;
    std::vector<Server> servers;
    FIELDS(kLenient, id, visibility, match_type, group, uuid, link, name, created_at, shared, owner, servers)
};

}  // namespace net
