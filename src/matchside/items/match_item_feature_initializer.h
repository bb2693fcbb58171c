#pragma once

namespace matchside {

/// Installs the items' services and their start-up task. The wallet must be installed.
struct MatchItemFeatureInitializer {
    static void Install();
};

/// The same for a match that is tried without a server: it has fixed items, and uses are only logged.
struct MockedMatchItemFeature {
    static void Install();
};

/// Fills the data store for such a match: a player, a match id, stickers and sponsors.
struct MockedDataManagerService {
    static void Preload();
};

}  // namespace matchside
