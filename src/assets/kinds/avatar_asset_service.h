#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

enum class Gender { Man, Woman };
enum class AvatarPart { Icon, FullBody };

/// The portraits that players choose from and are seen by.
class AvatarAssetService final : public CosmeticService {
public:
    AvatarAssetService()
        : CosmeticService({.list = "avatars", .label = "Avatar", .cacheFolder = "AvatarCache", .animation = "idle"}) {}
    /// The catalogue's name of a part, by which it is loaded.
    static std::string Key(const std::string& avatarId, AvatarPart part);
    /// Of the build, or empty.
    static engine::Sprite BuiltInIcon(const std::string& avatarId);
    std::optional<Gender> CatalogGender(const std::string& avatarId) const;

private:
    CosmeticVisual BuiltIn(const std::string& key) const override;
    bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) override;
    void ForgetItems() override { genders_.clear(); }
    std::map<std::string, Gender> genders_;
};

}  // namespace assets
