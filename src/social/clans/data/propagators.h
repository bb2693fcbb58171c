#pragma once
#include "engine/kernel/callback.h"
#include "social/clans/model/results.h"
#include "social/clans/registries.h"

namespace social::clans {

/// Hands what a setuper has gathered to all listeners, whoever asked for it. It keeps nothing, so a screen registers
/// first and asks then. A listener leaves with its owner.
template <class Data> class DataPropagator : public ClanDataPropagator {
public:
    template <class Owner, class F> void Register(Owner* owner, F listener) {
        listeners_.Add(owner, std::move(listener));
    }
    void UnRegister(const engine::Object* owner) { listeners_.Remove(owner); }
    void PropagateData(const Data& data) const { listeners_.Raise(data); }

private:
    engine::Event<const Data&> listeners_;
};

struct ClanMainDataPropagator final : DataPropagator<ClanMainData> {};
struct ManageClanDataPropagator final : DataPropagator<ClanMainData> {};
struct ClanEditDataPropagator final : DataPropagator<EditClanData> {};
struct ClanCreationDataPropagator final : DataPropagator<CreateClanData> {};
struct ClanSubmitTagDataPropagator final : DataPropagator<SubmitTagData> {};
struct ClanSubmitReleasedTagDataPropagator final : DataPropagator<SubmitTagData> {};
struct ClanExtendTagDataPropagator final : DataPropagator<ExtendTagData> {};
struct ClanReacquireTagDataPropagator final : DataPropagator<ReacquireTagData> {};

// What comes from the server is none when the request has failed.
template <class Item> using LoadedPage = std::optional<PaginatedData<Item>>;
struct ClanActionsHistoryDataPropagator final : DataPropagator<LoadedPage<ClanAction>> {};
struct ClanJoinRequestsDataPropagator final : DataPropagator<LoadedPage<ClanJoinRequest>> {};
struct SuggestedClansDataPropagator final : DataPropagator<LoadedPage<ClanData>> {};
struct SearchedClansDataPropagator final : DataPropagator<LoadedPage<ClanData>> {};
struct ReleasedTagsDataPropagator final : DataPropagator<LoadedPage<ClanTagData>> {};
struct OthersClansDataPopagator final : DataPropagator<RequesterResult<ClanData>> {};  // with the reason of a failure
struct PlayerTagProfileDataPropagator final : DataPropagator<std::optional<PlayerTagProfileData>> {};

}  // namespace social::clans
