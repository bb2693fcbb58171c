#include "engine/kernel/strings.h"
#include "foundation/devtools/dev_options.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/registry/presenter_registry.h"

namespace match {
namespace {

constexpr auto kGroup = "Game Master";
constexpr int kMaximumUsage = 2;

// Each option plays a message to the running match, as if the server had sent it.
template <class T> void Play(T response) { PresenterRegistry::InvokePresenters(GeneralResponseModel<T>{response}); }
template <class T> void Replay(T response) { PresenterRegistry::InvokePresenters(RejoinResponseModel<T>{response}); }
template <class T> void PlayEmpty() { Play(T()); }
template <class T> void PlayLimit() { Play(T{{.MaximumUsage = kMaximumUsage}}); }
template <class T> void PlayAbout(int target) { Play(T{{.Target = target}}); }

void RevealRoles() {
    using enum RoleType;
    GameMasterPlayerRoleBinding binding;
    for (RoleType role : {DoctorRoleType, CitizenRoleType, DetectiveRoleType, DoctorLecterRoleType, DieHardRoleType,
                          DoctorRoleType, GodFatherRoleType, DoctorRoleType, DoctorRoleType, DoctorRoleType})
        binding.PlayerRoles.emplace(int(binding.PlayerRoles.size()), role);
    Play(binding);
}

/// From "1, 5".
GameMasterNightEliminationResponse NightElimination(const std::string& ids) {
    GameMasterNightEliminationResponse response;
    for (auto& id : engine::Split(ids, ','))
        response.Targets.push_back(std::stoi(std::string(id)));
    return response;
}

const devtools::DevelopmentOptionsDefinition kOptions{
    "Features.GameMaster.GameMasterDevOptions",
    {
        {kGroup, "RevealRolesForGameMaster", RevealRoles},
        {kGroup,
         "Grant Actions",
         [](int target) { Play(GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = target}); },
         {"targetPlayer"}},
        {kGroup, "Revoke Actions", PlayEmpty<GameMasterActionsPermissionRevokeResponse>},
        {kGroup, "Speech Reserved", PlayEmpty<GameMasterReservedChallengeSpeakingResponse>},
        {kGroup, "Speech Given Back", PlayEmpty<GameMasterRevokedChallengeSpeakingResponse>},
        {kGroup, "Action Rejected", PlayEmpty<GameMasterActionRejectedResponse>},
        {kGroup, "Used Up Eliminations", PlayLimit<GameMasterUsedUpEliminationAbilityResponse>},
        {kGroup, "Used Up Speeches", PlayLimit<GameMasterUsedUpChallengeAbilityResponse>},
        {kGroup, "Used Up Vote Revocations", PlayLimit<GameMasterUsedUpRevokeVotePermissionAbilityResponse>},
        {kGroup, "Private Warning", PlayEmpty<GameMasterPrivateWarningResponse>},
        {kGroup, "Public Warning", PlayAbout<GameMasterPublicWarningResponse>, {"target"}},
        {kGroup, "Private Revoked Vote", PlayEmpty<GameMasterPrivateRevokedVotePermissionResponse>},
        {kGroup, "Public Revoked Vote", PlayAbout<GameMasterPublicRevokedVotePermissionResponse>, {"target"}},
        {kGroup, "Private Skipped Turn", PlayEmpty<GameMasterPrivateSkippedTurnResponse>},
        {kGroup, "Private Elimination", PlayEmpty<GameMasterPrivateEliminationResponse>},
        {kGroup,
         "Instant Elimination",
         [](int id) { Play(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup,
         "Rejoin Instant Elimination",
         [](int id) { Replay(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup, "Night Elimination", [](std::string ids) { Play(NightElimination(ids)); }, {"eliminatedIds"}},
        {kGroup, "Rejoin Night Elimination", [](std::string ids) { Replay(NightElimination(ids)); }, {"eliminatedIds"}},
        {kGroup,
         "ShowRateGodButton",
         [](int state) { Play(GameMasterScoreAvailabilityResponse{.IsAvailable = state != 0}); },
         {"state (0 or 1)"}},
    }};

}  // namespace
}  // namespace match
