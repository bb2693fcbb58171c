// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// For preparing an Android build for a store. They read files and return text.
namespace shop::payment::billing {

/// Names and values in the order in which they were read or added.
using OrderedTexts = std::vector<std::pair<std::string, std::string>>;

struct ManifestNode {
    std::string Name;
    OrderedTexts Attributes;
    std::vector<std::unique_ptr<ManifestNode>> ChildNodes;
    ManifestNode* ParentNode = nullptr;

    ManifestNode& AddNodeAsChild(std::unique_ptr<ManifestNode> newNode);
    /// Takes this node from its parent and hands it to the caller. Null for a root.
    std::unique_ptr<ManifestNode> RemoveNode();
    /// Depth first, a parent before its children.
    ManifestNode* SearchNode(const std::function<bool(const ManifestNode&)>& predicate);
};

struct AndroidManifestParser {
    /// Keeps only elements and attributes. Throws when the file is no XML.
    static std::unique_ptr<ManifestNode> ParseAndroidManifest(const std::filesystem::path& filePath);
    static std::string RegenerateAndroidManifest(const ManifestNode& manifestNode);
};

/// The `manifestPlaceholders` of a Gradle launcher template.
class LauncherTemplateParser {
public:
    explicit LauncherTemplateParser(std::filesystem::path templateFilePath);
    OrderedTexts& GetManifestPlaceHolders() { return placeholders_; }
    std::string RegenerateLauncher() const;

private:
    std::filesystem::path templateFilePath_;
    OrderedTexts placeholders_;
};

}  // namespace shop::payment::billing
