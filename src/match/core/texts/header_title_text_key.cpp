#include "match/core/texts/header_title_text_key.h"

namespace match {

HeaderTitleTextKey RoleActionsResultsTexts::Targeted(const std::string& request) {
    using enum HeaderTitleTextKey;
    static const std::map<std::string, HeaderTitleTextKey> results{
        {"DoctorLecterShotAbilityRequest", YouShotPlayer},
        {"ProfessionalShotAbilityRequest", YouShotPlayer},
        {"GodFatherShotAbilityRequest", YouShotPlayer},
        {"NormalVavuzShotAbilityRequest", YouShotPlayer},
        {"FinalShotAttemptRequest", YouShotPlayer},
        {"SixthSenseAbilityRequest", YouGuessedRole},
        {"DetectiveInspectionAbilityRequest", YouRequestedInquiry},
        {"DoctorHealAbilityRequest", YouHealedPlayer},
        {"VertigoUseRequest", YouApplyVertigoForPlayer},
        {"GreenPathUseRequest", YouApplyGreenPathForPlayer},
        {"RedCarpetUseRequest", YouApplyRedCarpetForPlayer},
        {"PsychiatristMuteRequest", YouMutedPlayerAsPsychiatrist},
        {"DoctorLecterHealAbilityRequest", YouHealedPlayerAsLecter},
        {"MayorDirectEliminationRequest", YouEliminatePlayerAsMayor}};
    auto result = results.find(request);
    return result == results.end() ? YouSelectedPlayer : result->second;
}

std::optional<HeaderTitleTextKey> RoleActionsResultsTexts::Plain(const std::string& request) {
    if (request == "MayorCancelVotingRequest") return HeaderTitleTextKey::YouCanceledVotingAsMayor;
    return std::nullopt;
}

}  // namespace match
