#pragma once
#include <filesystem>

namespace assets {

/// Downloaded files that stay on the device, a folder for each kind: NAME.bin, and in NAME.src the stamp of what was
/// downloaded. It waits for the disk, so it is used in the background.
struct FilePersistentAssetStore {
    explicit FilePersistentAssetStore(const std::string& folder);  // among the game's own files

    /// None when there is none under that stamp.
    std::optional<std::string> TryRead(const std::string& assetId, const std::string& stamp) const;
    bool Contains(const std::string& assetId, const std::string& stamp) const;
    /// What the disk refuses is logged, and downloaded again the next time.
    void Write(const std::string& assetId, const std::string& stamp, const std::string& data) const;
    /// Deletes all others.
    void Retain(const std::set<std::string>& keep) const;

private:
    std::filesystem::path File(const std::string& assetId, const char* ending) const;
    std::filesystem::path root_;
};

}  // namespace assets
