#pragma once
#include <filesystem>
#include <vector>

namespace assets {

/// The installed narrator packs and their previews on the disk. Works on any thread.
///
///     ID/.stamp           under which the pack was installed
///     ID/LINE/NAME.mp3    the recordings of one line
///     _previews/ID.mp3    with its stamp in ID.src
///
/// Where a stamp is asked for, an empty one matches any.
class SoundPackStore {
public:
    explicit SoundPackStore(std::filesystem::path root) : root_(std::move(root)) {}
    static SoundPackStore Default();

    /// False for an id whose folder would be the store itself, its parent, or one of the store's own.
    static bool IsUsableId(const std::string& packId);

    bool IsReady(const std::string& packId, const std::string& stamp) const;
    /// The names of the pack's lines.
    std::vector<std::string> Keys(const std::string& packId) const;
    /// The paths of one line's recordings, sorted. The key matches in any letter case.
    std::vector<std::string> Files(const std::string& packId, const std::string& key) const;
    /// Returns how many recordings the zip held. Throws when it fails, and then an earlier copy stays.
    int Install(const std::string& packId, const std::string& stamp, std::string_view zip) const;

    /// A pack that is refused a second time is not downloaded again for a day.
    void Refuse(const std::string& packId, const std::string& stamp) const;
    bool IsRefused(const std::string& packId, const std::string& stamp) const;

    /// The preview's path, or empty.
    std::string TryGetPreview(const std::string& packId, const std::string& stamp) const;
    /// Returns the path. Throws when it fails.
    std::string WritePreview(const std::string& packId, const std::string& stamp, const std::string& data,
                             const std::string& extension) const;

    /// Deletes all other packs and previews, and what interrupted installations have left.
    void Retain(const std::vector<std::string>& keep) const;

private:
    std::filesystem::path PackFolder(const std::string& packId) const;
    std::filesystem::path PreviewFile(const std::string& packId, const std::string& extension) const;

    std::filesystem::path root_;
};

}  // namespace assets
