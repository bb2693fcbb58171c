/*
 * Keeps the catalogue of narrator packs and the player's selection, and downloads, installs and
 * reads packs. Prefetch leads through DownloadAndInstall and DownloadWithRetries to Install, which
 * raises PackReady once the pack can be used. Keys and Files then answer from the store on disk,
 * for packs that the current catalogue lists. Waiting methods take their own copy of an entry,
 * because a new catalogue may replace the list meanwhile.
 */
#include "assets/sound_packs/sound_pack_service.h"

#include "assets/download/cache_files.h"
#include "assets/download/cosmetic_network.h"
#include "assets/download/download_file.h"
#include "assets/download/find_by_id.h"
#include "assets/download/zip_archive_reader.h"
#include "assets/sound_packs/sound_pack_store.h"
#include "engine/device/store.h"
#include "engine/kernel/decode_budget.h"
#include "engine/kernel/strings.h"
#include "engine/sound/sound_clip.h"
#include "foundation/settings/restriction_service.h"
#include "foundation/util/background.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

constexpr const char* kSelectionKey = "SelectedSoundPack";

void Inform(const std::string& what) { foundation::LogInfo("[SoundPacks] {}", what); }
void Warn(const std::string& what) { foundation::LogWarning("[SoundPacks] {}", what); }

DownloadQueue& SharedQueue() { return foundation::ServiceLocator::Find<CosmeticNetwork>().Queue(); }

/// MP3, Ogg or WAV by its first bytes, and so no error page.
bool LooksLikeAudio(std::string_view bytes) {
    if (bytes.size() < 4) return false;
    // An MP3 frame begins with eleven set bits, so FF FB passes, while FF D8, the start of a JPEG,
    // doesn't.
    const bool isMp3Frame = bytes.starts_with('\xFF') && std::uint8_t(bytes[1]) >= 0xE0;
    return isMp3Frame || bytes.starts_with("ID3") || bytes.starts_with("OggS") || bytes.starts_with("RIFF");
}

// LoadClip turns down files without an audio extension, so an address that shows none gets ".mp3".
// The query is cut off first, as it would hide the extension.
std::string PreviewExtension(const std::string& url) {
    const std::string path = WithoutQuery(url);
    return IsAudioFile(path) ? ExtensionOf(path) : ".mp3";
}

std::string OrDefault(const std::string& packId) {
    return engine::IsBlank(packId) ? SoundPackIds::Default : engine::Trimmed(packId);
}

}  // namespace

// The catalogue

void SoundPackService::SetRemoteEntries(const engine::Json& catalog) {
    entries_ = SoundPacksConfig::Parse(catalog);
    Reapply();
}

void SoundPackService::Reapply() {
    // What was ready under the old catalogue may have another stamp in the new one, so IsReady has
    // to ask the store again. An empty catalogue skips the cleanup below and leaves the installed
    // packs on disk.
    knownReady_.clear();
    // Installations run on the same thread, so this never takes the folder from under one.
    if (!entries_.empty())
        foundation::Background::Run([store = SoundPackStore::Default(), keep = CatalogIds()] {
            store.Retain(keep);
        }).Forget();
    CatalogChanged.Raise();
    PrefetchSelected();
}

std::vector<std::string> SoundPackService::CatalogIds() const {
    std::vector<std::string> ids;
    for (auto& entry : entries_)
        ids.push_back(entry.Id);
    return ids;
}

const SoundPackRemoteEntry* SoundPackService::FindEntry(const std::string& packId) const {
    return FindById(entries_, packId);
}

// The selection

std::string SoundPackService::SelectedId() const { return OrDefault(engine::Preferences::Text(kSelectionKey)); }

void SoundPackService::Select(const std::string& packId) {
    const std::string id = OrDefault(packId);
    if (engine::EqualsIgnoringCase(id, SelectedId())) return;
    // The default is stored as no selection at all, which SelectedId reads back as the default.
    if (SoundPackIds::IsDefault(id))
        engine::Preferences::Remove(kSelectionKey);
    else
        engine::Preferences::Set(kSelectionKey, id);
    // Raised after the preference is written, so that listeners who ask for SelectedId get the new
    // pack.
    SelectionChanged.Raise();
    PrefetchSelected();
}

void SoundPackService::PrefetchSelected() {
    const std::string id = SelectedId();
    if (!SoundPackIds::IsDefault(id) && !IsMuted()) Prefetch(id, DownloadPriority::Owned).Forget();
}

// Without a restriction service, nothing is muted.
bool SoundPackService::IsMuted() {
    auto* restriction = foundation::ServiceLocator::TryFind<foundation::RestrictionService>();
    return restriction && restriction->IsRestricted();
}

// Installed packs

bool SoundPackService::IsReady(const std::string& packId) const {
    auto* entry = FindEntry(packId);
    if (!entry || entry->Url.empty()) return false;
    // Remembers positive answers alone, to spare the disk. A pack that isn't ready is looked up
    // again each time, so a finished installation shows at once.
    if (knownReady_.contains(entry->Id)) return true;
    if (!SoundPackStore::Default().IsReady(entry->Id, entry->Stamp())) return false;
    knownReady_.insert(entry->Id);
    return true;
}

std::vector<std::string> SoundPackService::Keys(const std::string& packId) const {
    if (!IsReady(packId)) return {};
    return SoundPackStore::Default().Keys(FindEntry(packId)->Id);
}

std::vector<std::string> SoundPackService::Files(const std::string& packId, const std::string& key) const {
    if (!IsReady(packId)) return {};
    return SoundPackStore::Default().Files(FindEntry(packId)->Id, key);
}

// Gives the path back if the file can be played, or else an empty string. The work runs in the
// background, as decoding could hold up a frame.
engine::Task<std::string> SoundPackService::LoadClip(std::string path) {
    return foundation::Background::Run([path]() -> std::string {
        std::error_code ignored;
        if (!IsAudioFile(path) || !std::filesystem::exists(path, ignored)) return "";
        try {
            // Called for its exception: the length isn't needed, but a file that can't be decoded
            // throws here.
            engine::SoundClip::Seconds(path);
            return path;
        } catch (const std::exception& e) {
            foundation::Background::Warn("[SoundPacks] could not decode " + path + ": " + e.what());
            return "";
        }
    });
}

// Downloads

engine::Task<bool> SoundPackService::Prefetch(std::string packId, DownloadPriority priority) {
    auto* entry = FindEntry(packId);
    if (!entry || entry->Url.empty()) co_return false;
    if (IsReady(packId)) co_return true;
    // A refusal counts for one stamp, so an entry with a new stamp is tried again.
    if (SoundPackStore::Default().IsRefused(entry->Id, entry->Stamp())) co_return false;
    if (IsMuted()) {
        if (!std::exchange(warnedMuted_, true)) Inform("no narrator in this build: sound packs are not downloaded");
        co_return false;
    }
    // In lower case, so that spellings of one id share a download.
    const std::string key = engine::Lower(entry->Id);
    auto running = inFlight_.find(key);
    // A second request for a running pack joins it and passes on its priority. A finished task
    // stays in the map until the next attempt replaces it, so a failed download can be repeated.
    if (running != inFlight_.end() && !running->second.Done())
        SharedQueue().Promote(entry->Url, priority);
    else
        inFlight_.insert_or_assign(key, DownloadAndInstall(*entry, priority));
    co_return co_await inFlight_.at(key);
}

engine::Task<bool> SoundPackService::DownloadAndInstall(SoundPackRemoteEntry entry, DownloadPriority priority) {
    try {
        const Bytes zip =
            co_await DownloadWithRetries({entry.Id, entry.Url, priority, PackTimeoutSeconds, ZipArchiveReader::IsZip});
        // No bytes means that the retries ran out. That isn't recorded as a refusal, so a later
        // Prefetch starts afresh.
        if (zip) co_return co_await Install(entry, zip);
        Warn("gave up on " + entry.Id + " (" + entry.Url + ")");
    } catch (const engine::OverBudget& e) {
        Warn("refused " + entry.Id + " (" + entry.Url + "): " + e.what());
        // Too large a pack would fail again after another full download, so the store notes the
        // refusal and Prefetch stops early next time.
        SoundPackStore::Default().Refuse(entry.Id, entry.Stamp());
    }
    co_return false;
}

engine::Task<bool> SoundPackService::Install(SoundPackRemoteEntry entry, Bytes zip) {
    int count = 0;
    try {
        count = co_await foundation::Background::Run(
            [store = SoundPackStore::Default(), entry, zip] { return store.Install(entry.Id, entry.Stamp(), *zip); });
    } catch (const engine::OverBudget&) {
        // Passed on to DownloadAndInstall, which records the refusal. The handler below would
        // treat it as a passing failure.
        throw;
    } catch (const std::exception& e) {
        Warn("could not unpack " + entry.Id + ": " + e.what());
        co_return false;
    }
    if (count == 0) Warn(entry.Id + "'s zip has no sound in a folder");

    // Forgets the earlier answer, so that IsReady checks what is really in the store under the
    // current stamp.
    knownReady_.erase(entry.Id);
    if (!IsReady(entry.Id)) co_return false;  // the catalogue has changed meanwhile
    Inform(fmt::format("{} ready ({} sounds)", entry.Id, count));
    // Listeners hear of the pack before those who wait for Prefetch get their result.
    PackReady.Raise(entry.Id);
    co_return true;
}

engine::Task<std::string> SoundPackService::LoadPreview(std::string packId) {
    auto* entry = FindEntry(packId);
    if (!entry || entry->PreviewUrl.empty()) co_return "";
    // Copied because the entry may be gone by the time the handler below needs its id.
    const std::string id = entry->Id;
    try {
        // A fetch that found nothing gives an empty path, which LoadClip returns as empty too.
        co_return co_await LoadClip(co_await FetchPreview(*entry));
    } catch (const std::exception& e) {
        Warn("preview of " + id + " failed: " + e.what());
        co_return "";
    }
}

engine::Task<std::string> SoundPackService::FetchPreview(SoundPackRemoteEntry entry) {
    const auto store = SoundPackStore::Default();
    // A stored preview is used if its stamp still matches, without asking the server.
    if (std::string stored = store.TryGetPreview(entry.Id, entry.PreviewStamp()); !stored.empty()) co_return stored;

    const Bytes sound = co_await DownloadWithRetries(
        {entry.Id, entry.PreviewUrl, DownloadPriority::Visible, PreviewTimeoutSeconds, LooksLikeAudio});
    if (!sound) {
        Warn("no preview for " + entry.Id + " (" + entry.PreviewUrl + ")");
        co_return "";
    }
    co_return co_await foundation::Background::Run([store, entry, sound] {
        return store.WritePreview(entry.Id, entry.PreviewStamp(), *sound, PreviewExtension(entry.PreviewUrl));
    });
}

// Makes one attempt more than there are delays: with delays of 1 and 3 seconds, it tries at once,
// after 1 second and after 3 more. Null means that all failed.
engine::Task<Bytes> SoundPackService::DownloadWithRetries(Download download) {
    auto send = [this, download] { return DownloadFile(*this, download.url, download.timeoutSeconds, MaxFileBytes); };
    for (std::size_t attempt = 0; attempt <= DefaultRetryDelays.size(); ++attempt) {
        if (attempt > 0) co_await engine::RealSeconds(DefaultRetryDelays[attempt - 1]);
        try {
            const Bytes bytes = co_await SharedQueue().Enqueue(download.url, download.priority, {this, send});
            // Bytes of the wrong format, such as an error page sent in place of a zip, count as a
            // failed attempt.
            if (bytes && download.isExpected(*bytes)) co_return bytes;
        } catch (const engine::OverBudget&) {
            // Not retried, since the same file would exceed the limit again.
            throw;
        } catch (const std::exception& e) {
            Warn("download failed for " + download.packId + " (" + download.url + "): " + e.what());
        }
    }
    co_return nullptr;
}

}  // namespace assets
