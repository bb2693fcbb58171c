#include "assets/download/file_persistent_asset_store.h"

#include "assets/download/cache_files.h"
#include "engine/device/store.h"
#include "foundation/util/background.h"

namespace assets {
namespace fs = std::filesystem;
namespace {

void WarnCouldNot(const std::string& what, const std::string& why) {
    foundation::Background::Warn("[FilePersistentAssetStore] could not " + what + ": " + why);
}

void DeleteFile(const fs::path& file) {
    std::error_code error;
    fs::remove(file, error);
    if (error) WarnCouldNot("delete " + file.filename().string(), error.message());
}

}  // namespace

FilePersistentAssetStore::FilePersistentAssetStore(const std::string& folder, std::uintmax_t maxBytes)
    : root_(engine::Folders::Persistent() / folder), maxBytes_(maxBytes) {}

fs::path FilePersistentAssetStore::DataFile(const std::string& assetId) const {
    return root_ / (SafeFileName(assetId) + ".bin");
}

fs::path FilePersistentAssetStore::StampFile(const std::string& assetId) const {
    return root_ / (SafeFileName(assetId) + ".src");
}

fs::path FilePersistentAssetStore::DecodingFile(const std::string& assetId) const {
    return root_ / (SafeFileName(assetId) + ".decoding");
}

fs::path FilePersistentAssetStore::RefusedFile(const std::string& assetId) const {
    return root_ / (SafeFileName(assetId) + ".refused");
}

void FilePersistentAssetStore::Delete(const std::string& assetId) const {
    for (auto& file : {DataFile(assetId), StampFile(assetId), DecodingFile(assetId)})
        DeleteFile(file);
}

bool FilePersistentAssetStore::Contains(const std::string& assetId, const std::string& stamp) const {
    std::error_code ignored;
    return fs::exists(DataFile(assetId), ignored) && (stamp.empty() || ReadFile(StampFile(assetId)) == stamp);
}

std::optional<std::string> FilePersistentAssetStore::TryRead(const std::string& assetId,
                                                             const std::string& stamp) const {
    if (!Contains(assetId, stamp)) return std::nullopt;
    MarkUsed(assetId);
    return ReadFile(DataFile(assetId));
}

void FilePersistentAssetStore::Decode(const std::string& assetId, const std::string& stamp,
                                      const std::function<bool(const std::string&)>& decode) const {
    std::error_code ignored;
    if (fs::exists(DecodingFile(assetId), ignored)) return Delete(assetId);
    const auto bytes = TryRead(assetId, stamp);
    if (!bytes) return;

    std::ofstream(DecodingFile(assetId)).close();
    if (!decode(*bytes)) return Delete(assetId);
    DeleteFile(DecodingFile(assetId));
}

void FilePersistentAssetStore::Write(const std::string& assetId, const std::string& stamp,
                                     const std::string& data) const {
    try {
        fs::create_directories(root_);
        fs::remove(StampFile(assetId));  // an old stamp never stands beside a new file
        ReplaceFile(DataFile(assetId), data);
        if (!stamp.empty()) ReplaceFile(StampFile(assetId), stamp);
        MarkUsed(assetId);
        EvictOverCap(SafeFileName(assetId));
    } catch (const std::exception& e) {
        WarnCouldNot("cache " + assetId, e.what());
    }
}

void FilePersistentAssetStore::Retain(const std::set<std::string>& keep) const {
    std::set<std::string> names;
    for (auto& id : keep)
        names.insert(SafeFileName(id));
    std::error_code error;
    for (auto& file : fs::directory_iterator(root_, error))
        if (!names.contains(file.path().stem().string())) DeleteFile(file.path());
    if (error && error != std::errc::no_such_file_or_directory)
        WarnCouldNot("prune " + root_.string(), error.message());
}

std::vector<FilePersistentAssetStore::Stored> FilePersistentAssetStore::List() const {
    std::vector<Stored> all;
    std::error_code error;
    for (auto& file : fs::directory_iterator(root_, error)) {
        if (file.path().extension() != ".bin") continue;
        const std::string name = file.path().stem().string();
        const auto stamp = ReadFile(StampFile(name));
        const auto lastUsed = fs::last_write_time(stamp ? StampFile(name) : file.path(), error);
        const auto size = file.file_size(error);
        if (!error) all.push_back({name, stamp.value_or(""), size, lastUsed});
    }
    std::ranges::sort(all, std::greater(), &Stored::lastUsed);
    return all;
}

std::uintmax_t FilePersistentAssetStore::TotalBytes() const {
    std::uintmax_t total = 0;
    for (auto& stored : List())
        total += stored.size;
    return total;
}

/// The time of the stamp carries the order of use from one run to the next.
void FilePersistentAssetStore::MarkUsed(const std::string& assetId) const {
    if (maxBytes_ == 0) return;
    std::error_code error;
    const fs::path file = fs::exists(StampFile(assetId), error) ? StampFile(assetId) : DataFile(assetId);
    fs::last_write_time(file, fs::file_time_type::clock::now(), error);
    if (error) WarnCouldNot("mark use of " + SafeFileName(assetId), error.message());
}

void FilePersistentAssetStore::EvictOverCap(const std::string& justWritten) const {
    if (maxBytes_ == 0) return;
    std::uintmax_t total = TotalBytes();
    for (auto all = List(); total > maxBytes_ && !all.empty(); all.pop_back()) {
        const Stored& oldest = all.back();
        if (oldest.name == justWritten) continue;
        Delete(oldest.name);
        total -= oldest.size;
    }
}

}  // namespace assets
