/*
 * Lists popups by owner and closes them together, emptying the list first so that closing popups
 * can't disturb the loop.
 */
#include "ui/popups/belongings.h"

namespace ui {

void Belongings::Add(const std::string& owner, foundation::Page& popup) {
    engine::AddPruned(popups_[owner], engine::Ref<foundation::Page>(&popup), [](auto& open) { return bool(open); });
}

void Belongings::Close(const std::string& owner) {
    for (auto& popup : std::exchange(popups_[owner], {}))
        if (popup) popup->Close();
}

}  // namespace ui
