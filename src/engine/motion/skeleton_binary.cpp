/*
 * Converts a binary skeleton into JSON with its bones, slots, skins and animations. Bytes reads
 * single values from the front of the data, and Converter calls it in exactly the order in which
 * the file stores them, so control simply follows the data from start to end. Names are collected
 * on the way, because later sections refer to earlier ones by number. Two layouts are handled, one
 * for 3.8 and one for 4.0 and 4.1, and they differ most in where the curves between keys stand.
 * Anything unknown, cut short or left over ends in an exception.
 */
#include "engine/motion/skeleton_binary.h"

#include <bit>

namespace engine {
namespace {

// Does not own the bytes, which must outlive it. Each value is read through Take, which throws
// when too little is left, so the other methods need no checks of their own. A copy is a bookmark
// from which one can read again.
class Bytes {
public:
    explicit Bytes(std::string_view bytes) : bytes_(bytes) {}
    bool AtEnd() const { return bytes_.empty(); }

    std::uint8_t Byte() { return std::uint8_t(Take(1).front()); }
    bool Flag() { return Byte() != 0; }
    /// With the highest byte first.
    std::uint32_t Fixed(int size) {
        // `size` is at most 4, or the first bytes would be shifted out. The bytes 01 02 give 1 *
        // 256 + 2 = 258.
        std::uint32_t value = 0;
        for (int i = 0; i < size; ++i)
            value = value << 8 | Byte();
        return value;
    }
    double Float() { return std::bit_cast<float>(Fixed(4)); }
    /// A number of things, which bounds what is read for them.
    int Count() {
        constexpr int kMost = 1'000'000;
        const int count = Int();
        // Damaged data can give a huge number or, as Int fills all 32 bits, a negative one.
        // Neither may reach a loop or the size of a text.
        if (count < 0 || count > kMost) throw std::runtime_error("the binary skeleton has too much of something");
        return count;
    }
    /// Seven bits in each byte, the lowest first.
    int Int() {
        // The bytes AC 02 give 0x2C + (2 << 7) = 44 + 256 = 300. A negative number takes five
        // bytes, and the loop ends after the fifth whatever its highest bit says.
        std::uint32_t value = 0;
        for (int shift = 0; shift < 35; shift += 7) {
            const std::uint32_t byte = Byte();
            value |= (byte & 0x7F) << shift;
            if (byte < 0x80) break;
        }
        return int(value);
    }
    /// Its size plus one comes first, or 0 for no text.
    std::optional<std::string> Text() {
        const int size = Count();
        // 0 is no text, 1 an empty one, and 5 is followed by four bytes. ReadEvent relies on the
        // difference between none and empty.
        if (size == 0) return std::nullopt;
        return std::string(Take(std::size_t(size) - 1));
    }
    std::string_view Take(std::size_t size) {
        if (size > bytes_.size()) throw std::runtime_error("the binary skeleton breaks off");
        const auto taken = bytes_.substr(0, size);
        bytes_.remove_prefix(size);
        return taken;
    }

private:
    std::string_view bytes_;
};

std::string Hex(std::uint32_t value, int digits) {
    // Room for eight digits and the closing zero. Leading zeros are kept, so that each channel of
    // a colour has its place: 255 in eight digits is 000000ff.
    char text[9];
    std::snprintf(text, sizeof text, "%0*x", digits, value);
    return text;
}

/// Reads on behind the file's hash, which older files have as a text and newer ones as eight bytes. Empty when the
/// bytes are something else.
std::string ReadVersion(Bytes& from) {
    for (bool isNewer : {false, true}) {
        // Each form is tried on a copy, so a failed attempt leaves `from` where it was. A hash
        // read in the wrong form gives arbitrary bytes, so only a text that starts with digit,
        // dot, digit, such as 3.8, counts as a version.
        Bytes in = from;
        try {
            if (isNewer)
                in.Take(8);
            else
                in.Text();
            const std::string version = in.Text().value_or("");
            const auto isDigit = [&](std::size_t at) { return version[at] >= '0' && version[at] <= '9'; };
            if (version.size() < 3 || !isDigit(0) || version[1] != '.' || !isDigit(2)) continue;
            from = in;
            return version;
        } catch (const std::runtime_error&) {}  // too short for this form
    }
    return "";
}

// Good for one pass over one file. Sections carry no size, so a field that nobody wants must still
// be read to reach the next one, and the order of the reads must not change. The tables fill up in
// the order in which they are needed: texts first, bones before slots, slots before attachments,
// skins and events before animations.
class Converter {
public:
    explicit Converter(std::string_view bytes) : in_(bytes) {}

    Json Convert() {
        const std::string version = ReadVersion(in_);
        release_ = version.substr(0, 3);
        if (release_ != "3.8" && release_ != "4.0" && release_ != "4.1")
            throw std::runtime_error("binary skeletons of version '" + version + "' are not known");
        // A comparison of texts: "4.0" is greater than "4" because it is longer, and "3.8" is
        // less.
        isNewer_ = release_ > "4";
        Floats(4);  // where it lies
        // When set, bones, meshes, linked meshes and the invisible attachments carry extra fields,
        // which have to be passed over.
        hasEditorData_ = in_.Flag();
        if (hasEditorData_) {
            in_.Float();
            in_.Text();
            in_.Text();
        }
        Repeat([this] { texts_.push_back(in_.Text().value_or("")); });

        Json::List bones, slots, skins;
        Repeat([&] { bones.push_back(ReadBone()); });
        Repeat([&] { slots.push_back(ReadSlot()); });
        SkipConstraints();
        // Without attachments the shared skin is left out, and then it takes no number in `skins_`
        // either; ReadBends looks skins up by these numbers.
        if (Json shared = ReadAttachments(); shared.Size()) skins.push_back(MakeSkin("default", std::move(shared)));
        Repeat([&] { skins.push_back(ReadSkin()); });
        Repeat([this] { ReadEvent(); });
        Json::Map animations;
        Repeat([&] {
            const std::string name = in_.Text().value_or("");
            animations.emplace_back(name, ReadAnimation());
        });
        // One misread field shifts all that follows. Bytes left over reveal such a shift when it
        // has caused no other error.
        if (!in_.AtEnd()) throw std::runtime_error("the binary skeleton has bytes left over");
        return {{"skeleton", Json{{"spine", version}}},
                {"bones", std::move(bones)},
                {"slots", std::move(slots)},
                {"skins", std::move(skins)},
                {"animations", std::move(animations)}};
    }

private:
    /// As often as the number that comes first.
    template <class F> void Repeat(F read) {
        for (int left = in_.Count(); left > 0; --left)
            read();
    }
    Json::List Floats(int count) {
        Json::List floats;
        for (int i = 0; i < count; ++i)
            floats.push_back(in_.Float());
        return floats;
    }
    void SkipFloats(int count) { in_.Take(std::size_t(count) * 4); }
    void SkipInts() {
        Repeat([this] { in_.Int(); });
    }
    std::string Color() { return Hex(in_.Fixed(4), 8); }
    /// One of the file's texts, by its number from 1.
    std::string TextOr(const std::string& fallback) {
        // 0 stands for the fallback and 3 for texts_[2]. A number outside the table makes `at`
        // throw, and so does a negative one, which turns into a huge index.
        const int number = in_.Int();
        return number == 0 ? fallback : texts_.at(std::size_t(number) - 1);
    }
    const std::string& Bone() { return bones_.at(std::size_t(in_.Int())); }
    const std::string& Slot() { return slots_.at(std::size_t(in_.Int())); }

    // The figure

    Json ReadBone() {
        static constexpr const char* kInherit[] = {"normal", "onlyTranslation", "noRotationOrReflection", "noScale",
                                                   "noScaleOrReflection"};
        Json bone{{"name", in_.Text().value_or("")}};
        // The first bone is the root, and no parent number is stored for it. A parent must come
        // before its children, since only names that were already read can be found.
        if (!bones_.empty()) bone.Set("parent", Bone());
        bones_.push_back(bone["name"].String());
        for (auto member : {"rotation", "x", "y", "scaleX", "scaleY", "shearX", "shearY", "length"})
            bone.Set(member, in_.Float());
        bone.Set("transform", kInherit[std::clamp(in_.Int(), 0, 4)]);
        in_.Flag();
        if (hasEditorData_) in_.Fixed(4);
        return bone;
    }

    Json ReadSlot() {
        Json slot{{"name", in_.Text().value_or("")}};
        slots_.push_back(slot["name"].String());
        slot.Set("bone", Bone());
        slot.Set("color", Color());
        in_.Fixed(4);  // a second colour
        slot.Set("attachment", TextOr(""));
        in_.Int();
        return slot;
    }

    /// SkeletonReader knows none of them.
    void SkipConstraints() {
        // The part that all three kinds share. The list of bones varies in length, so it has to be
        // read through by its count.
        const auto skipHead = [this] {
            in_.Text();
            in_.Int();
            in_.Flag();
            SkipInts();  // the bones
            in_.Int();   // the target
        };
        Repeat([&] {  // inverse kinematics
            skipHead();
            SkipFloats(2);
            in_.Take(4);
        });
        Repeat([&] {  // transforms
            skipHead();
            in_.Take(2);
            SkipFloats(isNewer_ ? 12 : 10);
        });
        Repeat([&] {  // paths
            skipHead();
            for (int i = 0; i < 3; ++i)
                in_.Int();
            SkipFloats(isNewer_ ? 6 : 5);
        });
    }

    Json MakeSkin(const std::string& name, Json attachments) {
        skins_.push_back(name);
        return {{"name", name}, {"attachments", std::move(attachments)}};
    }

    Json ReadSkin() {
        const std::string name = TextOr("");
        for (int i = 0; i < 4; ++i)
            SkipInts();  // its bones and constraints
        return MakeSkin(name, ReadAttachments());
    }

    Json ReadAttachments() {
        Json::Map slots;
        Repeat([&] {
            const std::string slot = Slot();
            Json::Map attachments;
            Repeat([&] {
                const std::string key = TextOr("");
                attachments.emplace_back(key, ReadAttachment(key));
            });
            slots.emplace_back(slot, std::move(attachments));
        });
        return slots;
    }

    enum Kind { Region, BoundingBox, Mesh, LinkedMesh, Path, Point, Clipping };

    Json ReadAttachment(const std::string& key) {
        static constexpr const char* kTypes[] = {"region", "boundingbox", "mesh",    "linkedmesh",
                                                 "path",   "point",       "clipping"};
        // The names fall back in a chain: where both numbers are 0, the key "arm" gives the name
        // "arm", and that gives the path "arm".
        const std::string name = TextOr(key);
        const int kind = in_.Byte();
        // Has to come before `kTypes` is indexed, as the byte can be up to 255.
        if (kind > Clipping) throw std::runtime_error("the binary skeleton has an unknown kind of attachment");
        Json made{{"name", name}, {"type", kTypes[kind]}};
        if (kind == Region || kind == Mesh || kind == LinkedMesh) made.Set("path", TextOr(name));
        if (kind == Region) {
            for (auto member : {"rotation", "x", "y", "scaleX", "scaleY", "width", "height"})
                made.Set(member, in_.Float());
            made.Set("color", Color());
            SkipSequence();
        } else if (kind == Mesh) {
            ReadMesh(made);
        } else if (kind == LinkedMesh) {
            made.Set("color", Color());
            made.Set("skin", TextOr("default"));
            made.Set("parent", TextOr(""));
            in_.Flag();
            SkipSequence();
            if (hasEditorData_) SkipFloats(2);
        } else {
            SkipInvisible(kind);
        }
        return made;
    }

    void SkipInvisible(int kind) {
        if (kind == Point) {
            SkipFloats(3);
        } else {
            if (kind == Path) in_.Take(2);
            if (kind == Clipping) in_.Int();
            const int corners = in_.Count();
            ReadVertices(corners);
            // One number for every three corners: 12 corners are followed by 4.
            if (kind == Path) SkipFloats(corners / 3);
        }
        if (hasEditorData_) in_.Fixed(4);
    }

    void ReadMesh(Json& mesh) {
        mesh.Set("color", Color());
        const int corners = in_.Count();
        mesh.Set("uvs", Floats(corners * 2));
        mesh.Set("triangles", ReadShorts());
        mesh.Set("vertices", ReadVertices(corners));
        in_.Int();
        SkipSequence();
        if (!hasEditorData_) return;
        ReadShorts();
        SkipFloats(2);
    }

    Json::List ReadShorts() {
        Json::List shorts;
        Repeat([&] { shorts.push_back(in_.Fixed(2)); });
        return shorts;
    }

    /// Two numbers for each corner, or else the count of the bones that hold it, and four numbers for each of them.
    Json::List ReadVertices(int corners) {
        // Without the flag, 3 corners give 6 numbers. With it, a corner held by two bones alone
        // gives 1 + 2 * 4 = 9, so the length of the list no longer tells the number of corners.
        if (!in_.Flag()) return Floats(corners * 2);
        Json::List vertices;
        for (int i = 0; i < corners; ++i) {
            const int holds = in_.Count();
            vertices.push_back(holds);
            for (int k = 0; k < holds; ++k) {
                vertices.push_back(in_.Int());
                for (auto& number : Floats(3))
                    vertices.push_back(number);
            }
        }
        return vertices;
    }

    void SkipSequence() {
        // The release is tested first because 3.8 and 4.0 have no such flag; reading one there
        // would take a byte of the next field.
        if (release_ != "4.1" || !in_.Flag()) return;
        for (int i = 0; i < 4; ++i)
            in_.Int();
    }

    void ReadEvent() {
        Event event{.name = TextOr("")};
        in_.Int();
        in_.Float();
        in_.Text();
        // Kept for ReadNotices: an event with a sound has two more floats here and again at each
        // notice that uses it.
        event.hasSound = in_.Text().has_value();
        if (event.hasSound) SkipFloats(2);
        events_.push_back(event);
    }

    // Animations

    Json ReadAnimation() {
        if (isNewer_) in_.Int();
        Json slots = ReadTimelines([this] { return Slot(); }, [this] { return ReadSlotTimeline(); });
        Json bones = ReadTimelines([this] { return Bone(); }, [this] { return ReadBoneTimeline(); });
        SkipConstraintTimelines();
        Json bends = ReadBends();
        Json orders = ReadOrders();
        Json notices = ReadNotices();
        return {{"slots", std::move(slots)},
                {"bones", std::move(bones)},
                {isNewer_ ? "attachments" : "deform", std::move(bends)},
                {"drawOrder", std::move(orders)},
                {"events", std::move(notices)}};
    }

    template <class Target, class Read> Json ReadTimelines(Target target, Read read) {
        Json::Map all;
        Repeat([&] {
            const std::string name = target();
            Json::Map timelines;
            Repeat([&] { timelines.push_back(read()); });
            all.emplace_back(name, std::move(timelines));
        });
        return all;
    }

    /// `read` adds a key's values, and `readRest` what newer files have behind the curve that leads there.
    template <class Read, class Rest> Json ReadKeys(int count, int curves, Read read, Rest readRest) {
        // Two orders of the same data. Older files have a curve behind the key where it starts,
        // and none behind the last key. Newer ones have it behind the values of the key where it
        // ends, and none at the first. Three keys have two curves either way, and each is stored
        // with the key where it starts.
        if (isNewer_) in_.Int();  // how many curves there are in all
        Json::List keys;
        for (int i = 0; i < count; ++i) {
            Json& key = keys.emplace_back(Json{{"time", in_.Float()}});
            read(key);
            if (isNewer_ && i > 0) ReadCurve(keys[std::size_t(i) - 1], curves);
            readRest(key);
            // Older files have a single curve for all values of a key, whatever `curves` says.
            if (!isNewer_ && i + 1 < count) ReadCurve(key, 1);
        }
        return keys;
    }
    template <class Read> Json ReadKeys(int count, int curves, Read read) {
        return ReadKeys(count, curves, read, [](Json&) {});
    }

    void ReadCurve(Json& key, int curves) {
        constexpr int kStepped = 1, kBezier = 2;
        const int way = in_.Byte();
        if (way == kStepped) key.Set("curve", "stepped");
        // Four numbers for each curve: a newer "translate" has one curve for x and one for y, so
        // 8. Any other byte adds no member and no numbers are read for it.
        if (way == kBezier) key.Set("curve", Floats(4 * curves));
    }

    std::pair<std::string, Json> ReadSlotTimeline() {
        const int kind = in_.Byte(), count = in_.Count();
        // An attachment switches at once. Its keys have neither curves nor a count of them, so
        // ReadKeys would read too much.
        if (kind == 0) {
            Json::List keys;
            for (int i = 0; i < count; ++i) {
                const double time = in_.Float();
                keys.push_back({{"time", time}, {"name", TextOr("")}});
            }
            return {"attachment", std::move(keys)};
        }
        struct Colors {
            const char* name;
            const char* member;
            int bytes, darkBytes, curves;
        };
        static constexpr Colors kOlder[] = {{"color", "color", 4, 0, 1}, {"twoColor", "light", 4, 4, 1}};
        static constexpr Colors kNewer[] = {{"rgba", "color", 4, 0, 4},
                                            {"rgb", "color", 3, 0, 3},
                                            {"rgba2", "light", 4, 3, 7},
                                            {"rgb2", "light", 3, 3, 6}};
        constexpr int kAlpha = 5;
        if (isNewer_ && kind == kAlpha)
            return {"alpha", ReadKeys(count, 1, [this](Json& key) { key.Set("value", in_.Byte() / 255.0); })};
        // 0 and the newer 5 are dealt with above; what remains must lie within the table of its
        // layout.
        if (kind > (isNewer_ ? 4 : 2)) throw std::runtime_error("the binary skeleton has an unknown slot timeline");
        // Kinds count from 1 here, as 0 is the attachment. The newer kind 3 is "rgba2": 4 bytes
        // become 8 hex digits, 3 dark bytes are dropped, and there are 7 curves, one for each
        // channel.
        const Colors& colors = (isNewer_ ? kNewer : kOlder)[kind - 1];
        return {colors.name, ReadKeys(count, colors.curves, [&](Json& key) {
                    key.Set(colors.member, Hex(in_.Fixed(colors.bytes), 2 * colors.bytes));
                    in_.Take(std::size_t(colors.darkBytes));
                })};
    }

    std::pair<std::string, Json> ReadBoneTimeline() {
        static constexpr const char* kOlder[] = {"rotate", "translate", "scale", "shear"};
        static constexpr const char* kNewer[] = {"rotate", "translate", "translatex", "translatey", "scale",
                                                 "scalex", "scaley",    "shear",      "shearx",     "sheary"};
        const int kind = in_.Byte(), count = in_.Count();
        if (kind >= (isNewer_ ? 10 : 4)) throw std::runtime_error("the binary skeleton has an unknown bone timeline");
        const std::string name = (isNewer_ ? kNewer : kOlder)[kind];
        // The three names without an axis have two values in each key; the others have one, and
        // with it a single curve.
        if (name != "translate" && name != "scale" && name != "shear")
            return {name, ReadKeys(count, 1, [this](Json& key) { key.Set("value", in_.Float()); })};
        return {name, ReadKeys(count, 2, [this](Json& key) {
                    key.Set("x", in_.Float());
                    key.Set("y", in_.Float());
                })};
    }

    void SkipConstraintTimelines() {
        // Keys vary in length with their curves, so they cannot be skipped as one block. ReadKeys
        // walks through them, and its result is dropped.
        const auto skipValues = [this](int count, int values) {
            ReadKeys(count, values, [=, this](Json&) { SkipFloats(values); });
        };
        Repeat([&] {  // inverse kinematics
            in_.Int();
            // The three bytes go in as `readRest`, because newer files have them behind the curve
            // and not next to the two floats.
            ReadKeys(in_.Count(), 2, [this](Json&) { SkipFloats(2); }, [this](Json&) { in_.Take(3); });
        });
        Repeat([&] {  // transforms
            in_.Int();
            skipValues(in_.Count(), isNewer_ ? 6 : 4);
        });
        Repeat([&] {  // paths
            in_.Int();
            Repeat([&] {
                constexpr int kMix = 2;
                const int kind = in_.Byte(), count = in_.Count();
                skipValues(count, kind != kMix ? 1 : isNewer_ ? 3 : 2);
            });
        });
    }

    /// By skin, slot and attachment.
    Json ReadBends() {
        Json::Map skins;
        Repeat([&] {
            // Counts from 0 in the order in which MakeSkin was called, with the shared skin first
            // if there is one.
            const std::string skin = skins_.at(std::size_t(in_.Int()));
            skins.emplace_back(skin, ReadTimelines([this] { return Slot(); }, [this] { return ReadBend(); }));
        });
        return skins;
    }

    std::pair<std::string, Json> ReadBend() {
        const std::string name = TextOr("");
        const bool isSequence = release_ == "4.1" && in_.Flag();
        const int count = in_.Count();
        // These keys have three fields of four bytes each and no curves, so 5 keys take 60 bytes.
        // The empty object keeps the attachment's name in the result.
        if (isSequence) {
            SkipFloats(3 * count);
            return {name, Json::Object()};
        }
        // Passed as `readRest`: the moves stand before the curve in older files and behind it in
        // newer ones. A key that moves nothing stores only the 0, and gets neither an offset nor
        // vertices.
        const auto readMoves = [this](Json& key) {
            const int moved = in_.Count();
            if (moved == 0) return;
            key.Set("offset", in_.Int());
            key.Set("vertices", Floats(moved));
        };
        Json keys = ReadKeys(count, 1, [](Json&) {}, readMoves);
        // Newer layouts group an attachment's timelines by kind, so the keys go one level deeper,
        // in step with the section's name in ReadAnimation.
        return {name, isNewer_ ? Json{{"deform", std::move(keys)}} : std::move(keys)};
    }

    Json ReadOrders() {
        Json::List orders;
        Repeat([&] {
            const double time = in_.Float();
            Json::List offsets;
            Repeat([&] {
                const std::string slot = Slot();
                offsets.push_back({{"slot", slot}, {"offset", in_.Int()}});
            });
            orders.push_back({{"time", time}, {"offsets", std::move(offsets)}});
        });
        return orders;
    }

    Json ReadNotices() {
        Json::List notices;
        Repeat([&] {
            const double time = in_.Float();
            const Event& event = events_.at(std::size_t(in_.Int()));
            in_.Int();
            in_.Float();
            if (in_.Flag()) in_.Text();
            // Decided by the event, not by the notice: nothing in the notice itself says that
            // these two floats follow.
            if (event.hasSound) SkipFloats(2);
            notices.push_back({{"time", time}, {"name", event.name}});
        });
        return notices;
    }

    struct Event {
        std::string name;
        bool hasSound = false;
    };

    Bytes in_;
    std::string release_;
    bool isNewer_ = false;  // 4.0 and later
    bool hasEditorData_ = false;
    std::vector<std::string> texts_, bones_, slots_, skins_;
    std::vector<Event> events_;
};

}  // namespace

// A new Converter for each call, since its tables and its place in the bytes belong to one file.
Json SkeletonBinary::ToJson(std::string_view bytes) { return Converter(bytes).Convert(); }

}  // namespace engine
