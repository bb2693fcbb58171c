#pragma once

namespace assets {

/// Unpacks a zip archive in memory. Throws for one that is damaged, unpacks to too much, or has a path that leads out
/// of the archive.
struct ZipArchiveReader {
    using Files = std::map<std::string, std::string>;

    static bool IsZip(std::string_view data) {
        return data.starts_with("PK\x03\x04") || data.starts_with("PK\x05\x06");
    }
    /// By file name, whatever the folder: of two with one name the later one stays.
    static Files Read(std::string_view zipBytes);
    /// By path, with "/" between the folders.
    static Files ReadWithFolders(std::string_view zipBytes);
};

}  // namespace assets
