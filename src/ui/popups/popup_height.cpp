#include "ui/popups/popup_height.h"

#include "engine/view/graphics.h"
#include "engine/view/scroll_view.h"
#include "engine/view/stage.h"

using namespace engine;

namespace ui {

const TypeOf<PopupHeight> PopupHeight::type{"Features.Popups.PopupHeight",
                                            {Field("body", &PopupHeight::body), Field("margin", &PopupHeight::margin)}};

void PopupHeight::Measure() {
    if (window_) window_->preferred.y = Layout::WishesOf(*body).preferred.y;
    const double wanted = Parts(GetNode()).layout->Wishes().preferred.y;
    const double room = GetNode().Parent()->rect.Size().y - 2 * margin;
    preferred.y = room > 0 ? std::min(wanted, room) : wanted;
}

void PopupHeight::OnResize() {
    constexpr double kRoundingError = 1;
    Node& panel = GetNode();
    if (window_ || !body || Parts(panel).layout->Wishes().preferred.y <= panel.rect.Size().y + kRoundingError) return;
    Node& window = panel.AddChild("Scroll");
    window.SetIndex(body->Index());
    window.rect.SetSize(body->rect.Size());
    window.Add<TouchArea>();
    window.Add<Mask>();
    window_ = &window.Add<LayoutElement>();
    window_->min.y = 0;

    body->MoveTo(window);
    body->rect.anchorMin = {0, 1};
    body->rect.anchorMax = {1, 1};
    body->rect.pivot = {0.5, 1};
    body->rect.position = body->rect.sizeDelta = {};
    body->Add<SizeFitter>().height = SizeFitter::Fit::Preferred;
    window.Add<ScrollView>().content = body;
}

}  // namespace ui
