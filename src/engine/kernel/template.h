#pragma once
#include "engine/kernel/type.h"

namespace engine {

/// A tree of nodes described in JSON, to be built as often as needed:
///
///     {"name": "Confirm", "anchor": "stretch",
///      "Popup_Confirm": {"yes": "Panel/Yes", "title": "Panel/Title"},
///      "children": [
///        {"name": "Panel", "size": [960, 700], "Panel": {"style": "popup"}, "children": [
///          {"name": "Title", "anchor": "top", "at": [0, -68], "size": [700, 80], "Label": {"text": "@leave.title"}},
///          {"name": "Yes", "template": "Button_Gold", "children": [{"name": "Text", "Label": {"text": "@yes"}}]}]}]}
///
/// Members in lower case place the node: "anchor" (a name such as "top", "left", "bottomright", "stretch",
/// "topstretch", or four fractions), "pivot", "at" (anchored position), "size" (beyond the anchors), "margins" (left,
/// bottom, right, top; implies stretching), "scale", "turn", "active".
///
/// Members that begin with a capital are components with their fields, by full class name or by a short name that is
/// unique. A reference is a path from that node. A required one that is left out is the descendant named like the
/// field, so "title" could be omitted here.
///
/// "template" builds another template in that place first, and the other members override it: existing components get
/// new field values, existing children (by name) are changed in the same way, new ones are added.
class Template {
public:
    static Template Parse(std::string_view text);
    explicit Template(Json json) : json_(std::make_shared<const Json>(std::move(json))) {}
    /// Builds an instance as the parent's last child. An error names the node, the class and the field, and leaves
    /// nothing behind.
    Node& Build(Node& parent) const;
    const Json& Source() const { return *json_; }

private:
    std::shared_ptr<const Json> json_;
};

/// The game's templates, by file name without folder or extension: "Popup_Confirm".
class Templates {
public:
    static bool Has(const std::string& name);
    /// The named template; a component class without one gets a default look. Throws when neither exists.
    static const Template& Get(const std::string& name);
    static Node& Build(const std::string& name, Node& parent) { return Get(name).Build(parent); }
    /// The name of a class's template. A file with the full name ("Shop.Popup_Offer.json") comes first, then one with
    /// the short name. If several classes share the short name, that file belongs to the one whose full name it uses.
    static std::string NameFor(const Type& type);
    /// Builds the class's template and returns its component.
    template <class T> static T& Build(Node& parent) {
        const std::string name = NameFor(T::type);
        Node& node = Build(name, parent);
        if (T* found = node.FindBelow<T>()) return *found;
        node.Destroy();
        throw std::runtime_error("template '" + name + "' holds no " + T::type.fullName);
    }
    static std::vector<std::string> All();
    /// Generates a template for a class that has none; set by the view layer.
    static Json (*houseStyle)(const Type&);
    static void Forget();  // clears the cache; for tests and tools
};

/// A copy of a living node and all below it, with the fields as they are now.
Node& Copy(const Node& original, Node& parent);

}  // namespace engine
