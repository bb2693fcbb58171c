#pragma once
#include <string>

/// Stand-ins for services that are not built yet: they take their part of the server's configuration and do nothing.
namespace match {

struct SpecialChallengeRemoteConfigCache {
    static void SetRawJson(const std::string&) {}
};

}  // namespace match
