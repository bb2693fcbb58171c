/*
 * Offers developer options that feed made-up game master messages into the match, so its screens
 * can be tried without a real game master acting. Each option builds a response and hands it to
 * DevTool, either as a live message through Play or as one repeated after a rejoin through Replay.
 * The small templates cover responses that differ only in type, and the lambdas cover those that
 * need their own field or a conversion. Nothing else in the file uses the table, which is built as
 * a constant of the namespace.
 */
#include "foundation/devtools/dev_options.h"
#include "match/tools/dev_tool.h"
#include "match/transport/contract/game_master.h"

namespace match {
namespace {

// The heading shared by all the options below.
constexpr auto kGroup = "Game Master";
// The limit that the three used-up messages will name. It is sample data and restricts nothing
// here.
constexpr int kMaximumUsage = 2;

// The inner braces fill the part of T that holds MaximumUsage, so T must be buildable from such a
// part.
template <class T> void PlayLimit() { DevTool::Play(T{{.MaximumUsage = kMaximumUsage}}); }
// The same for responses about one player. The target is the number typed into the option, passed
// on unchecked.
template <class T> void PlayAbout(int target) { DevTool::Play(T{{.Target = target}}); }

// Plays a fixed cast of ten roles, so the option needs no input.
void RevealRoles() {
    using enum RoleType;
    // Filled entry by entry, because the key of each role is worked out from the entries already
    // there.
    GameMasterPlayerRoleBinding binding;
    // The size before each insertion becomes the player's id: the first role gets 0, the god
    // father, seventh in the list, gets 6, and the last gets 9. The ids therefore have no gaps,
    // and the order of this list decides who gets which role. Doctors may repeat, since the key is
    // the player and not the role.
    for (RoleType role : {DoctorRoleType, CitizenRoleType, DetectiveRoleType, DoctorLecterRoleType, DieHardRoleType,
                          DoctorRoleType, GodFatherRoleType, DoctorRoleType, DoctorRoleType, DoctorRoleType})
        binding.PlayerRoles.emplace(int(binding.PlayerRoles.size()), role);
    DevTool::Play(binding);
}

/// From "1, 5".
GameMasterNightEliminationResponse NightElimination(const std::string& ids) { return {.Targets = DevTool::Ids(ids)}; }

// An entry holds the group, the option's name, the function to run and, if it takes input, a label
// for that input. The labels must agree with the function's parameters: an int for one player, a
// string for a list of ids. ShowRateGodButton takes an int as a flag, where 0 means unavailable
// and any other number available.
const devtools::DevelopmentOptionsDefinition kOptions{
    "Features.GameMaster.GameMasterDevOptions",
    {
        {kGroup, "RevealRolesForGameMaster", RevealRoles},
        {kGroup,
         "GameMasterActionPermissionGranted",
         [](int target) { DevTool::Play(GameMasterActionPermissionGrantedResponse{.DefaultSelectedTarget = target}); },
         {"targetPlayer"}},
        {kGroup, "GameMasterActionsPermissionRevoke", DevTool::PlayEmpty<GameMasterActionsPermissionRevokeResponse>},
        {kGroup, "GameMasterReservedChallengeSpeaking",
         DevTool::PlayEmpty<GameMasterReservedChallengeSpeakingResponse>},
        {kGroup, "GameMasterRevokedChallengeSpeaking", DevTool::PlayEmpty<GameMasterRevokedChallengeSpeakingResponse>},
        {kGroup, "GameMasterActionRejectedResponse", DevTool::PlayEmpty<GameMasterActionRejectedResponse>},
        {kGroup, "GameMasterUsedUpEliminationAbilityResponse", PlayLimit<GameMasterUsedUpEliminationAbilityResponse>},
        {kGroup, "GameMasterUsedUpChallengeAbilityResponse", PlayLimit<GameMasterUsedUpChallengeAbilityResponse>},
        {kGroup, "GameMasterUsedUpRevokeVotePermissionAbilityResponse",
         PlayLimit<GameMasterUsedUpRevokeVotePermissionAbilityResponse>},
        {kGroup, "GameMasterPrivateWarningResponse", DevTool::PlayEmpty<GameMasterPrivateWarningResponse>},
        {kGroup, "GameMasterPublicWarningResponse", PlayAbout<GameMasterPublicWarningResponse>, {"target"}},
        {kGroup, "GameMasterPrivateRevokedVotePermissionResponse",
         DevTool::PlayEmpty<GameMasterPrivateRevokedVotePermissionResponse>},
        {kGroup,
         "GameMasterPublicRevokedVotePermissionResponse",
         PlayAbout<GameMasterPublicRevokedVotePermissionResponse>,
         {"target"}},
        {kGroup, "GameMasterPrivateSkippedTurnResponse", DevTool::PlayEmpty<GameMasterPrivateSkippedTurnResponse>},
        {kGroup, "GameMasterPrivateEliminationMessage", DevTool::PlayEmpty<GameMasterPrivateEliminationResponse>},
        {kGroup,
         "Announce_GameMaster_InstantElimination",
         [](int id) { DevTool::Play(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup,
         "Rejoin_Announce_GameMaster_InstantElimination",
         [](int id) { DevTool::Replay(GameMasterInstantEliminationResponse{.Target = id}); },
         {"eliminatedId"}},
        {kGroup,
         "Announce_GameMaster_NightElimination",
         [](std::string ids) { DevTool::Play(NightElimination(ids)); },
         {"eliminatedIds"}},
        {kGroup,
         "Rejoin_Announce_GameMaster_NightElimination",
         [](std::string ids) { DevTool::Replay(NightElimination(ids)); },
         {"eliminatedIds"}},
        {kGroup,
         "ShowRateGodButton",
         [](int state) { DevTool::Play(GameMasterScoreAvailabilityResponse{.IsAvailable = state != 0}); },
         {"state (0 or 1)"}},
    }};

}  // namespace
}  // namespace match
