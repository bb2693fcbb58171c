#include "assets/download/cache_files.h"

#include <fstream>

#include "engine/kernel/strings.h"
#include "foundation/util/background.h"

namespace assets {
namespace fs = std::filesystem;
namespace {

const std::string kAgain = "again ";        // before the stamp when a second download was no better
const std::string kForADay = "for a day ";  // nor was one after a later start

const auto kStart = fs::file_time_type::clock::now();  // of this run

/// What the mark says, for a day.
std::optional<std::string> ReadMark(const fs::path& mark) {
    std::error_code error;
    const auto since = fs::last_write_time(mark, error);
    const auto age = std::chrono::abs(fs::file_time_type::clock::now() - since);  // the clock may have been set back
    return !error && age < std::chrono::hours(24) ? ReadFile(mark) : std::nullopt;
}

bool IsOfThisRun(const fs::path& mark) {
    std::error_code error;
    return fs::last_write_time(mark, error) >= kStart && !error;
}

}  // namespace

std::string ExtensionOf(const fs::path& file) { return engine::Lower(file.extension().string()); }

bool IsAudioFile(const fs::path& file) { return std::ranges::count(kAudioExtensions, ExtensionOf(file)) > 0; }

std::string SafeFileName(std::string id) {
    for (char& c : id)
        if (c == '/' || c == '\\' || c == ':' || (c >= 0 && c < ' ')) c = '_';
    return id;
}

std::optional<std::string> ReadFile(const fs::path& file) {
    std::error_code error;
    const auto size = fs::file_size(file, error);
    if (error) return std::nullopt;
    std::string bytes(size, '\0');
    if (!std::ifstream(file, std::ios::binary).read(bytes.data(), std::streamsize(size))) return std::nullopt;
    return bytes;
}

void ReplaceFile(const fs::path& file, const std::string& bytes) {
    fs::path temporary = file;
    temporary += ".part";
    std::ofstream out(temporary, std::ios::binary);
    out.write(bytes.data(), std::streamsize(bytes.size()));
    out.close();
    if (out) return fs::rename(temporary, file);
    std::error_code ignored;
    fs::remove(temporary, ignored);
    throw std::runtime_error("the file could not be written");
}

void MarkRefused(const fs::path& mark, const std::string& stamp) {
    try {
        fs::create_directories(mark.parent_path());
        const auto before = ReadMark(mark);
        const bool isKnown = before == stamp || before == kAgain + stamp || before == kForADay + stamp;
        ReplaceFile(mark, (!isKnown ? "" : IsOfThisRun(mark) ? kAgain : kForADay) + stamp);
    } catch (const std::exception& e) {
        foundation::Background::Warn("[CacheFiles] could not write " + mark.string() + ": " + e.what());
    }
}

bool IsRefused(const fs::path& mark, const std::string& stamp) {
    const auto marked = ReadMark(mark);
    return marked == kForADay + stamp || (marked == kAgain + stamp && IsOfThisRun(mark));
}

}  // namespace assets
