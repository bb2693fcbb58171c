#pragma once

namespace assets {

/// The files of a zip archive by name, whatever their folders. Throws for a damaged one, and for one that would fill
/// the memory.
struct ZipArchiveReader {
    static bool IsZip(std::string_view data) {
        return data.starts_with("PK\x03\x04") || data.starts_with("PK\x05\x06");
    }
    static std::map<std::string, std::string> Read(std::string_view zipBytes);
};

}  // namespace assets
