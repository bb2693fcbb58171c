/*
 * Carries out the four actions on a clan's tag: submit, extend, renew and relinquish. Each one
 * opens a record, makes its checks on the device, asks the server, and then tells its success or
 * failure listeners. Submitting and extending also check permission and price first and pay on the
 * device; the other two check just that there is a tag. LogAction stands last, so an action that
 * was refused or failed does not reach it.
 */
#include "social/clans/actions/tag_actors.h"

#include "social/clans/data/clan_data_generator.h"
#include "social/clans/server/requesters.h"

namespace social::clans {

using engine::Task;
using Feasibility = ClanActionFeasibilityCheckerResult;

Task<> ClanTagSubmitter::DoPermittedAction(std::string tagName) {
    BeginRecord();
    auto& failed = Notifier<ClanSubmitTagFailureNotifier>();
    if (CheckClanActionExecutionFeasibility() == Feasibility::PlayerDoesNotHavePermissionResult)
        co_return failed.Notify({FailureKind::PlayerPermissionDeniedError});
    // The price depends on the number of letters, and a count without a price gives an empty cost
    // kind. A name of four letters therefore ends here, before the tag's state or the price is
    // looked at.
    const auto costKind = SubmitTagCost.ForLetters(LetterCount(tagName));
    if (!costKind) co_return failed.Notify({FailureKind::IncorrectTagCharacterCountError});
    auto& tags = Container<ClanTagContainer>();
    // Any state other than NoneTag refuses the new name.
    if (ClanDataGenerator::GenerateTagState(tags.GetClanTag(), tags.Rules()) != TagState::NoneTag)
        co_return failed.Notify({FailureKind::AlreadyHasTagError});
    const auto cost = Container<CostContainer>().RetrieveCost(costKind);
    // The price is checked before the request but paid after its success, so a failed request
    // takes nothing from the wallet on the device.
    if (const auto refusal = co_await CheckPrice(cost)) co_return failed.Notify(*refusal);

    const auto result = co_await ClanSubmitTagRequester::RequestToSubmitTag(tagName);
    // From here on the outcome goes through Tell together with the server's result; the refusals
    // above have no such result and notify directly.
    if (!result.IsSucceed()) co_return Tell<ClanSubmitTagFailureNotifier>(result, result.failure);

    Pay(*cost);
    // Stored before the listeners are told, so that one that reads the container finds the new
    // tag.
    Container<ClanTagContainer>().InitializeTag(result.responseData);
    Tell<ClanSubmitTagSucceedNotifier>(
        result, ClanActionSucceedResult{.kind = SucceedKind::SubmitTagSucceed, .tagName = tagName});
    LogAction();
}

Task<> ClanTagExtender::DoPermittedAction(TimeSpan duration) {
    BeginRecord();
    action_.extendDuration = duration;
    auto& failed = Notifier<ClanExtendTagFailureNotifier>();
    if (CheckClanActionExecutionFeasibility() == Feasibility::PlayerDoesNotHavePermissionResult)
        co_return failed.Notify({FailureKind::PlayerPermissionDeniedError});
    auto& tags = Container<ClanTagContainer>();
    auto tag = tags.GetClanTag();
    if (!tag) co_return failed.Notify({FailureKind::TagIDIsEmptyError});
    // The price follows the letters of the present name; the duration plays no part in it.
    const auto cost = Container<CostContainer>().RetrieveCost(ExtendTagCost.ForLetters(LetterCount(tag->name)));
    if (const auto refusal = co_await CheckPrice(cost)) co_return failed.Notify(*refusal);

    const auto result = co_await ClanExtendTagRequester::RequestToExtendTag(*tag);
    if (!result.IsSucceed()) co_return Tell<ClanExtendTagFailureNotifier>(result, result.failure);

    // Taken before ExtendTime moves the tag. Computed later, it would describe the extended tag,
    // and listeners could not tell from what state it was extended.
    const SucceedExtendTagData before{ClanDataGenerator::GenerateTagState(tag, tags.Rules())};
    Pay(*cost);
    tag->ExtendTime(duration);
    tags.InitializeTag(tag);
    Tell<ClanExtendTagSucceedNotifier>(
        result, ClanActionSucceedResult{.kind = SucceedKind::TagExtensionSucceed, .extension = before});
    LogAction();
}

Task<> ClanTagRenewer::DoPermittedAction() {
    BeginRecord();
    auto& failed = Notifier<ClanRenewTagFailureNotifier>();
    const auto tag = Container<ClanTagContainer>().GetClanTag();
    if (!tag) co_return failed.Notify({FailureKind::TagIDIsEmptyError});

    const auto result = co_await ClanRenewTagRequester::RequestToRenewTag(*tag);
    if (!result.IsSucceed()) co_return Tell<ClanRenewTagFailureNotifier>(result, result.failure);

    // Neither the wallet nor the stored tag is touched here, so a listener still finds the old tag
    // in the container.
    Tell<ClanRenewTagSucceedNotifier>(result, SucceedKind::TagRenewSucceed);
    LogAction();
}

Task<> ClanTagRelinquisher::DoPermittedAction() {
    BeginRecord();
    auto& failed = Notifier<ClanRelinquishTagFailureNotifier>();
    const auto tag = Container<ClanTagContainer>().GetClanTag();
    if (!tag) co_return failed.Notify({FailureKind::TagIDIsEmptyError});

    const auto result = co_await ClanRelinquishTagRequester::RequestToRelinquishTag(tag->id);
    if (!result.IsSucceed()) co_return Tell<ClanRelinquishTagFailureNotifier>(result, result.failure);

    // An empty tag makes the extender, the renewer and another relinquishing end with
    // TagIDIsEmptyError.
    Container<ClanTagContainer>().InitializeTag(std::nullopt);
    Tell<ClanRelinquishTagSucceedNotifier>(result, SucceedKind::TagRelinquishSucceed);
    LogAction();
}

}  // namespace social::clans
