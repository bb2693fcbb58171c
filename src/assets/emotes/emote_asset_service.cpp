/*
 * Finds emotes by id, first among those of the build and then in the server's catalogue, and
 * offers them as sources for cosmetic slots. Reapply turns the catalogue into links for one
 * OnlineAssetLoader, with a prefix for each kind of file, and LinkKey leads from an emote to its
 * link. Decode makes a definition from a loaded skeleton and keeps it in decoded_ until the next
 * catalogue. The sound is decoded separately: Load waits for it, while TryGetReady may return an
 * emote that gets its sound later.
 */
#include "assets/emotes/emote_asset_service.h"

#include "assets/download/cosmetic_network.h"
#include "assets/download/find_by_id.h"
#include "assets/emotes/emote_sound_decoder.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

// One emote may have three files in the same loader, and the prefixes keep them apart: "cat"
// becomes "emote_spine_cat", "emote_icon_cat" and "emote_coupon_cat".
constexpr const char* kSpineKeyPrefix = "emote_spine_";
constexpr const char* kEmoteIconKeyPrefix = "emote_icon_";
constexpr const char* kCouponKeyPrefix = "emote_coupon_";

// Without a sprite even the id is left out, so the result is the same empty visual as for no
// emote.
CosmeticVisual PictureVisual(const std::string& id, const engine::Sprite& sprite) {
    return sprite ? CosmeticVisual{.Id = id, .Sprite = sprite} : CosmeticVisual();
}

CosmeticVisual PreviewVisual(const Emote& emote) {
    if (!emote) return {};
    return {.Id = emote->Id,
            .SkeletonDataAsset = emote->Skeleton,
            .Animation = emote->HitAnimation,
            .Material = emote->Material};
}

}  // namespace

// The sources for cosmetic slots

/// The icons, or the coupons.
class EmoteAssetService::PictureSource final : public engine::Object, public CosmeticSource {
public:
    // The prefix is for downloads, the bundled name is the key in the build's JSON, and the
    // silhouette is the sprite shown in place of a missing picture.
    struct Kind {
        std::string keyPrefix;
        std::string bundledName;
        std::string silhouette;
    };
    PictureSource(EmoteAssetService& owner, Kind kind) : owner_(owner), kind_(std::move(kind)) {}

    engine::Sprite Silhouette() const { return engine::Sprite::Named(kind_.silhouette); }

    engine::Sprite ReadySprite(const std::string& id) const {
        // A picture of the build wins over a downloaded one and needs no waiting.
        if (auto* bundled = FindBundled(id)) return bundled->Picture(kind_.bundledName);
        const auto loaded = owner_.online_->TryGetLoaded(DownloadKey(id));
        return loaded ? loaded->Sprite : engine::Sprite();
    }

    engine::Task<engine::Sprite> LoadSprite(std::string id) {
        if (auto ready = ReadySprite(id)) co_return ready;
        // The loader gives an empty asset after a failure, never null, so its sprite can be read
        // without a check and is then empty.
        co_return (co_await owner_.online_->GetAssetAsync(DownloadKey(id)))->Sprite;
    }

    engine::Task<> Prefetch(const std::string& id, DownloadPriority priority) {
        // The key is empty for a picture of the build, and the loader then has nothing to do.
        return owner_.online_->Prefetch(DownloadKey(id), priority);
    }

    CosmeticVisual PlaceholderFor(const std::string& id) const override { return PictureVisual(id, Silhouette()); }
    CosmeticVisual Missing() const override { return PictureVisual("", Silhouette()); }
    CosmeticVisual TryGetReady(const std::string& id) const override { return PictureVisual(id, ReadySprite(id)); }
    engine::Task<CosmeticVisual> Load(std::string id) override { co_return PictureVisual(id, co_await LoadSprite(id)); }
    void AllowRetry(const std::string& id) override { owner_.online_->AllowRetry(DownloadKey(id)); }
    // Only a download can be tried again, so this is false for pictures of the build and for
    // emotes without a link.
    bool CanRetry(const std::string& id) const override { return !DownloadKey(id).empty(); }

private:
    // An emote of the build that lacks this picture counts as not found, so the catalogue may
    // supply it.
    const BundledEmote* FindBundled(const std::string& id) const {
        auto* bundled = owner_.bundled_.Find(id);
        return bundled && bundled->HasPicture(kind_.bundledName) ? bundled : nullptr;
    }
    /// Empty when there is nothing to download.
    std::string DownloadKey(const std::string& id) const {
        return FindBundled(id) ? "" : owner_.LinkKey(kind_.keyPrefix, id);
    }

    // A plain reference: the service must outlive its sources.
    EmoteAssetService& owner_;
    Kind kind_;
};

// Shows the emote itself, playing its hit animation, and falls back on the icon's silhouette when
// there is none.
class EmoteAssetService::PreviewSource final : public engine::Object, public CosmeticSource {
public:
    explicit PreviewSource(EmoteAssetService& owner) : owner_(owner) {}

    CosmeticVisual Missing() const override { return owner_.Icons().Missing(); }
    CosmeticVisual TryGetReady(const std::string& id) const override { return PreviewVisual(owner_.TryGetReady(id)); }
    engine::Task<CosmeticVisual> Load(std::string id) override { co_return PreviewVisual(co_await owner_.Load(id)); }
    void AllowRetry(const std::string& id) override { owner_.AllowRetry(id); }
    bool CanRetry(const std::string& id) const override { return owner_.CanRetry(id); }

private:
    EmoteAssetService& owner_;
};

// Shows the icon, but the definition decides: without it the result is empty, even if the icon is
// there.
class EmoteAssetService::SendableSource final : public engine::Object, public CosmeticSource {
public:
    explicit SendableSource(EmoteAssetService& owner) : owner_(owner) {}

    CosmeticVisual PlaceholderFor(const std::string& id) const override {
        const engine::Sprite icon = owner_.ReadyIcon(id);
        return PictureVisual(id, icon ? icon : owner_.IconSilhouette());
    }
    CosmeticVisual TryGetReady(const std::string& id) const override {
        return owner_.TryGetReady(id) ? owner_.Icons().TryGetReady(id) : CosmeticVisual();
    }
    engine::Task<CosmeticVisual> Load(std::string id) override {
        if (!co_await owner_.Load(id)) co_return CosmeticVisual();
        // The result isn't needed, since PlaceholderFor looks the icon up again. If the icon
        // failed, the emote still appears, with the silhouette.
        co_await owner_.LoadIcon(id);
        co_return PlaceholderFor(id);
    }
    void AllowRetry(const std::string& id) override { owner_.AllowRetry(id); }
    // Either download may have failed, so one that can be repeated is enough.
    bool CanRetry(const std::string& id) const override { return owner_.CanRetry(id) || owner_.Icons().CanRetry(id); }

private:
    EmoteAssetService& owner_;
};

EmoteAssetService::EmoteAssetService() {
    auto& network = foundation::ServiceLocator::Find<CosmeticNetwork>();
    online_ = engine::Make<OnlineAssetLoader>("EmoteCache", network.Queue());
    // Forgets the failures, so the next request needn't wait out the half minute after each.
    network.Returned.Add(this, [this] { online_->AllowRetryAll(); });

    icons_ = engine::Make<PictureSource>(*this, PictureSource::Kind{kEmoteIconKeyPrefix, "icon", "emote_silhouette"});
    coupons_ = engine::Make<PictureSource>(*this, PictureSource::Kind{kCouponKeyPrefix, "coupon", "coupon_silhouette"});
    previews_ = engine::Make<PreviewSource>(*this);
    sendable_ = engine::Make<SendableSource>(*this);
}

// Defined here, where the nested source classes are complete.
EmoteAssetService::~EmoteAssetService() = default;

CosmeticSource& EmoteAssetService::Icons() { return *icons_; }
CosmeticSource& EmoteAssetService::Coupons() { return *coupons_; }
CosmeticSource& EmoteAssetService::Previews() { return *previews_; }
CosmeticSource& EmoteAssetService::Sendable() { return *sendable_; }

engine::Sprite EmoteAssetService::ReadyIcon(const std::string& id) const { return icons_->ReadySprite(id); }
engine::Task<engine::Sprite> EmoteAssetService::LoadIcon(const std::string& id) { return icons_->LoadSprite(id); }
engine::Sprite EmoteAssetService::IconSilhouette() const { return icons_->Silhouette(); }

// The catalogue

void EmoteAssetService::SetRemoteEntries(const engine::Json& catalog) {
    entries_ = EmotesConfig::Parse(catalog);
    Reapply();
}

void EmoteAssetService::Reapply() {
    // Definitions hold motion and animation names from the catalogue, so they are built anew even
    // when the art is the same.
    decoded_.clear();
    onlineIds_.clear();
    OnlineAssetEntries links;
    for (auto& entry : entries_) {
        const auto add = [&](const std::string& prefix, const std::string& url, OnlineContentKind kind) {
            // Blank links are left out, so a missing link and an unknown emote look the same to
            // LinkKey.
            if (!url.empty()) links[prefix + entry.Id] = {.Url = url, .Version = entry.Version, .Kind = kind};
        };
        const std::size_t before = links.size();
        add(kSpineKeyPrefix, entry.Url, OnlineContentKind::Spine);
        add(kEmoteIconKeyPrefix, entry.IconUrl, OnlineContentKind::Picture);
        add(kCouponKeyPrefix, entry.CouponUrl, OnlineContentKind::Picture);
        // An entry that added no link leaves the size as it was, and its id is not listed.
        if (links.size() > before) onlineIds_.push_back(entry.Id);
    }
    // Must come before CatalogChanged, so that listeners already find the new links. It also
    // deletes cached files that are no longer listed, unless there are no links at all.
    online_->SetEntries(std::move(links));
    CatalogChanged.Raise();
}

const EmoteRemoteEntry* EmoteAssetService::FindEntry(const std::string& id) const { return FindById(entries_, id); }

// An emote of the build with pictures but no skeleton gives null, and its definition may then come
// from the catalogue.
const BundledEmote* EmoteAssetService::FindBundledDefinition(const std::string& id) const {
    auto* bundled = bundled_.Find(id);
    return bundled && bundled->HasDefinition() ? bundled : nullptr;
}

std::string EmoteAssetService::LinkKey(const std::string& prefix, const std::string& id) const {
    auto* entry = FindEntry(id);
    // Uses the entry's own id, as Reapply did, and not the spelling that was asked for. An empty
    // key means there is no link.
    return entry && online_->FindEntry(prefix + entry->Id) ? prefix + entry->Id : "";
}

std::string EmoteAssetService::EmoteOfCouponImageId(int imageId) const {
    // Compared as an optional, so an entry without an image id matches no number, not even 0. The
    // first match counts.
    auto found = std::ranges::find(entries_, std::optional(imageId), &EmoteRemoteEntry::CouponImageId);
    return found == entries_.end() ? "" : found->Id;
}

EmoteMotion EmoteAssetService::MotionOf(const std::string& id) const {
    // The same order as in TryGetReady and Load, so the motion belongs to the definition they
    // return.
    if (auto* bundled = FindBundledDefinition(id)) return bundled->Motion();
    auto* entry = FindEntry(id);
    return entry ? entry->Motion : EmoteMotion();
}

// Definitions

Emote EmoteAssetService::TryGetReady(const std::string& id) {
    if (auto* bundled = FindBundledDefinition(id)) return bundled->Definition();
    // Never waits for a download, but the first call for a loaded skeleton starts decoding its
    // sound. HitSoundArrived tells when that is done.
    auto* decoded = Decode(id, online_->TryGetLoaded(LinkKey(kSpineKeyPrefix, id)));
    return decoded ? decoded->emote : nullptr;
}

engine::Task<Emote> EmoteAssetService::Load(std::string id) {
    if (auto* bundled = FindBundledDefinition(id)) co_return bundled->Definition();
    auto* found = Decode(id, co_await online_->GetAssetAsync(LinkKey(kSpineKeyPrefix, id)));
    if (!found) co_return nullptr;
    DecodedEmote decoded = *found;  // a new catalogue may come meanwhile
    // Unlike TryGetReady, this returns an emote whose sound, if it has a usable one, is already
    // set.
    co_await decoded.sound.Finished();
    co_return decoded.emote;
}

const EmoteAssetService::DecodedEmote* EmoteAssetService::Decode(const std::string& id,
                                                                 const OnlineAssetLoader::Asset& asset) {
    auto* entry = FindEntry(id);
    // Covers an asset that isn't loaded, which is null, and one that failed, which has no
    // skeleton.
    if (!entry || !asset || !asset->SkeletonDataAsset) return nullptr;
    auto known = decoded_.find(entry->Id);
    // Compares pointers: for the same loaded asset all callers share one definition, and an asset
    // loaded anew is decoded again.
    if (known != decoded_.end() && known->second.source == asset) return &known->second;

    auto emote = std::make_shared<EmoteDefinition>(FromSpine(*entry, *asset));
    // The sound task shares the emote, so it fills in the same object that callers hold, even
    // after decoded_ is cleared. The stored asset counts as used, so the loader doesn't forget it
    // meanwhile. The returned pointer is valid until Reapply.
    return &decoded_.insert_or_assign(entry->Id, DecodedEmote{asset, emote, DecodeSound(emote, asset)}).first->second;
}

EmoteDefinition EmoteAssetService::FromSpine(const EmoteRemoteEntry& entry, const BaseAsset& spine) {
    EmoteDefinition emote{
        .Id = entry.Id, .Skeleton = spine.SkeletonDataAsset, .Material = spine.SpineMaterial, .Motion = entry.Motion};
    // The catalogue's choice comes first, then the manifest's, then the skeleton's first
    // animation. The result is empty only if no animation exists.
    emote.HitAnimation = FindAnimation(emote, "hit", entry.HitAnimation);
    if (emote.HitAnimation.empty()) emote.HitAnimation = FindAnimation(emote, "manifest", spine.ManifestAnimation);
    if (emote.HitAnimation.empty() && !emote.Skeleton->animations.empty())
        emote.HitAnimation = emote.Skeleton->animations.front().name;
    // These two have no substitute: a name that isn't found stays empty.
    emote.ThrowAnimation = FindAnimation(emote, "throw", entry.ThrowAnimation);
    emote.PreAnimation = FindAnimation(emote, "pre", entry.PreAnimation);
    return emote;
}

/// In the skeleton's own letter case; empty when it has no such animation.
std::string EmoteAssetService::FindAnimation(const EmoteDefinition& emote, const std::string& role,
                                             const std::string& name) {
    const auto names = emote.Skeleton->Animations();
    // No name is no mistake, so there is no warning. An exact match wins over one that differs in
    // case: with "Hit" and "hit" in the skeleton, "hit" gives "hit".
    if (name.empty() || std::ranges::count(names, name)) return name;
    for (auto& own : names)
        if (engine::EqualsIgnoringCase(own, name)) return own;
    const std::string warning =
        "[EmoteSource] " + emote.Id + ": the " + role + " animation \"" + name + "\" is not in the skeleton";
    // A new catalogue leads to new decoding, and warned_ keeps the same text from being logged
    // each time.
    if (warned_.insert(warning).second) foundation::LogWarning(warning);
    return "";
}

// Takes both pointers by value, which keeps the emote and the sound data alive while it waits.
engine::Task<> EmoteAssetService::DecodeSound(std::shared_ptr<EmoteDefinition> emote, OnlineAssetLoader::Asset spine) {
    emote->HitSound =
        co_await EmoteSoundDecoder::Decode(kSpineKeyPrefix + emote->Id, spine->SoundData, spine->SoundFileName);
    // TryGetReady may have handed the emote out while it was silent, so its users are told. An
    // emote without sound raises nothing.
    if (!emote->HitSound.empty()) HitSoundArrived.Raise(*emote);
}

// Prefetching and retrying

engine::Task<> EmoteAssetService::Prefetch(const std::string& id, DownloadPriority priority) {
    // An emote of the build passes an empty id, for which the loader finds no link and returns.
    return online_->Prefetch(CanRetry(id) ? LinkKey(kSpineKeyPrefix, id) : "", priority);
}

engine::Task<> EmoteAssetService::PrefetchIcon(const std::string& id, DownloadPriority priority) {
    return icons_->Prefetch(id, priority);
}

engine::Task<> EmoteAssetService::PrefetchCoupon(const std::string& id, DownloadPriority priority) {
    return coupons_->Prefetch(id, priority);
}

void EmoteAssetService::AllowRetry(const std::string& id) {
    // For a link that doesn't exist the key is empty, which forgets no failure.
    for (auto* prefix : {kSpineKeyPrefix, kEmoteIconKeyPrefix, kCouponKeyPrefix})
        online_->AllowRetry(LinkKey(prefix, id));
}

// An emote of the build has nothing to download, even if the catalogue lists the same id.
bool EmoteAssetService::CanRetry(const std::string& id) const {
    return !FindBundledDefinition(id) && !LinkKey(kSpineKeyPrefix, id).empty();
}

}  // namespace assets
