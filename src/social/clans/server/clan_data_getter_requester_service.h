#pragma once
#include "foundation/application/load_outcome.h"
#include "social/clans/model/containers.h"

namespace social::clans {

enum class ClanLoadResult {
    Loaded,  // or the clans are switched off
    NoClan,  // the server says that the player has none
    Failed,  // what could not be loaded stays as it was
};

/// Loads the player's clan into the containers, and raises UserClanState once it knows whether there is one. A timeout
/// or a broken server tells nothing about that, so it raises nothing.
///
///     if (co_await ClanDataGetterRequesterService::Get().LoadClan() == ClanLoadResult::Failed) ShowRetry();
class ClanDataGetterRequesterService final : public engine::Object, public foundation::Service {
public:
    static ClanDataGetterRequesterService& Get();

    /// The inventory, the clan, its join requests, its history and its tag. Base data that are missing come first.
    engine::Task<ClanLoadResult> LoadClan();
    /// The same with callbacks. Having no clan counts as a failure.
    void SendClanDataRequest(engine::Callback<void()> onComplete = {}, engine::Callback<void()> onFailure = {});

    /// The player has left or was removed. Raises UserClanState at once.
    void AnnounceNoClan();
    /// The player has changed the clan. Loads that began earlier may not know of it, and are repeated.
    void OvertakeLoads() { overtakenLoad_ = lastStartedLoad_; }
    /// What holds for all clans: avatars, texts, prices and times; from the cache while its version is current. Prices
    /// and times reach the containers with the next LoadClan.
    engine::Task<foundation::LoadOutcome> SendClanBaseDataRequest();

private:
    struct Snapshot;
    using SharedSnapshot = std::shared_ptr<Snapshot>;

    engine::Task<bool> SendClanInventoryDataGetterRequest(SharedSnapshot loaded);
    engine::Task<bool> SendClanMainDataGetterRequest(SharedSnapshot loaded);
    engine::Task<bool> SendJoinRequestsDataGetterRequest(SharedSnapshot loaded);
    engine::Task<bool> SendClanActionHistoryDataGetterRequest(SharedSnapshot loaded);
    engine::Task<bool> SendTagDataGetterRequest(SharedSnapshot loaded);
    void PublishBaseData() const;
    void InitializeClan(const Snapshot& loaded);
    void LeaveClan();
    void ResetClanData();
    engine::Task<> LoadAndCall(engine::Callback<void()> onComplete, engine::Callback<void()> onFailure);

    engine::Task<foundation::LoadOutcome> SendClanConfigurationDataGetterRequest();
    engine::Task<foundation::LoadOutcome> SendClanTypeDataRequest();
    engine::Task<foundation::LoadOutcome> SendTagTypeDataRequest();
    engine::Task<foundation::LoadOutcome> SendTagTypeExtensionDataRequest(int letterCount);

    /// Each step of the base load keeps its own costs, so that loads may repeat and overlap.
    std::vector<Cost> clanCosts_, tagCosts_;
    std::map<int, std::vector<Cost>> extensionCosts_;  // by letter count
    std::optional<ClanLevel> clanLevel_;
    TagRules tagRules_;
    bool hasConfiguration_ = false;
    bool hasPrices_ = false;

    int lastStartedLoad_ = 0;
    int lastPublishedLoad_ = 0;
    int overtakenLoad_ = 0;  // this one and all before it
};

}  // namespace social::clans
