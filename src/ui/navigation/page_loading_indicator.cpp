#include "ui/navigation/page_loading_indicator.h"

#include "engine/kernel/template.h"
#include "engine/view/layout.h"

using namespace engine;

namespace ui {

const TypeOf<PageLoadingIndicator> PageLoadingIndicator::type{"Features.Navigation.PageLoadingIndicator", {}};

PageLoadingIndicator& PageLoadingIndicator::Attach(Node& parent) {
    Node& node = parent.AddChild("PageLoadingIndicator");
    node.SetActive(false);
    node.rect.SetSize({300, 300});
    node.Add<LayoutElement>().ignore = true;
    Templates::Build("Spinner", node).rect.scale = {VisualScale, VisualScale};
    return node.Add<PageLoadingIndicator>();
}

void PageLoadingIndicator::SetVisible(bool visible) {
    if (visible) GetNode().MakeLast();
    GetNode().SetActive(visible);
}

}  // namespace ui
