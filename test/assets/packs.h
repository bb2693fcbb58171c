/*
 * Builds small zip archives in memory with libzip and holds a skeleton and an atlas text that fit
 * together: the attachment "cat" is 8 by 8 in both.
 */
#pragma once
#include <zip.h>

/// Zip packs as a server has them.
namespace test {

using Files = std::vector<std::pair<std::string, std::string>>;
inline std::string Zip(const Files& files) {
    // libzip leaves no archive behind when there are no entries, so the bare end record is written
    // by hand: 4 bytes of signature and 18 zeros.
    if (files.empty()) return std::string("PK\x05\x06") + std::string(18, 0);
    zip_source_t* to = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // zip_close gives up the archive's hold on the source; this second one keeps the result
    // readable until zip_source_free.
    zip_source_keep(to);
    zip_t* archive = zip_open_from_source(to, ZIP_TRUNCATE, nullptr);
    for (auto& [name, bytes] : files)
        zip_file_add(archive, name.c_str(), zip_source_buffer(archive, bytes.data(), bytes.size(), 0),
                     ZIP_FL_OVERWRITE);
    zip_close(archive);
    zip_source_open(to);
    std::string bytes(1 << 20, 0);
    bytes.resize(std::size_t(zip_source_read(to, bytes.data(), bytes.size())));
    zip_source_close(to);
    zip_source_free(to);
    return bytes;
}

inline const char* kSkeleton =
    R"({"bones": [{"name": "root"}], "slots": [{"name": "s", "bone": "root", "attachment": "cat"}],
    "skins": [{"name": "default", "attachments": {"s": {"cat": {"width": 8, "height": 8}}}}],
    "animations": {"walk": {}, "LIKE": {}, "animation": {}, "Challange": {}}})";
inline const char* kAtlas = "cat.png\nsize: 8,8\nfilter: Linear,Linear\ncat\n  xy: 0, 0\n  size: 8, 8\n";

}  // namespace test
