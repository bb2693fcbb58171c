#include "assets/download/file_persistent_asset_store.h"

#include <fstream>

#include "assets/download/background.h"
#include "engine/device/store.h"

namespace assets {
namespace fs = std::filesystem;
namespace {

/// A name comes from a server; as a file it has no folder.
std::string FileName(std::string assetId) {
    for (char& c : assetId)
        if (c == '/' || c == '\\' || c == ':' || (c >= 0 && c < ' ')) c = '_';
    return assetId;
}

std::optional<std::string> Read(const fs::path& file) {
    std::error_code none;
    if (!fs::is_regular_file(file, none)) return std::nullopt;
    std::ifstream in(file, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(in), {}};
    return in.bad() ? std::nullopt : std::optional(std::move(bytes));
}

/// Beside the old one first, so that there is never a half.
void Replace(const fs::path& file, const std::string& bytes) {
    fs::path part = file;
    part += ".part";
    std::ofstream out(part, std::ios::binary);
    out.write(bytes.data(), std::streamsize(bytes.size()));
    out.close();
    std::error_code none;
    if (out) return fs::rename(part, file);
    fs::remove(part, none);
    throw std::runtime_error("the disk takes no more");
}

}  // namespace

FilePersistentAssetStore::FilePersistentAssetStore(const std::string& folder)
    : root_(engine::Folders::Persistent() / folder) {}

fs::path FilePersistentAssetStore::File(const std::string& assetId, const char* ending) const {
    return root_ / (FileName(assetId) + ending);
}

bool FilePersistentAssetStore::Contains(const std::string& assetId, const std::string& stamp) const {
    std::error_code none;
    return fs::exists(File(assetId, ".bin"), none) && Read(File(assetId, ".src")) == stamp;
}

std::optional<std::string> FilePersistentAssetStore::TryRead(const std::string& assetId,
                                                             const std::string& stamp) const {
    return Contains(assetId, stamp) ? Read(File(assetId, ".bin")) : std::nullopt;
}

void FilePersistentAssetStore::Write(const std::string& assetId, const std::string& stamp,
                                     const std::string& data) const {
    try {
        fs::create_directories(root_);
        fs::remove(File(assetId, ".src"));  // an old stamp never stands beside a new file
        Replace(File(assetId, ".bin"), data);
        Replace(File(assetId, ".src"), stamp);
    } catch (const std::exception& e) {
        Background::Warn("[FilePersistentAssetStore] could not cache " + assetId + ": " + e.what());
    }
}

void FilePersistentAssetStore::Retain(const std::set<std::string>& keep) const {
    std::set<std::string> names;
    for (auto& id : keep)
        names.insert(FileName(id));
    std::error_code fault;
    for (auto& file : fs::directory_iterator(root_, fault))
        if (!names.contains(file.path().stem().string())) fs::remove(file.path(), fault);
}

}  // namespace assets
