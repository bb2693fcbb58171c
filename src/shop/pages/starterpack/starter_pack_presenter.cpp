#include "shop/pages/starterpack/starter_pack_presenter.h"

#include <sstream>

#include "engine/device/store.h"
#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/application/feature_setup.h"
#include "foundation/application/look_again.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/starterpack/popup_starter_pack.h"
#include "shop/pages/starterpack/starter_pack_art.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/util/restriction.h"
#include "ui/home/home_board.h"
#include "ui/navigation/feature_activation_service.h"
#include "ui/util/first_frames.h"

namespace shop {

using namespace foundation;

namespace {

constexpr const char* kStarterPackIcon = "StarterPack";
constexpr const char* kDefaultStarterPackIconName = "بسته های شروع";
constexpr double kStarterPackDelaySeconds = 1;

const StarterPackRegistry& CurrentStarterPack() {
    return ServiceLocator::Find<StarterPackContainer>().RetrieveStarterPack();
}

std::string StarterPackIconName() {
    auto* configuration = ServiceLocator::Find<ShopConfigurationProvider>().GetShopConfiguration();
    const std::string name = configuration ? configuration->Config.StarterPackIconName : "";
    return name.empty() ? kDefaultStarterPackIconName : name;
}

// The stages whose popup has opened by itself

std::vector<std::string> SeenStageIds() {
    std::vector<std::string> ids;
    for (auto& entry : engine::Split(engine::Preferences::Text(StarterPackPresenter::SeenStageIdsKey), ','))
        if (int id = 0; std::istringstream(entry) >> id) ids.push_back(std::to_string(id));
    return ids;
}

bool HasSeenStage(int id) { return std::ranges::count(SeenStageIds(), std::to_string(id)) > 0; }

void MarkStageSeen(int id) {
    if (HasSeenStage(id)) return;
    auto ids = SeenStageIds();
    ids.push_back(std::to_string(id));
    engine::Preferences::Set(StarterPackPresenter::SeenStageIdsKey, engine::Join(ids, ","));
}

bool CheckCanOpenStarterPackPopup(int stageId) {
    // Earlier versions stored only the flag.
    if (SeenStageIds().empty() && Data<HasSeenStarterPackPopup>()) MarkStageSeen(stageId);
    return !HasSeenStage(stageId);
}

// The reminder

/// The package that ends next, if that is within a day and the player can still buy it. Each is given only once.
std::optional<int> TakeDueReminder(const StarterPackRegistry& registry, DateTime now) {
    using Reminded = HasSeenStarterPackPackageReminderPopupDictionaryDto;
    const StarterPackPackage* soonest = nullptr;
    for (auto& package : registry.starterPackPackages)
        if (package.finishDateTime > now && (!soonest || package.finishDateTime < soonest->finishDateTime))
            soonest = &package;
    if (!soonest || soonest->finishDateTime - now >= std::chrono::days(1) || !soonest->IsOpen()) return std::nullopt;

    auto reminded = Data<Reminded>();
    if (std::exchange(reminded[soonest->identity.Id], true)) return std::nullopt;
    SetData<Reminded>(reminded);
    return soonest->identity.Id;
}

engine::Task<> OpenReminderDelayed(engine::Node& /*homeScene*/) {
    co_await engine::Seconds(kStarterPackDelaySeconds);
    if (!PlayerSessionSegment::Get().CanShowPostFirstMatchPopups()) co_return;
    const auto due = TakeDueReminder(CurrentStarterPack(), Utility::GetDateTimeUtc());
    if (!due) co_return;
    auto* packages = Popups().GetPopup<Popup_StarterPack>();  // the player may have been faster
    if (!packages) packages = &Popups().OpenPopup<Popup_StarterPack>()->Setup(CurrentStarterPack());
    packages->OpenReminderForStarterPack(*due);
}

}  // namespace

StarterPackPresenter::StarterPackPresenter() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] { OnHomeLoaded(); });
    Listen<payment::LatePurchaseDelivered>(
        this, [] { StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest().Forget(); });
    Listen<LookAgain>(this, [this] {
        if (!FlagsHolder::Get().IsMainMenuLoaded) return;
        TrySetStarterPackMenuIcon();  // its time may be over
        StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest().Forget();
    });
    ServiceLocator::Find<StarterPackContainer>().updated.Add(this, [this] { OnRegistryUpdated(); });
    WhenAccountEnds({this, [] {
                         engine::Preferences::Remove(SeenStageIdsKey);
                         ServiceLocator::Find<ui::HomeBoard>().Hide(kStarterPackIcon);
                     }});
}

void StarterPackPresenter::OnHomeLoaded() {
    TrySetStarterPackMenuIcon();
    // The icon's name may come later.
    if (auto* startup = ServiceLocator::TryFind<FeatureInitBufferService>())
        startup->Register(kShopCommonConfigurationKey, {this, &StarterPackPresenter::TrySetStarterPackMenuIcon});
    const StarterPackRegistry& registry = CurrentStarterPack();
    const DateTime now = Utility::GetDateTimeUtc();
    if (!registry.IsActive(now)) return;
    StarterPackNotificationService::SetOfflineNotification(registry);
    if (!ServiceLocator::Find<ui::FeatureActivationService>().IsPopupActive(ui::MetaPopups::STARTER_PACK)) return;

    engine::Node& homeScene = engine::World::Get().Root();
    const int stageId = registry.CurrentStage()->identity.Id;
    if (CheckCanOpenStarterPackPopup(stageId))
        OpenStarterPackPopupDelayed(homeScene, stageId).Forget();
    else
        OpenReminderDelayed(homeScene).Forget();
}

/// A purchase may have taken the last package, and its reminder with it.
void StarterPackPresenter::OnRegistryUpdated() {
    TrySetStarterPackMenuIcon();
    StarterPackNotificationService::SetOfflineNotification(CurrentStarterPack());
    for (auto& package : CurrentStarterPack().starterPackPackages)
        LookAgainSignal::Get().RequestAt(package.finishDateTime);
}

void StarterPackPresenter::TrySetStarterPackMenuIcon() {
    auto& home = ServiceLocator::Find<ui::HomeBoard>();
    if (IsRestrictedBuild() || !CurrentStarterPack().IsActive(Utility::GetDateTimeUtc())) {
        home.Hide(kStarterPackIcon);
        return;
    }
    constexpr int kOrder = 30;
    home.Show({.name = kStarterPackIcon,
               .picture = "rocket",
               .text = StarterPackIconName(),
               .side = ui::HomeIcon::Side::Left,
               .order = kOrder,
               .action = {this, [] { Popups().OpenPopup<Popup_StarterPack>()->Setup(CurrentStarterPack()); }}});
}

engine::Task<> StarterPackPresenter::OpenStarterPackPopupDelayed(engine::Node& homeScene, int stageId) {
    const auto turn = Popups().HoldTurn(PopupQueuePriority::StarterPack);
    ui::PreparePicturesOf("StarterPackPackagePresenter");
    for (auto& package : CurrentStarterPack().starterPackPackages)
        StarterPackPackageArtRepository::PrepareArtOf(package);
    co_await engine::Seconds(kStarterPackDelaySeconds);
    if (!PlayerSessionSegment::Get().CanShowPostFirstMatchPopups()) co_return;
    const auto setUp = [this, stageId](Popup_StarterPack& popup) {
        SetData<HasSeenStarterPackPopup>(true);
        MarkStageSeen(stageId);
        popup.Setup(CurrentStarterPack());
        Raise(analytics::StarterPackPopUpFunnel(), this);
    };
    Popups().EnqueuePopup<Popup_StarterPack>(PopupQueuePriority::StarterPack, {&homeScene, setUp}, /*unique=*/true,
                                             PopupQueueGroups::Offers);
}

void InstallStarterPack() {
    AddServices<StarterPackContainer, StarterPackPresenter>();
    AddStartupTask({.name = "GetStarterPackData",
                    .run = Run<&StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest>,
                    .readyKey = "starterpack",
                    .attempts = 1});
}

}  // namespace shop
