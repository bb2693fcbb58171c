#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"

namespace shop::payment {

/// An interrupted purchase was completed, and the screen that began it never heard of it. Raised once the home page is
/// up and no purchase runs, for whoever shows what can be bought only once: a popup that sells such things closes. The
/// wallet is refreshed already.
struct LatePurchaseDelivered : foundation::GameEvent {};

/// Waits for that moment, unless the account ends before.
engine::Task<> RaiseLatePurchaseDelivered(engine::Lifetime& account);

}  // namespace shop::payment
