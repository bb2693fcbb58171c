/*
 * Draws sprites, raw textures and styled boxes into the node's local rectangle. Images and boxes
 * pass through ShownColor or ShownStyle on the way to the painter, while a raw texture is tinted
 * with `color` directly. None of the Draw methods changes its object, so they can be repeated
 * within a frame.
 */
#include "engine/view/graphics.h"

#include "engine/view/off_look.h"

namespace engine {

const TypeOf<Image> Image::type{
    "Engine.Image",
    {Base<Graphic>(), Field("sprite", &Image::sprite), Field("keep_aspect", &Image::keep_aspect),
     Field("fill", &Image::fill), Field("amount", &Image::amount), Field("grey", &Image::grey),
     Field("dissolve", &Image::dissolve), Field("shadow", &Image::shadow)}};
const TypeOf<RawImage> RawImage::type{"Engine.RawImage", {Base<Graphic>()}};
const TypeOf<Panel> Panel::type{"Engine.Panel",
                                {Base<Graphic>(), Field("style", &Panel::style), Field("grey", &Panel::grey)}};
const TypeOf<TouchArea> TouchArea::type{"Engine.TouchArea", {Base<Graphic>()}};

void Image::Draw(Painter& painter) {
    if (!sprite) return;
    painter.Picture(sprite, GetNode().rect.Local(),
                    {.tint = ShownColor(*this),
                     .grey = grey,
                     .dissolve = dissolve,
                     .shadow = shadow,
                     .keep_aspect = keep_aspect,
                     .fill = fill,
                     .amount = amount});
}

void RawImage::Draw(Painter& painter) {
    if (texture) painter.Picture(Sprite::Of(texture), GetNode().rect.Local(), {.tint = color});
}

void Panel::Draw(Painter& painter) {
    const Area area = GetNode().rect.Local();
    // The plain case is decided by `style` itself, before ShownStyle is asked, and `grey` has no
    // effect on it.
    if (style == "plain")
        painter.Fill(area, color);
    else
        painter.Box(ShownStyle(*this), area, {.tint = color, .grey = grey});
}

}  // namespace engine
