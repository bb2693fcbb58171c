#pragma once
#include "engine/kernel/task.h"

namespace ui {

/// Lets a popup be awaited for what the player chose:
///
///     class Popup_Rate final : public BasePopup, public Answers<int> { ... Give(stars); Close(); ... };
///     if (int stars = co_await Popups().OpenPopup<Popup_Rate>()->Answer()) Send(stars);
///
/// A popup that ends without an answer gives T(), such as 0 or false.
template <class T> class Answers {
public:
    engine::Task<T> Answer() const { return answer_.Result(); }

protected:
    ~Answers() { Give(T()); }
    void Give(T answer) const { answer_.Set(std::move(answer)); }  // only the first one counts

private:
    engine::Completion<T> answer_;
};

}  // namespace ui
