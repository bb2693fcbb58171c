#include "assets/kinds/avatar_asset_service.h"

#include "assets/kinds/cosmetic_materials.h"
#include "assets/loaders/local_asset_loader.h"
#include "engine/kernel/strings.h"
#include "foundation/settings/restriction_service.h"

namespace assets {
namespace {

using foundation::ServiceLocator;

const std::string kIconKeyPrefix = "avatar_icon_";
const std::string kFullBodyKeyPrefix = "avatar_fullbody_";

bool IsIconKey(const std::string& key) { return key.starts_with(kIconKeyPrefix); }

std::string AvatarIdOf(const std::string& key) {
    const std::size_t prefix = (IsIconKey(key) ? kIconKeyPrefix : kFullBodyKeyPrefix).size();
    return key.substr(std::min(prefix, key.size()));
}

const DynamicAsset* FindBuiltIn(const std::string& avatarId) {
    for (auto& entry : DynamicAsset::All())
        if (entry.kind == AssetKind::Avatar && entry.uniqueID == avatarId) return &entry;
    return nullptr;
}

struct AvatarGenderParser {
    /// By the first telling word in the names, of which links count by their file name.
    static std::optional<Gender> Parse(std::initializer_list<std::string> names) {
        for (auto& name : names) {
            std::string file = engine::Lower(WithoutQuery(name));
            file = file.substr(file.find_last_of("/\\") + 1);
            std::ranges::replace_if(file, [](char c) { return c < 'a' || c > 'z'; }, ' ');
            for (auto& word : engine::Split(file, ' ')) {
                if (word == "female" || word == "woman" || word == "women") return Gender::Woman;
                if (word == "male" || word == "man" || word == "men") return Gender::Man;
            }
        }
        return std::nullopt;
    }
};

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
    engine::Ref<AvatarAssetService> avatars_;
};

}  // namespace

AvatarAssetService::AvatarAssetService()
    : CosmeticService({.list = "avatars",
                       .label = "Avatar",
                       .cacheFolder = "AvatarCache",
                       .animation = SpineAnimationChain::AvatarDefault}),
      fullBodies_(engine::Make<FullBodySource>(*this)) {}

std::string AvatarAssetService::Key(const std::string& avatarId, AvatarPart part) {
    if (avatarId.empty()) return "";
    return (part == AvatarPart::Icon ? kIconKeyPrefix : kFullBodyKeyPrefix) + foundation::GetDisplayAvatarId(avatarId);
}

Gender AvatarAssetService::GetGender(const std::string& avatarId) const {
    auto found = genders_.find(foundation::GetDisplayAvatarId(avatarId));
    return found != genders_.end() ? found->second : BuiltInGender(avatarId);
}

engine::Sprite AvatarAssetService::BuiltInIcon(const std::string& avatarId) {
    auto* avatar = FindBuiltIn(foundation::GetDisplayAvatarId(avatarId));
    return avatar ? avatar->LoadSprite() : engine::Sprite();
}

engine::Sprite AvatarAssetService::DefaultIcon(Gender gender) {
    const char* id = gender == Gender::Woman ? LocalAssetLoader::DefaultFemaleId : LocalAssetLoader::DefaultId;
    return FindBuiltIn(id)->LoadSprite();
}

Gender AvatarAssetService::BuiltInGender(const std::string& avatarId) {
    auto* avatar = FindBuiltIn(foundation::GetDisplayAvatarId(avatarId));
    return avatar ? avatar->GetGender() : Gender::Man;
}

CosmeticVisual AvatarAssetService::BuiltIn(const std::string& key) const {
    const std::string id = AvatarIdOf(key);
    if (IsIconKey(key)) return {.Id = id, .Sprite = BuiltInIcon(id)};
    const BaseAsset avatar = ServiceLocator::Find<LocalAssetLoader>().FindAvatar(id);
    return avatar.SkeletonDataAsset ? CosmeticVisual::Of(avatar) : CosmeticVisual();
}

bool AvatarAssetService::ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) {
    const auto body = CosmeticCatalogJson::ReadContent(item, id, "AvatarsConfig");
    const OnlineAssetEntry icon{
        .Url = CosmeticCatalogJson::Clean(item["icon"]), .Version = body.Version, .Kind = OnlineContentKind::Picture};
    if (auto gender = AvatarGenderParser::Parse({item.Get("gender", ""), icon.Url, body.Url})) genders_[id] = *gender;
    if (!icon.Url.empty()) to[kIconKeyPrefix + id] = icon;
    if (!body.Url.empty()) to[kFullBodyKeyPrefix + id] = body;
    return !icon.Url.empty() || !body.Url.empty();
}

CosmeticVisual AvatarAssetService::ToVisual(const std::string& key, const BaseAsset& asset) const {
    CosmeticVisual visual = CosmeticService::ToVisual(key, asset);
    visual.Id = AvatarIdOf(key);
    auto* entry = FindEntry(key);
    if (!visual.IsSpine() || !entry) return visual;
    visual.CatalogMaterial = ServiceLocator::Find<CosmeticMaterials>().Find(entry->Material);
    if (visual.CatalogMaterial) visual.Material = visual.CatalogMaterial;
    return visual;
}

std::string AvatarAssetService::LabelOf(const std::string& key) const {
    return CosmeticService::LabelOf(AvatarIdOf(key)) + (IsIconKey(key) ? " (icon)" : " (full body)");
}

}  // namespace assets
