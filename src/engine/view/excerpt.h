#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// Says that the texts at and below its node are meant to be cut when they are long: a player's name, the preview of a
/// message, a ticker. Any other text that is cut fails the tests' pictures. In a template: `"Excerpt": {}`.
class Excerpt : public Component {
public:
    static const TypeOf<Excerpt> type;
};

}  // namespace engine
