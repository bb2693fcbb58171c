#include "assets/download/online_asset_assembler.h"

#include "assets/animated/moving_pictures.h"
#include "assets/download/zip_archive_reader.h"
#include "engine/draw/picture_memory.h"
#include "engine/kernel/decode_budget.h"
#include "engine/kernel/record.h"
#include "engine/kernel/strings.h"
#include "engine/motion/atlas.h"
#include "foundation/util/background.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

using Files = ZipArchiveReader::Files;
using Endings = std::initializer_list<const char*>;

constexpr const char* kManifestEntryName = "manifest.json";

struct SkeletonError : std::exception {};

struct OnlineSpineFiles {
    std::string skeleton;
    std::string atlas;
    std::vector<std::string> textures;
    std::string startingAnimation;
    double scale = 0;
    FIELDS(kIgnoreCase, skeleton, atlas, textures, startingAnimation, scale)
};

struct OnlineAssetManifest {
    std::string render;
    std::string sprite;
    std::optional<OnlineSpineFiles> spine;
    std::string sound;
    FIELDS(kIgnoreCase, render, sprite, spine, sound)
};

std::vector<std::string> NamesEndingIn(const Files& files, Endings endings) {
    std::vector<std::string> names;
    for (auto& [name, bytes] : files) {
        const std::string lower = engine::Lower(name);
        if (lower.ends_with(kManifestEntryName)) continue;
        if (std::ranges::any_of(endings, [&](auto ending) { return lower.ends_with(ending); })) names.push_back(name);
    }
    return names;
}

std::string FirstNameEndingIn(const Files& files, Endings endings) {
    const auto names = NamesEndingIn(files, endings);
    return names.empty() ? "" : names.front();
}

std::string_view BytesOf(const Files& files, const std::string& name) {
    auto found = files.find(name);
    return found == files.end() ? std::string_view() : found->second;
}

std::string LastSegment(const std::string& path) { return path.substr(path.find_last_of("/\\") + 1); }

/// The images that are pages of the atlas, in the atlas' order.
std::vector<std::string> TexturesNamedIn(std::string_view atlas, const std::vector<std::string>& images) {
    std::map<std::string, std::string> unused;
    for (auto& image : images)
        unused.emplace(engine::Lower(image), image);
    engine::DecodeBudget::Take(std::size_t(std::ranges::count(atlas, '\n')) * sizeof(std::string));
    std::vector<std::string> pages;
    for (auto& line : engine::Split(atlas, '\n')) {
        engine::DecodeBudget::CheckTime();
        const auto image = unused.extract(engine::Lower(LastSegment(engine::Trimmed(line))));
        if (image) pages.push_back(image.mapped());
    }
    return pages;
}

/// What a pack without a manifest holds, found by the endings of its files.
struct OnlineZipLayout {
    std::vector<std::string> images;
    OnlineSpineFiles spine;
    bool HasSpine() const { return !spine.skeleton.empty() && !spine.atlas.empty(); }

    static OnlineZipLayout Find(const Files& files) {
        OnlineZipLayout layout{.images = NamesEndingIn(files, {".png", ".jpg", ".jpeg"})};
        OnlineSpineFiles& spine = layout.spine;
        spine.skeleton = FirstNameEndingIn(files, {".skel", ".skel.bytes"});
        if (spine.skeleton.empty()) spine.skeleton = FirstNameEndingIn(files, {".json"});
        spine.atlas = FirstNameEndingIn(files, {".atlas", ".atlas.txt"});
        spine.textures = TexturesNamedIn(BytesOf(files, spine.atlas), layout.images);
        if (spine.textures.empty()) spine.textures = layout.images;
        return layout;
    }
};

/// Moves what is drawn to the middle of its picture, by whole pixels.
std::shared_ptr<const engine::Texture> CenterArtwork(std::shared_ptr<const engine::Texture> texture) {
    const int width = texture->Width();
    const int height = texture->Height();
    const std::uint32_t* from = texture->Pixels();
    int left = width;
    int right = -1;
    int top = height;
    int bottom = -1;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const bool transparent = from[y * width + x] >> 24 == 0;
            if (transparent) continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = y;
        }
    const int dx = (width - 1 - right - left) / 2;
    const int dy = (height - 1 - bottom - top) / 2;
    if (right < 0 || (dx == 0 && dy == 0)) return texture;

    std::vector<std::uint32_t> pixels(std::size_t(width) * std::size_t(height));
    for (int y = top; y <= bottom; ++y)
        std::copy_n(from + y * width + left, right - left + 1, pixels.begin() + (y + dy) * width + left + dx);
    return engine::Texture::FromPixels(width, height, std::move(pixels));
}

/// A picture or a moving one. Throws for what is neither.
struct SpriteAssetBuilder {
    static engine::Sprite Build(const std::string& assetId, std::string_view imageData, bool centerPicture) {
        engine::Sprite sprite;
        if (auto moving = MovingPictures::TryCreate(assetId, imageData)) {
            sprite = *moving;
        } else {
            auto texture = engine::Texture::Decode(imageData);
            if (centerPicture) texture = CenterArtwork(texture);
            sprite = engine::Sprite::Of(FitToMemory(texture));
        }
        sprite.name = assetId;
        return sprite;
    }
};

/// Those that the atlas has a page for, by their places. Of an atlas that can't be read, the first one.
std::set<std::size_t> FindNeededTextures(std::string_view atlasText, const std::vector<std::string>& textures) {
    try {
        const auto atlas = engine::Atlas::Parse(atlasText);
        std::set<std::size_t> needed;
        for (std::size_t page = 0; page < atlas.pages.size(); ++page)
            if (const auto file = atlas.FileOf(page, textures)) needed.insert(*file);
        return needed;
    } catch (const std::exception&) {
        return {0};
    }
}

/// A skeleton with its atlas and textures. Throws when it can't be built.
struct SpineAssetBuilder {
    static std::shared_ptr<const engine::SkeletonData> Build(const std::string& assetId, const OnlineSpineFiles& spine,
                                                             const Files& files) {
        engine::SkeletonData::Files parts{.name = assetId,
                                          .skeleton = std::string(BytesOf(files, spine.skeleton)),
                                          .atlas = std::string(BytesOf(files, spine.atlas))};
        if (spine.scale > 0) parts.scale = spine.scale;
        std::vector<std::string> textures;
        for (std::set<std::string> seen; auto& name : spine.textures)
            if (files.contains(name) && seen.insert(name).second) textures.push_back(name);
        for (auto& name : textures)
            parts.pictures.push_back({.name = name});
        for (std::size_t place : FindNeededTextures(parts.atlas, textures))
            if (place < textures.size())
                parts.pictures[place].texture = FitToMemory(engine::Texture::Decode(BytesOf(files, textures[place])));
        auto skeleton = engine::SkeletonData::Build(parts);
        if (!skeleton->CanBuild()) throw SkeletonError();
        return skeleton;
    }
};

/// The decoding of one file. Throws for what is broken.
class Assembly {
public:
    Assembly(const std::string& assetId, OnlineContentKind hint, bool isSticker) : hint_(hint), isSticker_(isSticker) {
        asset_.AssetId = assetId;
    }

    BaseAsset Build(std::string_view payload) {
        if (ZipArchiveReader::IsZip(payload)) {
            BuildFromPack(ZipArchiveReader::Read(payload));
        } else {
            if (hint_ == OnlineContentKind::Spine)
                Warn(" is meant to be a Spine but is not a zip; showing it as a picture");
            BuildPicture(payload);
        }
        if (!asset_) asset_.FailureReason = "Downloaded file could not be decoded as a usable cosmetic.";
        const bool isComposite = asset_.Sprite && asset_.SkeletonDataAsset;
        if (isSticker_ && !isComposite) asset_.Kind = AssetKind::Sticker;
        return std::move(asset_);
    }

private:
    void Warn(const std::string& what) const {
        foundation::Background::Warn("[OnlineAssetAssembler] " + asset_.AssetId + what);
    }

    void BuildFromPack(const Files& files) {
        if (auto manifest = ReadManifest(files))
            BuildFromManifest(files, *manifest);
        else
            BuildFromLayout(files, OnlineZipLayout::Find(files));
    }

    std::optional<OnlineAssetManifest> ReadManifest(const Files& files) const {
        auto found = files.find(kManifestEntryName);
        if (found == files.end()) return std::nullopt;
        try {
            return engine::FromJson<std::optional<OnlineAssetManifest>>(engine::Json::Parse(found->second));
        } catch (const std::exception& e) {
            Warn(std::string(": unreadable manifest.json: ") + e.what());
            return std::nullopt;
        }
    }

    void BuildFromManifest(const Files& files, const OnlineAssetManifest& manifest) {
        const bool isComposite = manifest.render == "composite";
        if (isComposite || manifest.render == "sprite") BuildPicture(BytesOf(files, manifest.sprite));
        if (!isComposite && manifest.render != "spine") return;
        if (!manifest.spine) throw std::runtime_error("its manifest names no skeleton");
        BuildSkeleton(files, *manifest.spine);
        if (!isComposite) AddSound(files, LastSegment(manifest.sound));
    }

    void BuildFromLayout(const Files& files, const OnlineZipLayout& layout) {
        const bool hasOnePicture = layout.images.size() == 1;
        if (layout.HasSpine() && !(hasOnePicture && hint_ == OnlineContentKind::Picture)) {
            BuildSkeleton(files, layout.spine);
            AddSound(files, "");
        } else if (hasOnePicture) {
            if (hint_ == OnlineContentKind::Spine)
                Warn(" is meant to be a Spine but its zip holds one picture and no skeleton; showing the picture");
            BuildPicture(BytesOf(files, layout.images.front()));
        } else {
            Warn(": the zip has no manifest and no recognizable skeleton, atlas or single picture");
        }
    }

    void BuildPicture(std::string_view bytes) {
        if (!bytes.empty()) asset_.Sprite = SpriteAssetBuilder::Build(asset_.AssetId, bytes, isSticker_);
    }

    void BuildSkeleton(const Files& files, const OnlineSpineFiles& spine) {
        const auto skeleton = SpineAssetBuilder::Build(asset_.AssetId, spine, files);
        if (skeleton->IsStill()) Warn(" is shown as a still picture: " + skeleton->Problem());
        asset_.Kind = AssetKind::Spine;
        asset_.SkeletonDataAsset = skeleton;
        asset_.ManifestAnimation = spine.startingAnimation;
        asset_.StartingAnimation = spine.startingAnimation;
        if (asset_.StartingAnimation.empty() && !skeleton->animations.empty())
            asset_.StartingAnimation = skeleton->animations.front().name;
    }

    void AddSound(const Files& files, std::string name) {
        if (!files.contains(name)) name = FirstNameEndingIn(files, {".mp3", ".ogg", ".wav"});
        asset_.SoundData = BytesOf(files, name);
        if (!asset_.SoundData.empty()) asset_.SoundFileName = name;
    }

    BaseAsset asset_;
    OnlineContentKind hint_;
    bool isSticker_;
};

}  // namespace

BaseAsset OnlineAssetAssembler::Assemble(const std::string& assetId, std::string_view payload,
                                         OnlineContentKind hint) const {
    const engine::DecodeBudget budget;
    try {
        BaseAsset asset =
            Assembly(assetId, hint, allAreStickers || OnlineAssetNameParser::IsSticker(assetId)).Build(payload);
        // What was made of the rest would cost as much each time.
        if (budget.IsExceeded()) throw engine::OverBudget("it takes too much memory or time");
        return asset;
    } catch (const SkeletonError&) {
        return {.AssetId = assetId, .FailureReason = "Downloaded Spine skeleton could not be decoded."};
    } catch (const std::exception& e) {
        foundation::Background::Warn("[OnlineAssetLoader] could not read " + assetId + ": " + e.what());
        return {.AssetId = assetId, .FailureReason = std::string("Downloaded file could not be decoded: ") + e.what()};
    }
}

std::string SpineAnimationChain::Pick(const BaseAsset& asset, const std::string& catalogAnimation,
                                      const std::string& defaultAnimation) {
    const engine::SkeletonData& skeleton = *asset.SkeletonDataAsset;
    if (IsUsable(asset, "catalog", catalogAnimation)) return catalogAnimation;
    if (IsUsable(asset, "manifest", asset.ManifestAnimation)) return asset.ManifestAnimation;
    if (!defaultAnimation.empty() && skeleton.Has(defaultAnimation)) return defaultAnimation;
    return skeleton.animations.empty() ? "" : skeleton.animations.front().name;
}

bool SpineAnimationChain::IsUsable(const BaseAsset& asset, const std::string& source, const std::string& animation) {
    if (animation.empty()) return false;
    if (asset.SkeletonDataAsset->Has(animation)) return true;
    if (warned_.insert(asset.AssetId + "|" + source + "|" + animation).second)
        foundation::LogWarning(
            "[SpineAnimationChain] {}: the {} names animation \"{}\", which the skeleton does not have", asset.AssetId,
            source, animation);
    return false;
}

}  // namespace assets
