#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace engine {

/// The read-only files that come with the game: templates, pictures, texts, sounds, configuration.
/// A path is relative to the resources folder: "templates/Popup_Message.json".
class Resources {
public:
    /// Later roots override earlier ones. Art that the build generates has a root of its own.
    static void AddRoot(std::filesystem::path root);
    /// Adds the folders `art` and `resources` that lie beside the running program.
    static void AddRootsBesideProgram();
    static std::filesystem::path Find(const std::string& path);  // empty when there is none
    static std::string Text(const std::string& path);            // throws when there is none
    /// All files below a folder, as paths for Find, sorted.
    static std::vector<std::string> List(const std::string& folder);
};

}  // namespace engine
