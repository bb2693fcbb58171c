#pragma once
#include "foundation/services/state_service.h"
#include "ui/loading/loading_overlay.h"

namespace ui {

/// A `Loading` that its owner alone ends. Others go when the outcome of a call is sought in the background, so that the
/// player can go on meanwhile.
class LastingLoading {
public:
    explicit LastingLoading(const std::string& message) : loading_(message), hold_(Holds::Get().current.lock()) {
        if (!hold_) Holds::Get().current = hold_ = std::make_shared<char>();
    }
    static bool IsShown() { return !Holds::Get().current.expired(); }

private:
    struct Holds final : foundation::StateService<Holds> {
        std::weak_ptr<const void> current;
    };
    Loading loading_;
    std::shared_ptr<const void> hold_;
};

}  // namespace ui
