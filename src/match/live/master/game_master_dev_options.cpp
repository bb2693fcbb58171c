#include "foundation/devtools/dev_options.h"
#include "match/tools/dev_tool.h"
#include "match/transport/contract/game_master.h"

namespace match {
namespace {

constexpr auto kGroup = "Game Master";
constexpr int kMaximumUsage = 2;

template <class T> void PlayLimit() { DevTool::Play(T{{.MaximumUsage = kMaximumUsage}}); }
template <class T> void PlayAbout(int target) { DevTool::Play(T{{.Target = target}}); }

void RevealRoles() {
    using enum RoleType;
    GameMasterPlayerRoleBinding binding;
    for (RoleType role : {DoctorRoleType, CitizenRoleType, DetectiveRoleType, DoctorLecterRoleType, DieHardRoleType,
                          DoctorRoleType, GodFatherRoleType, DoctorRoleType, DoctorRoleType, DoctorRoleType})
        binding.PlayerRoles.emplace(int(binding.PlayerRoles.size()), role);
    DevTool::Play(binding);
}

/// From "1, 5".
GameMasterNightEliminationResponse NightElimination(const std::string& ids) { return {.Targets = DevTool::Ids(ids)}; }

const devtools::DevelopmentOptionsDefinition kOptions{
    "Features.GameMaster.GameMasterDevOptions",
    {
        {kGroup, "RevealRolesForGameMaster", RevealRoles},
        {kGroup,
         "Grant Actions",
         [](int target) { DevTool::Play(GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = target}); },
         {"targetPlayer"}},
        {kGroup, "Revoke Actions", DevTool::PlayEmpty<GameMasterActionsPermissionRevokeResponse>},
        {kGroup, "Speech Reserved", DevTool::PlayEmpty<GameMasterReservedChallengeSpeakingResponse>},
        {kGroup, "Speech Given Back", DevTool::PlayEmpty<GameMasterRevokedChallengeSpeakingResponse>},
        {kGroup, "Action Rejected", DevTool::PlayEmpty<GameMasterActionRejectedResponse>},
        {kGroup, "Used Up Eliminations", PlayLimit<GameMasterUsedUpEliminationAbilityResponse>},
        {kGroup, "Used Up Speeches", PlayLimit<GameMasterUsedUpChallengeAbilityResponse>},
        {kGroup, "Used Up Vote Revocations", PlayLimit<GameMasterUsedUpRevokeVotePermissionAbilityResponse>},
        {kGroup, "Private Warning", DevTool::PlayEmpty<GameMasterPrivateWarningResponse>},
        {kGroup, "Public Warning", PlayAbout<GameMasterPublicWarningResponse>, {"target"}},
        {kGroup, "Private Revoked Vote", DevTool::PlayEmpty<GameMasterPrivateRevokedVotePermissionResponse>},
        {kGroup, "Public Revoked Vote", PlayAbout<GameMasterPublicRevokedVotePermissionResponse>, {"target"}},
        {kGroup, "Private Skipped Turn", DevTool::PlayEmpty<GameMasterPrivateSkippedTurnResponse>},
        {kGroup, "Private Elimination", DevTool::PlayEmpty<GameMasterPrivateEliminationResponse>},
        {kGroup,
         "Instant Elimination",
         [](int id) { DevTool::Play(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup,
         "Rejoin Instant Elimination",
         [](int id) { DevTool::Replay(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup, "Night Elimination", [](std::string ids) { DevTool::Play(NightElimination(ids)); }, {"eliminatedIds"}},
        {kGroup,
         "Rejoin Night Elimination",
         [](std::string ids) { DevTool::Replay(NightElimination(ids)); },
         {"eliminatedIds"}},
        {kGroup,
         "ShowRateGodButton",
         [](int state) { DevTool::Play(GameMasterScoreAvailabilityResponse{.IsAvailable = state != 0}); },
         {"state (0 or 1)"}},
    }};

}  // namespace
}  // namespace match
