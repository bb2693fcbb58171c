/*
 * Moves chairs and table items between their place at the table, end_, and a hidden place at end_
 * + start. OnCreate must run first, because it reads end_ from the layout. Each animation begins
 * with StopTweens, so a new one takes over from where the last one stood. Hiding a table item
 * picks a manner and keeps it in itemChange, which all items share, and ShowWithAnimation reads it
 * to bring the next item in the same way.
 */
#include "match/seats/widgets/item_views.h"

#include "engine/motion/tween.h"
#include "foundation/util/utility.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/texts/locale_provider.h"
#include "match/roles/prompts/table_notice.h"

using namespace engine;

namespace match {
namespace {

// HideWithAnimation casts a random index below 3 to this type, so a new manner also needs that 3
// raised.
enum class TableItemAnimationType { SlideAndFade, Fade, Scale };

/// How items have gone last, and will come back.
struct {
    // Until an item has been hidden, items slide in.
    TableItemAnimationType manner = TableItemAnimationType::SlideAndFade;
    // Lies before any game time, so the first hide draws a manner.
    double drawnAt = -1;
} itemChange;

bool TableItemsAreDisabled() { return LocaleProvider::IsForeignLanguage(); }

}  // namespace

const TypeOf<SlidingItemView> SlidingItemView::type{
    "Vorn.SlidingItemView",
    {Base<VornView>(), Field("item", &SlidingItemView::item), Field("start", &SlidingItemView::start),
     Field("animationDuration", &SlidingItemView::animationDuration)}};
const TypeOf<DecorativeChairView> DecorativeChairView::type{"Vorn.DecorativeChairView", {Base<SlidingItemView>()}};
const TypeOf<TableItemView> TableItemView::type{"Vorn.TableItemView", {Base<SlidingItemView>()}};

void SlidingItemView::OnCreate() {
    // Has to be read before ResetView moves the node away. With a place of (10, 20) and a start of
    // (0, -50), the item then waits at (10, -30).
    end_ = item->GetNode().rect.position;
    ResetView();
}

void SlidingItemView::ResetView() {
    Node& node = StopTweens();
    node.SetActive(false);
    node.rect.position = end_ + start;
    node.rect.scale = {1, 1};
    item->render_alpha = 0;
}

// Two targets are needed: fades run on the image, moves and scales on its node.
Node& SlidingItemView::StopTweens() {
    Tween::Kill(*item);
    Tween::Kill(item->GetNode());
    return item->GetNode();
}

Task<> SlidingItemView::SlideIn() {
    Node& node = StopTweens();
    node.SetActive(true);
    // A hide by Scale leaves the node at 0, where a slide would not be seen.
    node.rect.scale = {1, 1};
    Tween::FadeRender(*item, 1, animationDuration);
    return Tween::Move(node, end_, animationDuration).Finished();
}

Task<> DecorativeChairView::HideWithAnimation() {
    // The chair does not fade on its way out; ResetView makes it transparent and inactive when it
    // arrives.
    return Tween::Move(StopTweens(), end_ + start, animationDuration)
        .SetEase(Ease::InOutCubic)
        .OnComplete(this, [this] { ResetView(); })
        .Finished();
}

void TableItemView::OnFrame(double seconds) {
    constexpr double kFade = 0.2;
    const auto* screen = GetNode().FindAbove<MatchScreen>();
    const bool covered = screen && screen->table->FindBelow<TableNoticeView>();
    auto& group = *GetNode().Find<CanvasGroup>();
    // Works on the group's alpha, not on the item's render_alpha, so it does not disturb the show
    // and hide tweens. A full fade takes 0.2 seconds: a frame of 0.05 takes a covered item from 1
    // to 0.75. Without a MatchScreen above, the item counts as uncovered.
    group.alpha = std::clamp(group.alpha + (covered ? -seconds : seconds) / kFade, 0.0, 1.0);
}

void TableItemView::SetItem(const Sprite& picture) {
    if (!TableItemsAreDisabled()) item->sprite = picture;
}

Task<> TableItemView::LoadItem(std::string url) {
    // If A is asked for and then B, A holds 1 while loads_ is 2, so A is dropped even if it
    // arrives last. An empty picture leaves the old item in place. The url is taken by value so
    // that it outlives the wait.
    const int load = ++loads_;
    const Sprite picture = co_await Cosmetics::TableItem(url);
    if (picture && load == loads_) SetItem(picture);
}

Task<> TableItemView::ShowWithAnimationForFirstTime() {
    if (TableItemsAreDisabled())
        ResetView();
    else
        co_await SlideIn();
}

Task<> TableItemView::ShowWithAnimation() {
    using enum TableItemAnimationType;
    if (TableItemsAreDisabled() || itemChange.manner == SlideAndFade) return ShowWithAnimationForFirstTime();
    Node& node = StopTweens();
    node.SetActive(true);
    // Fade and Scale play at the table itself, and ResetView may have left the node at its hidden
    // place.
    node.rect.position = end_;
    if (itemChange.manner == Scale) {
        // ResetView leaves the item transparent, and this manner has no fade to bring it back.
        item->render_alpha = 1;
        return Tween::Scale(node, {1, 1}, animationDuration).SetEase(Ease::OutBack).Finished();
    }
    node.rect.scale = {1, 1};
    return Tween::FadeRender(*item, 1, animationDuration).Finished();
}

Task<> TableItemView::HideWithAnimation() {
    using enum TableItemAnimationType;
    Node& node = StopTweens();
    const double now = Loop::Get().game.now;
    // Items hidden in the same frame read the same game time, so the first one draws and the rest
    // follow it.
    if (itemChange.drawnAt != now) itemChange = {TableItemAnimationType(foundation::Utility::GetRandomIndex(3)), now};
    // The move only accompanies the fade below, which lasts equally long and decides when the hide
    // is finished.
    if (itemChange.manner == SlideAndFade) Tween::Move(node, end_ + start, animationDuration).SetEase(Ease::InOutCubic);
    Tween going = itemChange.manner == Scale ? Tween::Scale(node, {0, 0}, animationDuration).SetEase(Ease::InBack)
                                             : Tween::FadeRender(*item, 0, animationDuration);
    // Switches the node off without ResetView, so the scale or alpha of 0 stays as the starting
    // point of the next show.
    return going.OnComplete(this, [this] { item->GetNode().SetActive(false); }).Finished();
}

}  // namespace match
