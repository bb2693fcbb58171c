#pragma once
#include "engine/view/graphics.h"
#include "inventory/screen/model/expiration.h"

namespace inventory {

/// The server's pictures for a loan's timer; either may be missing.
struct TimerVisual {
    engine::Sprite Banner;
    engine::Sprite Icon;
};

/// Calls back once a second until a moment of the server's clock. The first call comes within Start.
class CountdownTimer final : public engine::Object {
public:
    using Tick = engine::Callback<void(foundation::TimeSpan remaining)>;
    void Start(foundation::DateTime endTime, Tick onTick, engine::Callback<void()> onExpired);
    void Stop() { running_.End(); }

private:
    engine::Lifetime running_{this};
};

/// Shows how long a loan has left, and hides its item when the time is over.
class ItemCountdownView final : public engine::Component {
public:
    static const engine::TypeOf<ItemCountdownView> type;

    /// Shows nothing for an item that is no loan.
    void Begin(const ItemExpiry& expiry, const TimerVisual& timer = {});
    void StopCountdown() { timer_->Stop(); }
    /// A selected item hides its countdown.
    void SetSelected(bool isSelected) { SetVisible(isActive_ && !isSelected); }
    /// "2:03:04:05", or "03:04:05" on the last day.
    static std::string Format(foundation::TimeSpan remaining);

    // All optional.
    engine::Ref<engine::Node> visibilityRoot;
    engine::Ref<engine::Label> label;
    engine::Ref<engine::Image> bannerImage;
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Node> itemRoot;

private:
    void SetText(foundation::TimeSpan remaining);
    void SetVisible(bool isVisible);
    void OnCountdownExpired();
    void OnRetire() override { timer_->Retire(); }

    engine::Own<CountdownTimer> timer_ = engine::Make<CountdownTimer>();
    bool isActive_ = false;
};

}  // namespace inventory
