/*
 * Unpacks zip archives in memory with libzip. Both readers go through Unpack, which checks every
 * path and shares one size limit among all files, and they differ only in whether the folders stay
 * in the key. Damage and bad paths throw through Refuse, while limits are reported through the
 * decode budget.
 */
#include "assets/download/zip_archive_reader.h"

#include <zip.h>

#include "engine/kernel/decode_budget.h"

namespace assets {
namespace {

constexpr std::size_t kMaxUnpackedBytes = 64u << 20;  // of all files together
constexpr zip_int64_t kMaxFiles = 1000;

using Archive = std::unique_ptr<zip_t, void (*)(zip_t*)>;

[[noreturn]] void Refuse(const char* why) { throw std::runtime_error(std::string("the archive ") + why); }

// Without a slash, rfind gives npos, and npos + 1 is 0, so the whole path is the name. A folder
// such as "art/" gives an empty one.
std::string FileNameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

/// What some systems add to archives.
bool IsJunkPath(const std::string& path) {
    return ("/" + path).find("/__MACOSX/") != path.npos || FileNameOf(path).starts_with("._");
}

// The added slashes let "..", "../a" and "a/.." all match, while "a..b/c" doesn't.
bool LeadsOutside(const std::string& path) {
    return path.starts_with('/') || ("/" + path + "/").find("/../") != path.npos;
}

Archive Open(std::string_view zipBytes) {
    // libzip reads from these bytes without copying them, so they must outlive the archive.
    zip_source_t* source = zip_source_buffer_create(zipBytes.data(), zipBytes.size(), 0, nullptr);
    Archive archive(source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr, zip_discard);
    if (archive) return archive;
    // A successful open takes over the source; after a failed one it still has to be freed here.
    zip_source_free(source);
    Refuse("is damaged");
}

std::string ReadFile(zip_t& archive, zip_uint64_t index, std::size_t maxBytes) {
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(&archive, index, 0), zip_fclose);
    if (!file) Refuse("has a file that can't be read");
    std::string bytes;
    char buffer[1 << 14];
    while (auto count = zip_fread(file.get(), buffer, sizeof buffer)) {
        if (count < 0) Refuse("is damaged");
        // Counts what really comes out, whatever size the archive claims.
        if (bytes.size() + std::size_t(count) > maxBytes) engine::DecodeBudget::Exceed("the archive is too large");
        engine::DecodeBudget::Take(std::size_t(count));
        bytes.append(buffer, std::size_t(count));
    }
    return bytes;
}

/// Paths and contents, in the archive's order.
std::vector<std::pair<std::string, std::string>> Unpack(std::string_view zipBytes) {
    const Archive archive = Open(zipBytes);
    const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
    if (count > kMaxFiles) engine::DecodeBudget::Exceed("the archive has too many files");
    std::vector<std::pair<std::string, std::string>> files;
    std::size_t total = 0;
    for (zip_uint64_t i = 0; i < zip_uint64_t(count); ++i) {
        engine::DecodeBudget::CheckTime();  // all files may share one place, which takes long and gives nothing
        const char* name = zip_get_name(archive.get(), i, 0);
        std::string path = name ? name : "";
        // Done before the checks, so that "..\a" is recognised as "../a".
        std::ranges::replace(path, '\\', '/');
        // Comes before the skipping below, so such a path fails the archive even on a junk file.
        if (LeadsOutside(path)) Refuse("has a path that leads outside");
        if (FileNameOf(path).empty() || IsJunkPath(path)) continue;
        // After 60 MB, the next file may unpack to 4 MB at most.
        files.emplace_back(path, ReadFile(*archive, i, kMaxUnpackedBytes - total));
        total += files.back().second.size();
    }
    return files;
}

}  // namespace

ZipArchiveReader::Files ZipArchiveReader::Read(std::string_view zipBytes) {
    Files files;
    for (auto& [path, bytes] : Unpack(zipBytes))
        files[FileNameOf(path)] = std::move(bytes);
    return files;
}

ZipArchiveReader::Files ZipArchiveReader::ReadWithFolders(std::string_view zipBytes) {
    Files files;
    for (auto& [path, bytes] : Unpack(zipBytes))
        files[path] = std::move(bytes);
    return files;
}

}  // namespace assets
