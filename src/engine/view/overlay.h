#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Says that its node is meant to lie over other controls, as an open menu does. Any other control that is half covered
/// fails the tests' pictures. In a template: `"Overlay": {}`.
class Overlay : public Component {
public:
    static const TypeOf<Overlay> type;
};

}  // namespace engine
