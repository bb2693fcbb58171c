#pragma once
#include "engine/kernel/node.h"

namespace ui {

/// Base of views that wait, or that fill a long list in batches so that no frame takes long.
class BaseView : public engine::Component {
public:
    static const engine::TypeOf<BaseView> type;
    void Wait(float time, engine::Callback<void()> doneAction);
    void WaitFrame(engine::Callback<void()> doneAction, int frameNumber);  // at once for 0 frames
    void WaitUntill(engine::Callback<bool()> predicate, engine::Callback<void()> doneAction);

    /// Calls the action for the first element now, and for `partion` more in each frame; from the last element down
    /// if not ascending. The list is shared: elements added meanwhile are handed over too, removed ones are skipped.
    template <class T>
    void LazyLoadList(std::shared_ptr<const std::vector<T>> list, engine::Callback<void(const T&)> action, int partion,
                      bool ascending = true) {
        const auto count = [list] { return int(list->size()); };
        const auto handOver = [list, action](int index) {
            const T element = (*list)[std::size_t(index)];  // a copy, because the action may change the list
            action(element);
        };
        LazyLoad({this, count}, {this, handOver}, partion, ascending);
    }

    /// The same for a list that doesn't change.
    template <class T>
    void LazyLoadList(std::vector<T> list, engine::Callback<void(const T&)> action, int partion,
                      bool ascending = true) {
        LazyLoadList<T>(std::make_shared<const std::vector<T>>(std::move(list)), std::move(action), partion, ascending);
    }

private:
    void LazyLoad(engine::Callback<int()> count, engine::Callback<void(int)> handOver, int batchSize, bool ascending);
};

}  // namespace ui
