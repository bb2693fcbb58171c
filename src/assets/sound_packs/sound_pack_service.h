#pragma once
#include "assets/download/download_queue.h"
#include "assets/sound_packs/sound_packs_config.h"
#include "foundation/services/service_locator.h"

namespace assets {

/// Narrator packs: the server's catalogue, the player's choice, downloads and previews. Ids match in any letter case.
/// A clip is the path of a sound file, as `engine::Sound` plays it; it is empty when there is none.
class SoundPackService final : public engine::Object, public foundation::Service {
public:
    static constexpr double PackTimeoutSeconds = 180;
    static constexpr double PreviewTimeoutSeconds = 30;
    static constexpr std::array<double, 2> DefaultRetryDelays{2, 6};
    static constexpr std::size_t MaxFileBytes = 64u << 20;

    /// The entry of the server's configuration, or null. Deletes the packs that it doesn't list, unless it lists none.
    void SetRemoteEntries(const engine::Json& catalog);
    void Reapply();
    std::vector<std::string> CatalogIds() const;
    const SoundPackRemoteEntry* FindEntry(const std::string& packId) const;
    engine::Event<> CatalogChanged;

    /// Stays on the device, and counts from the next match on.
    std::string SelectedId() const;
    void Select(const std::string& packId);
    engine::Event<> SelectionChanged;

    /// Whether the catalogue's version of the pack is installed.
    bool IsReady(const std::string& packId) const;
    /// Downloads and installs the pack. Gives whether it is ready then.
    engine::Task<bool> Prefetch(std::string packId, DownloadPriority priority);
    engine::Event<const std::string&> PackReady;

    /// Both are empty while the pack is not ready.
    std::vector<std::string> Keys(const std::string& packId) const;
    std::vector<std::string> Files(const std::string& packId, const std::string& key) const;

    engine::Task<std::string> LoadPreview(std::string packId);
    /// Gives the path back when it is a sound that can be played.
    static engine::Task<std::string> LoadClip(std::string path);

    /// A build without a narrator downloads no packs.
    static bool IsMuted();

private:
    struct Download {
        std::string packId;
        std::string url;
        DownloadPriority priority;
        double timeoutSeconds;
        bool (*isExpected)(std::string_view bytes);
    };

    void PrefetchSelected();
    engine::Task<bool> DownloadAndInstall(SoundPackRemoteEntry entry, DownloadPriority priority);
    engine::Task<bool> Install(SoundPackRemoteEntry entry, Bytes zip);
    engine::Task<std::string> FetchPreview(SoundPackRemoteEntry entry);
    /// Null when all attempts have failed.
    engine::Task<Bytes> DownloadWithRetries(Download download);

    std::vector<SoundPackRemoteEntry> entries_;
    std::map<std::string, engine::Task<bool>> inFlight_;  // by id in lower case
    mutable std::set<std::string> knownReady_;            // the catalogue's ids
    bool warnedMuted_ = false;
};

}  // namespace assets
