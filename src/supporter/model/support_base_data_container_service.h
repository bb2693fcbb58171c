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

/// One entry of the information popup.
struct SupportInfoDto {
    std::string SupportType, ImageUrl, Description;
    FIELDS(kSnakeCase, kIgnoreCase, SupportType, ImageUrl, Description)
};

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

struct SupportConfigRootAdapter {
    /// A tier has an attribute only for what the server sent.
    static std::vector<SupportInfoBannerModel> ConvertToInfoModels(const SupportConfigRootDto& dto);
};

/// What must be known before a banner can be drawn or published. The start-up fills it.
class SupportBaseDataContainerService final : public foundation::StateService<SupportBaseDataContainerService> {
public:
    void Initialize(std::vector<SupportTypeDto> supportTypes, std::vector<MentionRelationDto> mentionTypes,
                    std::vector<ReactionDto> reactions, const SupportConfigRootDto& configuration);

    const std::vector<SupportTypeDto>& GetSupportTypes() const { return supportTypes_; }
    const std::vector<MentionRelationDto>& GetMentionTypes() const { return mentionTypes_; }
    const std::vector<ReactionDto>& GetReactions() const { return reactionDtos_; }
    std::vector<std::string> GetReactionsSlug() const;
    bool IsReactionsActive() const { return config_.IsReactionsActive; }

    /// Null for an unknown type.
    const SupportTypeDto* FindSupportType(const std::string& slug) const;
    /// 0 for an unknown type.
    int RetrieveSupporterTypeTier(const std::string& slug) const;
    /// Labels by tier number.
    const std::map<std::string, std::string>& GetSupportTiersTranslates() const { return config_.SupportTiers; }
    /// Labels by a banner's "reason".
    const std::map<std::string, std::string>& GetPurchaseTypesTranslates() const { return config_.PurchaseTypes; }
    /// The longest motto, by tier number.
    const std::map<std::string, int>& GetSupportTiersCharLimit() const { return config_.SupportTiersCharLimit; }

    const std::vector<SupportInfoBannerModel>& GetSupportInfoModels() const { return supportInfoBannerModels_; }
    const std::string& GetInfoPopupDescription() const { return config_.InfoDescription; }
    /// For how long a banner is listed.
    std::chrono::seconds GetSupportMaxDuration() const { return supportMaxDuration_; }
    // Seconds
    int GetDelayBetweenMainMenuPageSupportsRotation() const { return config_.DelayBetweenMainMenuPageSupportsRotation; }
    int GetDelayBetweenMatchmakingPageSupportsRotation() const {
        return config_.DelayBetweenMatchmakingPageSupportsRotation;
    }

private:
    std::vector<SupportTypeDto> supportTypes_;
    std::vector<MentionRelationDto> mentionTypes_;
    std::vector<ReactionDto> reactionDtos_;
    std::vector<SupportInfoBannerModel> supportInfoBannerModels_;
    SupportConfigDto config_;
    std::chrono::seconds supportMaxDuration_{};
};

inline SupportBaseDataContainerService& BaseData() { return SupportBaseDataContainerService::Get(); }

}  // namespace supporter
