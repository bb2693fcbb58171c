/*
 * Describes a component without fields: only its presence on a node counts.
 */
#include "engine/view/excerpt.h"

namespace engine {

const TypeOf<Excerpt> Excerpt::type{"Engine.Excerpt", {}};

}  // namespace engine
