/*
 * Builds a template for a class from its required fields, and prints templates as readable text.
 * Draw makes a node for each such field through NodeFor, which may call Draw again for a class
 * that has no template either. The stack of classes being drawn stops this recursion. In the
 * result each field holds the path of its node, so names and nesting have to agree with those
 * paths.
 */
#include "engine/view/house_style.h"

#include "engine/kernel/template.h"
#include "engine/view/widgets.h"

namespace engine {
namespace {

// The outermost class is on the stack too, but the test is "greater than", so frames can go three
// levels below it. A field one level deeper stays null unless it wants a plain node.
constexpr std::size_t kMaxNesting = 3;

/// Controls with parts of their own have a shared template.
const char* SharedTemplate(const Type& control) {
    static const std::pair<const Type*, const char*> shared[] = {{&Toggle::type, "Toggle"},
                                                                 {&Slider::type, "Slider"},
                                                                 {&DropDown::type, "Drop_Down"},
                                                                 {&TextInput::type, "Input"},
                                                                 {&ScrollView::type, "Scroll_List"}};
    // Derived controls match as well, so a subclass of Slider gets the Slider template.
    for (auto& [type, name] : shared)
        if (control.Is(*type)) return name;
    return nullptr;
}

// A type that can be added stands for itself. For one that can't, such as an abstract base, the
// first addable type derived from it is taken.
const Type* FindConcrete(const Type& wanted) {
    if (wanted.add) return &wanted;
    for (auto* type : Type::All())
        if (type->add && type->Is(wanted)) return type;
    return nullptr;
}

std::string ComponentName(const Type& type) {
    const std::string name = type.ShortName();
    // The short name is used only if looking it up leads back to this very type; otherwise the
    // full name keeps two classes apart.
    return Type::Find(name) == &type ? name : type.fullName;
}

/// Draws a class that has no template: a frame with a node for each reference that it needs, one below the other.
class Frame {
public:
    Json Draw(const Type& type) {
        outer_.push_back(&type);
        // The size is 1 only for the outermost class, so a popup met inside another class is drawn
        // as a card.
        const bool isPopup = outer_.size() == 1 && type.ShortName().starts_with("Popup_");
        // Must match the nodes built further down: a popup's field "close" gets the path
        // "Panel/Body/close", in a card just "close".
        const std::string folder = isPopup ? "Panel/Body/" : "";
        Json fields = Json::Object(), nodes = Json::Array();
        for (auto* field : type.AllFields()) {
            if (!field->required) continue;
            Json node = NodeFor(*field);
            if (node.IsNull()) {
                // The field is still written, empty, so whoever reads the template sees that it
                // has to be filled.
                fields.Set(field->name, field->Wants().list ? Json::Array() : Json());
                continue;
            }
            nodes.Add(std::move(node));
            fields.Set(field->name, folder + field->name);
        }
        // The stack holds only enclosing classes, so two sibling fields may have the same type,
        // but no class is drawn inside itself.
        outer_.pop_back();

        Json drawn{{"name", type.ShortName()}, {ComponentName(type), std::move(fields)}};
        if (nodes.Size() == 0) return drawn;
        drawn.Set("template", isPopup ? "Popup_Frame" : "Card");
        if (isPopup) {
            Json title{{"name", "Title"}, {"Label", Json{{"text", type.ShortName()}}}};
            Json body{{"name", "Body"}, {"children", std::move(nodes)}};
            nodes = Json::Array({Json{{"name", "Panel"}, {"children", Json::Array({title, body})}}});
        }
        drawn.Set("children", std::move(nodes));
        return drawn;
    }

private:
    /// Null when nothing can stand for the field.
    Json NodeFor(const FieldInfo& field) {
        const Wanted wants = field.Wants();
        const Type* type = wants.type && !wants.list ? FindConcrete(*wants.type) : nullptr;
        if (wants.node && !wants.list) return Json{{"name", field.name}, {"VerticalGroup", Json::Object()}};
        if (!type || std::ranges::count(outer_, type) || outer_.size() > kMaxNesting) return {};

        if (type == &Label::type) return Json{{"name", field.name}, {"Label", Json{{"text", field.name}}}};
        if (type == &Button::type) {
            Json caption{{"name", "Text"}, {"Label", Json{{"text", field.name}}}};
            return Json{
                {"name", field.name}, {"template", "Button_Green"}, {"children", Json::Array({std::move(caption)})}};
        }
        if (auto* shared = SharedTemplate(*type)) return Json{{"name", field.name}, {"template", shared}};
        // A class with its own template is referred to by name, not drawn here again.
        if (const std::string own = Templates::NameFor(*type); Templates::Has(own))
            return Json{{"name", field.name}, {"template", own}};
        Json node = Draw(*type);
        // Draw named the node after its class, but the path in the parent's field uses the field's
        // name.
        node.Set("name", field.name);
        return node;
    }

    std::vector<const Type*> outer_;  // the classes being drawn
};

// The constant exists for its initialiser, which installs HouseStyle as the fallback without
// anyone having to call a setup function.
[[maybe_unused]] const auto kRegistered = Templates::houseStyle = HouseStyle;

std::string Inline(const Json& value) {
    std::string text;
    auto part = [&](std::string more) { text += (text.empty() ? "" : ", ") + std::move(more); };
    if (value.IsList()) {
        for (auto& item : value.Items())
            part(Inline(item));
        return "[" + text + "]";
    }
    if (!value.IsMap()) return value.Text();
    for (auto& [name, member] : value.Members())
        part(Json(name).Text() + ": " + Inline(member));
    return "{" + text + "}";
}

}  // namespace

std::string TemplateText(const Json& node, std::size_t indent) {
    Json head = Json::Object();
    // These two are set first so that they lead the line, whatever their order in the node.
    for (const char* first : {"name", "template"})
        if (node.Has(first)) head.Set(first, node[first]);
    for (auto& [name, member] : node.Members())
        if (name != "children") head.Set(name, member);
    std::string text = Inline(head);
    if (!node.Has("children")) return text;
    Json whole = head;
    whole.Set("children", node["children"]);
    // The indent counts towards the limit, so the same node may fit on one line near the root and
    // be split deeper down.
    if (std::string line = Inline(whole); line.size() + indent < 150) return line;
    // Replaces the closing brace of the head, since the children still belong to the same object;
    // the final "]}" closes it again.
    text.back() = ',';
    text += "\n" + std::string(indent + 1, ' ') + "\"children\": [";
    for (auto& child : node["children"].Items())
        text += (text.back() == '[' ? "\n" : ",\n") + std::string(indent + 2, ' ') + TemplateText(child, indent + 2);
    return text + "]}";
}

Json HouseStyle(const Type& type) { return Frame().Draw(type); }

}  // namespace engine
