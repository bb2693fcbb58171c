#pragma once
#include "engine/view/scroll_view.h"

namespace chat {

/// Puts a list's content at a height, also under a finger that drags it: the finger takes a new grip, or its next move
/// would put the content back.
inline void MoveContentTo(engine::ScrollView& list, double y) {
    list.content->rect.position.y = y;
    engine::Touch* finger = engine::Pointer::Running();
    if (!list.Dragging() || !finger) return;
    const engine::Vec2 velocity = list.velocity;
    list.OnDragBegin(*finger);
    list.velocity = velocity;
}

}  // namespace chat
