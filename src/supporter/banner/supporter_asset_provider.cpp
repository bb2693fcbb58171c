/*
 * Finds the picture for a slug and supplies a default by name. Each container joins a lookup that
 * turns a slug into an address, the name of a default sprite and, for stretched pictures, a
 * border. GetAsset runs the lookup at once and leaves the download to a task. Without an address
 * the task gives an empty sprite, and after a failed download it gives the default. The lookups
 * read the base data at each call, so they follow its current content.
 */
#include "supporter/banner/supporter_asset_provider.h"

#include "engine/kernel/strings.h"
#include "net/cache/image_load_manager.h"
#include "supporter/model/support_base_data_container_service.h"

using namespace engine;

namespace supporter {
namespace {

using Address = std::optional<std::string>;
using Pictures = SupportStyleTheme;
// Member pointers that pick one of a theme's two styles. As template arguments they let InTheme
// serve each pairing of style and picture.
constexpr auto kFull = &SupportTheme::FullStyle;
constexpr auto kCompact = &SupportTheme::CompactStyle;
constexpr double kBannerBorder = 40;
constexpr double kReplyBorder = 20;
constexpr double kNameBorder = 28;

// A slug without a known support type has no address, and neither has a theme that lacks the
// wanted style. The dereference binds tighter than the member pointer, so the style is taken from
// the theme itself, and the picture from the style itself.
template <auto style, auto picture> Address InTheme(const std::string& slug) {
    const SupportTypeDto* supportType = BaseData().FindSupportType(slug);
    if (!supportType) return std::nullopt;
    if (!supportType->theme) return "";
    const auto& pictures = *supportType->theme.*style;
    return pictures ? Address(*pictures.*picture) : std::nullopt;
}

// Uses the full style for every banner, as there is no compact variant of this picture.
Address NameBackgroundAddress(const std::string& slug) {
    if (!BaseData().FindSupportType(slug)) return "";
    return InTheme<kFull, &Pictures::SupporterNameBackgroundImageUrl>(slug);
}

// The template argument is the getter to search, so mention types and reactions share this code.
// Case is ignored, and the first match wins.
template <auto list> Address IconAddress(const std::string& slug) {
    for (auto& entry : (BaseData().*list)())
        if (EqualsIgnoringCase(entry.slug, slug)) return entry.iconUrl;
    return std::nullopt;
}

// Tiers without a type are skipped. Here the slug has to match exactly, case included.
Address InfoAddress(const std::string& slug) {
    for (auto& tier : BaseData().GetSupportInfoModels())
        if (auto* type = tier.GetAttribute<SupportInfoBannerTypeAttribute>(); type && type->SupportType == slug)
            return type->ImageUrl;
    return "";
}

// Half the sprite's size is the upper limit, so that opposite borders never overlap. A border of
// 40 on a sprite of 60 by 100 gives 30 left and right, because 60 / 2 is less than 40, and 40 at
// top and bottom.
Sprite CreateSpriteWith9Sliced(Sprite sprite, double border) {
    sprite.left = sprite.right = std::min(border, sprite.Size().x / 2);
    sprite.bottom = sprite.top = std::min(border, sprite.Size().y / 2);
    return sprite;
}

// The container is copied because the border and the default are needed after the download, when
// the caller's container may be gone.
Task<Sprite> LoadAsset(RemoteAssetContainer container, Address address) {
    if (!address) co_return Sprite();
    const Sprite sprite =
        co_await foundation::ServiceLocator::Find<net::ImageLoadManager>().TryDownloadImageFromURL(*address);
    co_return sprite ? CreateSpriteWith9Sliced(sprite, container.border) : container.GetDefault();
}

}  // namespace

// Not a coroutine itself: the identifier is used only before this returns, so the caller's string
// needn't outlive the call.
Task<Sprite> RemoteAssetContainer::GetAsset(const std::string& identifier) const {
    return LoadAsset(*this, findAddress(identifier));
}

Sprite RemoteAssetContainer::GetDefault() const {
    return CreateSpriteWith9Sliced(Sprite::Named(defaultSprite), border);
}

namespace SupporterAssetProvider {

const RemoteAssetContainer SupporterNameBackgroundAssetContainer{NameBackgroundAddress, "supporter_name", kNameBorder};
const RemoteAssetContainer SupportTabBannerBackgroundAssetContainer{InTheme<kFull, &Pictures::PanelBackgroundUrl>,
                                                                    "supporter_back", kBannerBorder};
// Shares its default with the support tab's container, so until a picture arrives both styles show
// the same one.
const RemoteAssetContainer MatchMakingSupportBannerBackgroundAssetContainer{
    InTheme<kCompact, &Pictures::PanelBackgroundUrl>, "supporter_back", kBannerBorder};
const RemoteAssetContainer BottomSectionBackgroundAssetContainer{
    InTheme<kFull, &Pictures::BottomPanelBackgroundImageUrl>, "supporter_bottom"};
const RemoteAssetContainer SupportTypeBadgeAssetContainer{InTheme<kFull, &Pictures::BadgeIconUrl>, "military_medal"};
const RemoteAssetContainer PurchaseTypeRibbonAssetContainer{InTheme<kFull, &Pictures::RibbonImageUrl>,
                                                            "supporter_ribbon"};
const RemoteAssetContainer SupportTabMentionedPlayerNameBackgroundAssetContainer{
    InTheme<kFull, &Pictures::MentionedNameBackgroundImageUrl>, "supporter_name", kNameBorder};
const RemoteAssetContainer MatchMakingMentionedPlayerNameBackgroundAssetContainer{
    InTheme<kCompact, &Pictures::MentionedNameBackgroundImageUrl>, "supporter_name", kNameBorder};
const RemoteAssetContainer RepliedSupportTabBackgroundAssetContainer{InTheme<kFull, &Pictures::ReplyPanelImageUrl>,
                                                                     "supporter_reply", kReplyBorder};
const RemoteAssetContainer RepliedMatchMakingSupportBackgroundAssetContainer{
    InTheme<kCompact, &Pictures::ReplyPanelImageUrl>, "supporter_reply", kReplyBorder};
const RemoteAssetContainer SupportInfoTypeBannerAssetContainer{InfoAddress, "military_medal"};
// Keyed by relation, and the next one by reaction slug, so neither depends on the banner's tier.
const RemoteAssetContainer RelationIconAssetContainer{IconAddress<&SupportBaseDataContainerService::GetMentionTypes>,
                                                      "handshake"};
const RemoteAssetContainer ReactionIconAssetContainer{IconAddress<&SupportBaseDataContainerService::GetReactions>,
                                                      "star"};

// These icons are found by name and need no download, so they are there at once. Any network other
// than Instagram and Telegram gets the last icon.
Sprite GetSocialMediaIcon(SocialMediaType network) {
    if (network == SocialMediaType::Instagram) return Sprite::Named("link_instagram");
    return Sprite::Named(network == SocialMediaType::Telegram ? "link_telegram" : "link_rubika");
}

}  // namespace SupporterAssetProvider
}  // namespace supporter
