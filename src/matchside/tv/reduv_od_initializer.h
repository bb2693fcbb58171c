#pragma once
#include "foundation/services/service_locator.h"

namespace matchside {

class ReduvOdPresenter;

/// Sets the live-match list up whenever the home scene loads, and reopens it for a player who comes back from watching.
class ReduvOdInitializer final : public engine::Object, public foundation::Service {
public:
    ReduvOdInitializer();
    ~ReduvOdInitializer() override;

private:
    void SetUp();
    engine::Task<> ReopenAfterWatching();

    engine::Own<ReduvOdPresenter> presenter_;
};

}  // namespace matchside
