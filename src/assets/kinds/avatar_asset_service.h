#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

enum class AvatarPart { Icon, FullBody };

/// The avatars that players choose from and are seen by. Each has two parts, which are loaded by their keys.
class AvatarAssetService final : public CosmeticService {
public:
    AvatarAssetService();

    /// The key of what is shown for the avatar: of its replacement, when the player's language doesn't offer it.
    static std::string Key(const std::string& avatarId, AvatarPart part);
    /// By the catalogue, else by the build, else Man.
    Gender GetGender(const std::string& avatarId) const;
    /// The full bodies by avatar id. The placeholder is the default body of the avatar's gender.
    CosmeticSource& FullBodies() { return *fullBodies_; }

    // These need no service, and load no full body.
    static engine::Sprite BuiltInIcon(const std::string& avatarId);
    static engine::Sprite DefaultIcon(Gender gender);
    static Gender BuiltInGender(const std::string& avatarId);
    static std::vector<std::string> BuiltInIds();

private:
    CosmeticVisual BuiltIn(const std::string& key) const override;
    bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) override;
    void ForgetItems() override { genders_.clear(); }
    CosmeticVisual ToVisual(const std::string& key, const BaseAsset& asset) const override;
    std::string LabelOf(const std::string& key) const override;
    std::string ArtworkOf(const std::string& key) const override;

    std::map<std::string, Gender> genders_;
    engine::Own<CosmeticSource> fullBodies_;
};

}  // namespace assets
