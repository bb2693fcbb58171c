#include "assets/download/online_asset_assembler.h"

#include "assets/download/background.h"
#include "assets/download/zip_archive_reader.h"
#include "engine/kernel/record.h"
#include "engine/kernel/strings.h"

namespace assets {
namespace {

using Files = std::map<std::string, std::string>;  // of a pack, by name

struct OnlineSpineFiles {
    std::string skeleton, atlas, startingAnimation;
    std::vector<std::string> textures;
    double scale = 0;
    FIELDS(skeleton, atlas, textures, startingAnimation, scale)
};
struct OnlineAssetManifest {
    std::string render, sprite, sound;
    std::optional<OnlineSpineFiles> spine;
    FIELDS(render, sprite, spine, sound)
};

bool EndsWith(const std::string& name, std::initializer_list<const char*> endings) {
    const std::string lower = engine::Lower(name);
    return std::ranges::any_of(endings, [&](auto ending) { return lower.ends_with(ending); });
}
std::string FirstWith(const Files& files, std::initializer_list<const char*> endings, const std::string& but = " ") {
    for (auto& [name, bytes] : files)
        if (EndsWith(name, endings) && !engine::Lower(name).ends_with(but)) return name;
    return "";
}
std::string BytesOf(const Files& files, const std::string& name) {
    auto found = files.find(name);
    return found == files.end() ? "" : found->second;
}

/// A picture whose drawing lies aside of its middle is moved there, by whole pixels.
std::shared_ptr<const engine::Texture> CenterArtwork(std::shared_ptr<const engine::Texture> texture) {
    const int width = texture->Width(), height = texture->Height();
    int x0 = width, x1 = -1, y0 = height, y1 = -1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (texture->Pixels()[y * width + x] >> 24) {
                x0 = std::min(x0, x);
                x1 = std::max(x1, x);
                y0 = std::min(y0, y);
                y1 = y;
            }
    const int dx = (width - 1 - x1 - x0) / 2, dy = (height - 1 - y1 - y0) / 2;
    if (x1 < 0 || (dx == 0 && dy == 0)) return texture;
    std::vector<std::uint32_t> pixels(std::size_t(width) * std::size_t(height));
    for (int y = y0; y <= y1; ++y)
        std::copy_n(texture->Pixels() + y * width + x0, x1 - x0 + 1, pixels.begin() + (y + dy) * width + x0 + dx);
    return engine::Texture::FromPixels(width, height, std::move(pixels));
}

class Assembly {
public:
    Assembly(const std::string& assetId, OnlineContentKind hint, bool centers) : hint_(hint), centers_(centers) {
        asset.AssetId = assetId;
    }

    void FromZip(const Files& files) {
        if (auto manifest = ReadManifest(files))
            FromManifest(files, *manifest);
        else
            FromNames(files);
    }
    void ShowPicture(std::string_view bytes) {
        auto texture = engine::Texture::Decode(bytes);
        asset.Sprite = engine::Sprite::Of(centers_ ? CenterArtwork(texture) : texture);
        asset.Sprite.name = asset.AssetId;
    }
    BaseAsset asset;

private:
    std::optional<OnlineAssetManifest> ReadManifest(const Files& files) const {
        auto found = files.find("manifest.json");
        if (found == files.end()) return std::nullopt;
        try {
            return engine::FromJson<OnlineAssetManifest>(engine::Json::Parse(found->second));
        } catch (const std::exception& e) {
            Background::Warn("[OnlineAssetAssembler] " + asset.AssetId + ": unreadable manifest.json: " + e.what());
            return std::nullopt;
        }
    }

    void FromManifest(const Files& files, const OnlineAssetManifest& manifest) {
        const bool both = manifest.render == "composite";
        if (both || manifest.render == "sprite") ShowPicture(BytesOf(files, manifest.sprite));
        if (!both && manifest.render != "spine") return;
        if (!manifest.spine) throw std::runtime_error("its manifest names no skeleton");
        ShowFigure(files, *manifest.spine);
        if (!both) AddSound(files, manifest.sound);
    }

    /// Finds the parts by their endings.
    void FromNames(const Files& files) {
        OnlineSpineFiles spine{.skeleton = FirstWith(files, {".skel", ".skel.bytes"}),
                               .atlas = FirstWith(files, {".atlas", ".atlas.txt"})};
        if (spine.skeleton.empty()) spine.skeleton = FirstWith(files, {".json"}, "manifest.json");
        for (auto& [name, bytes] : files)
            if (EndsWith(name, {".png", ".jpg", ".jpeg"})) spine.textures.push_back(name);
        const bool one = spine.textures.size() == 1, figure = !spine.skeleton.empty() && !spine.atlas.empty();
        if (one && (!figure || hint_ == OnlineContentKind::Picture))
            return ShowPicture(BytesOf(files, spine.textures[0]));
        if (!figure)
            throw std::runtime_error("the zip has no manifest and no recognizable skeleton, atlas or single picture");
        ShowFigure(files, spine);
        AddSound(files, "");
    }

    void ShowFigure(const Files& files, const OnlineSpineFiles& spine) {
        engine::SkeletonData::Files parts{
            .name = asset.AssetId, .skeleton = BytesOf(files, spine.skeleton), .atlas = BytesOf(files, spine.atlas)};
        if (spine.scale > 0) parts.scale = spine.scale;
        for (auto& name : spine.textures)
            if (files.contains(name)) parts.pictures.push_back({name, engine::Texture::Decode(BytesOf(files, name))});
        auto made = engine::SkeletonData::Build(parts);
        if (!made->CanBuild()) throw std::runtime_error("its skeleton can't be shown: " + made->Problem());
        if (made->IsStill())
            Background::Warn("[OnlineAssetAssembler] " + asset.AssetId + " stands still: " + made->Problem());
        asset.SkeletonDataAsset = made;
        asset.ManifestAnimation = spine.startingAnimation;
    }

    void AddSound(const Files& files, std::string name) {
        name = name.substr(name.find_last_of("/\\") + 1);
        if (!files.contains(name)) name = FirstWith(files, {".mp3", ".ogg", ".wav"});
        asset.SoundData = BytesOf(files, name);
        if (!asset.SoundData.empty()) asset.SoundFileName = name;
    }

    OnlineContentKind hint_;
    bool centers_;
};

}  // namespace

BaseAsset OnlineAssetAssembler::Assemble(const std::string& assetId, std::string_view payload,
                                         OnlineContentKind hint) const {
    Assembly assembly(assetId, hint, centersPictures);
    try {
        if (ZipArchiveReader::IsZip(payload))
            assembly.FromZip(ZipArchiveReader::Read(payload));
        else
            assembly.ShowPicture(payload);
        if (!assembly.asset)
            assembly.asset.FailureReason = "Downloaded file could not be decoded as a usable cosmetic.";
        return assembly.asset;
    } catch (const std::exception& e) {
        return {.AssetId = assetId, .FailureReason = std::string("Downloaded file could not be decoded: ") + e.what()};
    }
}

std::string SpineAnimationChain::Pick(const engine::SkeletonData& skeleton, const std::string& catalogAnimation,
                                      const std::string& manifestAnimation, const std::string& defaultAnimation) {
    for (auto& name : {catalogAnimation, manifestAnimation, defaultAnimation})
        if (!name.empty() && skeleton.Has(name)) return name;
    return skeleton.animations.empty() ? "" : skeleton.animations.front().name;
}

}  // namespace assets
