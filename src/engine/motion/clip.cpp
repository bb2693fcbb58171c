/*
 * Loads clips from JSON and writes their values into a node tree. Parse turns each field of each
 * node into a curve that points to its row in kClipFields, and a BoundClip pairs the curves with
 * the nodes and components they change. Sample then finds the keys around a time, blends them and
 * hands the result to the row's set function. Parse refuses curves that are empty or out of order,
 * and Sample counts on this without checking again. A clip is const once it is returned, so that
 * several users can share it.
 */
#include "engine/motion/clip.h"

#include "engine/kernel/resources.h"
#include "engine/view/graphics.h"

namespace engine {

/// A field that clips can change, and on which component of the node it lies.
struct Clip::Field {
    const char* name;
    enum Kind { Numbers, Switch, Word, Tint } kind;
    int numbers;
    // Null when the field lies on the node itself. Otherwise set casts the component to the type
    // that find looked for, so the two must be changed together.
    Component* (*find)(Node&);
    void (*set)(Node&, Component*, const std::array<double, 4>&, const std::string& word);
};

namespace {

using ClipField = Clip::Field;
using ClipValues = const std::array<double, 4>&;
using ClipWord = const std::string&;
template <class T> Component* OnNode(Node& node) { return node.Find<T>(); }
Component* FindFaded(Node& node) {
    // A group goes before a graphic on the same node, so "alpha" then fades the group and leaves
    // the graphic's own color alone.
    Component* group = node.Find<CanvasGroup>();
    return group ? group : node.Find<Graphic>();
}
void SetClipAlpha(Node&, Component* c, ClipValues v, ClipWord) {
    // FindFaded returns one of two types, so the group has to be told apart here; anything else is
    // a Graphic.
    if (auto* group = dynamic_cast<CanvasGroup*>(c))
        group->alpha = v[0];
    else
        static_cast<Graphic*>(c)->color.a = v[0];
}

// Curves keep pointers to these rows, so the table must outlive all clips. "x" and "y" each leave
// the other coordinate as it is, which lets them run on keys of their own. The number after the
// kind is how many values ReadClipKey reads for Numbers, at most the four that a key holds.
const ClipField kClipFields[] = {
    {"at", ClipField::Numbers, 2, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.position = {v[0], v[1]}; }},
    {"x", ClipField::Numbers, 1, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.position.x = v[0]; }},
    {"y", ClipField::Numbers, 1, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.position.y = v[0]; }},
    {"size", ClipField::Numbers, 2, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.sizeDelta = {v[0], v[1]}; }},
    {"scale", ClipField::Numbers, 2, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.scale = {v[0], v[1]}; }},
    {"turn", ClipField::Numbers, 1, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.rect.rotation = v[0]; }},
    {"active", ClipField::Switch, 1, nullptr,
     [](Node& n, Component*, ClipValues v, ClipWord) { n.SetActive(v[0] != 0); }},
    {"alpha", ClipField::Numbers, 1, FindFaded, SetClipAlpha},
    {"color", ClipField::Tint, 4, OnNode<Graphic>,
     [](Node&, Component* c, ClipValues v, ClipWord) { static_cast<Graphic*>(c)->color = {v[0], v[1], v[2], v[3]}; }},
    {"amount", ClipField::Numbers, 1, OnNode<Image>,
     [](Node&, Component* c, ClipValues v, ClipWord) { static_cast<Image*>(c)->amount = v[0]; }},
    {"sprite", ClipField::Word, 0, OnNode<Image>,
     [](Node&, Component* c, ClipValues, ClipWord w) {
         static_cast<Image*>(c)->sprite = w.empty() ? Sprite() : Sprite::Named(w);
     }},
};

void ReadClipEase(const std::string& name, Clip::Key& key) {
    // "Hold" is a flag of the key and not an Ease, so it is handled before the lookup, which would
    // refuse it.
    key.hold = name == "Hold";
    if (key.hold) return;
    auto ease = EnumValue<Ease>(name);
    if (!ease) throw std::runtime_error("no ease '" + name + "'");
    key.ease = *ease;
}

Clip::Key ReadClipKey(const Json& from, const ClipField& field, const std::string& ease) {
    Clip::Key key;
    key.at = from[0].Number();
    const Json& value = from[1];
    ReadClipEase(from.Size() > 2 ? from[2].String() : ease, key);
    // Switches and words have nothing in between, so they jump whatever ease is given. This must
    // follow ReadClipEase, which overwrites hold.
    key.hold |= field.kind == ClipField::Switch || field.kind == ClipField::Word;
    if (field.kind == ClipField::Switch)
        key.value[0] = value.Bool();
    else if (field.kind == ClipField::Word)
        key.word = value.String();
    else if (field.kind == ClipField::Tint) {
        const Color c = Color::Parse(value.String());
        key.value = {c.r, c.g, c.b, c.a};
    } else
        for (int i = 0; i < field.numbers; ++i)
            key.value[i] = value.IsNumber() ? value.Number() : value[i].Number();  // 1.5: both sides
    return key;
}

}  // namespace

std::shared_ptr<const Clip> Clip::Named(const std::string& name) {
    static std::map<std::string, std::shared_ptr<const Clip>> known;
    // Creates an empty entry for a new name. If loading throws, the entry stays null and the next
    // call tries again; once loaded, the same clip is handed out for the rest of the run.
    auto& clip = known[name];
    if (!clip) {
        const std::string path = "clips/" + name + ".json";
        try {
            clip = Parse(Json::Parse(Resources::Text(path)), name);
        } catch (const JsonError& e) {
            throw std::runtime_error(path + ": " + e.what());
        }
    }
    return clip;
}

std::shared_ptr<const Clip> Clip::Parse(const Json& json, std::string name) {
    auto clip = std::make_shared<Clip>();
    clip->name = std::move(name);
    const std::string ease = json.Get("ease", "Linear"), wrap = json.Get("wrap", "Once");
    if (auto known = EnumValue<Wrap>(wrap))
        clip->wrap = *known;
    else
        throw std::runtime_error("clip '" + clip->name + "': no way to wrap is called '" + wrap + "'");
    if (auto& events = json["events"]; !events.IsNull())
        for (auto& event : events.Items())
            clip->notices.push_back({event[0].Number(), event[1].String()});
    // Animation walks the notices in this order and the next step takes the last one as the
    // latest. The stable sort keeps events of the same time in the order of the file.
    std::stable_sort(clip->notices.begin(), clip->notices.end(), [](auto& a, auto& b) { return a.at < b.at; });

    // The default length is the latest event or key: keys up to 1.2 and an event at 1.5 give 1.5
    // seconds. A "seconds" in the file overrides it, and if that is longer, the last pose is held
    // until then.
    double last = clip->notices.empty() ? 0 : clip->notices.back().at;
    for (auto& [path, fields] : json["nodes"].Members())
        for (auto& [fieldName, keys] : fields.Members())
            try {
                auto field = std::find_if(std::begin(kClipFields), std::end(kClipFields),
                                          [&](auto& f) { return fieldName == f.name; });
                if (field == std::end(kClipFields)) throw std::runtime_error("clips know no such field");
                Curve curve{path, field, {}};
                for (auto& key : keys.Items())
                    curve.keys.push_back(ReadClipKey(key, *field, ease));
                if (curve.keys.empty()) throw std::runtime_error("it has no keys");
                // Sample searches by halves and needs this order. Two keys at the same time are
                // allowed and make a jump.
                if (!std::is_sorted(curve.keys.begin(), curve.keys.end(), [](auto& a, auto& b) { return a.at < b.at; }))
                    throw std::runtime_error("its keys are not in the order of their times");
                last = std::max(last, curve.keys.back().at);
                clip->curves.push_back(std::move(curve));
            } catch (const std::exception& e) {
                // Adds the clip, node and field to the message, as the errors thrown inside don't
                // know where they occurred.
                throw std::runtime_error("clip '" + clip->name + "', node '" + path + "', " + fieldName + ": " +
                                         e.what());
            }
    clip->seconds = json.Get("seconds", last);
    return clip;
}

BoundClip::BoundClip(std::shared_ptr<const Clip> clip, Node& root) : clip_(std::move(clip)) {
    // Each curve is resolved in a Guarded call of its own, and one that throws never reaches
    // targets_. The pointers to curves stay valid because clip_ holds the clip.
    for (auto& curve : clip_->curves)
        Guarded(("clip '" + clip_->name + "'").c_str(), [&] {
            Node& node = curve.path.empty() ? root : root.At(curve.path);
            Component* component = curve.field->find ? curve.field->find(node) : nullptr;
            if (curve.field->find && !component)
                throw std::runtime_error("node '" + node.Path() + "' has nothing with the field '" + curve.field->name +
                                         "'");
            targets_.push_back({&curve, &node, component});
        });
}

void BoundClip::Sample(double time) const {
    for (auto& [curve, node, component] : targets_) {
        // Nodes and components are tested at each sample, as they can be gone since the binding.
        // An empty component is fine for a field that lies on the node.
        if (!node || (curve->field->find && !component)) continue;
        auto& keys = curve->keys;
        // The first key later than the time. Before the first key its value is used, and after the
        // last key the last value stays.
        auto next = std::upper_bound(keys.begin(), keys.end(), time, [](double t, auto& key) { return t < key.at; });
        const auto& key = next == keys.begin() ? *next : *(next - 1);
        auto value = key.value;
        // The ease and the hold of a key govern the way to it, not away from it; before a held key
        // the old value stays until its time is reached.
        if (next != keys.begin() && next != keys.end() && !next->hold) {
            // With keys at 1 and 3 and a time of 2, the share before easing is (2 - 1) / (3 - 1) =
            // 0.5. The divisor is above 0 even when keys share a time, since next is later than
            // the time and key is not.
            const double share = Eased(next->ease, (time - key.at) / (next->at - key.at));
            for (std::size_t i = 0; i < value.size(); ++i)
                value[i] += (next->value[i] - value[i]) * share;
        }
        curve->field->set(*node, component.Get(), value, key.word);
    }
}

}  // namespace engine
