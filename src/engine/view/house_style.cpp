#include "engine/view/house_style.h"

#include <deque>

#include "engine/kernel/template.h"
#include "engine/view/indicators.h"
#include "engine/view/layout.h"
#include "engine/view/names.h"
#include "engine/view/portrait.h"
#include "engine/view/widgets.h"

namespace engine {
namespace {

using Words = Names::Words;

constexpr int kBodyWidth = 904;
constexpr int kButtonHeight = 136;
constexpr int kRowGap = 20;
constexpr int kNestedHeight = 140;   // estimated, for another class's view
constexpr int kMaxPopupBody = 1250;  // a taller body scrolls
constexpr int kMaxCardBody = 1500;
constexpr std::size_t kMaxNesting = 3;

bool HasAnyWord(const Words& words, std::initializer_list<std::string_view> of) {
    return std::any_of(words.begin(), words.end(),
                       [&](auto& word) { return std::find(of.begin(), of.end(), word) != of.end(); });
}
bool NameContains(std::string_view name, std::initializer_list<std::string_view> parts) {
    std::string low(name);
    for (char& c : low)
        if (c >= 'A' && c <= 'Z') c = char(c | 32);
    return std::any_of(parts.begin(), parts.end(), [&](auto part) { return low.find(part) != low.npos; });
}

std::string NameOf(const Type& type) {
    std::string name = type.ShortName();
    return Type::Find(name) == &type ? name : type.full_name;
}

/// One field's node, before it has found its place.
struct Piece {
    enum Kind { Text, Picture, Button, Wide, Hidden } kind;
    std::string name;
    Words words;
    Json node;
    double height;
};

enum class Form { Bare, Popup, Row, Card };

class House {
public:
    Json Draw(const Type& type) {
        levels_.push_back({&type});
        Json drawn = Build(type);
        levels_.pop_back();
        return drawn;
    }

private:
    // References are first written as "#mark", for the node that has it as its member "#", or as "^class" for one
    // further out; once the tree stands their paths are known.
    Json Build(const Type& type) {
        std::vector<Piece> pieces;
        std::vector<const FieldInfo*> captions;
        const Form form = FormOf(type);
        for (auto* field : type.AllFields()) {
            Wanted wants = field->Wants();
            if (wants.list)
                Set(field->name, Json::Array());
            else if (wants.type == &Label::type && NameContains(field->name, {"button", "btn"}))
                captions.push_back(field);
            else if (wants.node || wants.type)
                AddPiece(form, *field, wants, pieces);
            else if (field->required)
                Set(field->name, nullptr);
        }
        for (auto* field : captions) {  // "buyButtonText" is what stands on "buyButton"
            Words words = Names::Split(field->name);
            std::erase(words, "title");
            auto button = std::find_if(pieces.begin(), pieces.end(), [&](auto& piece) {
                return piece.kind == Piece::Button && piece.words == words;
            });
            if (button == pieces.end())
                AddPiece(form, *field, field->Wants(), pieces);
            else
                Set(field->name, "#" + button->name + "/Text");
        }
        Json node = form == Form::Popup  ? Popup(type, pieces)
                    : form == Form::Row  ? Row(pieces)
                    : form == Form::Card ? Card(type, pieces)
                                         : Json::Object();
        for (auto& [name, value] : levels_.back().fields.MutableMembers())
            if (value.IsString() && value.String().starts_with('#')) value = PathTo(node, value.String());
        RemoveMarks(node);
        auto& members = node.MutableMembers();
        members.insert(members.begin(), {{"name", type.ShortName()}, {NameOf(type), std::move(levels_.back().fields)}});
        for (auto& component : levels_.back().beside)
            if (!node.Has(component)) node.Set(component, Json::Object());
        if (levels_.size() == 1) {
            std::vector<const Json*> way;
            ResolveUpwards(node, way);
        }
        return node;
    }

    static Form FormOf(const Type& type) {
        bool visible = false;
        for (auto* field : type.AllFields())
            visible |= field->Wants().node || field->Wants().type;
        if (!visible) return Form::Bare;
        for (auto* t = &type; t; t = t->base)
            if (NameContains(t->ShortName(), {"popup", "dialog"})) return Form::Popup;
        return NameContains(type.ShortName(), {"row", "item", "entry", "cell", "member"}) ? Form::Row : Form::Card;
    }

    void AddPiece(Form form, const FieldInfo& field, Wanted wants, std::vector<Piece>& pieces) {
        const std::string name = field.name;
        Words words = Names::Split(name);
        auto refer = [&](std::string to) { Set(name, std::move(to)); };
        auto add = [&](Piece::Kind kind, Json node, double height = 96) {
            node.Remove("name");
            node.MutableMembers().insert(node.MutableMembers().begin(), {{"name", name}, {"#", name}});
            pieces.push_back({kind, name, words, std::move(node), height});
            refer("#" + name);
        };
        auto is = [&](const Type& type) { return wants.type && wants.type->Is(type); };

        if (wants.node) {
            if (NameContains(name, {"loading", "spinner", "waiting"}))
                return add(Piece::Hidden, Json{{"template", "Spinner"}, {"active", false}});
            if (NameContains(name, {"badge", "unread", "notif", "alert"}))
                return add(Piece::Hidden, Json{{"template", "Badge"}, {"active", false}});
            if (NameContains(name, {"empty", "nothing"}))
                return add(Piece::Wide, Json{{"template", "Empty_State"}, {"active", false}}, 0);
            if (std::string art = Names::Picture(words);
                !art.empty() && !NameContains(name, {"container", "parent", "holder", "list", "root", "content"}))
                return add(Piece::Picture,
                           Json{{"size", Pair(64, 64)}, {"Image", Json{{"sprite", art}, {"keep_aspect", true}}}}, 64);
            return add(Piece::Wide, Json{{"VerticalGroup", Column(14)}}, 0);
        }
        if (is(Label::type)) {
            if (form == Form::Popup && NameContains(name, {"title", "header"}) && !Has(pieces, "Title")) {
                pieces.push_back({Piece::Text, "Title", words, {}, 0});
                return refer("#Title");
            }
            // Empty until there is an error.
            if (NameContains(name, {"error", "warning"}))
                return add(Piece::Text, Json{{"Label", Json{{"look", "error"}}}}, 50);
            bool heading = NameContains(name, {"title", "header", "name"});
            return add(Piece::Text,
                       Json{{"Label", Json{{"look", heading ? "heading" : "body"}, {"text", Names::Caption(words)}}}},
                       60);
        }
        if (is(Portrait::type) ||
            ((is(Image::type) || is(RawImage::type)) && HasAnyWord(words, {"avatar", "portrait", "profile", "photo"})))
            return add(Piece::Picture, Json{{"template", "Avatar"}}, 148);
        if (is(Ring::type))
            return add(Piece::Picture, Json{{"size", Pair(120, 120)}, {"Ring", Json{{"amount", 0.6}}}}, 120);
        if (is(ProgressBar::type) || (is(Image::type) && NameContains(name, {"progress", "fill", "bar"})))
            return add(
                Piece::Wide,
                Json{
                    {"size", Pair(400, 38)}, {"Panel", Json{{"style", "bar"}}}, {"ProgressBar", Json{{"amount", 0.5}}}},
                38);
        if (is(Image::type) || wants.type == &Graphic::type) {
            std::string art = Names::Picture(words);
            if (NameContains(name, {"background", "frame", "glow", "shine", "border", "outline", "overlay"}))
                return add(Piece::Hidden, Json{{"Image", Json{{"catches_touches", false}}}});
            return add(Piece::Picture,
                       Json{{"size", Pair(120, 120)}, {"Image", Json{{"sprite", art}, {"keep_aspect", true}}}}, 120);
        }
        if (is(Button::type)) {
            if (form == Form::Popup && HasAnyWord(words, {"close", "exit", "x"}) && !Has(pieces, "Close")) {
                pieces.push_back({Piece::Hidden, "Close", words, {}, 0});
                return refer("#Close");
            }
            if (form == Form::Popup && HasAnyWord(words, {"background", "blocker", "scrim", "outside"}))
                return refer("#Scrim");
            return add(Piece::Button, Json::Object(), kButtonHeight);
        }
        if (is(Toggle::type))
            return add(Piece::Wide, Json{{"template", "Toggle"},
                                         {"children", Named("Text", "Label", Json{{"text", Names::Caption(words)}})}});
        if (is(Slider::type)) return add(Piece::Wide, Json{{"template", "Slider"}});
        if (is(DropDown::type)) return add(Piece::Wide, Json{{"template", "Drop_Down"}});
        if (is(TextInput::type))
            return add(Piece::Wide,
                       Json{{"template", "Input"},
                            {"children", Named("Area", nullptr, {},
                                               Named("Placeholder", "Label", Json{{"text", Names::Caption(words)}}))}});
        if (is(ScrollView::type))
            return add(Piece::Wide, Json{{"template", "Scroll_List"}, {"size", Pair(400, 560)}}, 560);
        if (is(GridGroup::type)) return add(Piece::Wide, Json{{"GridGroup", Json{{"spacing", Pair(14, 14)}}}}, 0);
        if (is(LayoutGroup::type))
            return add(Piece::Wide,
                       Json{{wants.type->add ? NameOf(*wants.type) : "VerticalGroup", Json{{"spacing", 14}}}}, 0);

        const Type* made = wants.type;
        for (auto* type : Type::All())
            if (!made->add && type->add && type->Is(*wants.type)) made = type;
        if (!made->add) return Set(name, nullptr);
        for (auto& level : levels_)
            if (level.type->Is(*wants.type)) return refer("^" + NameOf(*level.type));
        if (made->full_name.starts_with("Engine.") && !made->Is(Graphic::type)) {
            // Groups, masks, layout elements: code means those of the view itself.
            for (auto* f : made->AllFields())
                if (f->required) return Set(name, nullptr);
            levels_.back().beside.push_back(NameOf(*made));
            return refer("");
        }
        if (levels_.size() > kMaxNesting) return Set(name, nullptr);
        if (const std::string own = Templates::NameFor(*made); Templates::Has(own))
            return add(Piece::Wide, Json{{"template", own}}, kNestedHeight);
        Json inner = Draw(*made);
        inner.Set("name", name);
        add(made->Is(Graphic::type) ? Piece::Picture : Piece::Wide, std::move(inner), kNestedHeight);
    }

    // ---- the three forms

    Json Popup(const Type& type, std::vector<Piece>& pieces) {
        Words words = Names::Split(type.ShortName());
        const char* closing = nullptr;  // what the button in the corner runs by itself
        for (const char* operation : {"ClosePopup", "Close"})
            if (type.FindOperation(operation)) closing = operation;
        const bool closes = Has(pieces, "Close");
        std::erase_if(pieces, [](auto& piece) { return piece.node.IsNull(); });
        auto [body, height] = Body(pieces, true);
        Json buttons = Buttons(pieces, "Button_Green", body, height);
        ScrollIfTall(body, height, kMaxPopupBody);
        Json close{{"name", "Close"}, {"#", "Close"}, {"Button", Json{{"click", closing ? closing : ""}}}};
        if (!closes && !closing) close.Set("active", false);
        Json panel{
            {"name", "Panel"},
            {"children",
             Json::Array({Json{{"name", "Title"}, {"#", "Title"}, {"Label", Json{{"text", Names::Caption(words)}}}},
                          Json{{"name", "Picture"}, {"Image", Json{{"sprite", Names::Picture(words)}}}},
                          std::move(close), Json{{"name", "Body"}, {"children", std::move(body)}}})}};
        if (buttons.Size())
            Children(panel).Add(Json{{"name", "Buttons"}, {"active", true}, {"children", std::move(buttons)}});
        return Json{{"template", "Popup_Frame"},
                    {"children", Json::Array({Json{{"name", "Scrim"}, {"#", "Scrim"}}, std::move(panel)})}};
    }

    Json Card(const Type&, std::vector<Piece>& pieces) {
        auto [body, height] = Body(pieces, false);
        Json buttons = Buttons(pieces, "Button_Gold", body, height);
        if (levels_.size() == 1) ScrollIfTall(body, height, kMaxCardBody);
        if (buttons.Size())
            body.Add(Json{{"name", "Buttons"},
                          {"size", Pair(400, kButtonHeight)},
                          {"HorizontalGroup", Line(20)},
                          {"children", std::move(buttons)}});
        return Json{{"template", "Card"}, {"children", std::move(body)}};
    }

    Json Row(std::vector<Piece>& pieces) {
        Json line = Json::Array(), texts = Json::Array(), ends = Json::Array();
        for (auto& piece : pieces) {
            Json& node = piece.node;
            if (piece.kind == Piece::Picture || piece.kind == Piece::Hidden) {
                if (!node.Has("template"))
                    node.Set("size", Pair(84, 84));
                else if (node["template"] == Json("Avatar"))
                    node.Set("size", Pair(100, 100));
                if (piece.kind == Piece::Hidden) ExcludeFromLayout(node);
                line.Add(std::move(node));
            } else if (piece.kind == Piece::Text) {
                bool first = texts.Size() == 0, room = texts.Size() < 2;
                Json& label = const_cast<Json&>(node["Label"]);
                label.Set("look", first ? "name" : "secondary");
                label.Set("lines", 1);
                if (room) label.Set("align", "start");
                (room ? texts : ends).Add(std::move(node));
            } else if (piece.kind == Piece::Button) {
                ends.Add(ButtonNode(piece, "Button_Green", 190, 84));
            } else {
                ends.Add(std::move(node));
            }
        }
        line.Add(Json{{"name", "Texts"},
                      {"VerticalGroup", Column(2)},
                      {"LayoutElement", Json{{"flexible", Pair(1, -1)}}},
                      {"children", std::move(texts)}});
        for (auto& end : ends.MutableItems())
            line.Add(std::move(end));
        return Json{{"template", "Row_Frame"}, {"children", std::move(line)}};
    }

    // Fields whose names begin alike belong together ("coinIcon", "coinText") and share a line.
    std::pair<Json, double> Body(std::vector<Piece>& pieces, bool wells) {
        Json body = Json::Array();
        double height = 0;
        for (std::size_t i = 0; i < pieces.size(); ++i) {
            Piece& piece = pieces[i];
            if (piece.kind == Piece::Button) continue;
            if (piece.kind == Piece::Hidden) {
                ExcludeFromLayout(piece.node);
                body.Add(std::move(piece.node));
                continue;
            }
            auto small = [](const Piece& p) { return p.kind == Piece::Text || p.kind == Piece::Picture; };
            Json together = Json::Array();
            double tallest = piece.height;
            for (std::size_t k = i + 1; small(piece) && k < pieces.size() && small(pieces[k]) &&
                                        pieces[k].words == piece.words && pieces[k].kind != piece.kind;
                 ++k, ++i) {
                tallest = std::max(tallest, pieces[k].height);
                together.Add(std::move(pieces[k].node));
            }
            height += tallest + kRowGap;
            if (together.Size()) {
                auto& items = together.MutableItems();
                items.insert(items.begin(), std::move(piece.node));
                for (auto& item : items)
                    if (item.Has("Image")) item.Set("size", Pair(72, 72));
                body.Add(Json{{"name", piece.name + "Line"},
                              {"HorizontalGroup", Json{{"spacing", 14}, {"align", "middleCenter"}}},
                              {"children", std::move(together)}});
            } else if (wells && piece.kind == Piece::Text &&
                       HasAnyWord(piece.words, {"message", "description", "body", "info", "explanation"})) {
                height += 100;
                body.Add(Json{{"name", piece.name + "Well"},
                              {"Panel", Json{{"style", "well"}}},
                              {"VerticalGroup",
                               Json{{"left", 40}, {"right", 40}, {"top", 44}, {"bottom", 44}, {"expand_width", true}}},
                              {"children", Json::Array({std::move(piece.node)})}});
            } else if (piece.kind == Piece::Picture) {
                body.Add(Json{{"name", piece.name + "Line"},
                              {"HorizontalGroup", Json{{"align", "middleCenter"}}},
                              {"children", Json::Array({std::move(piece.node)})}});
            } else {
                body.Add(std::move(piece.node));
            }
        }
        return {std::move(body), height};
    }

    /// The last two buttons, or the only one; any before them become rows of the body.
    Json Buttons(std::vector<Piece>& pieces, const char* main, Json& body, double& height) {
        std::vector<Json> all;
        for (auto& piece : pieces)
            if (piece.kind == Piece::Button)
                all.push_back(ButtonNode(piece, std::exchange(main, "Button_Violet"), 420, kButtonHeight));
        Json last = Json::Array();
        std::size_t kept = all.size() % 2 || all.size() < 2 ? std::min<std::size_t>(all.size(), 1) : 2,
                    row = all.size() > 6 ? 3 : 2;
        for (std::size_t i = 0; i + kept < all.size(); i += row) {
            Json line = Json::Array();
            for (std::size_t k = i; k < std::min(i + row, all.size() - kept); ++k)
                line.Add(std::move(all[k]));
            height += kButtonHeight + kRowGap;
            body.Add(Json{{"name", "Buttons" + std::to_string(i / row + 1)},
                          {"size", Pair(kBodyWidth, kButtonHeight)},
                          {"HorizontalGroup", Line(20)},
                          {"children", std::move(line)}});
        }
        for (std::size_t i = all.size() - kept; i < all.size(); ++i)
            last.Add(std::move(all[i]));
        return last;
    }

    static Json ButtonNode(Piece& piece, const char* usual, int width, int height) {
        bool bad = HasAnyWord(piece.words, {"delete", "remove", "leave", "kick", "ban", "block", "report", "logout",
                                            "reject", "decline", "refuse", "clear"});
        bool mild = HasAnyWord(piece.words, {"cancel", "no", "later", "back", "dismiss", "skip", "close", "exit"});
        return Json{{"name", piece.name},
                    {"#", piece.name},
                    {"template", bad    ? "Button_Red"
                                 : mild ? "Button_Violet"
                                        : usual},
                    {"size", Pair(width, height)},
                    {"children", Named("Text", "Label", Json{{"text", Names::Caption(piece.words)}})}};
    }

    /// What would be higher than the screen scrolls.
    static void ScrollIfTall(Json& body, double height, int most) {
        if (height > most)
            body = Json::Array({Json{{"name", "List"},
                                     {"template", "Scroll_List"},
                                     {"size", Pair(kBodyWidth, most)},
                                     {"children", Named("Content", nullptr, {}, std::move(body))}}});
    }

    // ---- small things

    static bool Has(const std::vector<Piece>& pieces, std::string_view name) {
        return std::any_of(pieces.begin(), pieces.end(), [&](auto& piece) { return piece.name == name; });
    }
    static Json Pair(int x, int y) { return Json::Array({x, y}); }
    static Json Column(int spacing) { return Json{{"spacing", spacing}, {"expand_width", true}}; }
    static Json Line(int spacing) {
        return Json{{"spacing", spacing}, {"expand_width", true}, {"expand_height", true}};
    }
    static Json Named(const char* name, const char* component, Json fields, Json children = {}) {
        Json node{{"name", name}};
        if (component) node.Set(component, std::move(fields));
        if (!children.IsNull()) node.Set("children", std::move(children));
        return Json::Array({std::move(node)});
    }
    static Json& Children(Json& node) { return const_cast<Json&>(node["children"]); }
    /// Takes no room among its siblings; lies in the upper corner.
    static void ExcludeFromLayout(Json& node) {
        node.Set("LayoutElement", Json{{"ignore", true}});
        if (!node.Has("template"))
            node.Set("margins", Json::Array({0, 0, 0, 0}));
        else
            node.Set("anchor", "topleft");
    }

    static std::string PathTo(const Json& from, const std::string& wanted) {
        const std::size_t slash = std::min(wanted.find('/'), wanted.size());
        const Json mark = wanted.substr(1, slash - 1);
        std::deque<std::pair<const Json*, std::string>> open{{&from, ""}};
        while (!open.empty()) {
            auto [node, path] = open.front();
            open.pop_front();
            if ((*node)["children"].IsNull()) continue;
            for (auto& child : (*node)["children"].Items()) {
                std::string here = path + (path.empty() ? "" : "/") + child["name"].String();
                if (child["#"] == mark) return here + wanted.substr(slash);
                open.emplace_back(&child, here);
            }
        }
        throw std::logic_error("no place was found for '" + wanted + "'");
    }

    static void RemoveMarks(Json& node) {
        node.Remove("#");
        if (node.Has("children"))
            for (auto& child : Children(node).MutableItems())
                RemoveMarks(child);
    }

    static void ResolveUpwards(Json& node, std::vector<const Json*>& way) {
        way.push_back(&node);
        for (auto& [name, value] : node.MutableMembers()) {
            if (!value.IsMap()) continue;
            for (auto& [field, to] : value.MutableMembers()) {
                if (!to.IsString() || !to.String().starts_with('^')) continue;
                std::string wanted = to.String().substr(1), path;
                for (auto at = way.rbegin(); at != way.rend() && !(*at)->Has(wanted); ++at)
                    path += path.empty() ? ".." : "/..";
                to = path;
            }
        }
        if (node.Has("children"))
            for (auto& child : Children(node).MutableItems())
                ResolveUpwards(child, way);
        way.pop_back();
    }

    void Set(const std::string& field, Json value) { levels_.back().fields.Set(field, std::move(value)); }

    // `beside` lists the engine components on the same node.
    struct Level {
        const Type* type;
        Json fields = Json::Object();
        std::vector<std::string> beside;
    };
    std::vector<Level> levels_;  // the classes being drawn, from the outside in
};

[[maybe_unused]] const auto kRegistered = Templates::house_style = HouseStyle;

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
    for (const char* first : {"name", "template"})
        if (node.Has(first)) head.Set(first, node[first]);
    for (auto& [name, member] : node.Members())
        if (name != "children") head.Set(name, member);
    std::string text = Inline(head);
    if (!node.Has("children")) return text;
    Json whole = head;
    whole.Set("children", node["children"]);
    if (std::string line = Inline(whole); line.size() + indent < 150) return line;
    text.back() = ',';
    text += "\n" + std::string(indent + 1, ' ') + "\"children\": [";
    for (auto& child : node["children"].Items())
        text += (text.back() == '[' ? "\n" : ",\n") + std::string(indent + 2, ' ') + TemplateText(child, indent + 2);
    return text + "]}";
}

Json HouseStyle(const Type& type) { return House().Draw(type); }

}  // namespace engine
