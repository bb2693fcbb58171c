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
    Scroll().dragBegan.Add(this, [this] {
        snap_.Kill();
        scrolledAt_.reset();
    });
    Scroll().dragEnded.Add(this, [this] {
        NotifyClosest();
        Focus(Closest(), true);
    });
}

void SignupAvatarScrollSnap::Configure(std::vector<Ref<Node>> entries, Callback<void(int)> selected) {
    snap_.Kill();
    items_ = std::move(entries);
    onCentered_ = std::move(selected);
    centered_ = -1;
    deferredFocus_ = -1;
    layoutReady_ = false;
    scrolledAt_.reset();
}

void SignupAvatarScrollSnap::OnDisable() {
    snap_.Kill();
    scrolledAt_.reset();
}

/// Where the view has to stand, from 0 to 1, so that the item is in its middle.
double SignupAvatarScrollSnap::ScrollPositionOf(int index) const {
    const double view = GetNode().rect.Size().x;
    const double all = Scroll().content->rect.Size().x;
    const Node& item = *items_[std::size_t(index)];
    const double middle = item.rect.LocalPosition().x + item.rect.Local().Center().x - Scroll().content->rect.Local().x;
    return all > view ? std::clamp((middle - view / 2) / (all - view), 0.0, 1.0) : 0;
}

void SignupAvatarScrollSnap::Focus(int index, bool animate) {
    if (index < 0 || index >= int(items_.size())) return;
    if (!layoutReady_) {
        deferredFocus_ = index;
        return;
    }
    snap_.Kill();
    Scroll().Stop();
    Layout::Update();
    scrolledAt_.reset();
    const Vec2 place{ScrollPositionOf(index), 0};
    if (animate) {
        snap_ = Tween::Scroll(Scroll(), place, snapDuration).SetEase(Ease::OutCubic).SetRealTime();
        snap_.OnComplete(this, [this] { NotifyClosest(); });
    } else {
        Scroll().SetNormalized(place);
        NotifyClosest();
    }
}

int SignupAvatarScrollSnap::Closest() const {
    int closest = -1;
    double least = 0;
    const double middle = GetNode().rect.Local().Center().x;
    for (std::size_t i = 0; i < items_.size(); ++i) {
        const double off = std::abs(GetNode().rect.FromWorld(items_[i]->rect.WorldBounds().Center()).x - middle);
        if (closest < 0 || off < least - 1e-6) {
            closest = int(i);
            least = off;
        }
    }
    return closest;
}

void SignupAvatarScrollSnap::NotifyClosest() {
    const int closest = layoutReady_ ? Closest() : -1;
    if (closest >= 0 && std::exchange(centered_, closest) != closest) onCentered_(closest);
}

void SignupAvatarScrollSnap::OnScrolled() {
    NotifyClosest();
    if (layoutReady_ && !Scroll().Dragging() && !snap_.Running()) scrolledAt_ = Loop::Get().real.now;
}

void SignupAvatarScrollSnap::AfterFrame(double) {
    if (deferredFocus_ >= 0) {
        layoutReady_ = true;
        Focus(std::exchange(deferredFocus_, -1), false);
    }
    if (scrolledAt_ && Loop::Get().real.now - *scrolledAt_ >= wheelSettleDelay) Focus(Closest(), true);
}

}  // namespace account
