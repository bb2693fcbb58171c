#pragma once
#include "social/clans/data/clan_data_generator.h"
#include "social/clans/data/propagators.h"
#include "social/clans/server/requesters.h"

// A screen gets its data from a setuper, by way of that setuper's propagator:
//
//     Propagator<ClanMainDataPropagator>().Register(this, &ClanMainPage::Show);
//     Setuper<ClanMainClanDataSetupper>().Setup();
namespace social::clans {

/// Hands on a record of the containers within the call.
template <class To, auto generate> struct ContainerSetupper final : ClanDataSetupper {
    using Target = To;
    /// False when there is no such record (see ClanDataGenerator), and nothing is handed on.
    bool Setup() const {
        const std::optional data = generate();
        if (data) Propagator<Target>().PropagateData(*data);
        return data.has_value();
    }
};
using ClanMainClanDataSetupper = ContainerSetupper<ClanMainDataPropagator, ClanDataGenerator::GenerateClanMainData>;
using ManageClanDataSetupper = ContainerSetupper<ManageClanDataPropagator, ClanDataGenerator::GenerateClanMainData>;
using ClanEditClanClanDataSetupper = ContainerSetupper<ClanEditDataPropagator, ClanDataGenerator::GenerateEditClanData>;
using CreateClanDataSetupper = ContainerSetupper<ClanCreationDataPropagator, ClanDataGenerator::GenerateCreateClanData>;
using ClanSubmitTagClanDataSetupper =
    ContainerSetupper<ClanSubmitTagDataPropagator, ClanDataGenerator::GenerateClanSubmitTagData>;
using ClanSubmitReleasedTagClanDataSetupper =
    ContainerSetupper<ClanSubmitReleasedTagDataPropagator, ClanDataGenerator::GenerateClanSubmitTagData>;
using ClanExtendTagClanDataSetupper =
    ContainerSetupper<ClanExtendTagDataPropagator, ClanDataGenerator::GenerateClanExtendTagData>;
using ClanReacquireTagClanDataSetupper =
    ContainerSetupper<ClanReacquireTagDataPropagator, ClanDataGenerator::GenerateClanReacquireTagData>;

/// Sends a request, and hands on its data when the response arrives.
template <class To> class ServerSetupper : public ClanDataSetupper {
public:
    using Target = To;
    /// Responses that are still on their way are not handed on. For a list that is rebuilt, or a screen that closes.
    void DropPendingResponses() { ++generation_; }

protected:
    template <class Data> engine::Task<> HandOn(engine::Task<RequesterResult<Data>> request) {
        const int generation = generation_;
        const auto result = co_await request;
        if (generation != generation_) co_return;
        if constexpr (std::is_invocable_v<decltype(&To::PropagateData), To&, decltype(result)>)
            Propagator<Target>().PropagateData(result);
        else
            Propagator<Target>().PropagateData(result.responseData);
    }

private:
    int generation_ = 0;
};

/// Pages count from 1. The first one begins a new list, to which no late page of the old one is added.
template <class To, auto request> struct PageSetupper final : ServerSetupper<To> {
    void Setup(int pageNumber = 1) {
        if (pageNumber == 1) this->DropPendingResponses();
        this->HandOn(request(pageNumber)).Forget();
    }
};
template <class To, auto request> struct SearchSetupper final : ServerSetupper<To> {
    void Setup(const std::string& searchQuery = "", int pageNumber = 1) {
        if (pageNumber == 1) this->DropPendingResponses();
        this->HandOn(request(searchQuery, pageNumber)).Forget();
    }
};
using ClanActionsHistoryDataSetupper =
    PageSetupper<ClanActionsHistoryDataPropagator, ClanActionsHistoryGetterRequester::RequestToGetClanActionsHistory>;
using ClanJoinRequestsDataSetupper =
    PageSetupper<ClanJoinRequestsDataPropagator, ClanJoinRequestsGetterRequester::RequestToGetClanJoinRequests>;
using SuggestedClanDataSetupper =
    PageSetupper<SuggestedClansDataPropagator, SuggestedClanGetterRequester::RequestToGetSuggestedClans>;
using SearchedClanDataSetupper =
    SearchSetupper<SearchedClansDataPropagator, SearchedClanGetterRequester::RequestToGetSearchedClans>;
using ClanReleasedTagsDataSetupper =
    SearchSetupper<ReleasedTagsDataPropagator, ReleasedTagsGetterRequester::RequestToGetReleasedTags>;

/// Only the clan that was asked for last is handed on.
struct OthersClanDataSetupper final : ServerSetupper<OthersClansDataPopagator> {
    void Setup(int clanId);
};

struct PlayerTagDataSetupper final : ServerSetupper<PlayerTagProfileDataPropagator> {
    void Setup();
};

}  // namespace social::clans
