#include "ui/lists/base_view.h"

#include "engine/kernel/type.h"

using namespace engine;

namespace ui {

const TypeOf<BaseView> BaseView::type{"Features.Core.View.BaseView", {}};

namespace {

Task<> After(double seconds, Callback<void()> call) {
    co_await Seconds(seconds);
    call();
}

Task<> AfterFrames(int frames, Callback<void()> call) {
    while (frames-- > 0)
        co_await EndOfFrame();
    call();
}

Task<> Once(Callback<bool()> ready, Callback<void()> call) {
    co_await Until(std::move(ready));
    call();
}

Task<> HandOver(Callback<int()> count, Callback<void(int)> hand_over, int portion, bool ascending) {
    for (int i = ascending ? 0 : count() - 1; ascending ? i < count() : i >= 0; i += ascending ? 1 : -1) {
        hand_over(i);
        if (i % std::max(portion, 1) == 0) co_await EndOfFrame();
    }
}

}  // namespace

void BaseView::Wait(float time, Callback<void()> doneAction) {
    WhileEnabled(After(time, std::move(doneAction))).Forget();
}
void BaseView::WaitFrame(Callback<void()> doneAction, int frameNumber) {
    WhileEnabled(AfterFrames(frameNumber, std::move(doneAction))).Forget();
}
void BaseView::WaitUntill(Callback<bool()> predicate, Callback<void()> doneAction) {
    WhileEnabled(Once(std::move(predicate), std::move(doneAction))).Forget();
}
void BaseView::LazyLoad(Callback<int()> count, Callback<void(int)> hand_over, int portion, bool ascending) {
    WhileEnabled(HandOver(std::move(count), std::move(hand_over), portion, ascending)).Forget();
}

}  // namespace ui
