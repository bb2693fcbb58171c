#pragma once
#include "engine/motion/tween.h"
#include "engine/view/scroll_view.h"

namespace account {

/// Lets a carousel come to rest with one of its items in the middle, whichever way it was moved. Lies beside its scroll
/// view.
class SignupAvatarScrollSnap final : public engine::Component {
public:
    static const engine::TypeOf<SignupAvatarScrollSnap> type;
    double snapDuration = 0.18, wheelSettleDelay = 0.1;

    /// `selected` is called with each new item in the middle.
    void Configure(std::vector<engine::Ref<engine::Node>> entries, engine::Callback<void(int)> selected);
    void Focus(int index, bool animate);
    int Closest() const;  // -1 without items

    void OnCreate() override;
    void OnDisable() override;
    void AfterFrame(double) override;

private:
    void NotifyClosest();
    void OnScrolled();
    double ScrollPositionOf(int index) const;
    engine::ScrollView& Scroll() const { return *GetNode().Find<engine::ScrollView>(); }

    std::vector<engine::Ref<engine::Node>> items_;
    engine::Callback<void(int)> onCentered_;
    engine::Tween snap_;
    int centered_ = -1, deferredFocus_ = -1;  // deferred until there is a layout
    bool layoutReady_ = false;
    std::optional<double> scrolledAt_;  // moved by something else than a finger or a snap: it has to settle
};

}  // namespace account
