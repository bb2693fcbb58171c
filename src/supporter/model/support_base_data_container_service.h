#pragma once
#include "foundation/services/state_service.h"
#include "supporter/model/support_banner_model.h"

namespace supporter {

/// The addresses of a tier's pictures in one style. The compact style has only the first three.
struct SupportStyleTheme {
    std::string PanelBackgroundUrl, ReplyPanelImageUrl, MentionedNameBackgroundImageUrl;
    std::string BadgeIconUrl, RibbonImageUrl, SupporterNameBackgroundImageUrl, BottomPanelBackgroundImageUrl;
    FIELDS(kIgnoreCase, (PanelBackgroundUrl, "background"), (ReplyPanelImageUrl, "reply_panel"),
           (MentionedNameBackgroundImageUrl, "mentioned_username_background"), (BadgeIconUrl, "badge"),
           (RibbonImageUrl, "purchase_type_ribbon"), (SupporterNameBackgroundImageUrl, "supporter_name_background"),
           (BottomPanelBackgroundImageUrl, "bottom_panel"))
};
using SupportTabTheme = SupportStyleTheme;
using MatchMakingSupportTheme = SupportStyleTheme;

struct SupportTheme {
    std::optional<SupportTabTheme> FullStyle;
    std::optional<MatchMakingSupportTheme> CompactStyle;
    FIELDS(kSnakeCase, kIgnoreCase, FullStyle, CompactStyle)
};

struct SupportTypeDto {
    std::optional<int> id, tier;
    std::string name, slug;
    std::optional<SupportTheme> theme;
    FIELDS(kIgnoreCase, id, name, tier, slug, theme)
};

/// A relation that one may declare towards a mentioned player.
struct MentionRelationDto {
    std::optional<int> id;
    std::string name, slug, iconUrl;
    FIELDS(kSnakeCase, kIgnoreCase, id, name, slug, iconUrl)
};
using ReactionDto = MentionRelationDto;
using SupportInfoDto = SupportInfoBannerModel;

struct SupportConfigDto {
    std::vector<SupportInfoDto> Infos;
    std::string InfoDescription;
    std::map<std::string, std::string> PurchaseTypes;  // labels by a banner's "reason"
    std::map<std::string, std::string> SupportTiers;   // labels by tier number
    std::map<std::string, int> SupportTiersCharLimit;  // by tier number
    int DelayBetweenMainMenuPageSupportsRotation = 5;  // seconds
    int DelayBetweenMatchmakingPageSupportsRotation = 5;
    bool IsReactionsActive = false;
    FIELDS(kSnakeCase, kIgnoreCase, Infos, InfoDescription, PurchaseTypes, SupportTiers, SupportTiersCharLimit,
           IsReactionsActive, kRequired, DelayBetweenMainMenuPageSupportsRotation,
           DelayBetweenMatchmakingPageSupportsRotation)
};

struct SupportConfigRootDto {
    double SupporterMaxDuration = 0;  // seconds for which a banner is listed
    SupportConfigDto Config;
    FIELDS(kSnakeCase, kIgnoreCase, kRequired, SupporterMaxDuration, Config)
};

/// What must be known before a banner can be drawn or published. The start-up fills it.
class SupportBaseDataContainerService final : public foundation::StateService<SupportBaseDataContainerService> {
public:
    std::vector<SupportTypeDto> supportTypes;
    std::vector<MentionRelationDto> mentionTypes;
    std::vector<ReactionDto> reactionDtos;
    SupportConfigDto config;
    std::chrono::seconds supportMaxDuration{};

    const SupportTypeDto* FindSupportType(const std::string& slug) const {
        const auto found = std::ranges::find(supportTypes, slug, &SupportTypeDto::slug);
        return found == supportTypes.end() ? nullptr : &*found;
    }
    /// 0 for an unknown type.
    int RetrieveSupporterTypeTier(const std::string& slug) const {
        auto* supportType = FindSupportType(slug);
        return supportType ? supportType->tier.value_or(0) : 0;
    }
    int GetMottoLimit(const std::string& slug) const {
        constexpr int kDefaultLimit = 80;
        const auto found = config.SupportTiersCharLimit.find(std::to_string(RetrieveSupporterTypeTier(slug)));
        return found == config.SupportTiersCharLimit.end() ? kDefaultLimit : found->second;
    }
    SupportInfoPopupModel GetSupportInfoModelData() const { return {config.Infos, config.InfoDescription}; }
};

inline SupportBaseDataContainerService& BaseData() { return SupportBaseDataContainerService::Get(); }

}  // namespace supporter
