/*
 * Turns a recorded clan action into the sentence and the icon that stand for it. A lookup by kind
 * walks a constant table, and the entry it finds builds the message: its name completes the text
 * key, while the action supplies the two people and the number of days. A kind outside the table
 * ends in an exception, so a caller that goes through several actions has to catch it for each
 * one.
 */
#include "social/clans/screens/page/clan_action_message_strategy_factory.h"

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "ui/util/number_text.h"

namespace social::clans {
namespace {

using Kind = ClanActionKind;
// GetStrategy hands out references into this table, which stay valid because it has static
// storage. The second column is part of a text key, so a renamed entry looks up another text.
constexpr ClanActionMessageStrategy kMessageStrategies[] = {
    {Kind::ChangeMemberAdditionPolicyClanAction, "ChangeMemberAdditionPolicyMessageStrategy", "key"},
    {Kind::EditClanNameAction, "EditClanNameMessageStrategy", "memo"},
    {Kind::EditCosmeticClanAction, "EditCosmeticMessageStrategy", "palette"},
    {Kind::JoinClanAction, "JoinClanMessageStrategy", "wave"},
    {Kind::LeaveClanAction, "LeaveClanMessageStrategy", "door"},
    {Kind::RelinquishClanTagAction, "RelinquishClanTagMessageStrategy", "dove"},
    {Kind::SubmitClanTagAction, "SubmitClanTagMessageStrategy", "label"},
    {Kind::ExtendClanTagAction, "ExtendClanTagMessageStrategy", "calendar"},
    {Kind::KickMemberClanAction, "KickMemberMessageStrategy", "prohibited"},
    {Kind::PromoteMemberClanAction, "PromoteMemberMessageStrategy", "star"},
    {Kind::OwnershipTrensferredClanAction, "TransferOwnershipMessageStrategy", "crown"},
    {Kind::TagExpiredClanAction, "TagExpiredMessageStrategy", "hourglass"},
    {Kind::AcceptJoinClanRequestAction, "AcceptJoinRequestMessageStrategy", "check"},
    {Kind::DeclineJoinClanRequestAction, "DeclineJoinRequestMessageStrategy", "cross"},
};

// A missing person or profile gives an empty name, so the sentence is still built.
std::string GetName(const std::optional<Member>& person) {
    return person && person->userModel.profile ? person->userModel.profile->name : "";
}

}  // namespace

ClanActionMessageDTO ClanActionMessageStrategy::CreateMessage(const ClanAction& action) const {
    // Whole days, rounded down: an extension of 47 hours is told as 1.
    const std::string days = ui::NumberText(std::chrono::floor<std::chrono::days>(action.extendDuration).count());
    const std::string key = std::string("clans.history.") + name;
    return {engine::Texts::Get(key, {GetName(action.actor), days, GetName(action.target)}), icon};
}

const ClanActionMessageStrategy& ClanActionMessageStrategyFactory::GetStrategy(const ClanAction& action) {
    for (const auto& strategy : kMessageStrategies)
        if (strategy.kind == action.kind) return strategy;
    throw std::invalid_argument("No strategy found for type " + engine::EnumName(action.kind));
}

}  // namespace social::clans
