#pragma once
#include "foundation/services/state_service.h"

namespace foundation {

/// The back key closes what is on top, also where that is no popup: a panel, a picker, a menu, an overlay. Whoever has
/// one says so once, and answers whether there was something to close:
///
///     CloseOnBack(this, [this] { return picker->IsOpen() && picker->Close(); });
///
/// The newest is asked first; popups come before all of them, and the page after them.
class BackKey final : public StateService<BackKey> {
public:
    /// What lies even over popups.
    enum class Layer { Screen, OverPopups };
    void Add(Layer layer, engine::Callback<bool()> close);
    /// Asks one layer. Gives whether somebody had something to close.
    bool Press(Layer layer);
    /// Of the last press.
    bool WasUsed() const { return wasUsed_; }

private:
    std::map<Layer, std::vector<engine::Callback<bool()>>> owners_;
    bool wasUsed_ = false;
};

template <class O, class F> void CloseOnBack(O* owner, F close, BackKey::Layer layer = BackKey::Layer::Screen) {
    BackKey::Get().Add(layer, {owner, std::move(close)});
}

}  // namespace foundation
