#pragma once
#include <map>
#include <optional>

#include "engine/draw/sprite.h"
#include "engine/kernel/task.h"

namespace shop {

/// A picture that a view can show, with the address or name under which it was asked for.
struct ImageAsset {
    std::string ID;
    engine::Sprite Icon;
    std::optional<engine::Task<ImageAsset>> Awaited{};  // the picture itself, while the icon only stands in for it
    const std::string& GetIdentifier() const { return ID; }
};
struct SpriteAsset : ImageAsset {
    static SpriteAsset Create(std::string id, engine::Sprite icon) { return {{std::move(id), std::move(icon)}}; }
};
struct AdsAsset : ImageAsset {};

struct ItemCurrencyVornAsset {
    std::string ID;
    engine::Sprite sprite;
    const std::string& GetIdentifier() const { return ID; }
    ImageAsset GetImageAsset() const { return {ID, sprite}; }
};

/// The base of all that an AssetProvider holds.
class VornAssetContainer : public engine::Object {
public:
    virtual void Initialize() {}
};

/// Assets that come with the game, by their exact identifier.
template <class Stored, class Result = ImageAsset, class Identifier = std::string>
class LocalAssetContainer : public VornAssetContainer {
public:
    LocalAssetContainer(Stored defaultAsset, std::vector<Stored> assets)
        : defaultAsset_(std::move(defaultAsset)), assets_(std::move(assets)) {}

    /// The task is already complete. An unknown identifier gives the default asset.
    engine::Task<Result> GetAsset(Identifier identifier) const {
        const auto found = std::ranges::find(assets_, identifier, &Stored::GetIdentifier);
        co_return found == assets_.end() ? defaultAsset_ : *found;
    }

private:
    Stored defaultAsset_;
    std::vector<Stored> assets_;
};

/// The server's pictures for one place on a card, by their address. Each is shaped like the default sprite, so that it
/// stretches alike, and stays in memory as long as the container does.
class RemoteSpriteAssetContainer : public VornAssetContainer {
public:
    explicit RemoteSpriteAssetContainer(engine::Sprite defaultSprite) : defaultSprite_(std::move(defaultSprite)) {}

    /// Without an address, or when the download fails, the asset holds the default sprite. After a failure the picture
    /// is asked for until it comes.
    engine::Task<ImageAsset> GetAsset(std::optional<std::string> imageUrl);

private:
    engine::Task<ImageAsset> TryAgain(std::string imageUrl);

    engine::Sprite defaultSprite_;
    std::map<std::string, ImageAsset> cachedSprites_;
    std::map<std::string, engine::Task<ImageAsset>> awaited_;
};

}  // namespace shop
