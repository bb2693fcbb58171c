#pragma once
#include "engine/view/graphics.h"
#include "match/core/views/seat_views.h"

namespace match {

/// A picture that slides to its place at the table from `start`, as seen from there, and fades in on its way.
class SlidingItemView : public VornView {
public:
    static const engine::TypeOf<SlidingItemView> type;
    void OnCreate() override;
    void ResetView() override;

protected:
    /// Ends what moves the item, and gives its node.
    engine::Node& StopTweens();
    engine::Task<> SlideIn();
    engine::Ref<engine::Image> item;
    engine::Vec2 start, end_;
    float animationDuration = 2;
};

/// Stands behind its player.
class DecorativeChairView final : public SlidingItemView {
public:
    static const engine::TypeOf<DecorativeChairView> type;
    static constexpr int layer = 0;
    void SetChairs(const engine::Sprite& chair) { item->sprite = chair; }
    engine::Task<> ShowWithAnimation() { return SlideIn(); }
    engine::Task<> HideWithAnimation();
};

/// Lies on the table before its player. Items that are changed at the same time go and come in the same manner, another
/// each time. A restricted build shows none.
class TableItemView final : public SlidingItemView {
public:
    static const engine::TypeOf<TableItemView> type;
    static constexpr int layer = 2;
    void SetItem(const engine::Sprite& picture);
    /// Loads the picture. The item that was asked for last stays, whichever arrives first.
    engine::Task<> LoadItem(std::string url);
    engine::Task<> ShowWithAnimationForFirstTime();
    engine::Task<> ShowWithAnimation();
    engine::Task<> HideWithAnimation();
    /// It fades while a card lies on the table.
    void OnFrame(double seconds) override;

private:
    int loads_ = 0;
};

}  // namespace match
