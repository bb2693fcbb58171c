#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/state_service.h"

namespace inventory {

/// The emotes that can be used in a match. The match items, which lie above the inventory, serve `list`.
struct EmoteCatalogue final : foundation::StateService<EmoteCatalogue> {
    struct Emote {
        std::string name;
        std::string couponCurrency;  // may be empty
    };
    engine::Callback<std::vector<Emote>()> list;
};

}  // namespace inventory
