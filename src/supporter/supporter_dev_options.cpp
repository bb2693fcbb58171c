#include "engine/device/texts.h"
#include "foundation/devtools/dev_options.h"
#include "foundation/util/log.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/older/older_supporter_screens.h"
#include "supporter/server/mocked_requesters.h"

using namespace engine;
using foundation::LogWarning;
using foundation::Popups;

namespace supporter {
namespace {

/// Shows the information popup with sample rows.
struct SupportPackageInfoPresenter {
    static void Present() { SupportInfoViewManager::CreateSupportInfoView(MockSupportInfoModel()); }
    static SupportInfoPopupModel MockSupportInfoModel() {
        SupportInfoPopupModel sample{.description = Texts::Get("supporter.sample.description")};
        for (const std::string tier : {"gold", "silver", "normal"}) {
            auto& row = sample.supportInfoBannerModels.emplace_back();
            row.Add(SupportInfoBannerDescriptionAttribute{Texts::Get("supporter.sample." + tier)});
            row.Add(SupportInfoBannerTypeAttribute{.SupportType = tier, .ImageUrl = ""});
        }
        return sample;
    }
};

/// Until the next start.
Task<> UseSampleTiers() {
    const auto types = co_await MockedSupportTypeDataGetterRequester::RequestToGetSupportTypes();
    const auto mentions = co_await MockedSupportMentionTypeDataGetterRequester::RequestToGetSupportMentionTypes();
    SupportConfigRootDto configuration{.SupporterMaxDuration = double(BaseData().GetSupportMaxDuration().count())};
    configuration.Config.IsReactionsActive = true;
    BaseData().Initialize(*types, *mentions, BaseData().GetReactions(), configuration);
}

Task<> OpenOlderPanel() {
    auto& manager = foundation::ServiceLocator::Find<SupporterManager>();
    if (!co_await manager.GetSelfSupporterPackageFromServer())
        co_return LogWarning("The player's support packages can't be loaded.");
    const SupporterRowData& package = manager.GetSelfSupporterShownRowData().thisPlayerSupporterSingleRowData;
    if (package.isUsed) co_return LogWarning("The player has no unused support package.");
    Popups().OpenPopup<Popup_SupporterPanel>()->Setup(package.packageId);
}

const devtools::DevelopmentOptionsDefinition kSupporterOptions{
    "Features.AdvanceSupporter.SupporterDevOptions",
    {{"Supporter", "Open Sample Information", SupportPackageInfoPresenter::Present},
     {"Supporter", "Use Sample Tiers", [] { UseSampleTiers().Forget(); }},
     {"Supporter", "Open Older List", [] { Popups().OpenPopup<SupporterPanelController>()->Setup(); }},
     {"Supporter",
      "Open Older List Of Player",
      [](int playerId) { Popups().OpenPopup<SupporterPanelController>()->Setup(playerId); },
      {"player id"}},
     {"Supporter", "Open Older Panel", [] { OpenOlderPanel().Forget(); }}}};

}  // namespace
}  // namespace supporter
