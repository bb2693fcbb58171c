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
/// "topstretch", or four shares), "pivot", "at" (anchored position), "size" (beyond the anchors), "margins" (left,
/// bottom, right, top; means stretched), "scale", "turn", "active". Members that begin with a capital are components,
/// with their fields. A reference is a path from that node; one that must be set and is left out is the node below that
/// is named like the field, so "title" could be missing here. "template" builds another template there first; what
/// follows changes it: a component it has gets new fields, a child it has (by name) is changed in the same way, others
/// are added.
class Template {
public:
    static Template Parse(std::string_view text);
    explicit Template(Json json) : json_(std::make_shared<const Json>(std::move(json))) {}
    /// Makes a copy as the parent's last child. A fault names the node, the class and the field, and leaves nothing
    /// behind.
    Node& Build(Node& parent) const;
    const Json& Source() const { return *json_; }

private:
    std::shared_ptr<const Json> json_;
};

/// The templates of the build, by file name without folder or ending: "Popup_Confirm".
class Templates {
public:
    static bool Has(const std::string& name);
    /// The named template; a component class without one gets a default look. Throws when neither exists.
    static const Template& Get(const std::string& name);
    static Node& Build(const std::string& name, Node& parent) { return Get(name).Build(parent); }
    /// Builds the template named like the class and gives that component.
    template <class T> static T& Build(Node& parent) {
        Node& node = Build(T::type.ShortName(), parent);
        if (T* found = node.FindBelow<T>()) return *found;
        node.Destroy();
        throw std::runtime_error("template '" + T::type.ShortName() + "' holds no " + T::type.full_name);
    }
    static std::vector<std::string> All();
    /// Draws up a template for a class that has none; set by the view layer.
    static Json (*house_style)(const Type&);
    static void Forget();  // reads the files again; for tests and tools
};

/// A copy of a living node and all below it, with the fields as they are now.
Node& Copy(const Node& original, Node& parent);

}  // namespace engine
