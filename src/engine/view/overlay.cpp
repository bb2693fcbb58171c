/*
 * Defines the type record of Overlay, with an empty field list.
 */
#include "engine/view/overlay.h"

namespace engine {

const TypeOf<Overlay> Overlay::type{"Engine.Overlay", {}};

}  // namespace engine
