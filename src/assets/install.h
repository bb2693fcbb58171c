#pragma once

namespace assets {

/// Registers the services of this folder, after those of the network.
void InstallAssets();

}  // namespace assets
