#pragma once
#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"
#include "supporter/model/support_banner_model.h"

namespace supporter {

/// One kind of picture whose address is in the base data.
struct RemoteAssetContainer {
    /// Nothing for an unknown identifier; empty where the server names no picture.
    std::optional<std::string> (*findAddress)(const std::string& identifier);
    const char* defaultSprite;  // when there is no picture, or its download fails
    double border = 0;          // of a nine-sliced one, in pixels

    /// An empty sprite for an unknown identifier.
    engine::Task<engine::Sprite> GetAsset(const std::string& identifier) const;
    engine::Sprite GetDefault() const;
};

namespace SupporterAssetProvider {
// By the slug of a support type
extern const RemoteAssetContainer SupporterNameBackgroundAssetContainer, SupportTabBannerBackgroundAssetContainer,
    MatchMakingSupportBannerBackgroundAssetContainer, BottomSectionBackgroundAssetContainer,
    SupportTypeBadgeAssetContainer, PurchaseTypeRibbonAssetContainer,
    SupportTabMentionedPlayerNameBackgroundAssetContainer, MatchMakingMentionedPlayerNameBackgroundAssetContainer,
    RepliedSupportTabBackgroundAssetContainer, RepliedMatchMakingSupportBackgroundAssetContainer,
    SupportInfoTypeBannerAssetContainer;
// By their own slugs, in any case
extern const RemoteAssetContainer RelationIconAssetContainer, ReactionIconAssetContainer;

engine::Sprite GetSocialMediaIcon(SocialMediaType network);
}  // namespace SupporterAssetProvider

}  // namespace supporter
