/*
 * Reads two kinds of Android build files, lets the caller change them in memory, and returns the
 * new text without writing to disk. A manifest becomes a tree of nodes in which a parent owns its
 * children and a child points back to its parent. A launcher template is reduced to its
 * placeholders, which are put back into the file's text on request.
 */
#include "shop/payment/billing/build_tools.h"

#include <fstream>
#include <pugixml.hpp>
#include <regex>

#include "engine/kernel/strings.h"

namespace shop::payment::billing {
namespace {

// The first group holds what stands between the brackets. It may span several lines, since the
// negated class also matches line breaks.
constexpr const char* kPlaceholdersPattern = R"(manifestPlaceholders\s*=\s*\[([^\]]*)\])";

std::unique_ptr<ManifestNode> ReadElement(const pugi::xml_node& element) {
    auto node = std::make_unique<ManifestNode>();
    node->Name = element.name();
    for (const auto& attribute : element.attributes())
        node->Attributes.emplace_back(attribute.name(), attribute.value());
    // Text and comments are skipped, so they are lost when the tree is written again.
    for (const auto& child : element.children())
        if (child.type() == pugi::node_element) node->AddNodeAsChild(ReadElement(child));
    return node;
}

std::string WriteElement(const ManifestNode& node, const std::string& indent) {
    std::string text = indent + "<" + node.Name;
    for (const auto& [name, value] : node.Attributes)
        text += " " + name + "=\"" + value + "\"";
    if (node.ChildNodes.empty()) return text + "/>\n";
    text += ">\n";
    for (const auto& child : node.ChildNodes)
        text += WriteElement(*child, indent + "  ");
    return text + indent + "</" + node.Name + ">\n";
}

std::string ReadTemplate(const std::filesystem::path& path) {
    std::ifstream file(path);
    if (!file) throw std::runtime_error(path.string() + " can't be read");
    return {std::istreambuf_iterator<char>(file), {}};
}

/// Empty when there is none, or when its brace is never closed.
std::string DefaultConfigBlock(const std::string& text) {
    const auto start = text.find("defaultConfig {");
    int depth = 0;
    // When the block is missing, start is npos, which is larger than any index, so the loop
    // doesn't run.
    for (auto at = start; at < text.size(); ++at) {
        if (text[at] == '{') ++depth;
        // Counting the depth lets nested blocks pass: in "defaultConfig { ndk { } }" it goes 1, 2,
        // 1, 0, and the text ends at the last brace.
        if (text[at] == '}' && --depth == 0) return text.substr(start, at - start + 1);
    }
    return "";
}

}  // namespace

// The node must not be null. The returned reference stays valid when more children are added,
// because the vector moves only the pointers. The child keeps this node's address, so a parent
// must not be moved while it has children.
ManifestNode& ManifestNode::AddNodeAsChild(std::unique_ptr<ManifestNode> newNode) {
    newNode->ParentNode = this;
    return *ChildNodes.emplace_back(std::move(newNode));
}

std::unique_ptr<ManifestNode> ManifestNode::RemoveNode() {
    if (!ParentNode) return nullptr;
    auto& siblings = std::exchange(ParentNode, nullptr)->ChildNodes;
    const auto place = std::ranges::find_if(siblings, [&](const auto& node) { return node.get() == this; });
    // Ownership is taken out before the erase, which would otherwise destroy the node that is
    // running this method.
    auto self = std::move(*place);
    siblings.erase(place);
    return self;
}

ManifestNode* ManifestNode::SearchNode(const std::function<bool(const ManifestNode&)>& predicate) {
    if (predicate(*this)) return this;
    for (const auto& child : ChildNodes)
        if (ManifestNode* found = child->SearchNode(predicate)) return found;
    return nullptr;
}

std::unique_ptr<ManifestNode> AndroidManifestParser::ParseAndroidManifest(const std::filesystem::path& filePath) {
    pugi::xml_document document;
    if (const auto read = document.load_file(filePath.c_str()); !read)
        throw std::runtime_error(filePath.string() + ": " + read.description());
    return ReadElement(document.document_element());
}

std::string AndroidManifestParser::RegenerateAndroidManifest(const ManifestNode& manifestNode) {
    return WriteElement(manifestNode, "");
}

LauncherTemplateParser::LauncherTemplateParser(std::filesystem::path templateFilePath)
    : templateFilePath_(std::move(templateFilePath)) {
    const std::string block = DefaultConfigBlock(ReadTemplate(templateFilePath_));
    std::smatch entries;
    // A template without the block or without placeholders leaves the list empty.
    if (!std::regex_search(block, entries, std::regex(kPlaceholdersPattern))) return;
    for (const std::string& entry : engine::Split(entries.str(1), ',')) {
        const auto parts = engine::Split(entry, ':');
        // Also passes over the blank entry that a trailing comma leaves.
        if (parts.size() != 2 || engine::IsBlank(parts[0])) continue;
        // The inner trim removes the spaces and the outer one the quotes, so the entry host: "pay"
        // gives host and pay.
        const std::string key = engine::Trimmed(parts[0]), value = engine::Trimmed(engine::Trimmed(parts[1]), "\"");
        // A repeated key keeps its first position and takes the last value.
        const auto known = std::ranges::find(placeholders_, key, &OrderedTexts::value_type::first);
        if (known == placeholders_.end())
            placeholders_.emplace_back(key, value);
        else
            known->second = value;
    }
}

// Reads the template again, so a file that has become unreadable since the constructor throws
// here. Changes made through GetManifestPlaceHolders show up in the result.
std::string LauncherTemplateParser::RegenerateLauncher() const {
    std::string block;
    for (const auto& [key, value] : placeholders_)
        block += "        " + key + ": \"" + value + "\",\n";
    // With no placeholders left, the list is omitted altogether. The comma after the last entry is
    // allowed in a Groovy map.
    if (!block.empty()) block = "    manifestPlaceholders = [\n" + block + "    ]\n";
    // The old list is removed first, so the new one at the top of defaultConfig doesn't stand
    // beside it.
    const std::string text = std::regex_replace(ReadTemplate(templateFilePath_), std::regex(kPlaceholdersPattern), "");
    return std::regex_replace(text, std::regex(R"(defaultConfig\s*\{)"), "defaultConfig {\n" + block);
}

}  // namespace shop::payment::billing
