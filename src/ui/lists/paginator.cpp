/*
 * Asks for the next page when the scroll view is near its edge. Execute checks distance, key, gate
 * and arming in that order and then starts Load, which keeps loading_ and lastKey_ up to date.
 * Reset ends the running load and forgets the key, but leaves the gate's time and the arming as
 * they are.
 */
#include "ui/lists/paginator.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kEdgeTolerance = 0.5;  // an elastic view comes to rest only nearly at its edge

}  // namespace

const TypeOf<Paginator> Paginator::type{
    "Features.Lists.Paginator",
    {Field("edge", &Paginator::edge), Field("lookAhead", &Paginator::lookAhead),
     Field("gateSeconds", &Paginator::gateSeconds), Field("needsArming", &Paginator::needsArming),
     Field("resetOnEnable", &Paginator::resetOnEnable), Operation("Reset", &Paginator::Reset)}};

ScrollDistance ScrollDistance::Of(const ScrollView& scroll, ListEdge edge) {
    const Node& viewport = scroll.viewport ? *scroll.viewport : scroll.GetNode();
    // Content 3000 high in a viewport of 800 gives 2200; at Vertical() 0.25 the bottom is 550 away
    // and the top 1650. Content that fits gives 0, so both edges count as reached.
    const double range = std::max(0.0, scroll.content->rect.Size().y - viewport.rect.Size().y);
    const double share = edge == ListEdge::Bottom ? scroll.Vertical() : 1 - scroll.Vertical();
    return {.toEdge = share * range, .range = range};
}

void Paginator::OnCreate() {
    scroll_ = GetNode().Find<ScrollView>();
    if (scroll_) scroll_->changed.Add(this, [this](Vec2) { Execute(); });
}

void Paginator::OnEnable() {
    if (resetOnEnable) Reset();
}

void Paginator::Execute() {
    if (!Enabled() || !scroll_ || !nextKey.Alive()) return;
    if (ScrollDistance::Of(*scroll_, edge).toEdge > lookAhead + kEdgeTolerance) return;
    const std::optional<std::string> key = nextKey();
    // The key is asked for first, so that a list with nothing more to load doesn't use up the
    // gate.
    if (!key || !PassGate()) return;
    const bool armed = std::exchange(armed_, true) || !needsArming;
    if (!armed || loading_ || key == lastKey_) return;
    Load(*key, request_).Forget();
}

bool Paginator::PassGate() {
    const double now = Loop::Get().real.now;
    if (gateSeconds > 0 && lastAccepted_ && now - *lastAccepted_ <= gateSeconds) return false;
    lastAccepted_ = now;
    return true;
}

Task<> Paginator::Load(std::string key, Lifetime& request) {
    // Taken before the callback runs, so that a Reset during the load shows afterwards; loading_
    // and lastKey_ may then belong to a newer load.
    const LifeMark thisRequest = request.Life();
    loading_ = true;
    lastKey_ = key;
    bool loaded = false;
    try {
        auto page = loadPage(key);
        if (!thisRequest.Alive()) page.Stop();
        page.StopWith(request);
        loaded = co_await page;
    } catch (...) {
        LogException("loading a page");
    }
    if (!thisRequest.Alive()) co_return;  // the callback itself called Reset
    loading_ = false;
    // Otherwise Execute would refuse the same key as already loaded.
    if (!loaded) lastKey_.reset();
}

void Paginator::Reset() {
    request_.End();
    loading_ = false;
    lastKey_.reset();
}

}  // namespace ui
