/*
 * Serves avatars whose icon and full body are loaded separately under keys made of a prefix and
 * the avatar id. Key first swaps the id for the one to be shown, and AvatarIdOf takes the prefix
 * off again when a visual or label is made. ReadItem fills the downloadable entries and the
 * genders from the catalogue, while the BuiltIn methods answer from the assets in the build.
 * FullBodySource offers the full bodies to callers that know avatar ids and no keys.
 */
#include "assets/kinds/avatar_asset_service.h"

#include "assets/kinds/avatars_config.h"
#include "assets/kinds/cosmetic_materials.h"
#include "assets/loaders/local_asset_loader.h"
#include "foundation/settings/restriction_service.h"

namespace assets {
namespace {

using foundation::ServiceLocator;

const std::string kIconKeyPrefix = "avatar_icon_";
const std::string kFullBodyKeyPrefix = "avatar_fullbody_";

bool IsIconKey(const std::string& key) { return key.starts_with(kIconKeyPrefix); }

std::string AvatarIdOf(const std::string& key) {
    // The icon prefix has 12 characters, so "avatar_icon_fox" gives "fox". The minimum matters for
    // an empty key: substr(16) would throw on it, while substr(0) gives an empty id.
    const std::size_t prefix = (IsIconKey(key) ? kIconKeyPrefix : kFullBodyKeyPrefix).size();
    return key.substr(std::min(prefix, key.size()));
}

/// Empty, which shows the plain avatar, for a text that is too long to be an id. Other players may have sent anything.
std::string ShownIdOf(const std::string& avatarId) {
    constexpr std::size_t kLongestId = 64;
    // The length counts bytes: 64 still pass, 65 don't.
    return avatarId.size() > kLongestId ? "" : foundation::GetDisplayAvatarId(avatarId);
}

const DynamicAsset* FindBuiltIn(const std::string& avatarId) {
    for (auto& entry : DynamicAsset::All())
        if (entry.kind == AssetKind::Avatar && entry.uniqueID == avatarId) return &entry;
    return nullptr;
}

// Translates avatar ids into full-body keys and leaves the work to the avatar service, so loading,
// failures and retries stay in one place.
class FullBodySource final : public engine::Object, public CosmeticSource {
public:
    explicit FullBodySource(AvatarAssetService& avatars) : avatars_(&avatars) {}

    CosmeticVisual PlaceholderFor(const std::string& id) const override {
        return CosmeticVisual::Of(ServiceLocator::Find<LocalAssetLoader>().GetDefaultAvatar(avatars_->GetGender(id)));
    }
    CosmeticVisual TryGetReady(const std::string& id) const override { return avatars_->TryGetReady(KeyOf(id)); }
    engine::Task<CosmeticVisual> Load(std::string id) override { return avatars_->Load(KeyOf(id)); }
    void AllowRetry(const std::string& id) override { avatars_->AllowRetry(KeyOf(id)); }
    bool CanRetry(const std::string& id) const override { return avatars_->CanRetry(KeyOf(id)); }

private:
    static std::string KeyOf(const std::string& id) { return AvatarAssetService::Key(id, AvatarPart::FullBody); }
    // The service owns this object through fullBodies_, so the way back must not own the service.
    engine::Ref<AvatarAssetService> avatars_;
};

}  // namespace

// FullBodySource merely stores the address it gets here, as the service is still under
// construction.
AvatarAssetService::AvatarAssetService()
    : CosmeticService({.list = "avatars",
                       .label = "Avatar",
                       .cacheFolder = "AvatarCache",
                       .animation = SpineAnimationChain::AvatarDefault}),
      fullBodies_(engine::Make<FullBodySource>(*this)) {}

std::string AvatarAssetService::Key(const std::string& avatarId, AvatarPart part) {
    const std::string shown = ShownIdOf(avatarId);
    // An empty id gives an empty key and not a bare prefix, which would look like the key of an
    // avatar.
    return shown.empty() ? "" : (part == AvatarPart::Icon ? kIconKeyPrefix : kFullBodyKeyPrefix) + shown;
}

Gender AvatarAssetService::GetGender(const std::string& avatarId) const {
    // Looks under the id that is shown, so the gender fits the artwork that Key selects.
    // BuiltInGender gets the original id because it makes the same replacement itself.
    auto found = genders_.find(ShownIdOf(avatarId));
    return found != genders_.end() ? found->second : BuiltInGender(avatarId);
}

engine::Sprite AvatarAssetService::BuiltInIcon(const std::string& avatarId) {
    auto* avatar = FindBuiltIn(ShownIdOf(avatarId));
    return avatar ? avatar->LoadSprite() : engine::Sprite();
}

engine::Sprite AvatarAssetService::DefaultIcon(Gender gender) {
    const char* id = gender == Gender::Woman ? LocalAssetLoader::DefaultFemaleId : LocalAssetLoader::DefaultId;
    // Relies on both default ids being avatars in the build.
    return FindBuiltIn(id)->LoadSprite();
}

Gender AvatarAssetService::BuiltInGender(const std::string& avatarId) {
    auto* avatar = FindBuiltIn(ShownIdOf(avatarId));
    return avatar ? avatar->GetGender() : Gender::Man;
}

std::vector<std::string> AvatarAssetService::BuiltInIds() {
    std::vector<std::string> ids;
    for (auto& entry : DynamicAsset::All()) {
        // The two defaults stand in for missing avatars and are not offered as a choice.
        const bool isStandIn =
            entry.uniqueID == LocalAssetLoader::DefaultId || entry.uniqueID == LocalAssetLoader::DefaultFemaleId;
        if (entry.kind == AssetKind::Avatar && !isStandIn) ids.push_back(entry.uniqueID);
    }
    return ids;
}

CosmeticVisual AvatarAssetService::BuiltIn(const std::string& key) const {
    const std::string id = AvatarIdOf(key);
    // An icon visual carries its id even if the build has no sprite for it. A full body without a
    // skeleton gives an empty visual instead.
    if (IsIconKey(key)) return {.Id = id, .Sprite = BuiltInIcon(id)};
    const BaseAsset avatar = ServiceLocator::Find<LocalAssetLoader>().FindAvatar(id);
    return avatar.SkeletonDataAsset ? CosmeticVisual::Of(avatar) : CosmeticVisual();
}

bool AvatarAssetService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    const AvatarRemoteEntry avatar = AvatarsConfig::Read(item, id);
    // The gender is kept even if the item has no artwork to download and false is returned, so the
    // catalogue can set the gender of a built-in avatar.
    if (avatar.Gender) genders_[id] = *avatar.Gender;
    // A part without a URL gets no entry: an item with just an icon adds one key and still returns
    // true.
    if (!avatar.Icon.Url.empty()) to[kIconKeyPrefix + id] = avatar.Icon;
    if (!avatar.FullBody.Url.empty()) to[kFullBodyKeyPrefix + id] = avatar.FullBody;
    return !avatar.Icon.Url.empty() || !avatar.FullBody.Url.empty();
}

CosmeticVisual AvatarAssetService::ToVisual(const std::string& key, const BaseAsset& asset) const {
    CosmeticVisual visual = CosmeticService::ToVisual(key, asset);
    visual.Id = AvatarIdOf(key);
    auto* entry = FindEntry(key);
    // A catalogue material applies to Spine visuals with an entry; others keep what the base class
    // gave them.
    if (!visual.IsSpine() || !entry) return visual;
    visual.CatalogMaterial = ServiceLocator::Find<CosmeticMaterials>().Find(entry->Material);
    // If the entry's material isn't found, the asset's own stays in place.
    if (visual.CatalogMaterial) visual.Material = visual.CatalogMaterial;
    return visual;
}

std::string AvatarAssetService::LabelOf(const std::string& key) const {
    // The artwork is added because both parts have the same id and would otherwise share a label:
    // the icon's ends in "(icon)", the other's in "(full body)".
    return CosmeticService::LabelOf(AvatarIdOf(key)) + " (" + ArtworkOf(key) + ")";
}

std::string AvatarAssetService::ArtworkOf(const std::string& key) const {
    return IsIconKey(key) ? "icon" : "full body";
}

}  // namespace assets
