#pragma once

namespace social::clans {

/// Installs all of the clans that is no screen, whether they are switched on or not. The wallet comes before it.
struct ClanPlusFeatureInitializer {
    static void Install();
};

}  // namespace social::clans
