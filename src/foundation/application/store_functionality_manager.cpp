#include "foundation/application/store_functionality_manager.h"

#include "engine/device/device.h"
#include "engine/device/texts.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/link_opening.h"

namespace foundation {

std::string GetStoreKey(MarketType marketType) {
    switch (marketType) {
    case MarketType::Bazaar: return "bazaar";
    case MarketType::MYKET: return "myket";
    case MarketType::Website: return "website";
    case MarketType::GooglePlay_VAVUZ: return "googleplay";
    default: return "default";
    }
}

StoreFunctionalityManager::StoreFunctionalityManager(const std::string& storeKey) {
    const engine::Json stores = ConfigurationFile("stores");
    engine::RecordReader reader(stores[storeKey]);
    Fields(reader);
}

void StoreFunctionalityManager::RequestVisitPageFor(const std::string& url) const {
    ApplicationOpenUrlHelper::OpenUrl(url);
}

void StoreFunctionalityManager::RequestVisitPage(const std::string& link) const {
    if (!link.empty()) return RequestVisitPageFor(link + gameURL);
    Open(page_, gameURL.empty() ? ServiceLocator::Find<ApplicationMetaDataContainer>().GetPackageName() : gameURL);
}

void StoreFunctionalityManager::Open(const Page& page, const std::string& id) {
    auto& device = engine::Device::Get();
    if (!page.link.empty() && device.OpenIntent(page.action, engine::Texts::Fill(page.link, {id}), page.app)) return;
    if (!page.web.empty()) device.OpenLink(engine::Texts::Fill(page.web, {id}));
}

AppStoreFunctionalityManager::AppStoreFunctionalityManager(std::string developerId)
    : StoreFunctionalityManager("appstore") {
    SetDeveloperId(std::move(developerId));
    SetGameURL(ConfigurationFile("stores")["appstore"].Get("app_id", ""));
}

std::string AppStoreFunctionalityManager::StoreBaseURL() const { return engine::Texts::Fill(GamePage().web, {""}); }

}  // namespace foundation
