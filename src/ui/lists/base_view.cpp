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

Task<> HandOverInBatches(Callback<int()> count, Callback<void(int)> handOver, int batchSize, bool ascending) {
    int index = ascending ? 0 : count() - 1;
    while (index >= 0 && index < count()) {
        handOver(index);
        if (index % std::max(batchSize, 1) == 0) co_await EndOfFrame();
        index = ascending ? index + 1 : std::min(index, count()) - 1;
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

void BaseView::LazyLoad(Callback<int()> count, Callback<void(int)> handOver, int batchSize, bool ascending) {
    WhileEnabled(HandOverInBatches(std::move(count), std::move(handOver), batchSize, ascending)).Forget();
}

}  // namespace ui
