#pragma once
#include "engine/view/graphics.h"

namespace engine {

/// A face or a photo in a ring. It is an image: whoever sets its sprite need not know more.
class Portrait : public Image {
public:
    static const TypeOf<Portrait> type;
    Color ring = Color::Hex(0xF1ECFF);
    double ring_width = 8;
    Color top = Color::Hex(0xD9C6FF), bottom = Color::Hex(0x8557F0);  // behind the face
    void Draw(Painter& painter) override;
    Vec2 Preferred() override { return {}; }
    bool Hit(Vec2 local) override;
};

}  // namespace engine
