#pragma once
#include "supporter/model/support_banner_model.h"

/// The half-finished banners on this device, one for each support. They end with the account.
namespace supporter::SupportBannerDraftHandler {

/// None when what is stored can't be read.
Banners LoadCachedSupportBannerModels();
BannerPtr RetrieveSupportBannerFromCache(int supportId);
void CacheSupportBannerData(const BannerPtr& draft);
void RemoveSupportBannerFromCache(int supportId);

}  // namespace supporter::SupportBannerDraftHandler
