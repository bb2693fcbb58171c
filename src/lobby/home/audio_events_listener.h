#pragma once
#include "foundation/services/service_locator.h"

namespace lobby {

/// Switches the music: that of the home page, that of the search for a client-hosted match, none after a sign-out.
class AudioEventsListener final : public engine::Object, public foundation::Service {
public:
    AudioEventsListener();
};

}  // namespace lobby
