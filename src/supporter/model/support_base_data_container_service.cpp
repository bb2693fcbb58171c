/*
 * Holds the base data from the server for the rest of the feature. Initialize replaces all of it
 * at once, and the lookups then search the stored lists by slug. Before that call the lists are
 * empty, so each type is unknown and has tier 0.
 */
#include "supporter/model/support_base_data_container_service.h"

namespace supporter {

std::vector<SupportInfoBannerModel> SupportConfigRootAdapter::ConvertToInfoModels(const SupportConfigRootDto& dto) {
    std::vector<SupportInfoBannerModel> models;
    for (auto& info : dto.Config.Infos) {
        // Each entry gets a model, even one with no attributes, so the models keep the number and
        // order of the entries.
        auto& model = models.emplace_back();
        if (!info.SupportType.empty()) model.Add(SupportInfoBannerTypeAttribute{info.SupportType, info.ImageUrl});
        if (!info.Description.empty()) model.Add(SupportInfoBannerDescriptionAttribute{info.Description});
    }
    return models;
}

void SupportBaseDataContainerService::Initialize(std::vector<SupportTypeDto> supportTypes,
                                                 std::vector<MentionRelationDto> mentionTypes,
                                                 std::vector<ReactionDto> reactions,
                                                 const SupportConfigRootDto& configuration) {
    constexpr double kLongestSeconds = 1e12;
    supportTypes_ = std::move(supportTypes);
    mentionTypes_ = std::move(mentionTypes);
    reactionDtos_ = std::move(reactions);
    supportInfoBannerModels_ = SupportConfigRootAdapter::ConvertToInfoModels(configuration);
    config_ = configuration.Config;
    // Limited before the conversion, because a double outside the range of int64 has no defined
    // result. A negative duration becomes 0.
    supportMaxDuration_ =
        std::chrono::seconds(std::int64_t(std::clamp(configuration.SupporterMaxDuration, 0.0, kLongestSeconds)));
}

std::vector<std::string> SupportBaseDataContainerService::GetReactionsSlug() const {
    std::vector<std::string> slugs;
    std::ranges::transform(reactionDtos_, std::back_inserter(slugs), &ReactionDto::slug);
    return slugs;
}

// The pointer leads into the stored list and is valid until the next Initialize. Of two types with
// the same slug the first is found.
const SupportTypeDto* SupportBaseDataContainerService::FindSupportType(const std::string& slug) const {
    const auto found = std::ranges::find(supportTypes_, slug, &SupportTypeDto::slug);
    return found == supportTypes_.end() ? nullptr : &*found;
}

int SupportBaseDataContainerService::RetrieveSupporterTypeTier(const std::string& slug) const {
    auto* supportType = FindSupportType(slug);
    // A known type sent without a tier also gives 0, so 0 does not prove that the type is unknown.
    return supportType ? supportType->tier.value_or(0) : 0;
}

}  // namespace supporter
