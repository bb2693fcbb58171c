#include "social/clans/server/clan_notification_action_factory.h"

#include "social/clans/server/clan_data_adapter.h"

namespace social::clans {
namespace {

enum class Parties { None, Actor, ActorAndTarget };
struct NotificationType {
    std::string_view text;
    Parties needs;
    ClanActionKind kind;
};
constexpr NotificationType kNotificationTypes[] = {
    {"user_joined", Parties::Actor, ClanActionKind::JoinClanAction},
    {"user_left", Parties::Actor, ClanActionKind::LeaveClanAction},
    {"user_kicked", Parties::ActorAndTarget, ClanActionKind::KickMemberClanAction},
    {"user_promoted", Parties::Actor, ClanActionKind::PromoteMemberClanAction},
    {"ownership_transferred", Parties::ActorAndTarget, ClanActionKind::OwnershipTrensferredClanAction},
    {"join_req_accept", Parties::ActorAndTarget, ClanActionKind::AcceptJoinClanRequestAction},
    {"join_req_decline", Parties::ActorAndTarget, ClanActionKind::DeclineJoinClanRequestAction},
    {"join_changed", Parties::Actor, ClanActionKind::ChangeMemberAdditionPolicyClanAction},
    {"name_changed", Parties::Actor, ClanActionKind::EditClanNameAction},
    {"asset_selected", Parties::Actor, ClanActionKind::EditCosmeticClanAction},
    {"tag_submitted", Parties::Actor, ClanActionKind::SubmitClanTagAction},
    {"tag_extended", Parties::Actor, ClanActionKind::ExtendClanTagAction},
    {"tag_revoked", Parties::Actor, ClanActionKind::RelinquishClanTagAction},
    {"tag_expired", Parties::None, ClanActionKind::TagExpiredClanAction},
};

}  // namespace

std::optional<ClanAction> ClanNotificationActionFactory::Create(std::string_view notificationType,
                                                                const engine::Json& initiator,
                                                                const engine::Json& target,
                                                                std::optional<std::int64_t> extendDuration,
                                                                std::int64_t createdTime) {
    const auto* type = std::ranges::find(kNotificationTypes, notificationType, &NotificationType::text);
    if (type == std::end(kNotificationTypes)) return std::nullopt;
    ClanAction action{type->kind, ClanDataAdapter::TimeOf(createdTime), CreateMember(initiator), CreateMember(target),
                      ClanDataAdapter::DurationOf(double(extendDuration.value_or(0)))};
    if (type->needs != Parties::None && !action.actor) return std::nullopt;
    if (type->needs == Parties::ActorAndTarget && !action.target) return std::nullopt;
    return action;
}

std::optional<Member> ClanNotificationActionFactory::CreateMember(const engine::Json& userData) {
    if (!userData.IsMap()) return std::nullopt;
    return Member{.userModel = account::GenerateUserModel(userData), .clanRole = ClanRole::NormalMember};
}

}  // namespace social::clans
