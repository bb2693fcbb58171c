/*
 * Keeps the reference to the running match's objects, and logs an unresolved `Needs` only while a
 * match exists.
 */
#include "match/core/entry/match_objects.h"

#include "foundation/util/log.h"

namespace match {

engine::Ref<MatchObjects> MatchObjects::current_;

void MatchObjects::Missing(const std::type_info& type) {
    if (current_)
        foundation::LogWarning("[FeatureInitializer] The match has no {} for one who needs it.",
                               engine::TypeName(type));
}

}  // namespace match
