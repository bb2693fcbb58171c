#pragma once
#include "engine/motion/skeleton_graphic.h"

namespace match {

/// Gives the figure "card" the picture that it shows when it has turned over.
inline void PutFaceOnCard(engine::SkeletonGraphic& card, const std::shared_ptr<const engine::Texture>& face) {
    auto& figure = *card.Data();
    for (int slot = 0; slot < int(figure.slots.size()); ++slot)
        if (auto* picture = figure.Find(&figure.skins.at(0), slot, "face"))
            card.SetTexture(std::size_t(picture->page), face);
}

}  // namespace match
