#include "assets/download/zip_archive_reader.h"

#include <zip.h>

namespace assets {
namespace {

constexpr std::size_t kMostBytes = 64u << 20;  // of all files together
constexpr zip_int64_t kMostFiles = 1000;

/// What some systems add to archives.
bool IsJunkPath(const std::string& path) {
    return path.starts_with("__MACOSX/") || path.find("/__MACOSX/") != path.npos ||
           path.substr(path.rfind('/') + 1).starts_with("._");
}

[[noreturn]] void Refuse(const char* why) { throw std::runtime_error(std::string("the archive ") + why); }

std::string ReadFile(zip_t& archive, zip_uint64_t index, std::size_t room) {
    std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(&archive, index, 0), zip_fclose);
    if (!file) Refuse("has a file that can't be read");
    std::string bytes;
    char part[1 << 14];
    while (auto count = zip_fread(file.get(), part, sizeof part)) {
        if (count < 0) Refuse("is damaged");
        if (bytes.size() + std::size_t(count) > room) Refuse("is too large");
        bytes.append(part, std::size_t(count));
    }
    return bytes;
}

}  // namespace

std::map<std::string, std::string> ZipArchiveReader::Read(std::string_view zipBytes) {
    zip_source_t* source = zip_source_buffer_create(zipBytes.data(), zipBytes.size(), 0, nullptr);
    std::unique_ptr<zip_t, void (*)(zip_t*)> archive(
        source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr, zip_discard);
    if (!archive) {
        zip_source_free(source);
        Refuse("is damaged");
    }
    const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
    if (count > kMostFiles) Refuse("has too many files");
    std::map<std::string, std::string> files;
    std::size_t total = 0;
    for (zip_int64_t i = 0; i < count; ++i) {
        const char* name = zip_get_name(archive.get(), zip_uint64_t(i), 0);
        std::string path = name ? name : "";
        std::ranges::replace(path, '\\', '/');
        if (path.ends_with('/') || path.empty() || IsJunkPath(path)) continue;
        std::string bytes = ReadFile(*archive, zip_uint64_t(i), kMostBytes - total);
        total += bytes.size();
        files[path.substr(path.rfind('/') + 1)] = std::move(bytes);
    }
    return files;
}

}  // namespace assets
