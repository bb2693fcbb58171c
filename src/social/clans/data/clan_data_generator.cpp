/*
 * Builds the screens' records afresh on each call from what the containers hold, and keeps nothing
 * itself. The helpers turn stored entities into the records' parts, and the public methods combine
 * these with prices, durations and the tag's state. GenerateTagState compares the tag's expiration
 * with the clock, so the same tag can give another state, and with it another price, on a later
 * call.
 */
#include "social/clans/data/clan_data_generator.h"

namespace social::clans {
namespace {

// The values are matched to the fields of ClanTagData by position, so their order must follow its
// declaration.
ClanTagData GenerateClanTagData(const ClanTag& tag) {
    return {tag.id, tag.tagCosmetic.plate, tag.name, tag.expirationTime, tag.reservationEnd};
}

ClanMembersData GenerateMembersData(const Clan& clan, const ClanLevel& level) {
    // The capacity comes from the ability at 0, so a level must have one; at() throws otherwise.
    ClanMembersData data{.maxMembersCapacity = level.clanAbilities.at(0).capacity};
    for (const Member& member : clan.members)
        data.members.push_back({member.id, member.clanRole, member.userModel});
    return data;
}

/// Without tag and members.
ClanData GenerateClanData(const Clan& clan) {
    return {.policy = {Container<ClanMemberPolicyContainer>().RetrieveClanMemberAdditionPolicy()},
            .cosmetics = clan.clanCosmeticModel,
            .name = {clan.clanName},
            .identification = {clan.id, clan.organizationId}};
}

// The price depends on the length of the tag's name: the letter count gives a cost kind, and the
// kind is looked up among the loaded costs. The callers put the result into their record
// unchecked, so a record can come without a price.
std::optional<Cost> CostForTag(const TagCostKinds& kinds, const ClanTag& tag) {
    return Container<CostContainer>().RetrieveCost(kinds.ForLetters(LetterCount(tag.name)));
}

}  // namespace

std::optional<ClanMainData> ClanDataGenerator::GenerateClanMainData() {
    const auto& clan = Container<ClanContainer>().RetrieveClan();
    if (!clan) return std::nullopt;
    auto& tags = Container<ClanTagContainer>();
    const auto& requests = Container<JoinRequestsContainer>();
    const auto& level = Container<ClanLevelContainer>().RetrieveCurrentLevel();

    ClanData data = GenerateClanData(*clan);
    if (tags.IsThereAnyTag()) data.tag = GenerateClanTagData(*tags.GetClanTag());
    // The members are left out while the level is unknown, because their capacity is read from it.
    if (level) data.members = GenerateMembersData(*clan, *level);
    return ClanMainData{.clanData = std::move(data),
                        .tagState = GenerateTagState(tags.GetClanTag(), tags.Rules()),
                        .clanActionsHistory = Container<ClanActionsHistoryContainer>().RetrieveHistory(),
                        .clanJoinRequests = requests.RetrieveAllRequests(),
                        .userClanRole = Container<UserMembershipContainer>().Role(),
                        .totalNumberOfJoinRequests = requests.GetAllRequestsCount()};
}

std::optional<EditClanData> ClanDataGenerator::GenerateEditClanData() {
    const auto& clan = Container<ClanContainer>().RetrieveClan();
    if (!clan) return std::nullopt;
    // A missing price does not stop this record, whereas GenerateCreateClanData returns none
    // without one.
    return EditClanData{Container<CostContainer>().RetrieveCost(CostKind::EditClanNameCost), GenerateClanData(*clan)};
}

std::optional<CreateClanData> ClanDataGenerator::GenerateCreateClanData() {
    const auto cost = Container<CostContainer>().RetrieveCost(CostKind::CreateClanCost);
    if (!cost) return std::nullopt;
    return CreateClanData{*cost};
}

SubmitTagData ClanDataGenerator::GenerateClanSubmitTagData() {
    // Needs neither a clan nor a tag. Before the costs are loaded, the record is still made, with
    // an empty price list.
    SubmitTagData data{.tagDurationAfterSubmition = Container<ClanTagContainer>().Rules().activationDuration};
    for (const Cost& cost : Container<CostContainer>().RetrieveCosts())
        if (SubmitTagCost.Has(cost.kind)) data.costs.push_back(cost);
    return data;
}

std::optional<ExtendTagData> ClanDataGenerator::GenerateClanExtendTagData() {
    auto& tags = Container<ClanTagContainer>();
    const auto& tag = tags.GetClanTag();
    if (!tag) return std::nullopt;
    const TagState state = GenerateTagState(tag, tags.Rules());
    // An expired tag that may still be renewed is priced as a reacquisition, and a tag in another
    // state as an extension.
    const TagCostKinds& costKinds = state == TagState::InPenaltyTime ? ReacquireTagCost : ExtendTagCost;
    return ExtendTagData{CostForTag(costKinds, *tag), tags.GetTagExtensionDuration(), tag->expirationTime,
                         GenerateClanTagData(*tag), state};
}

std::optional<ReacquireTagData> ClanDataGenerator::GenerateClanReacquireTagData() {
    auto& tags = Container<ClanTagContainer>();
    const auto& tag = tags.GetClanTag();
    if (!tag) return std::nullopt;
    return ReacquireTagData{CostForTag(ReacquireTagCost, *tag), tags.GetTagExtensionDuration(), tag->expirationTime,
                            GenerateClanTagData(*tag)};
}

// With an alarm of 3 days and a reacquiring window of 7, a tag with 5 days left is ActiveTag, and
// one with exactly 3 is CloseToDeadline. At the moment of expiration it becomes InPenaltyTime. Two
// days later -left is 2 days, still below 7; after exactly 7 days the result is NoneTag, as if
// there were no tag.
TagState ClanDataGenerator::GenerateTagState(const std::optional<ClanTag>& tag, const TagRules& rules) {
    if (!tag) return TagState::NoneTag;
    const TimeSpan left = tag->expirationTime - ClanTimeNow();
    if (left > TimeSpan()) {
        const std::chrono::days alarm(rules.daysBeforeTagExpirationToShowAlarm);
        return left > alarm ? TagState::ActiveTag : TagState::CloseToDeadline;
    }
    return -left < rules.reacquiringOpportunityDuration ? TagState::InPenaltyTime : TagState::NoneTag;
}

}  // namespace social::clans
