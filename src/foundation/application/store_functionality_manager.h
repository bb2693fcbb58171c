#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/application_meta_data.h"

namespace foundation {

/// How configuration/stores.json and the server's configuration call the store: "bazaar"; "default" for one that has no
/// pages.
std::string GetStoreKey(MarketType marketType);

/// Opens pages of an app store in its own app, or on the web where that is missing. What a store lacks does nothing.
class StoreFunctionalityManager {
public:
    explicit StoreFunctionalityManager(MarketType store);
    const std::string& StoreName() const { return name_; }
    void RequestRatingFor(const std::string& packageName) const { Open(rating_, packageName); }
    void RequestVisitPage(const std::string& link) const;  // an address; empty: the game's page
    void RequestVisitDeveloperPage(const std::string& devId) const { Open(developer_, devId); }

    /// In the links {0} stands for the game or the developer.
    struct Page {
        std::string app, action = "android.intent.action.VIEW", link;  // for the store's app
        std::string web;
        FIELDS(app, action, link, web)
    };
    FIELDS(name_, page_, rating_, developer_)

private:
    static void Open(const Page& page, const std::string& id);
    std::string name_;
    Page page_, rating_, developer_;
};

}  // namespace foundation
