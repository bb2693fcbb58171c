/*
 * Gives pictures that have no id but their URL a place in an OnlineAssetLoader. Register
 * normalizes the URL, hashes it into an id and adds an entry on first sight; the lookups and loads
 * then go by that id. Spellings that normalize alike therefore share one entry and one download.
 */
#include "assets/images/remote_image_loader.h"

#include "engine/kernel/strings.h"

namespace assets {

namespace {

std::string EscapeNonAscii(const std::string& link) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string escaped;
    for (unsigned char c : link) {
        // Keeps visible ASCII, including '%', so a link that is escaped already isn't escaped
        // twice. A space becomes %20, and the byte 195 becomes %C3, as 195 / 16 is 12 and the
        // remainder is 3.
        if (c > ' ' && c <= '~')
            escaped += char(c);
        else
            escaped += {'%', kDigits[c / 16], kDigits[c % 16]};
    }
    return escaped;
}

engine::Task<engine::Sprite> SpriteOf(engine::Task<OnlineAssetLoader::Asset> load) {
    const auto asset = co_await load;
    co_return asset->Sprite;
}

}  // namespace

// queue_ has to be declared before loader_, which takes it in its constructor; it is then also
// destroyed after it.
RemoteImageLoader::RemoteImageLoader(std::string lane, std::string cacheFolder, int downloadSlots)
    : idPrefix_(lane + "_sprite_"),
      queue_(engine::Make<DownloadQueue>(
          DownloadQueue::Limits{.maxConcurrent = downloadSlots, .maxBackground = downloadSlots})),
      loader_(engine::Make<OnlineAssetLoader>(std::move(cacheFolder), *queue_)) {
    loader_->Preload().Forget();
}

std::string RemoteImageLoader::Normalize(const std::string& url) {
    std::string link = engine::Trimmed(url);
    link = link.substr(0, link.find('#'));
    const auto schemeEnd = link.find("://");
    if (schemeEnd == link.npos) return "";
    const auto hostStart = schemeEnd + 3;
    // Without a path or query the search gives npos, and the host runs to the end of the link.
    const auto hostEnd = std::min(link.find_first_of("/?", hostStart), link.size());
    const std::string origin = engine::Lower(link.substr(0, hostEnd));
    // Not "file": a URL comes from a server or another player, and must not read the device's files.
    const bool isWeb = origin.starts_with("http://") || origin.starts_with("https://");
    if (!isWeb || hostEnd == hostStart) return "";
    const std::string rest = link.substr(hostEnd);
    // Scheme and host were put in lower case, but the rest keeps its case because servers may tell
    // paths apart by it. A rest of "?a=B" becomes "/?a=B", and an empty one "/".
    return EscapeNonAscii(origin + (rest.starts_with('/') ? "" : "/") + rest);
}

std::string RemoteImageLoader::Fingerprint(std::string_view link) {
    constexpr std::uint64_t kFnvOffset = 0xCBF29CE484222325;
    constexpr std::uint64_t kFnvPrime = 0x100000001B3;
    std::uint64_t hash = kFnvOffset;
    for (unsigned char c : link)
        hash = (hash ^ c) * kFnvPrime;
    // Padding keeps the length at 16 digits: a hash of 0x1a gives fourteen zeros and "1a".
    return fmt::format("{:016x}", hash);
}

std::string RemoteImageLoader::Register(const std::string& url) {
    const std::string link = Normalize(url);
    if (link.empty()) return "";
    const std::string id = idPrefix_ + Fingerprint(link);
    // An entry that exists is left as it is, so repeated calls for one URL don't disturb it.
    if (!loader_->FindEntry(id)) loader_->AddEntry(id, {.Url = link});
    return id;
}

engine::Sprite RemoteImageLoader::TryGetReady(const std::string& url) {
    auto asset = loader_->TryGetLoaded(Register(url));
    return asset ? asset->Sprite : engine::Sprite();
}

bool RemoteImageLoader::Contains(const std::string& url) { return loader_->IsCached(Register(url)); }

engine::Task<engine::Sprite> RemoteImageLoader::Load(const std::string& url) {
    return SpriteOf(loader_->GetAssetAsync(Register(url)));
}

}  // namespace assets
