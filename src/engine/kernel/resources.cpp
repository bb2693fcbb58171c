/*
 * Turns relative resource paths into files by trying a shared list of root folders, from the
 * newest to the oldest. Find does the lookup, Text reads what Find returns, and List merges the
 * files of every root. Adding a root locks the list for itself alone, while lookups share the lock
 * and may run side by side.
 */
#include "engine/kernel/resources.h"

#include <fstream>
#include <set>
#include <shared_mutex>
#include <sstream>
#include <stdexcept>

namespace engine {
namespace {
std::vector<std::filesystem::path> roots;
std::shared_mutex rootsLock;  // texts, fonts and pictures are read on threads of their own
}  // namespace

void Resources::AddRoot(std::filesystem::path root) {
    std::lock_guard guard(rootsLock);
    // Goes to the front because Find stops at the first root that has the file.
    roots.insert(roots.begin(), std::move(root));
}

void Resources::AddRootsBesideProgram() {
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    AddRoot(folder / "art");
    // Added second, so `resources` is searched before `art`.
    AddRoot(folder / "resources");
}

std::filesystem::path Resources::Find(const std::string& path) {
    std::shared_lock guard(rootsLock);
    for (auto& root : roots)
        if (std::error_code none; std::filesystem::is_regular_file(root / path, none)) return root / path;
    return {};
}

std::string Resources::Text(const std::string& path) {
    // An empty path from Find can't be opened, so a missing resource and an unreadable one both
    // end in the throw below.
    std::ifstream file(Find(path), std::ios::binary);
    if (!file) throw std::runtime_error("there is no resource '" + path + "'");
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

std::vector<std::string> Resources::List(const std::string& folder) {
    // The set sorts the paths and keeps one entry for a path that several roots have.
    std::set<std::string> found;
    std::shared_lock guard(rootsLock);
    for (auto& root : roots) {
        std::error_code none;
        // A root without this folder sets the error code, which ends its loop before the first
        // step instead of throwing.
        for (std::filesystem::recursive_directory_iterator file(root / folder, none), end; !none && file != end;
             file.increment(none))
            if (file->is_regular_file(none)) found.insert(file->path().lexically_relative(root).generic_string());
    }
    return {found.begin(), found.end()};
}

}  // namespace engine
