#pragma once

namespace inventory {

/// Installs the wallet, its refresh and presentation, and the asset inventory. The features that build on them are
/// installed later, so they need no signal.
struct WalletFeatureInitializer {
    static void Install();
};

/// The same for screens that are tried without a server: the wallet is filled, until a refresh replaces it.
struct MockedWalletFeatureInitializer {
    static void Install();
};

}  // namespace inventory
