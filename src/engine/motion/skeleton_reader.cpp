#include "engine/motion/skeleton_reader.h"

#include <numeric>

#include "engine/kernel/decode_budget.h"

namespace engine {
namespace {

constexpr std::size_t kMaxParts = 4000;  // bones, slots, or attachments of a skin
// Of the meshes that can show at once: these are worked out in each frame.
constexpr std::size_t kMaxTriangles = 20'000;
constexpr std::size_t kMaxHolds = 100'000;

double SaneNumber(double value) {
    if (!(std::abs(value) < 1e7)) throw std::runtime_error("a number is out of all bounds");
    return value;
}
double ReadNumber(const Json& from, const char* key, double fallback = 0) {
    return SaneNumber(from.Get(key, fallback));
}
double ReadNumber(const Json& from) { return SaneNumber(from.Number()); }

/// "RRGGBB" or "RRGGBBAA".
Color ReadColor(const Json& from) { return from.IsString() ? Color::Parse("#" + from.String()) : kWhite; }

template <class T> int FindNamed(const std::vector<T>& list, const std::string& name, const char* what) {
    for (std::size_t i = 0; i < list.size(); ++i)
        if (list[i].name == name) return int(i);
    throw std::runtime_error("there is no " + std::string(what) + " '" + name + "'");
}

const Json::List& ItemsOf(const Json& from) {
    static const Json::List none;
    return from.IsList() ? from.Items() : none;
}
const Json::Map& MembersOf(const Json& from) {
    static const Json::Map none;
    return from.IsMap() ? from.Members() : none;
}

/// What a linked mesh takes its form from; anything else is itself.
const Json& FormOf(const Json& attachment, const std::string& slot, const Json& skins) {
    if (attachment.Get("type", "") != "linkedmesh") return attachment;
    const std::string skin = attachment.Get("skin", "default"), parent = attachment.Get("parent", "");
    if (skins.IsMap()) return skins[skin][slot][parent];
    for (auto& other : ItemsOf(skins))
        if (other.Get("name", "default") == skin) return other["attachments"][slot][parent];
    throw std::runtime_error("there is no skin '" + skin + "'");
}

void CheckKeyOrder(double before, double at) {
    if (at < before) throw std::runtime_error("keys are not in the order of their times");
}

}  // namespace

std::optional<Atlas::Region> SkeletonReader::Pictures::Find(const std::string& name) {
    if (auto* region = atlas.Find(name)) return textures.at(region->page) ? std::optional(*region) : std::nullopt;
    if (!art) return std::nullopt;
    const Sprite sprite = Sprite::Named(name);
    const Vec2 size = sprite.Size();
    atlas.pages.push_back({name, size});
    textures.push_back(sprite.texture);
    atlas.regions.push_back({.name = name, .page = textures.size() - 1, .size = size, .original = size});
    return atlas.regions.back();
}

Sprite SkeletonReader::Pictures::Cut(const Atlas::Region& region) const {
    auto& texture = textures.at(region.page);
    if (!texture) throw std::runtime_error("atlas: the picture '" + atlas.pages[region.page].name + "' is missing");
    const Vec2 full{double(texture->Width()), double(texture->Height())}, page = atlas.pages[region.page].size;
    const Vec2 scale = page.x > 0 && page.y > 0 ? Vec2{full.x / page.x, full.y / page.y} : Vec2{1, 1};
    const Vec2 stored = (region.turn % 180 == 0 ? region.size : Vec2{region.size.y, region.size.x}) * scale,
               corner = region.corner * scale;
    if (corner.x < 0 || corner.y < 0 || corner.x + stored.x > full.x + 0.5 || corner.y + stored.y > full.y + 0.5)
        throw std::runtime_error("atlas: '" + region.name + "' lies outside its texture");
    Sprite sprite = Sprite::Of(texture);
    sprite.name = region.name;
    sprite.part = {corner.x, full.y - corner.y - stored.y, stored.x, stored.y};
    return sprite;
}

int SkeletonReader::Bone(const std::string& name) const { return FindNamed(to_.bones, name, "bone"); }
int SkeletonReader::Slot(const std::string& name) const { return FindNamed(to_.slots, name, "slot"); }

void SkeletonReader::Read(const Json& json) {
    if (!json.IsMap()) throw std::runtime_error("it is no skeleton");
    // They are looked up by their names, one after another.
    for (const char* list : {"bones", "slots"})
        if (ItemsOf(json[list]).size() > kMaxParts) throw std::runtime_error("it has too many parts");

    version_ = std::atoi(json["skeleton"].Get("spine", "0").c_str());
    ReadBones(json["bones"]);
    ReadSlots(json["slots"]);

    to_.skins.push_back({.name = "default"});
    auto& skins = json["skins"];
    for (auto& [name, slots] : MembersOf(skins))
        ReadSkin(name, slots, skins);
    for (auto& skin : ItemsOf(skins))
        ReadSkin(skin.Get("name", "default"), skin["attachments"], skins);
    const auto hasPictures = [](const Data::Skin& skin) { return !skin.attachments.empty(); };
    if (std::none_of(to_.skins.begin(), to_.skins.end(), hasPictures))
        throw std::runtime_error("none of its pictures is there");
    CheckMeshes();

    for (auto& [name, animation] : MembersOf(json["animations"]))
        ReadAnimation(name, animation);
    to_.pages = pictures_.textures.size();
}

void SkeletonReader::ReadBones(const Json& from) {
    for (auto& bone : ItemsOf(from)) {
        Data::Bone made{.name = bone["name"].String()};
        if (bone.Has("parent"))
            made.parent = Bone(bone["parent"].String());  // so it comes earlier
        else if (!to_.bones.empty())
            made.parent = 0;
        made.at = {ReadNumber(bone, "x"), ReadNumber(bone, "y")};
        made.scale = {ReadNumber(bone, "scaleX", 1), ReadNumber(bone, "scaleY", 1)};
        made.shear = {ReadNumber(bone, "shearX"), ReadNumber(bone, "shearY")};
        made.turn = ReadNumber(bone, "rotation");
        const std::string inherit = bone.Get("inherit", bone.Get("transform", "normal"));
        if (inherit == "onlyTranslation")
            made.inherit = Data::Inherit::Position;
        else if (inherit == "noRotationOrReflection")
            made.inherit = Data::Inherit::NoTurn;
        else if (inherit == "noScale" || inherit == "noScaleOrReflection")
            made.inherit = Data::Inherit::NoScale;
        to_.bones.push_back(std::move(made));
    }
    if (to_.bones.empty()) throw std::runtime_error("it has no bones");
}

void SkeletonReader::ReadSlots(const Json& from) {
    for (auto& slot : ItemsOf(from))
        to_.slots.push_back(
            {slot["name"].String(), Bone(slot["bone"].String()), ReadColor(slot["color"]), slot.Get("attachment", "")});
    if (to_.slots.empty()) throw std::runtime_error("it has no slots");
}

void SkeletonReader::ReadSkin(const std::string& name, const Json& slots, const Json& skins) {
    if (name != "default") to_.skins.push_back({.name = name});
    auto& skin = name == "default" ? to_.skins.front() : to_.skins.back();
    for (auto& [slotName, attachments] : MembersOf(slots)) {
        const int slot = Slot(slotName);
        for (auto& [key, from] : MembersOf(attachments)) {
            DecodeBudget::CheckTime();
            const std::string type = from.Get("type", "region"), path = from.Get("path", from.Get("name", key));
            if (type != "region" && type != "mesh" && type != "weightedmesh" && type != "skinnedmesh" &&
                type != "linkedmesh")
                continue;  // nothing to see
            auto region = pictures_.Find(path);
            if (!region) continue;
            Data::Attachment made{.page = region->page, .color = ReadColor(from["color"])};
            if (type == "region")
                ReadRegion(from, *region, made);
            else
                ReadMesh(FormOf(from, slotName, skins), *region, to_.slots[std::size_t(slot)].bone, made);
            skin.attachments.insert_or_assign({slot, key}, std::move(made));
            if (skin.attachments.size() > kMaxParts) throw std::runtime_error("it has too many parts");
        }
    }
}

/// Each slot shows one attachment at a time, so its largest mesh counts.
void SkeletonReader::CheckMeshes() const {
    std::vector<std::size_t> triangles(to_.slots.size()), holds(to_.slots.size());
    for (auto& skin : to_.skins)
        for (auto& [place, attachment] : skin.attachments) {
            const auto slot = std::size_t(place.first);
            triangles[slot] = std::max(triangles[slot], attachment.triangles.size() / 3);
            holds[slot] = std::max(holds[slot], attachment.holds.size());
        }
    const auto sum = [](const auto& counts) { return std::accumulate(counts.begin(), counts.end(), std::size_t(0)); };
    if (sum(triangles) > kMaxTriangles || sum(holds) > kMaxHolds) throw std::runtime_error("its meshes are too fine");
}

void SkeletonReader::ReadRegion(const Json& from, const Atlas::Region& region, Data::Attachment& to) {
    const Vec2 size{ReadNumber(from, "width", region.original.x), ReadNumber(from, "height", region.original.y)};
    const Vec2 scale{size.x / region.original.x, size.y / region.original.y};
    const Vec2 kept = region.size * scale, stored = region.turn % 180 == 0 ? kept : Vec2{kept.y, kept.x};
    const Vec2 middle = region.offset * scale + kept * 0.5 - size * 0.5;
    to.sprite = pictures_.Cut(region);
    to.area = {-stored.x / 2, -stored.y / 2, stored.x, stored.y};
    to.place = Affine::Move({ReadNumber(from, "x"), ReadNumber(from, "y")}) *
               Affine::Turn(ReadNumber(from, "rotation")) *
               Affine::Scale({ReadNumber(from, "scaleX", 1), ReadNumber(from, "scaleY", 1)}) * Affine::Move(middle) *
               Affine::Turn(-region.turn);
}

void SkeletonReader::ReadMesh(const Json& from, const Atlas::Region& region, int bone, Data::Attachment& to) {
    constexpr std::size_t kCornerBytes = sizeof(Vec2) + sizeof(std::size_t);
    auto &uvs = from["uvs"].Items(), &vertices = from["vertices"].Items();
    const std::size_t corners = uvs.size() / 2;
    const Sprite sprite = pictures_.Cut(region);  // also checks that it lies on the page
    const Vec2 known = pictures_.atlas.pages[region.page].size;
    const Vec2 page =
        known.x > 0 && known.y > 0 ? known : Vec2{double(sprite.texture->Width()), double(sprite.texture->Height())};
    to.sprite = sprite;
    DecodeBudget::Take(corners * kCornerBytes + vertices.size() * sizeof(Data::Attachment::Hold) +
                       from["triangles"].Size() * sizeof(std::size_t));
    for (std::size_t i = 0; i < corners; ++i) {
        const Vec2 at = region.OnPage({ReadNumber(uvs[2 * i]), ReadNumber(uvs[2 * i + 1])});
        to.texels.push_back({at.x / page.x, at.y / page.y});
    }
    const bool weighted = vertices.size() != uvs.size();
    std::size_t next = 0;
    auto number = [&] { return ReadNumber(vertices.at(next++)); };
    for (std::size_t i = 0; i < corners; ++i) {
        const std::size_t holds = weighted ? std::size_t(std::clamp(number(), 0.0, 1000.0)) : 1;
        for (std::size_t k = 0; k < holds; ++k) {
            const int heldBy = weighted ? int(std::clamp(number(), -1.0, 1e6)) : bone;
            if (heldBy < 0 || heldBy >= int(to_.bones.size()))
                throw std::runtime_error("a mesh hangs on a bone that is not there");
            const double x = number(), y = number();
            to.holds.push_back({heldBy, {x, y}, weighted ? number() : 1});
        }
        to.ends.push_back(to.holds.size());
    }
    for (auto& corner : from["triangles"].Items()) {
        if (corner.Int() < 0 || std::size_t(corner.Int()) >= corners)
            throw std::runtime_error("a triangle has a corner that is not there");
        to.triangles.push_back(std::size_t(corner.Int()));
    }
    if (to.triangles.empty() || to.triangles.size() % 3 != 0) throw std::runtime_error("a mesh has no whole triangles");
}

void SkeletonReader::ReadCurve(const Json& curve, const Json& key, std::size_t value, const Data::Key& next,
                               Data::Key& to) const {
    if (curve.IsString() && curve.String() == "stepped") to.way = Data::Key::Step;
    if (!curve.IsNumber() && !curve.IsList()) return;
    to.way = Data::Key::Curve;
    if (version_ >= 4) {  // points of each value's own curve
        const std::size_t from = curve.Size() >= 4 * (value + 1) ? 4 * value : 0;
        to.first = {ReadNumber(curve[from]), ReadNumber(curve[from + 1])};
        to.second = {ReadNumber(curve[from + 2]), ReadNumber(curve[from + 3])};
        return;
    }
    const bool list = curve.IsList();  // shares of the way, the same for all values
    const double shares[] = {
        list ? ReadNumber(curve[0]) : ReadNumber(curve), list ? ReadNumber(curve[1]) : ReadNumber(key, "c2"),
        list ? ReadNumber(curve[2]) : ReadNumber(key, "c3", 1), list ? ReadNumber(curve[3]) : ReadNumber(key, "c4", 1)};
    const double time = next.at - to.at, way = next.value - to.value;
    to.first = {to.at + shares[0] * time, to.value + shares[1] * way};
    to.second = {to.at + shares[2] * time, to.value + shares[3] * way};
}

void SkeletonReader::AddTracks(const Json& keys, int target, const std::vector<Value>& values, Data::Animation& to) {
    std::size_t place = 0;
    for (auto& [channel, member, fallback] : values) {
        Data::Track track{target, channel, {}};
        DecodeBudget::Take(keys.Size() * sizeof(Data::Key));
        for (auto& key : ItemsOf(keys)) {
            track.keys.push_back(
                {.at = ReadNumber(key, "time"), .value = ReadNumber(key, member, ReadNumber(key, "value", fallback))});
            if (track.keys.size() > 1) CheckKeyOrder(track.keys[track.keys.size() - 2].at, track.keys.back().at);
        }
        for (std::size_t i = 0; i + 1 < track.keys.size(); ++i)
            ReadCurve(keys[i]["curve"], keys[i], place, track.keys[i + 1], track.keys[i]);
        ++place;
        if (track.keys.empty()) continue;
        to.seconds = std::max(to.seconds, track.keys.back().at);
        to.tracks.push_back(std::move(track));
    }
}

void SkeletonReader::AddColors(const Json& keys, int slot, const char* member, Channels channels, Data::Animation& to) {
    constexpr std::size_t kMostMembers = 9;
    DecodeBudget::Take(keys.Size() * kMostMembers * sizeof(Json::Map::value_type));
    Json split = Json::Array();  // the same keys with a number for each part of the colour
    for (auto& key : ItemsOf(keys)) {
        const Color c = ReadColor(key[member]);
        Json& made = split.Add(Json{{"time", ReadNumber(key, "time")}, {"r", c.r}, {"g", c.g}, {"b", c.b}, {"a", c.a}});
        for (const char* way : {"curve", "c2", "c3", "c4"})
            if (key.Has(way)) made.Set(way, key[way]);
    }
    using C = Data::Channel;
    if (channels == Channels::Rgba)
        AddTracks(split, slot, {{C::Red, "r", 1}, {C::Green, "g", 1}, {C::Blue, "b", 1}, {C::Alpha, "a", 1}}, to);
    else
        AddTracks(split, slot, {{C::Red, "r", 1}, {C::Green, "g", 1}, {C::Blue, "b", 1}}, to);
}

void SkeletonReader::ReadAnimation(const std::string& name, const Json& from) {
    Data::Animation made{.name = name, .shortestTurns = version_ == 3};
    for (auto& [bone, timelines] : MembersOf(from["bones"]))
        ReadBoneTimelines(timelines, Bone(bone), made);
    for (auto& [slot, timelines] : MembersOf(from["slots"]))
        ReadSlotTimelines(timelines, Slot(slot), made);

    for (const char* member : {"drawOrder", "draworder"})
        for (auto& key : ItemsOf(from[member])) {
            const double time = ReadNumber(key, "time");
            CheckKeyOrder(made.orders.empty() ? 0 : made.orders.back().at, time);
            made.orders.push_back({time, ReadOrder(key["offsets"])});
            made.seconds = std::max(made.seconds, time);
        }

    for (auto& key : ItemsOf(from["events"])) {
        const double time = ReadNumber(key, "time");
        CheckKeyOrder(made.notices.empty() ? 0 : made.notices.back().at, time);
        made.notices.push_back({time, key["name"].String()});
        made.seconds = std::max(made.seconds, time);
    }

    ReadBending(from[version_ >= 4 ? "attachments" : "deform"], made);
    to_.animations.push_back(std::move(made));
}

void SkeletonReader::ReadBoneTimelines(const Json& timelines, int bone, Data::Animation& to) {
    using C = Data::Channel;
    static const std::map<std::string_view, std::vector<Value>> known{
        {"rotate", {{C::Turn, "angle", 0}}},
        {"translate", {{C::X, "x", 0}, {C::Y, "y", 0}}},
        {"translatex", {{C::X, "value", 0}}},
        {"translatey", {{C::Y, "value", 0}}},
        {"scale", {{C::ScaleX, "x", 1}, {C::ScaleY, "y", 1}}},
        {"scalex", {{C::ScaleX, "value", 1}}},
        {"scaley", {{C::ScaleY, "value", 1}}},
        {"shear", {{C::ShearX, "x", 0}, {C::ShearY, "y", 0}}},
        {"shearx", {{C::ShearX, "value", 0}}},
        {"sheary", {{C::ShearY, "value", 0}}},
    };
    for (auto& [kind, keys] : MembersOf(timelines))
        if (auto values = known.find(kind); values != known.end()) AddTracks(keys, bone, values->second, to);
}

void SkeletonReader::ReadSlotTimelines(const Json& timelines, int slot, Data::Animation& to) {
    struct Colors {
        const char* member;
        Channels channels;
    };
    static const std::map<std::string_view, Colors> colors{
        {"color", {"color", Channels::Rgba}},    {"rgba", {"color", Channels::Rgba}},
        {"twoColor", {"light", Channels::Rgba}}, {"rgba2", {"light", Channels::Rgba}},
        {"rgb", {"color", Channels::Rgb}},       {"rgb2", {"light", Channels::Rgb}},
    };
    for (auto& [kind, keys] : MembersOf(timelines)) {
        if (auto found = colors.find(kind); found != colors.end())
            AddColors(keys, slot, found->second.member, found->second.channels, to);
        else if (kind == "alpha")
            AddTracks(keys, slot, {{Data::Channel::Alpha, "value", 1}}, to);
        else if (kind == "attachment")
            AddChanges(keys, slot, to);
    }
}

void SkeletonReader::AddChanges(const Json& keys, int slot, Data::Animation& to) {
    std::vector<Data::Change> changes;
    for (auto& key : ItemsOf(keys)) {
        const double time = ReadNumber(key, "time");
        CheckKeyOrder(changes.empty() ? 0 : changes.back().at, time);
        changes.push_back({time, key.Get("name", "")});
    }
    if (!changes.empty()) to.seconds = std::max(to.seconds, changes.back().at);
    to.changes.emplace_back(slot, std::move(changes));
}

void SkeletonReader::ReadBending(const Json& skins, Data::Animation& to) {
    for (auto& [skinName, slots] : MembersOf(skins))
        for (auto& [slotName, attachments] : MembersOf(slots))
            for (auto& [name, timeline] : MembersOf(attachments)) {
                DecodeBudget::CheckTime();
                const int slot = Slot(slotName);
                auto* mesh = to_.Find(&to_.skins[std::size_t(FindNamed(to_.skins, skinName, "skin"))], slot, name);
                if (!mesh || !mesh->IsMesh()) continue;
                Data::Bending bending{slot, mesh, {}};
                auto& keys = version_ >= 4 ? timeline["deform"] : timeline;
                for (auto& key : ItemsOf(keys)) {
                    Data::Bend& bend = bending.keys.emplace_back();
                    bend.at = ReadNumber(key, "time");
                    DecodeBudget::Take(mesh->holds.size() * sizeof(Vec2));  // however few of them the key names
                    bend.moves.resize(mesh->holds.size());
                    std::size_t place = std::size_t(std::clamp(ReadNumber(key, "offset"), 0.0, 1e6));
                    for (auto& move : ItemsOf(key["vertices"])) {
                        if (place / 2 >= bend.moves.size())
                            throw std::runtime_error("more of a mesh is moved than it has");
                        (place % 2 == 0 ? bend.moves[place / 2].x : bend.moves[place / 2].y) = ReadNumber(move);
                        ++place;
                    }
                    if (bending.keys.size() > 1) CheckKeyOrder(bending.keys[bending.keys.size() - 2].at, bend.at);
                }
                for (std::size_t i = 0; i + 1 < bending.keys.size(); ++i)
                    ReadCurve(keys[i]["curve"], keys[i], 0, Data::Key{.at = bending.keys[i + 1].at, .value = 1},
                              bending.keys[i]);
                if (bending.keys.empty()) continue;
                to.seconds = std::max(to.seconds, bending.keys.back().at);
                to.bendings.push_back(std::move(bending));
            }
}

/// Some slots move by so many places; the others keep their order in what is left.
std::vector<int> SkeletonReader::ReadOrder(const Json& offsets) {
    DecodeBudget::Take(to_.slots.size() * sizeof(int));
    const int count = int(to_.slots.size());
    std::vector<int> order(to_.slots.size(), -1);
    std::vector<bool> moved(to_.slots.size());
    for (auto& offset : ItemsOf(offsets)) {
        const int slot = Slot(offset["slot"].String()), place = slot + int(ReadNumber(offset, "offset"));
        if (place < 0 || place >= count || order[std::size_t(place)] >= 0)
            throw std::runtime_error("two slots are drawn in one place");
        order[std::size_t(place)] = slot;
        moved[std::size_t(slot)] = true;
    }
    int next = 0;
    for (int& place : order) {
        if (place >= 0) continue;
        while (moved[std::size_t(next)])
            ++next;
        place = next++;
    }
    return order;
}

void SkeletonReader::MakeStill(SkeletonData& to, const Pictures& pictures, std::string problem) {
    to.bones.clear();
    to.slots.clear();
    to.skins.clear();
    to.animations.clear();
    to.problem_ = std::move(problem);
    std::optional<Atlas::Region> largest;
    Sprite sprite;
    for (auto& region : pictures.atlas.regions) {
        if (largest && region.size.x * region.size.y <= largest->size.x * largest->size.y) continue;
        try {
            sprite = pictures.Cut(region);
            largest = region;
        } catch (const std::exception&) {}  // lies on no texture
    }
    for (auto& texture : pictures.textures) {
        if (largest || !texture) continue;
        largest = Atlas::Region{.size = {double(texture->Width()), double(texture->Height())}};
        sprite = Sprite::Of(texture);
    }
    if (!largest) return;
    const Vec2 stored = largest->turn % 180 == 0 ? largest->size : Vec2{largest->size.y, largest->size.x};
    Data::Attachment picture{.page = largest->page,
                             .sprite = sprite,
                             .area = {-stored.x / 2, -stored.y / 2, stored.x, stored.y},
                             .place = Affine::Turn(-largest->turn)};
    to.still_ = true;
    to.pages = pictures.textures.size();
    to.bones.push_back({.name = "root"});
    to.slots.push_back({.name = "still", .attachment = "still"});
    to.skins.push_back({.name = "default", .attachments = {{{0, "still"}, std::move(picture)}}});
    to.animations.push_back({.name = "still"});
}

}  // namespace engine
