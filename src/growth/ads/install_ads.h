#pragma once

namespace growth {

void InstallAds();

}  // namespace growth
