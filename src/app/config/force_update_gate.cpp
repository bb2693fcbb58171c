#include "app/config/common_config_data_collector.h"
#include "engine/device/texts.h"
#include "foundation/application/store_functionality_manager.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace app {

using namespace foundation;
using Texts = ui::MessagePopupTitleAndContentContainer;

namespace {

/// What the server's configuration has for single stores.
struct StoreLink {
    std::string link, message;
    template <class V> void Fields(V& v) { v("link", link), v("message", message); }
};
struct ForceUpdateConfig {
    std::map<std::string, StoreLink> stores;
    template <class V> void Fields(V& v) { v("stores", stores); }
};
struct MarketVersionConfig {
    bool is_override = false;
    int last_version = 0, minimum_supported_version = 0;
    template <class V> void Fields(V& v) { v("is_override", is_override), v("last_version", last_version), v("minimum_supported_version", minimum_supported_version); }
};
struct OverrideForceUpdateConfig {
    std::map<std::string, MarketVersionConfig> versions;
    template <class V> void Fields(V& v) { v("versions", versions); }
};

/// An empty one when there is none, or none that can be read.
template <class T> T Read(const std::string& text, const char* name) {
    const auto json = engine::Json::TryParse(text);
    if (!json || !json->IsMap()) return {};
    try {
        return engine::FromJson<T>(*json);
    } catch (const engine::JsonError& error) {
        LogWarning("Failed to parse " + std::string(name) + " config: " + error.what());
        return {};
    }
}

}  // namespace

/// Whoever comes back from the store without the new build finds the same question.
engine::Task<> CommonConfigDataCollector::HandleForceUpdateIfItsNeccessary() {
    const auto& build = ServiceLocator::Find<ApplicationMetaDataContainer>();
    const std::string store = GetStoreKey(build.GetMarketType());
    const int current = build.GetBundleVersion();
    int minimum = Data<ApplicationMinimumSupportedBundleVersion>(), last = Data<ApplicationLastBundleVersion>();
    if (auto own = Read<OverrideForceUpdateConfig>(Data<OverrideForceUpdateData>(), "OverrideForceUpdate").versions[store]; own.is_override)
        minimum = own.minimum_supported_version, last = own.last_version;
    const bool forced = current < minimum;
    auto page = Read<ForceUpdateConfig>(Data<ForceUpdateLink>(), "ForceUpdate").stores[store];

    while (forced || current < last) {
        engine::Completion<bool> update;
        ui::DialogDto question{.Title = Texts::title_HaveNewUpdate, .Content = Texts::message_HaveNewUpdate,
            .ConfirmButtonTitle = Texts::confirmButtonTitle_HaveNewUpdate, .CancelButtonTitle = Texts::cancelButtonTitle_HaveNewUpdate,
            .ConfirmButtonAction = {this, [update] { update.Set(true); }}, .CancelButtonAction = {this, [update] { update.Set(false); }},
            .MustDisableBackgroundButton = true};
        if (forced) {
            question.Title = Texts::title_ForceUpdate;
            question.Content = page.link.empty() || page.message.empty() ? std::string(Texts::message_ForceUpdate) : page.message;
            question.ConfirmButtonTitle = Texts::confirmButtonTitle_ForceUpdate;
            question.CancelButtonAction = {};
        }
        ui::Popup_Message::Show(question).WithDetails(Texts::detailsHeader_ChangeLog, FlagsHolder::UpdatePopupContent).DisableBackButton();
        auto answer = update.Result();
        update = {}; question = {};  // a popup that is lost ends the wait
        if (!co_await answer) co_return;
        StoreFunctionalityManager(build.GetMarketType()).RequestVisitPage(page.link);
    }
}

}  // namespace app
