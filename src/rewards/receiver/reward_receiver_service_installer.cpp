/*
 * Builds the reward receiver from its JSON configuration and registers it as a service. Install
 * loads the configuration, validates it, then assembles the presenter with its view, notifiers,
 * destination resolver and input binder, and wraps it in the runner that blocks popups. Validation
 * has to come first, because the assembly unwraps optional values without checking them again.
 * Each fault found here is thrown as a RewardReceiverConfigurationException.
 */
#include "rewards/receiver/reward_receiver_service_installer.h"

#include "engine/kernel/enums.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/services/configuration_manager.h"
#include "foundation/util/log.h"
#include "rewards/receiver/view/vorn_reward_presentation_view.h"

using namespace engine;
using foundation::ServiceLocator;

namespace rewards {
namespace {

using Fault = RewardReceiverConfigurationException;
constexpr const char* kConfigName = "RewardReceiverServiceConfig";

// Throws for the first binding that fails the test and gives its position counted from zero: if
// the second of three has no prefab, the message says index 1. An empty list passes.
template <class Binding, class IsComplete>
void RequireComplete(const std::vector<Binding>& bindings, const std::string& kind, IsComplete isComplete) {
    const auto incomplete = std::ranges::find_if_not(bindings, isComplete);
    if (incomplete == bindings.end()) return;
    throw Fault(fmt::format("'{}' has an incomplete {} binding at index {}.", kConfigName, kind,
                            incomplete - bindings.begin()));
}

// Returns the given prefab name unchanged, so the check can stand right where the name is
// assigned. Has is asked before Get, so an unknown template gives the same message as one without
// the component.
template <class View> const std::string& RequireView(const std::string& prefab, const std::string& field) {
    const std::string view = View::type.ShortName();
    if (Templates::Has(prefab) && Templates::Get(prefab).Source().Has(view)) return prefab;
    throw Fault("The prefab assigned to '" + field + "' has no '" + view + "' component.");
}

RewardReceiverServiceConfig LoadConfig() {
    const std::string name = std::string("RewardReceiver/") + kConfigName;
    // An absent file is caught here, so that the error names the path instead of coming from the
    // JSON reader.
    if (Resources::Find("configuration/" + name + ".json").empty())
        throw Fault("No reward receiver configuration was found at 'Resources/" + name + "'.");
    return FromJson<RewardReceiverServiceConfig>(foundation::ConfigurationFile(name));
}

Own<RewardPresentationPresenter> MakePresenter(const RewardReceiverServiceConfig& config) {
    const auto hudItemNames = config.BuildDestinationMap();
    // One root provider is shared by the view, the destination resolver and the input binder, so
    // that all three work on the same overlay.
    auto rootProvider = std::make_shared<PopupCanvasRewardRootProvider>(config.presentationRootPrefab);
    auto destinations = std::make_shared<MetaHudRewardDestinationResolver>(hudItemNames, rootProvider);
    auto visuals = Make<ProjectRewardVisualAssetProvider>(
        ProjectRewardVisualAssetProvider::Defaults{config.fallbackSprite, config.supporterBadgeSprite});
    auto itemViews = Make<RewardItemViewManager>(config.BuildItemViewFactory(), std::move(visuals));
    const std::vector<std::shared_ptr<RewardPresentationNotifier>> notifiers{
        std::make_shared<LoggingRewardPresentationNotifier>(),
        std::make_shared<MetaHudCountRewardPresentationNotifier>(hudItemNames),
        std::make_shared<RewardSoundPresentationNotifier>(config.sound)};

    return Make<RewardPresentationPresenter>(RewardPresentationPresenter::Ports{
        .view = Make<VornRewardPresentationView>(rootProvider, std::move(itemViews),
                                                 RewardItemAnimator(*config.timings), destinations),
        .notifier = std::make_shared<CompositeRewardPresentationNotifier>(notifiers),
        .destinationResolver = destinations,
        .inputBinder = std::make_shared<PopupCanvasSessionInputBinder>(rootProvider)});
}

}  // namespace

void RewardReceiverServiceConfig::Validate() const {
    // Absent fields are gathered and reported in one message, for example "assetRewardPrefabs,
    // timings". The sprites, the supporter prefab and the destination bindings aren't required.
    std::vector<std::string> missing;
    if (presentationRootPrefab.empty()) missing.push_back("presentationRootPrefab");
    if (currencyRewardPrefabs.empty()) missing.push_back("currencyRewardPrefabs");
    if (assetRewardPrefabs.empty()) missing.push_back("assetRewardPrefabs");
    if (!timings) missing.push_back("timings");
    if (!missing.empty())
        throw Fault(std::string("'") + kConfigName + "' is missing required configuration: " + Join(missing, ", ") +
                    ".");

    // From here on the first incomplete binding ends the validation. An asset type must also be
    // the name of an AssetType value, which BuildItemViewFactory relies on.
    RequireComplete(currencyRewardPrefabs, "currency prefab",
                    [](auto& binding) { return !IsBlank(binding.identifier) && !binding.prefab.empty(); });
    RequireComplete(assetRewardPrefabs, "asset prefab",
                    [](auto& binding) { return EnumValue<AssetType>(binding.assetType) && !binding.prefab.empty(); });
    RequireComplete(destinationBindings, "destination",
                    [](auto& binding) { return !IsBlank(binding.destinationId) && !IsBlank(binding.hudItemName); });
}

// Keys are put in lower case, as the resolver does with the id it looks up. Bindings for "Coin"
// and "coin" therefore share one entry, and the later one wins.
HudItemNamesByDestination RewardReceiverServiceConfig::BuildDestinationMap() const {
    HudItemNamesByDestination names;
    for (auto& binding : destinationBindings)
        names[Lower(binding.destinationId)] = binding.hudItemName;
    return names;
}

VornRewardItemViewFactory RewardReceiverServiceConfig::BuildItemViewFactory() const {
    VornRewardItemViewFactory factory;
    for (auto& [identifier, prefab] : currencyRewardPrefabs)
        factory.currencyPrefabs[Lower(identifier)] =
            RequireView<VornCurrencyRewardItemView>(prefab, "currency prefab binding '" + identifier + "'");
    // value() would throw for an unknown asset type; Validate has already turned those away.
    for (auto& [assetType, prefab] : assetRewardPrefabs)
        factory.assetPrefabs[EnumValue<AssetType>(assetType).value()] =
            RequireView<VornAssetRewardItemView>(prefab, "asset prefab binding '" + assetType + "'");
    // Without a supporter prefab the factory keeps its default for that kind, and no template is
    // checked.
    if (!supporterRewardPrefab.empty())
        factory.supporterPrefab =
            RequireView<VornSupporterRewardItemView>(supporterRewardPrefab, "supporterRewardPrefab");
    return factory;
}

void RewardReceiverServiceInstaller::Install() {
    ServiceLocator::Init();
    if (ServiceLocator::TryFind<RewardReceiverService>())
        throw Fault("A reward receiver service is already installed.");
    const RewardReceiverServiceConfig config = LoadConfig();
    config.Validate();
    // The whole service is built before Register is called, so an exception from MakePresenter
    // leaves nothing registered.
    ServiceLocator::Register(
        Make<RewardReceiverService>(Make<PopupQueueBlockingRewardPresentationRunner>(MakePresenter(config))));
    foundation::LogInfo("[ServiceInstallers]: Installed service: [RewardReceiverService]");
}

}  // namespace rewards
