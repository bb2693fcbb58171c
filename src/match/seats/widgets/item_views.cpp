#include "match/seats/widgets/item_views.h"

#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "match/core/texts/locale_provider.h"

using namespace engine;

namespace match {
namespace {

enum class Manner { SlideAndFade, Fade, Scale };
/// In which items have gone last, and will come back.
struct { Manner manner = Manner::SlideAndFade; double at = -1; } last_change;

}  // namespace

const TypeOf<SlidingItemView> SlidingItemView::type{"Vorn.SlidingItemView",
    {Base<VornView>(), Field("item", &SlidingItemView::item), Field("start", &SlidingItemView::start),
     Field("animationDuration", &SlidingItemView::animationDuration)}};
const TypeOf<DecorativeChairView> DecorativeChairView::type{"Vorn.DecorativeChairView", {Base<SlidingItemView>()}};
const TypeOf<TableItemView> TableItemView::type{"Vorn.TableItemView", {Base<SlidingItemView>()}};

void SlidingItemView::OnCreate() {
    end_ = item->GetNode().rect.position;
    ResetView();
}

Task<> SlidingItemView::SlideIn() {
    Node& node = item->GetNode();
    Tween::Kill(node), Tween::Kill(*item);
    node.SetActive(true);
    Tween::FadeRender(*item, 1, animationDuration).SetEase(Ease::Linear);
    return Tween::Move(node, end_, animationDuration).SetEase(Ease::Linear).Finished();
}

void DecorativeChairView::ResetView() {
    Tween::Kill(item->GetNode()), Tween::Kill(*item);
    item->GetNode().rect.position = end_ + start;
    item->render_alpha = 0;
}

void TableItemView::SetItem(const Sprite& picture) {
    if (!LocaleProvider::IsForeignLanguage()) SetPicture(picture);
}

void TableItemView::ResetView() {
    Node& node = item->GetNode();
    Tween::Kill(node), Tween::Kill(*item);
    node.SetActive(false);
    node.rect.position = end_ + start;
    node.rect.scale = {1, 1};
    item->render_alpha = 0;
}

/// False where there are none.
bool TableItemView::Appear() {
    if (LocaleProvider::IsForeignLanguage()) ResetView();
    else item->GetNode().SetActive(true);
    return item->GetNode().ActiveSelf();
}

Task<> TableItemView::ShowWithAnimationForFirstTime() {
    if (Appear()) co_await SlideIn();
}

Task<> TableItemView::ShowWithAnimation() {
    if (!Appear()) co_return;
    Node& node = item->GetNode();
    if (last_change.manner == Manner::SlideAndFade) co_return co_await SlideIn();
    Tween::Kill(node), Tween::Kill(*item);
    node.rect.position = end_;
    if (last_change.manner == Manner::Scale) {
        item->render_alpha = 1;
        co_await Tween::Scale(node, {1, 1}, animationDuration).SetEase(Ease::OutBack).Finished();
    } else {
        node.rect.scale = {1, 1};
        co_await Tween::FadeRender(*item, 1, animationDuration).SetEase(Ease::Linear).Finished();
    }
}

Task<> TableItemView::HideWithAnimation() {
    Node& node = item->GetNode();
    Tween::Kill(node), Tween::Kill(*item);
    const double now = Loop::Get().game.now;
    if (last_change.at != now) last_change = {Manner(foundation::Utility::GetRandomIndex(3)), now};
    Tween going;
    if (last_change.manner == Manner::Scale) going = Tween::Scale(node, {0, 0}, animationDuration).SetEase(Ease::InBack);
    else going = Tween::FadeRender(*item, 0, animationDuration).SetEase(Ease::Linear);
    if (last_change.manner == Manner::SlideAndFade) Tween::Move(node, end_ + start, animationDuration).SetEase(Ease::InOutCubic);
    co_await going.Finished();
    if (going.Completed()) node.SetActive(false);
}

}  // namespace match
