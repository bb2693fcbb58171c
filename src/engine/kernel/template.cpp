/*
 * Builds node trees from JSON templates and copies existing trees. A build first creates all nodes
 * and components, noting which JSON belongs to which component, then sets the fields, and last
 * resolves required fields still unset by looking for a node of the same name. Copying works
 * likewise: the whole tree comes first, then the fields. Templates are found by file name or made
 * by the house style, and kept in function-local maps until Forget clears them.
 */
#include "engine/kernel/template.h"

#include <set>

#include "engine/kernel/resources.h"

namespace engine {
namespace {

// One component and the JSON object with its fields. It owns neither, so the template source and
// the tree must outlive the plan. A component has several entries when a template and its base
// both mention it.
struct Planned {
    Component* component;
    const Json* fields;
};

// Changes only what the JSON mentions, so a template's own placement can be laid over that of its
// base. The anchor is handled first because a named one resets pivot and position, which the keys
// after it may then set.
void PlaceNode(const Json& from, Node& node) {
    // The numbers are minimum x, minimum y, maximum x, maximum y. "topstretch" spans x from 0 to 1
    // at y = 1, so its pivot becomes (0.5, 1), its width delta 0, and its height delta stays.
    static const std::map<std::string, std::array<double, 4>, std::less<>> anchors = {
        {"center", {.5, .5, .5, .5}},      {"top", {.5, 1, .5, 1}},       {"bottom", {.5, 0, .5, 0}},
        {"left", {0, .5, 0, .5}},          {"right", {1, .5, 1, .5}},     {"topleft", {0, 1, 0, 1}},
        {"topright", {1, 1, 1, 1}},        {"bottomleft", {0, 0, 0, 0}},  {"bottomright", {1, 0, 1, 0}},
        {"stretch", {0, 0, 1, 1}},         {"topstretch", {0, 1, 1, 1}},  {"bottomstretch", {0, 0, 1, 0}},
        {"middlestretch", {0, .5, 1, .5}}, {"leftstretch", {0, 0, 0, 1}}, {"rightstretch", {1, 0, 1, 1}},
        {"centerstretch", {.5, 0, .5, 1}}};
    Rect& rect = node.rect;
    auto readVector = [&](const char* name, Vec2& to) {
        if (auto& value = from[name]; !value.IsNull()) Read(value, to, node);
    };
    if (auto& anchor = from["anchor"]; !anchor.IsNull()) {
        std::array<double, 4> a{};
        if (anchor.IsString()) {
            auto found = anchors.find(anchor.String());
            if (found == anchors.end())
                throw std::runtime_error("node '" + node.Path() + "': no anchor '" + anchor.String() + "'");
            a = found->second;
            // A node held at an edge is placed by that edge; one that stretches fills its parent unless told otherwise.
            rect.pivot = {(a[0] + a[2]) / 2, (a[1] + a[3]) / 2};
            if (a[0] != a[2]) rect.sizeDelta.x = 0;
            if (a[1] != a[3]) rect.sizeDelta.y = 0;
            rect.position = {};
        } else {
            // Four plain numbers set the anchors alone; pivot, size and position stay as they
            // were.
            for (std::size_t i = 0; i < 4; ++i)
                a[i] = anchor[i].Number();
        }
        rect.anchorMin = {a[0], a[1]};
        rect.anchorMax = {a[2], a[3]};
    }
    readVector("pivot", rect.pivot);
    readVector("size", rect.sizeDelta);
    readVector("at", rect.position);
    if (auto& m = from["margins"]; !m.IsNull())
        rect.Stretch(m[0].Number(), m[1].Number(), m[2].Number(), m[3].Number());
    // A single number scales both axes alike.
    if (auto& scale = from["scale"]; scale.IsNumber())
        rect.scale = {scale.Number(), scale.Number()};
    else
        readVector("scale", rect.scale);
    rect.rotation = from.Get("turn", rect.rotation);
}

const Type& ComponentClass(const std::string& name, const Node& node) {
    // `add` creates the component on a node, so a type without it can't be used here.
    if (const Type* type = Type::Find(name); type && type->add) return *type;
    const std::string where = "node '" + node.Path() + "': ";
    const auto candidates = Type::FindAll(name);
    if (candidates.size() < 2) throw std::runtime_error(where + "no component class '" + name + "'");
    throw std::runtime_error(where + "'" + name + "' is ambiguous: write " + candidates[0]->fullName + " or " +
                             candidates[1]->fullName);
}

// First the whole tree, then the fields, so that references may point anywhere in it.
void BuildTree(const Json& from, Node& node, std::vector<Planned>& plan) {
    // Any other key of a node is taken for the name of a component class, so a new placement key
    // must be listed here too.
    static const std::set<std::string, std::less<>> placementKeys = {
        "name", "template", "anchor", "pivot", "size", "at", "margins", "scale", "turn", "active", "children", "note"};
    // The base is applied to the same node first, so that what follows amends it.
    if (auto& base = from["template"]; !base.IsNull()) BuildTree(Templates::Get(base.String()).Source(), node, plan);
    PlaceNode(from, node);
    for (auto& [name, fields] : from.Members()) {
        if (placementKeys.contains(name)) continue;
        const Type* type = &ComponentClass(name, node);
        Component* component = nullptr;
        for (auto& c : node.Components())
            if (c->GetType() == type) component = c.get();
        // A component that the node already has is reused. If the base sets fields a and b of a
        // class and this template sets b again, the plan holds two entries for one component, and
        // the later b wins.
        plan.push_back({component ? component : &type->add(node), &fields});
    }
    if (auto& children = from["children"]; !children.IsNull())
        for (auto& child : children.Items()) {
            const std::string& name = child["name"].String();
            Node* known = node.Look(name);
            // An entry with the name of a node that Look finds amends that node; any other name
            // adds a child.
            BuildTree(child, known ? *known : node.AddChild(name), plan);
        }
    // Without the key the node keeps its state, so a template that doesn't mention it can't switch
    // on a node that its base switched off.
    if (!from.Get("active", true))
        node.SetActive(false);
    else if (from.Has("active"))
        node.SetActive(true);
}

// Notes in `set` each field that was given, so that Build leaves it out when it resolves required
// fields by name.
void SetFields(const Planned& planned, std::set<std::pair<Component*, std::string>>& set) {
    Component& component = *planned.component;
    const Type& type = *component.GetType();
    const std::string where = "node '" + component.GetNode().Path() + "', " + type.ShortName();
    for (auto& [name, value] : planned.fields->Members()) {
        const FieldInfo* field = type.FindField(name);
        if (!field) throw std::runtime_error(where + " has no field '" + name + "'");
        try {
            field->Set(component, value);
        } catch (const std::exception& e) {
            throw std::runtime_error(where + "." + name + ": " + e.what());
        }
        set.emplace(&component, name);
    }
}

/// Resolves a reference that the template left out: the descendant named like the field ("title" or "Title").
bool FindByName(const Component& component, const FieldInfo& field, std::string& path) {
    const Wanted wants = field.Wants();
    Node* found = nullptr;
    component.GetNode().Visit(true, [&](Node& node) {
        auto fits = [&](auto& c) { return wants.type && c->GetType() && c->GetType()->Is(*wants.type); };
        // Only the first letter may differ in case: "title" fits "Title" but not "TITLE". Empty
        // names are ruled out before the comparison, which would throw on them. The first node
        // that fits is kept.
        if (found || &node == &component.GetNode() || node.name.empty() ||
            std::toupper(node.name[0]) != std::toupper(field.name[0]) ||
            node.name.compare(1, node.name.npos, field.name + 1) != 0)
            return;
        // A field that wants a node takes any with the right name; otherwise the node must hold a
        // component of the wanted type.
        if (wants.node || std::any_of(node.Components().begin(), node.Components().end(), fits)) found = &node;
    });
    // Climbs from the found node and puts each name in front, leaving out the component's own
    // node: a Title inside Header gives "Header/Title". `path` must be empty at the start.
    for (Node* node = found; node && node != &component.GetNode(); node = node->Parent())
        path = path.empty() ? node->name : node->name + "/" + path;
    return found;
}

// Creates the nodes and components without their fields and records the counterpart of each in
// `copies`. Copy needs that map complete before it copies any field.
void CopyTree(const Node& from, Node& to, Copies& copies) {
    copies[&from] = &to;
    to.rect.CopyFrom(from.rect);
    if (!from.ActiveSelf()) to.SetActive(false);
    for (auto& c : from.Components()) {
        if (!c->GetType())
            throw std::runtime_error("node '" + from.Path() + "' holds a component without a type declaration");
        copies[c.get()] = &c->GetType()->add(to);
    }
    for (auto& child : from.Children())
        CopyTree(*child, to.AddChild(child->name), copies);
}

/// The template files by name. A name with several files is an error, reported whenever that name is used.
using FileIndex = std::map<std::string, std::vector<std::string>>;

FileIndex& Files() {
    static FileIndex files;
    // Empty means not scanned yet, which is also how Forget brings about a new scan.
    if (!files.empty()) return files;
    // The key is the file name without folder or extension, so equal names in two subfolders share
    // an entry. A path present in several roots is listed once and is no conflict.
    for (auto& path : Resources::List("templates"))
        if (path.ends_with(".json")) files[std::filesystem::path(path).stem().string()].push_back(path);
    return files;
}

Json ReadFile(const std::string& name, const std::vector<std::string>& paths) {
    if (paths.size() > 1)
        throw std::runtime_error("two templates are named '" + name + "': " + paths[0] + " and " + paths[1]);
    try {
        // Only parse errors get the path put in front; the error for a missing resource names it
        // already.
        return Json::Parse(Resources::Text(paths[0]));
    } catch (const JsonError& e) {
        throw std::runtime_error(paths[0] + ": " + e.what());
    }
}

// References into a map survive later insertions, so a template from Get stays valid while others
// load, until Forget.
std::map<std::string, Template>& Loaded() {
    static std::map<std::string, Template> loaded;
    return loaded;
}

}  // namespace

Template Template::Parse(std::string_view text) { return Template(Json::Parse(text)); }

Node& Template::Build(Node& parent) const {
    Own<Node> root = Make<Node>((*json_)["name"].String());
    std::vector<Planned> plan;
    BuildTree(*json_, *root, plan);
    std::set<std::pair<Component*, std::string>> set;
    for (auto& planned : plan)
        SetFields(planned, set);
    for (auto& planned : plan)
        for (auto* field : planned.component->GetType()->AllFields()) {
            // Only required fields that no template gave are looked up by name.
            if (!field->required || set.contains({planned.component, field->name})) continue;
            std::string path;
            if (FindByName(*planned.component, *field, path))
                field->Set(*planned.component, path);
            else
                throw std::runtime_error("node '" + planned.component->GetNode().Path() + "', " +
                                         planned.component->GetType()->ShortName() + ": field '" + field->name +
                                         "' is not set, and no node is named so");
        }
    // The tree joins the parent as the last step, so an error before it leaves the parent as it
    // was.
    return parent.AddChild(std::move(root));
}

Json (*Templates::houseStyle)(const Type&) = nullptr;

// A template made by the house style counts only once Get has made it.
bool Templates::Has(const std::string& name) { return Loaded().contains(name) || Files().contains(name); }

std::string Templates::NameFor(const Type& type) {
    if (Files().contains(type.fullName)) return type.fullName;
    const std::string shortName = type.ShortName();
    // The short name will do when it leads back to this very type.
    if (Type::Find(shortName) == &type) return shortName;
    // Otherwise a file under the short name may belong to another type, so it is used only if its
    // source contains the full name as a JSON string. The quotes keep a longer name from matching.
    const bool usesFullName = Files().contains(shortName) &&
                              Get(shortName).Source().Text().find(Json(type.fullName).Text()) != std::string::npos;
    return usesFullName ? shortName : type.fullName;
}

// Looks among the loaded templates, then the files, then asks the house style for a component
// class. Failures are not stored, so the next call tries again.
const Template& Templates::Get(const std::string& name) {
    if (auto found = Loaded().find(name); found != Loaded().end()) return found->second;
    Json source;
    if (auto file = Files().find(name); file != Files().end()) {
        source = ReadFile(name, file->second);
    } else if (const Type* type = Type::Find(name); type && type->add && houseStyle) {
        source = houseStyle(*type);
    } else {
        throw std::runtime_error("there is no template '" + name + "'");
    }
    // Build names the root node by this key, so a source without it takes the template's name.
    if (!source.Has("name")) source.Set("name", name);
    return Loaded().emplace(name, Template(std::move(source))).first->second;
}

// Lists the names that have files, sorted; templates made by the house style are not among them.
std::vector<std::string> Templates::All() {
    std::vector<std::string> names;
    for (auto& file : Files())
        names.push_back(file.first);
    return names;
}

// Ends every reference that Get returned, so none may be in use.
void Templates::Forget() {
    Loaded().clear();
    Files().clear();
}

Node& Copy(const Node& original, Node& parent) {
    Own<Node> root = Make<Node>(original.name);
    Copies copies;
    CopyTree(original, *root, copies);
    // The map holds nodes as well as components, and the cast picks out the components. Each
    // field's Copy receives the finished map, in which it can look up the counterpart of any
    // object in the original tree.
    for (auto& [from, to] : copies)
        if (auto* component = dynamic_cast<const Component*>(from))
            for (auto* field : component->GetType()->AllFields())
                field->Copy(*component, static_cast<Component&>(*to), copies);
    return parent.AddChild(std::move(root));
}

}  // namespace engine
