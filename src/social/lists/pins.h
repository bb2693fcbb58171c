#pragma once
#include "foundation/data/data_manager.h"
#include "ui/toasts/toasts.h"

namespace social {

/// Pins or unpins an id in the stored list `Pins`. At the limit it only shows a toast.
template <class Pins> struct PinToggle {
    /// A pin of what is no longer `listed` can't be removed by hand, so it is dropped and doesn't use up the limit.
    static void Operation(int id, const std::vector<int>& listed, int maximumPinned) {
        std::vector<int> pinned = foundation::Data<Pins>();
        std::erase_if(pinned, [&](int each) { return std::ranges::count(listed, each) == 0; });
        if (std::erase(pinned, id) == 0) {
            if (std::ssize(pinned) >= maximumPinned) return ui::Toast(ui::ToastKey::PinLimitReached);
            pinned.push_back(id);
        }
        foundation::ReplaceData<Pins>(pinned);
    }
};

using MenuItemBtn_PinUnpinService = PinToggle<foundation::PinnedPlayer>;
using MenuItemBtn_PinUnpinChatRoomService = PinToggle<foundation::PinnedChatRoom>;

}  // namespace social
