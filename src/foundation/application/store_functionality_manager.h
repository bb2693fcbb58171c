#pragma once
#include "engine/kernel/record.h"
#include "foundation/application/application_meta_data_container.h"

namespace foundation {

/// How configuration/stores.json and the server's configuration call the store: "bazaar"; "default" for one that has no
/// pages.
std::string GetStoreKey(MarketType marketType);

/// Opens pages of an app store in its own app, or on the web where that is missing. What a store lacks does nothing.
class StoreFunctionalityManager {
public:
    explicit StoreFunctionalityManager(MarketType store) : StoreFunctionalityManager(GetStoreKey(store)) {}
    void SetGameURL(std::string url) { gameURL = std::move(url); }
    const std::string& GameURL() const { return gameURL; }
    void SetDeveloperId(std::string id) { developerId = std::move(id); }

    void RequestRating() const { RequestRatingFor(gameURL); }
    void RequestVisitDeveloperPage() const { RequestVisitDeveloperPage(developerId); }
    void RequestVisitPageFor(const std::string& url) const;
    const std::string& StoreName() const { return name_; }
    void RequestRatingFor(const std::string& packageName) const { Open(rating_, packageName); }
    void RequestVisitPage(const std::string& link) const;  // with the GameURL behind it; empty: the game's page
    void RequestVisitDeveloperPage(const std::string& devId) const { Open(developer_, devId); }

    /// In the links {0} stands for the game or the developer.
    struct Page {
        std::string app, action = "android.intent.action.VIEW", link;  // for the store's app
        std::string web;
        FIELDS(app, action, link, web)
    };
    FIELDS(name_, page_, rating_, developer_)

protected:
    explicit StoreFunctionalityManager(const std::string& storeKey);
    const Page& GamePage() const { return page_; }

private:
    static void Open(const Page& page, const std::string& id);
    std::string name_;
    std::string gameURL;  // how the store knows the game, if not by its package name
    std::string developerId;
    Page page_, rating_, developer_;
};

/// The store of iPhones. No market type leads to it.
class AppStoreFunctionalityManager final : public StoreFunctionalityManager {
public:
    explicit AppStoreFunctionalityManager(std::string developerId);
    /// With an app's id behind it, this is the app's page.
    std::string StoreBaseURL() const;
    /// The store doesn't tell; this always throws.
    std::string LastAvailableApplicationVersion() const { throw std::logic_error("not implemented"); }
};

}  // namespace foundation
