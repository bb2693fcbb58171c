#include "growth/install.h"

#include "growth/ads/install_ads.h"
#include "growth/analytics/install_analytics.h"
#include "growth/ecosystem/kethra_main.h"

namespace growth {

void Install() {
    InstallAnalytics();
    InstallAds();
    ecosystem::InstallEcosystem();
}

}  // namespace growth
