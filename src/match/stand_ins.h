#pragma once
#include <string>

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace match {

struct SpecialChallengeRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
};
struct ReduvOdVipRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
};
struct SpectatorRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
    static bool IsAvailable() { return false; }
    static int GetJoinTimeoutSeconds(int fallback) { return fallback; }
};

}  // namespace match
