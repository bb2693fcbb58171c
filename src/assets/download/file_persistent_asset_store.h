#pragma once
#include "assets/download/cache_files.h"

namespace assets {

/// The disk cache of one kind of asset: NAME.bin is the downloaded file, NAME.src its stamp, NAME.decoding stands there
/// while it is decoded, and NAME.refused has the stamp of one that takes too much to decode. Every call waits for the
/// disk, so it is used in the background; it holds no state and is copied there.
class FilePersistentAssetStore {
public:
    /// `folder` lies in the game's persistent data. Over `maxBytes` the least recently used files go; 0 is no cap.
    explicit FilePersistentAssetStore(const std::string& folder, std::uintmax_t maxBytes = 0);

    /// An empty stamp accepts any copy.
    std::optional<std::string> TryRead(const std::string& assetId, const std::string& stamp) const;
    /// Gives the file to `decode`, and deletes it when that returns false. One whose decoding never ended, because the
    /// program did, is deleted too.
    void Decode(const std::string& assetId, const std::string& stamp,
                const std::function<bool(const std::string& bytes)>& decode) const;
    bool Contains(const std::string& assetId, const std::string& stamp) const;
    /// Never throws: what the disk refuses is logged, and downloaded again the next time.
    void Write(const std::string& assetId, const std::string& stamp, const std::string& data) const;
    void Refuse(const std::string& assetId, const std::string& stamp) const {
        MarkRefused(RefusedFile(assetId), stamp);
    }
    bool IsRefused(const std::string& assetId, const std::string& stamp) const {
        return assets::IsRefused(RefusedFile(assetId), stamp);
    }
    /// Deletes the files of all other ids.
    void Retain(const std::set<std::string>& keep) const;

    struct Stored {
        std::string name;  // the id, as far as a file name can hold it
        std::string stamp;
        std::uintmax_t size = 0;
        std::filesystem::file_time_type lastUsed;
    };
    /// The most recently used first. Without a cap, reading doesn't count as a use.
    std::vector<Stored> List() const;
    std::uintmax_t TotalBytes() const;

private:
    std::filesystem::path DataFile(const std::string& assetId) const;
    std::filesystem::path StampFile(const std::string& assetId) const;
    std::filesystem::path DecodingFile(const std::string& assetId) const;
    std::filesystem::path RefusedFile(const std::string& assetId) const;
    void Delete(const std::string& assetId) const;
    void MarkUsed(const std::string& assetId) const;
    void EvictOverCap(const std::string& justWritten) const;

    std::filesystem::path root_;
    std::uintmax_t maxBytes_;
};

}  // namespace assets
