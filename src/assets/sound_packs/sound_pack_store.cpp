/*
 * Keeps unpacked recordings and preview files below one root folder, and holds nothing in memory
 * but that path. An id becomes a file name through Sanitize, and the public methods refuse an id
 * or find nothing when the name can't be used. Install unpacks a zip next to the pack's folder and
 * then puts the result in its place, together with the stamp that IsReady looks for. Previews and
 * refusal marks lie together in a folder of their own, one name per pack, so that Retain can prune
 * them by that name.
 */
#include "assets/sound_packs/sound_pack_store.h"

#include "assets/download/cache_files.h"
#include "assets/download/zip_archive_reader.h"
#include "engine/device/store.h"
#include "engine/kernel/decode_budget.h"
#include "engine/kernel/strings.h"
#include "foundation/util/background.h"

namespace assets {
namespace fs = std::filesystem;
namespace {

constexpr const char* kPreviewFolder = "_previews";
constexpr const char* kPreviewStampExtension = ".src";
constexpr const char* kRefusedExtension = ".refused";
constexpr const char* kStampFile = ".stamp";
constexpr const char* kTempSuffix = ".unpacking";

std::string Sanitize(const std::string& name) { return engine::Trimmed(SafeFileName(name)); }

void RequireUsableId(const std::string& packId) {
    if (packId.empty()) throw std::invalid_argument("no pack id");
    if (!SoundPackStore::IsUsableId(packId)) throw std::invalid_argument("\"" + packId + "\" can't be a pack id");
}

// The file has to exist even when the stamp is empty: an empty stamp accepts any content, but not
// a missing file.
bool HasStamp(const fs::path& file, const std::string& stamp) {
    const auto stored = ReadFile(file);
    return stored && (stamp.empty() || *stored == stamp);
}

/// Sorted; empty for a folder that is not there.
std::vector<fs::path> ListFolder(const fs::path& folder, fs::file_type type) {
    std::vector<fs::path> found;
    std::error_code ignored;
    // With the error code, a folder that can't be opened gives no entries. Stepping to the next
    // entry can still throw, which is why Retain catches filesystem errors.
    for (auto& entry : fs::directory_iterator(folder, ignored))
        if (entry.status(ignored).type() == type) found.push_back(entry.path());
    // The order of a directory listing is unspecified, so without this the lines and recordings
    // could change places between calls.
    std::ranges::sort(found);
    return found;
}

// A failure is only logged, so callers carry on with the path possibly still there.
void TryDelete(const fs::path& path) {
    std::error_code error;
    fs::remove_all(path, error);
    if (error)
        foundation::Background::Warn("[SoundPackStore] could not delete " + path.string() + ": " + error.message());
}

/// "LINE/NAME.mp3" for a recording in a folder of the zip, whatever folders are around that.
std::optional<fs::path> TryPlace(const std::string& fullName) {
    const auto segments = engine::Split(fullName, '/');
    if (segments.size() < 2) return std::nullopt;
    // The innermost folder names the line: "pack/hello/1.mp3" is placed as "hello/1.mp3", while
    // "1.mp3" at the top has no line and was turned away above.
    const std::string key = Sanitize(segments[segments.size() - 2]);
    const std::string fileName = Sanitize(segments.back());
    // The rule on leading dots keeps out "..", which would lead out of the pack's folder, and any
    // entry that would pass for the stamp file.
    if (key.empty() || key.starts_with('.') || fileName.starts_with('.') || !IsAudioFile(fileName)) return std::nullopt;
    return fs::path(key) / fileName;
}

int UnpackRecordings(std::string_view zip, const fs::path& folder) {
    const engine::DecodeBudget budget;
    std::map<std::string, fs::path> lineFolders;  // one for all letter cases of a key
    std::set<std::string> written;
    for (auto& [fullName, bytes] : ZipArchiveReader::ReadWithFolders(zip)) {
        const auto place = TryPlace(fullName);
        if (!place) continue;
        const fs::path key = place->parent_path();
        // The first spelling of a key names the folder. After "Hello/1.mp3", an entry
        // "hello/2.mp3" also goes to "Hello", so that the lines come out the same whether or not
        // the file system tells letter cases apart.
        const fs::path& line = lineFolders.try_emplace(engine::Lower(key.string()), folder / key).first->second;
        fs::path target = line / place->filename();
        // The insertion both tests a name and reserves it. Three entries for "hello/1.mp3" become
        // "1.mp3", "1_2.mp3" and "1_3.mp3", so none overwrites another.
        for (int n = 2; !written.insert(engine::Lower(target.string())).second; ++n)
            target = line / (fmt::format("{}_{}{}", place->stem().string(), n, place->extension().string()));
        fs::create_directories(line);
        ReplaceFile(target, bytes);
    }
    // Each recording has reserved exactly one name. A zip without recordings gives 0, which
    // Install doesn't treat as a failure.
    return int(written.size());
}

}  // namespace

SoundPackStore SoundPackStore::Default() { return SoundPackStore(engine::Folders::Persistent() / "SoundPacks"); }

// Judges the name as it will stand on the disk, after Sanitize and in lower case. An id such as
// "a.unpacking" is refused because it is the folder in which Install prepares the pack "a".
bool SoundPackStore::IsUsableId(const std::string& packId) {
    const std::string name = engine::Lower(Sanitize(packId));
    return !name.empty() && name != "." && name != ".." && name != kPreviewFolder && !name.ends_with(kTempSuffix);
}

fs::path SoundPackStore::PackFolder(const std::string& packId) const { return root_ / Sanitize(packId); }

// The extension brings its own dot and is appended, not exchanged, so a dot within an id stays
// part of the name.
fs::path SoundPackStore::PreviewFile(const std::string& packId, const std::string& extension) const {
    return root_ / kPreviewFolder / (Sanitize(packId) + extension);
}

bool SoundPackStore::IsReady(const std::string& packId, const std::string& stamp) const {
    return IsUsableId(packId) && HasStamp(PackFolder(packId) / kStampFile, stamp);
}

std::vector<std::string> SoundPackStore::Keys(const std::string& packId) const {
    std::vector<std::string> keys;
    if (!IsUsableId(packId)) return keys;
    for (auto& line : ListFolder(PackFolder(packId), fs::file_type::directory))
        keys.push_back(line.filename().string());
    return keys;
}

std::vector<std::string> SoundPackStore::Files(const std::string& packId, const std::string& key) const {
    const auto keys = Keys(packId);
    // The key is only compared with the folders that exist and never becomes part of a path
    // itself; the folder's own spelling does.
    const auto line = std::ranges::find_if(keys, [&](auto& own) { return engine::EqualsIgnoringCase(own, key); });
    std::vector<std::string> files;
    if (line == keys.end()) return files;
    for (auto& file : ListFolder(PackFolder(packId) / *line, fs::file_type::regular))
        if (IsAudioFile(file)) files.push_back(file.string());
    return files;
}

int SoundPackStore::Install(const std::string& packId, const std::string& stamp, std::string_view zip) const {
    RequireUsableId(packId);
    const fs::path folder = PackFolder(packId);
    const fs::path temporary = folder.string() + kTempSuffix;
    try {
        // An interrupted installation may have left files here, and they would otherwise be
        // installed along with the new ones.
        fs::remove_all(temporary);
        fs::create_directories(temporary);
        const int count = UnpackRecordings(zip, temporary);
        ReplaceFile(temporary / kStampFile, stamp);
        // A rename can't replace a folder that has content, so the old one goes first, but not
        // before the new one is complete with its stamp.
        fs::remove_all(folder);
        fs::rename(temporary, folder);
        return count;
    } catch (...) {
        // Goes through TryDelete so that a failed clean-up is logged and the first error is the
        // one the caller gets.
        TryDelete(temporary);
        throw;
    }
}

void SoundPackStore::Refuse(const std::string& packId, const std::string& stamp) const {
    // The mark lies with the previews rather than in the pack's folder, which need not exist for a
    // refused pack.
    if (IsUsableId(packId)) MarkRefused(PreviewFile(packId, kRefusedExtension), stamp);
}

bool SoundPackStore::IsRefused(const std::string& packId, const std::string& stamp) const {
    return IsUsableId(packId) && assets::IsRefused(PreviewFile(packId, kRefusedExtension), stamp);
}

std::string SoundPackStore::TryGetPreview(const std::string& packId, const std::string& stamp) const {
    if (!IsUsableId(packId) || !HasStamp(PreviewFile(packId, kPreviewStampExtension), stamp)) return "";
    std::error_code ignored;
    for (auto* extension : kAudioExtensions)
        if (const fs::path file = PreviewFile(packId, extension); fs::exists(file, ignored)) return file.string();
    return "";
}

std::string SoundPackStore::WritePreview(const std::string& packId, const std::string& stamp, const std::string& data,
                                         const std::string& extension) const {
    RequireUsableId(packId);
    fs::create_directories(root_ / kPreviewFolder);
    // TryGetPreview takes the first extension it finds, so an old preview in another format could
    // hide the new one.
    for (auto* old : kAudioExtensions)
        TryDelete(PreviewFile(packId, old));
    const fs::path file = PreviewFile(packId, extension);
    ReplaceFile(file, data);
    // Follows the data, so that an interruption doesn't leave the new stamp without its preview.
    ReplaceFile(PreviewFile(packId, kPreviewStampExtension), stamp);
    return file.string();
}

void SoundPackStore::Retain(const std::vector<std::string>& keep) const {
    std::set<std::string> names;
    // Uses the same form of the name as on the disk, in lower case. No usable id ends in the
    // temporary suffix, so leftover unpacking folders are never on the list and are deleted.
    for (auto& packId : keep)
        if (IsUsableId(packId)) names.insert(engine::Lower(Sanitize(packId)));
    const auto isKept = [&](const fs::path& name) { return names.contains(engine::Lower(name.string())); };
    try {
        for (auto& folder : ListFolder(root_, fs::file_type::directory))
            if (folder.filename() != kPreviewFolder && !isKept(folder.filename())) TryDelete(folder);
        // The stem drops only the last extension, so a pack's audio, ".src" and ".refused" files
        // are kept or deleted together.
        for (auto& file : ListFolder(root_ / kPreviewFolder, fs::file_type::regular))
            if (!isKept(file.stem())) TryDelete(file);
    } catch (const fs::filesystem_error& e) {
        foundation::Background::Warn("[SoundPackStore] could not prune " + root_.string() + ": " + e.what());
    }
}

}  // namespace assets
