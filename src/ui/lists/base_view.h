#pragma once
#include "engine/kernel/node.h"

namespace ui {

/// Base of scene views that wait, and that fill long lists bit by bit so that no frame gets long.
class BaseView : public engine::Component {
public:
    static const engine::TypeOf<BaseView> type;
    void Wait(float time, engine::Callback<void()> doneAction);
    void WaitFrame(engine::Callback<void()> doneAction, int frameNumber);  // at once for none
    void WaitUntill(engine::Callback<bool()> predicate, engine::Callback<void()> doneAction);

    /// Hands over the first element now and `partion` more with each frame; from the last one down if not ascending.
    /// What is added to the list meanwhile is handed over too. The list is a member of this view.
    template <class T>
    void LazyLoadList(const std::vector<T>& list, engine::Callback<void(const T&)> action, int partion,
                      bool ascending = true) {
        LazyLoad({this, [&list] { return int(list.size()); }},
                 {this, [&list, action](int index) { action(list[std::size_t(index)]); }}, partion, ascending);
    }

private:
    void LazyLoad(engine::Callback<int()> count, engine::Callback<void(int)> hand_over, int portion, bool ascending);
};

}  // namespace ui
