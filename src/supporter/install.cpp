/*
 * Makes the supporter feature available to the shop, the rewards and the leaderboard page through
 * small adapter services. Install adds the activation switch, the server and manager services and
 * the start-up fetch in every case; the presenters and adapters follow only when no restriction
 * applies. The adapters keep no state of their own: on each call they read the base data, load a
 * picture from an asset container or look up a registered presenter. A claimed supporter status
 * arrives as an event and opens the submit panel through the shop's adapter.
 */
#include "supporter/install.h"

#include "account/ranking/supporters_tab.h"
#include "engine/kernel/world.h"
#include "foundation/application/feature_setup.h"
#include "foundation/settings/feature_switches.h"
#include "rewards/receiver/view/reward_visuals.h"
#include "rewards/result/popup_reward_result.h"
#include "shop/pages/support/support_section.h"
#include "supporter/banner/support_banner_view_manager.h"
#include "supporter/model/support_base_data_container_service.h"
#include "supporter/older/supporter_manager.h"
#include "supporter/screens/rotating_banners.h"
#include "supporter/screens/supporters_page.h"
#include "supporter/server/advance_supporter_data_getter_requester_service.h"
#include "supporter/submit/submit_supporter_panel_presenter.h"

namespace supporter {

using namespace foundation;
using engine::Task;

namespace {

/// The feature as the shop sees it.
class ShopSupporterTiers final : public engine::Object, public shop::SupporterTiers {
public:
    // Goes from type to tier number to label: a type of tier 2 is looked up under "2". An unknown
    // type counts as tier 0, so it gets a label only if the server sent one for "0".
    std::optional<std::string> FindTierLabel(const std::string& supportType) const override {
        const auto& labels = BaseData().GetSupportTiersTranslates();
        const auto label = labels.find(std::to_string(BaseData().RetrieveSupporterTypeTier(supportType)));
        return label == labels.end() ? std::nullopt : std::optional(label->second);
    }
    Task<shop::ImageAsset> GetRibbonAsset(std::string supportType) override {
        return Load(SupporterAssetProvider::PurchaseTypeRibbonAssetContainer, supportType);
    }
    Task<shop::ImageAsset> GetBadgeAsset(std::string supportType) override {
        return Load(SupporterAssetProvider::SupportTypeBadgeAssetContainer, supportType);
    }
    void PresentSupportInfoPanel() override { SupportInfoPanelPresenter::Present(); }
    void PresentSubmitSupporterPanel() override {
        // The panel's task is tied to the root node, since this service has no node to end it
        // with. Without a registered presenter the call does nothing.
        if (auto* panel = RetrievePresenter<SubmitSupporterPanelPresenter>())
            panel->Present().StopWith(engine::World::Get().Root());
    }

private:
    // Both parameters are taken by value because the coroutine still needs them after it has been
    // suspended, when a caller's reference might be gone. An empty sprite is passed on as it is.
    static Task<shop::ImageAsset> Load(RemoteAssetContainer container, std::string supportType) {
        const engine::Sprite sprite = co_await container.GetAsset(supportType);
        co_return shop::ImageAsset{supportType, sprite};
    }
};

/// The badge that flies when a support is received.
struct RewardSupporterBadges final : engine::Object, rewards::SupporterBadgeSource {
    Task<engine::Sprite> GetBadge(std::string supporterType) override {
        const auto& badges = SupporterAssetProvider::SupportTypeBadgeAssetContainer;
        const engine::Sprite sprite = co_await badges.GetAsset(supporterType);
        // An unknown type yields an empty sprite, and the default takes its place so that there is
        // still a badge to show.
        co_return sprite ? sprite : badges.GetDefault();
    }
};

/// The feature as the leaderboard page sees it.
struct SupportersPageController final : engine::Object, account::SupportersTab {
    void BuildPage(engine::Node& parent) override {
        if (auto* page = RetrievePresenter<SupportersPagePresenter>()) page->Present(parent);
    }
};

struct AdvanceSupporterFeatureInitializer {
    static void Install() {
        auto& presenters = AdvanceSupporterBannerPresentationService::Get();
        presenters.RegisterPresenter<MainMenuSupporterBannerPresenter>();
        presenters.RegisterPresenter<MatchMakingSupporterBannerPresenter>();
        presenters.RegisterPresenter<SubmitSupporterPanelPresenter>();
        presenters.RegisterPresenter<DraftedSupportBannerPresenter>();
        presenters.RegisterPresenter<SupportersPagePresenter>();
        AddServices<ShopSupporterTiers, RewardSupporterBadges, SupportersPageController>();
        // Has to come after AddServices, because the listener is bound to the ShopSupporterTiers
        // object found here.
        Listen<rewards::SupporterStatusClaimed>(&ServiceLocator::Find<ShopSupporterTiers>(),
                                                &ShopSupporterTiers::PresentSubmitSupporterPanel);
    }
};

}  // namespace

// Looks at the switch alone, not at the restriction that Install checks. Before the switch is
// added the answer is false.
bool IsSupporterFeatureActive() {
    auto* activation = ServiceLocator::TryFind<AdvanceSupporterActivationService>();
    return activation && activation->IsActive();
}

void Install() {
    AddSwitch<AdvanceSupporterActivationService>(&CommonConfigDto::IsAdvanceSupporterFeatureActive);
    AddServices<AdvanceSupporterDataGetterRequesterService, SupporterManager>();
    AddStartupTask({.name = "GetAdvanceSupporterData",
                    .run = Run<&AdvanceSupporterDataGetterRequesterService::FetchAdvanceSupportDataFromServer>,
                    .readyKey = "advancesupporter"});

    auto* restriction = ServiceLocator::TryFind<RestrictionService>();
    // A missing restriction service counts as no restriction.
    if (!restriction || !restriction->IsRestricted()) AdvanceSupporterFeatureInitializer::Install();
}

}  // namespace supporter
