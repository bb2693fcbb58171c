/*
 * Rebuilds the layout of a chosen node on request, falling back to the component's own node, so
 * that `Transform` may stay unset in a scene.
 */
#include "inventory/cosmetics/section_container_transform_view.h"

#include "engine/view/layout.h"

using namespace engine;

namespace inventory {

const TypeOf<SectionContainerTransformView> SectionContainerTransformView::type{
    "Infrastructure.ShareModel.SectionContainerTransformView",
    {Optional("Transform", &SectionContainerTransformView::Transform)}};

void SectionContainerTransformView::RebuildContainer() { Layout::Rebuild(Transform ? *Transform : GetNode()); }

}  // namespace inventory
