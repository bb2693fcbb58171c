/*
 * Searches the list "json_config" in the configuration's first element; without a matching entry
 * the model stays unset.
 */
#include "foundation/util/ad_policy_response.h"

namespace foundation {

AdPolicyResponse::AdPolicyResponse(const engine::Json& commonConfiguration) {
    if (!commonConfiguration.IsList() || commonConfiguration.Size() == 0) return;
    const engine::Json& entries = commonConfiguration[0]["json_config"];
    if (!entries.IsList()) return;
    for (auto& entry : entries.Items()) {
        if (entry.Get("name", "") != "adnetwork_policy") continue;
        const engine::Json& config = entry["config"];
        // An entry whose config is no map still gives a model, with empty fields, unlike a missing
        // entry.
        adPolicyConfigModel = config.IsMap() ? engine::FromJson<AdPolicyConfigModel>(config) : AdPolicyConfigModel();
        return;
    }
}

}  // namespace foundation
