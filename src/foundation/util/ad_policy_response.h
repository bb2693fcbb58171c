#pragma once
#include "engine/kernel/record.h"

namespace foundation {

/// The entry "adnetwork_policy" of the server's common configuration.
struct AdPolicyResponse {
    struct AdPolicyConfigModel {
        std::string policy;
        std::vector<std::string> priorityList;  // the ad networks in the order in which they are tried
        std::vector<std::string> serviceTypes;  // the ad networks to set up
        FIELDS(kLenient, policy, priorityList, serviceTypes)
    };

    explicit AdPolicyResponse(const engine::Json& commonConfiguration);
    std::optional<AdPolicyConfigModel> adPolicyConfigModel;
};

}  // namespace foundation
