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

    /// `selected` is told each new item in the middle.
    void Configure(std::vector<engine::Ref<engine::Node>> entries, engine::Callback<void(int)> selected);
    void Focus(int index, bool animate);
    int Closest() const;  // -1 without items

    void OnCreate() override;
    void OnDisable() override;
    void AfterFrame(double) override;

private:
    void NotifyClosest();
    void OnScrolled();
    double PlaceOf(int index) const;
    engine::ScrollView& Scroll() const { return *GetNode().Find<engine::ScrollView>(); }

    std::vector<engine::Ref<engine::Node>> items;
    engine::Callback<void(int)> onCentered;
    engine::Tween snap;
    int centered = -1, deferredFocus = -1;  // deferred until there is a layout
    bool layoutReady = false;
    std::optional<double> scrolledAt;  // moved by something else than a finger or a snap: it has to settle
};

}  // namespace account
