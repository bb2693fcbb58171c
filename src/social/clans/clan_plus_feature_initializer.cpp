/*
 * Puts the clans' services into the service locator, in an order that lets each step find what it
 * needs. Install adds six registries first; the Setup functions then look these up and fill them
 * with actors, notifiers, setupers, propagators and containers. The services that work with those
 * entries follow, and a startup task for the clan's base data comes last. A new action, container
 * or setuper has to be listed here as well.
 */
#include "social/clans/clan_plus_feature_initializer.h"

#include "foundation/application/feature_setup.h"
#include "social/clans/actions/membership_actors.h"
#include "social/clans/actions/tag_actors.h"
#include "social/clans/data/leaders_tag_loader.h"
#include "social/clans/data/setupers.h"
#include "social/clans/data/tag_appearance_changer_service.h"
#include "social/clans/screens/clan_analytics.h"
#include "social/clans/screens/common/clan_message_presenter_service.h"
#include "social/clans/screens/common/late_clan_outcome_presenter.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "social/clans/server/server_clan_data_container_service.h"

namespace social::clans {
namespace {

using foundation::ServiceLocator;

// Registers an action together with the notifiers of its success and its failure. The actor and
// the notifiers go to two different registries, and both must already be in the locator.
template <class Doer, class Succeeded, class Failed> void AddAction() {
    ServiceLocator::Find<ClanActorService>().Register<Doer>();
    ServiceLocator::Find<ClanNotifierService>().Register<Succeeded, Failed>();
}

// Takes each propagator from its setuper's Target, so the two cannot be listed apart:
// ClanMainClanDataSetupper, for example, brings ClanMainDataPropagator with it. The setupers
// listed below have a Target each; two that shared one would register it twice and reach each
// other's listeners.
template <class... Setupers> void AddSetupers() {
    ServiceLocator::Find<ClanDataSetuperService>().Register<Setupers...>();
    ServiceLocator::Find<ClanDataPropagatorService>().Register<typename Setupers::Target...>();
}

void SetupClanActors() {
    // This notifier belongs to no single action, so it is registered apart from the pairs.
    ServiceLocator::Find<ClanNotifierService>().Register<LateClanOutcomeNotifier>();
    AddAction<ClanCreator, ClanCreationSucceedNotifier, ClanCreationFailureNotifier>();
    AddAction<ClanJoiner, ClanJoinSucceedNotifier, ClanJoinFailureNotifier>();
    AddAction<ClanLeaver, ClanLeaveSucceedNotifier, ClanLeaveFailureNotifier>();
    AddAction<ClanMemberKicker, ClanKickMemberSucceedNotifier, ClanKickMemberFailureNotifier>();
    AddAction<ClanOwnershipTransferor, ClanMemberTransferOwnershipSucceedNotifier,
              ClanMemberTransferOwnershipFailureNotifier>();
    AddAction<ClanJoinRequestAcceptor, ClanAcceptJoinRequestSucceedNotifier, ClanAcceptJoinRequestFailureNotifier>();
    AddAction<ClanJoinRequestDecliner, ClanDeclineJoinRequestSucceedNotifier, ClanDeclineJoinRequestFailureNotifier>();
    AddAction<ClanDisbander, ClanDisbandSucceedNotifier, ClanDisbandFailureNotifier>();
    AddAction<ClanNameEditor, ClanNameEditionSucceedNotifier, ClanNameEditionFailureNotifier>();
    AddAction<ClanCosmeticEditor, ClanCosmeticEditionSucceedNotifier, ClanCosmeticEditionFailureNotifier>();
    AddAction<ClanMemberAdditionPolicyChanger, ClanChangeMemberAdditionPolicySucceedNotifier,
              ClanChangeMemberAdditionPolicyFailureNotifier>();
    AddAction<ClanTagSubmitter, ClanSubmitTagSucceedNotifier, ClanSubmitTagFailureNotifier>();
    AddAction<ClanTagExtender, ClanExtendTagSucceedNotifier, ClanExtendTagFailureNotifier>();
    AddAction<ClanTagRenewer, ClanRenewTagSucceedNotifier, ClanRenewTagFailureNotifier>();
    AddAction<ClanTagRelinquisher, ClanRelinquishTagSucceedNotifier, ClanRelinquishTagFailureNotifier>();
}

void SetupClanInitializers() {
    auto& containers = ServiceLocator::Find<ClanInitializerService>();
    // ForgetClan empties six of these; ClanLevelContainer and CostContainer keep what they hold.
    containers.Register<ClanActionsHistoryContainer, ClanContainer, ClanLevelContainer, ClanMemberPolicyContainer,
                        ClanTagContainer, CostContainer, JoinRequestsContainer, UserMembershipContainer>();
}

void SetupDataSetupers() {
    AddSetupers<ClanMainClanDataSetupper, ManageClanDataSetupper, ClanEditClanClanDataSetupper, CreateClanDataSetupper,
                ClanSubmitTagClanDataSetupper, ClanSubmitReleasedTagClanDataSetupper, ClanExtendTagClanDataSetupper,
                ClanReacquireTagClanDataSetupper, ClanActionsHistoryDataSetupper, ClanJoinRequestsDataSetupper,
                SuggestedClanDataSetupper, SearchedClanDataSetupper, ClanReleasedTagsDataSetupper,
                OthersClanDataSetupper, PlayerTagDataSetupper>();
}

void SetupUIDataContainers() {
    auto& containers = ServiceLocator::Find<ClanUIDataContainerService>();
    // These are six instances of one template. They all hold the same kind of text, and only the
    // distinct type lets a screen look up its own.
    containers.Register<SubmitTagUIDataContainer, ExtendTagUIDataContainer, ReleasedTagUIDataContainer,
                        CancelTagUIDataContainer, RequestClanUIDataContainer, ClanTagStateUIDataContainer>();
}

}  // namespace

void ClanPlusFeatureInitializer::Install() {
    using foundation::AddServices;
    AddServices<ClanActorService, ClanDataSetuperService, ClanInitializerService, ClanNotifierService,
                ClanDataPropagatorService, ClanUIDataContainerService>();
    SetupClanActors();
    SetupClanInitializers();
    SetupDataSetupers();
    SetupUIDataContainers();
    // TagAppearanceChangerService registers with PlayerTagProfileDataPropagator in its
    // constructor, so SetupDataSetupers has to come before this. LeadersTagLoader looks up
    // account::UserModelContainer in the same way, which is not added here and must be there
    // already.
    AddServices<ClanAssetManager, ServerClanDataContainerService, ClanDataGetterRequesterService,
                TagAppearanceChangerService, LeadersTagLoader>();
    AddServices<ClanMessagePresenterService, LateClanOutcomePresenter, ClanCreatedClansAnalyticsSender,
                ClanRegisteredTagsAnalyticsSender, ClanTagRenewalAnalyticsSender>();
    // The request is handed over as a task, not sent within Install.
    foundation::AddStartupTask(
        {.name = "GetClanBaseData", .run = foundation::Run<&ClanDataGetterRequesterService::SendClanBaseDataRequest>});
}

}  // namespace social::clans
