#include "account/signin/signup_avatar_scroll_snap.h"

#include "engine/view/layout.h"

using namespace engine;

namespace account {

const TypeOf<SignupAvatarScrollSnap> SignupAvatarScrollSnap::type{
    "Features.Authentication.SignupAvatarScrollSnap",
    {Field("snapDuration", &SignupAvatarScrollSnap::snapDuration),
     Field("wheelSettleDelay", &SignupAvatarScrollSnap::wheelSettleDelay)}};

void SignupAvatarScrollSnap::OnCreate() {
    Scroll().changed.Add(this, [this](Vec2) { OnScrolled(); });
    Scroll().drag_began.Add(this, [this] {
        snap.Kill();
        scrolledAt.reset();
    });
    Scroll().drag_ended.Add(this, [this] {
        NotifyClosest();
        Focus(Closest(), true);
    });
}

void SignupAvatarScrollSnap::Configure(std::vector<Ref<Node>> entries, Callback<void(int)> selected) {
    snap.Kill();
    items = std::move(entries);
    onCentered = std::move(selected);
    centered = deferredFocus = -1;
    layoutReady = false;
    scrolledAt.reset();
}

void SignupAvatarScrollSnap::OnDisable() {
    snap.Kill();
    scrolledAt.reset();
}

/// Where the view has to stand, from 0 to 1, so that the item is in its middle.
double SignupAvatarScrollSnap::PlaceOf(int index) const {
    const double view = GetNode().rect.Size().x, all = Scroll().content->rect.Size().x;
    const Node& item = *items[std::size_t(index)];
    const double middle = item.rect.LocalPosition().x + item.rect.Local().Center().x - Scroll().content->rect.Local().x;
    return all > view ? std::clamp((middle - view / 2) / (all - view), 0.0, 1.0) : 0;
}

void SignupAvatarScrollSnap::Focus(int index, bool animate) {
    if (index < 0 || index >= int(items.size())) return;
    if (!layoutReady) {
        deferredFocus = index;
        return;
    }
    snap.Kill();
    Scroll().Stop();
    Layout::Update();
    scrolledAt.reset();
    const Vec2 place{PlaceOf(index), 0};
    if (animate) {
        snap = Tween::Scroll(Scroll(), place, snapDuration).SetEase(Ease::OutCubic).SetRealTime();
        snap.OnComplete(this, [this] { NotifyClosest(); });
    } else {
        Scroll().SetNormalized(place);
        NotifyClosest();
    }
}

int SignupAvatarScrollSnap::Closest() const {
    int closest = -1;
    double least = 0;
    const double middle = GetNode().rect.Local().Center().x;
    for (std::size_t i = 0; i < items.size(); ++i) {
        const double off = std::abs(GetNode().rect.FromWorld(items[i]->rect.WorldBounds().Center()).x - middle);
        if (closest < 0 || off < least - 1e-6) {
            closest = int(i);
            least = off;
        }
    }
    return closest;
}

void SignupAvatarScrollSnap::NotifyClosest() {
    const int closest = layoutReady ? Closest() : -1;
    if (closest >= 0 && std::exchange(centered, closest) != closest) onCentered(closest);
}

void SignupAvatarScrollSnap::OnScrolled() {
    NotifyClosest();
    if (layoutReady && !Scroll().Dragging() && !snap.Running()) scrolledAt = Loop::Get().real.now;
}

void SignupAvatarScrollSnap::AfterFrame(double) {
    if (deferredFocus >= 0) {
        layoutReady = true;
        Focus(std::exchange(deferredFocus, -1), false);
    }
    if (scrolledAt && Loop::Get().real.now - *scrolledAt >= wheelSettleDelay) Focus(Closest(), true);
}

}  // namespace account
