/*
 * Decides whether the player must, may or needn't update, and asks accordingly.
 * HandleForceUpdateIfItsNeccessary compares the build's version with the limits for its store,
 * builds the question and shows it either in the server's own popup or in a plain message that
 * returns after each visit to the store. Limits and links come from the player's data and the
 * popup from current_, so ProcessCommonData has to run first for a new configuration to count
 * here.
 */
#include "app/config/common_config_data_collector.h"
#include "app/config/popup_app_update.h"
#include "engine/kernel/strings.h"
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
// The keys are what GetStoreKey returns for the build's market.
struct ForceUpdateConfig {
    std::map<std::string, StoreLink> stores;
    FIELDS(stores)
};
// The two versions count just when is_override is true.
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
    // Text that is no JSON object, which includes an empty one, gives the empty result without a
    // log line. An object whose fields don't fit is logged, since that points to a mistake in the
    // configuration.
    const auto json = engine::Json::TryParse(text);
    if (!json || !json->IsMap()) return {};
    try {
        return engine::FromJson<T>(*json);
    } catch (const engine::JsonError& error) {
        LogWarning("Failed to parse {} config: {}", name, error.what());
        return {};
    }
}

using VisitStore = engine::Callback<void()>;

struct SupportedVersions {
    int minimum = 0, last = 0;
};

/// The server may name other versions for one store.
SupportedVersions VersionsFor(const std::string& store) {
    auto stores =
        ParseConfig<OverrideForceUpdateConfig>(Data<OverrideForceUpdateData>(), "OverrideForceUpdate").versions;
    // Looking up a store that isn't listed adds an empty record, whose is_override is false, so
    // the general versions apply. An override replaces both numbers, they aren't mixed with the
    // general ones.
    const MarketVersionConfig own = stores[store];
    if (!own.is_override)
        return {Data<ApplicationMinimumSupportedBundleVersion>(), Data<ApplicationLastBundleVersion>()};
    LogInfo("[Override] Using override values for {}: min={}, last={}", store, own.minimum_supported_version,
            own.last_version);
    return {own.minimum_supported_version, own.last_version};
}

ui::DialogDto QuestionFor(const StoreLink& page, bool isForced) {
    ui::DialogDto question{.Title = PopupTexts::title_HaveNewUpdate,
                           .Content = PopupTexts::message_HaveNewUpdate,
                           .Kind = ui::DialogKind::Notice,
                           .ConfirmButtonTitle = PopupTexts::confirmButtonTitle_HaveNewUpdate,
                           .CancelButtonTitle = PopupTexts::cancelButtonTitle_HaveNewUpdate,
                           .MustDisableBackgroundButton = true};
    if (!isForced) return question;
    question.Title = PopupTexts::title_ForceUpdate;
    // The server's message is used just when a link came with it. With either one empty the
    // built-in text stands in.
    question.Content =
        page.link.empty() || page.message.empty() ? std::string(PopupTexts::message_ForceUpdate) : page.message;
    question.ConfirmButtonTitle = PopupTexts::confirmButtonTitle_ForceUpdate;
    return question;
}

std::string ChangeLogMarkup() {
    const std::string& changes = FlagsHolder::Get().UpdatePopupContent;
    if (engine::IsBlank(changes)) return "";
    return fmt::format("\n\n**{}**\n{}", std::string(PopupTexts::detailsHeader_ChangeLog), changes);
}

/// In the server's words and pictures. Ends when the player puts the update off.
engine::Task<> ShowOffer(engine::Object& owner, AppUpdatePopupConfig offer, ui::DialogDto question, bool isForced,
                         VisitStore visitStore) {
    // A forced update keeps the game's own title and puts its text above the server's. An optional
    // one shows the server's words and borrows the game's text just when the content is blank.
    if (isForced) {
        offer.Title = question.Title;
        offer.Content = question.Content + "\n\n" + offer.Content;
    } else if (engine::IsBlank(offer.Content)) {
        offer.Content = question.Content;
    }
    offer.Content += ChangeLogMarkup();
    engine::Completion<> later;
    // Taken before later is moved into the callback below, after which the local one can't be used
    // for waiting.
    auto passed = later.Result();
    Popups().OpenPopup<Popup_AppUpdate>()->Setup(offer, question.Title, question.Content, isForced, visitStore,
                                                 {&owner, [later = std::exchange(later, {})] { later.Set(); }});
    co_await passed;
}

engine::Task<bool> Ask(engine::Object& owner, ui::DialogDto question, bool isForced) {
    // Both buttons hold a copy of this completion, and the caller waits for its result after this
    // function has returned.
    const engine::Completion<bool> wantsUpdate;
    question.ConfirmButtonAction = {&owner, [wantsUpdate] { wantsUpdate.Set(true); }};
    // A forced question gets no cancel action, so true is the one answer it can give.
    if (!isForced) question.CancelButtonAction = {&owner, [wantsUpdate] { wantsUpdate.Set(false); }};
    ui::Popup_Message::Show(question)
        .WithDetails(PopupTexts::detailsHeader_ChangeLog, FlagsHolder::Get().UpdatePopupContent)
        .DisableBackButton();
    return wantsUpdate.Result();
}

/// Whoever comes back from the store without the new build finds the same question.
engine::Task<> AskUntilRefused(engine::Object& owner, ui::DialogDto question, bool isForced, VisitStore visitStore) {
    // Ends with the answer false. A forced question doesn't give that, so the task goes on and
    // whatever awaits it stays held up.
    while (co_await Ask(owner, question, isForced))
        visitStore();
}

}  // namespace

engine::Task<> CommonConfigDataCollector::HandleForceUpdateIfItsNeccessary() {
    const auto& build = ServiceLocator::Find<ApplicationMetaDataContainer>();
    const auto market = build.GetMarketType();
    const std::string store = GetStoreKey(market);
    const SupportedVersions versions = VersionsFor(store);
    // With minimum 10 and last 12, build 9 is forced, 10 and 11 are asked, and 12 goes on without
    // a question.
    const bool isForced = build.GetBundleVersion() < versions.minimum;
    if (!isForced && build.GetBundleVersion() >= versions.last) co_return;

    const StoreLink page = ParseConfig<ForceUpdateConfig>(Data<ForceUpdateLink>(), "ForceUpdate").stores[store];
    const ui::DialogDto question = QuestionFor(page, isForced);
    // The link is empty when the server names none for this store, and is handed on like that.
    const VisitStore visitStore{
        this, [market, link = page.link] { StoreFunctionalityManager(market).RequestVisitPage(link); }};
    const auto offer = current_ ? current_->UpdatePopup : AppUpdatePopupConfig();
    // A title or a content alone is enough for the server's popup, as ShowOffer fills in a blank
    // content.
    const bool hasOffer = !offer.Title.empty() || !offer.Content.empty();
    co_await (hasOffer ? ShowOffer(*this, offer, question, isForced, visitStore)
                       : AskUntilRefused(*this, question, isForced, visitStore));
}

}  // namespace app
