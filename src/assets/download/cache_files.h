#pragma once
#include <array>
#include <filesystem>
#include <optional>

/// What the disk caches share. All of it works on any thread.
namespace assets {

inline constexpr std::array<const char*, 3> kAudioExtensions{".mp3", ".ogg", ".wav"};

/// With "_" for each character that a file name can't hold. An id comes from a server, and must not choose the folder.
std::string SafeFileName(std::string id);
/// In lower case, with its dot.
std::string ExtensionOf(const std::filesystem::path& file);
bool IsAudioFile(const std::filesystem::path& file);

std::optional<std::string> ReadFile(const std::filesystem::path& file);
/// Through a temporary file, so that a crash never leaves half a file. Throws when it fails.
void ReplaceFile(const std::filesystem::path& file, const std::string& bytes);

/// Remembers, in a file of its own, that what has this stamp takes too much to download or decode. One wrong bit makes
/// a good file seem so: it is refused from the second time on, until the game starts again. When it takes too much
/// then, too, it is refused for a day. Never throws.
void MarkRefused(const std::filesystem::path& mark, const std::string& stamp);
bool IsRefused(const std::filesystem::path& mark, const std::string& stamp);

}  // namespace assets
