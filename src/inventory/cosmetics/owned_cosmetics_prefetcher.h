#pragma once
#include "foundation/services/service_locator.h"

namespace inventory {

/// Has the player's avatar and stickers downloaded first: when the home screen starts, and after each wallet refresh.
class OwnedCosmeticsPrefetcher final : public engine::Object, public foundation::Service {
public:
    OwnedCosmeticsPrefetcher();

private:
    void Prefetch();
};

}  // namespace inventory
