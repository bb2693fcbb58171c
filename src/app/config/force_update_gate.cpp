#include "app/config/common_config_data_collector.h"
#include "app/config/popup_app_update.h"
#include "foundation/application/store_functionality_manager.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace app {

using namespace foundation;
using PopupTexts = ui::MessagePopupTitleAndContentContainer;

namespace {

/// The server's configuration for one store.
struct StoreLink {
    std::string link, message;
    FIELDS(link, message)
};
struct ForceUpdateConfig {
    std::map<std::string, StoreLink> stores;
    FIELDS(stores)
};
struct MarketVersionConfig {
    bool is_override = false;
    int last_version = 0, minimum_supported_version = 0;
    FIELDS(is_override, last_version, minimum_supported_version)
};
struct OverrideForceUpdateConfig {
    std::map<std::string, MarketVersionConfig> versions;
    FIELDS(versions)
};

/// An empty one when there is none, or none that can be read.
template <class T> T ParseConfig(const std::string& text, const char* name) {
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
    const auto market = ServiceLocator::Find<ApplicationMetaDataContainer>().GetMarketType();
    const int current = ServiceLocator::Find<ApplicationMetaDataContainer>().GetBundleVersion();
    int minimum = Data<ApplicationMinimumSupportedBundleVersion>(), last = Data<ApplicationLastBundleVersion>();
    auto stores =
        ParseConfig<OverrideForceUpdateConfig>(Data<OverrideForceUpdateData>(), "OverrideForceUpdate").versions;
    if (auto& own = stores[GetStoreKey(market)]; own.is_override) {
        minimum = own.minimum_supported_version;
        last = own.last_version;
        LogInfo("[Override] Using override values for " + GetStoreKey(market) + ": min=" + std::to_string(minimum) +
                ", last=" + std::to_string(last));
    }
    const bool forced = current < minimum;
    if (!forced && current >= last) co_return;

    const auto page =
        ParseConfig<ForceUpdateConfig>(Data<ForceUpdateLink>(), "ForceUpdate").stores[GetStoreKey(market)];
    ui::DialogDto question{.Title = PopupTexts::title_HaveNewUpdate,
                           .Content = PopupTexts::message_HaveNewUpdate,
                           .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_HaveNewUpdate,
                           .CancelButtonTitle = PopupTexts::cancelButtonTitle_HaveNewUpdate,
                           .MustDisableBackgroundButton = true};
    if (forced) {
        question.Title = PopupTexts::title_ForceUpdate;
        question.Content =
            page.link.empty() || page.message.empty() ? std::string(PopupTexts::message_ForceUpdate) : page.message;
        question.ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ForceUpdate;
    }
    auto visitStore = [market, link = page.link] { StoreFunctionalityManager(market).RequestVisitPage(link); };

    if (auto own = current_ ? current_->UpdatePopup : AppUpdatePopupConfig();
        !own.Title.empty() || !own.Content.empty()) {
        if (forced) {
            own.Title = question.Title;
            own.Content = question.Content + "\n\n" + own.Content;
        }
        engine::Completion<> later;
        auto passed = later.Result();
        Popups().OpenPopup<Popup_AppUpdate>()->Setup(own, question.Title, question.Content, forced, {this, visitStore},
                                                     {this, [later = std::exchange(later, {})] { later.Set(); }});
        co_return co_await passed;
    }
    auto ask = [&] {
        engine::Completion<bool> update;
        ui::DialogDto dialog = question;
        dialog.ConfirmButtonAction = {this, [update] { update.Set(true); }};
        if (!forced) dialog.CancelButtonAction = {this, [update] { update.Set(false); }};
        auto& popup = ui::Popup_Message::Show(dialog);
        popup.WithDetails(PopupTexts::detailsHeader_ChangeLog, FlagsHolder::Get().UpdatePopupContent)
            .DisableBackButton();
        return update.Result();
    };
    while (co_await ask())
        visitStore();
}

}  // namespace app
