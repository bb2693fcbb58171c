/*
 * Turns the server's emote list into entries. Parse walks the items and gives each one with an id
 * to an EmoteReader, which fills the links, the coupon number, the motion and the animation names.
 * A malformed number, flag or name costs only its own field: the reader warns under the emote's id
 * and uses a default, so the rest of the emote still counts. Coupon numbers, motion and animations
 * that are simply absent get their defaults without a warning.
 */
#include "assets/emotes/emotes_config.h"

#include <charconv>
#include <cmath>

#include "assets/download/online_asset_entry.h"
#include "engine/kernel/strings.h"
#include "foundation/util/log.h"

namespace assets {
namespace {

using engine::Json;

// Takes the first member whose name matches in any letter case. Without a match the plain lookup
// decides what a missing member looks like, and the callers test that with IsNull.
const Json& MemberIgnoringCase(const Json& object, std::string_view name) {
    for (auto& [key, value] : object.Members())
        if (engine::EqualsIgnoringCase(key, name)) return value;
    return object[name];
}

/// The whole text as a number, with blanks around it and a sign allowed.
template <class Number> std::optional<Number> ParseNumberText(const std::string& text) {
    std::string digits = engine::Trimmed(text);
    // std::from_chars accepts a minus but no plus, so " +5 " has to become "5" first. Only one
    // plus is removed; "++5" still fails.
    if (digits.starts_with('+')) digits.erase(0, 1);
    Number number{};
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Parsing stops at the first character that doesn't fit, so the check of the end is what
    // refuses "12px" or, for an int, "3.5". Empty text and numbers out of range come back as an
    // error.
    if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return number;
}

/// Reads one emote, and names it in every warning.
class EmoteReader {
public:
    explicit EmoteReader(std::string id) : id_(std::move(id)) {}

    EmoteRemoteEntry Read(const Json& item) const {
        EmoteRemoteEntry entry{.Id = id_,
                               .Version = CosmeticCatalogJson::ReadVersion(item["version"]),
                               .Url = ReadLink(item),
                               .IconUrl = CosmeticCatalogJson::Clean(item["icon"]),
                               .CouponUrl = CosmeticCatalogJson::Clean(item["coupon"]),
                               .CouponImageId = ReadImageId(item["couponImageId"]),
                               .Motion = ReadMotion(item["motion"])};
        ReadAnimations(item["content"]["animations"], entry);
        return entry;
    }

private:
    void Warn(const std::string& what) const { foundation::LogWarning("[EmotesConfig] {}: {}", id_, what); }

    std::string ReadLink(const Json& item) const {
        const OnlineAssetEntry content = CosmeticCatalogJson::ReadContent(item, id_, "EmotesConfig");
        // With an empty link the emote stays in the list and keeps its icon and coupon.
        if (content.Kind != OnlineContentKind::Picture) return content.Url;
        Warn("an emote must be a Spine zip, not a picture; its content is ignored");
        return "";
    }

    std::optional<int> ReadImageId(const Json& value) const {
        if (value.IsNull()) return std::nullopt;
        // An integer is parsed from its text as well, so one too large for an int is ignored with
        // a warning instead of being cut to a wrong id.
        const auto imageId = ParseNumberText<int>(value.IsInt() ? value.Text() : CosmeticCatalogJson::Clean(value));
        if (!imageId) Warn("\"couponImageId\" is not a whole number; ignored");
        return imageId;
    }

    EmoteMotion ReadMotion(const Json& fields) const {
        if (!fields.IsMap()) {
            if (!fields.IsNull()) Warn("\"motion\" is not an object; default motion used");
            return {};
        }
        return {.MoveSeconds = ReadSeconds(fields, "move", EmoteMotion::DefaultMoveSeconds),
                .StaySeconds = ReadSeconds(fields, "stay", EmoteMotion::DefaultStaySeconds),
                .Rotate = ReadFlag(fields, "rotate"),
                .ZAxis = ReadFlag(fields, "zAxis")};
    }

    float ReadSeconds(const Json& fields, const std::string& name, float fallback) const {
        const Json& value = MemberIgnoringCase(fields, name);
        if (value.IsNull()) return fallback;
        // Text that is no number becomes 0 and so fails the same test as zero and negative values.
        // "inf" does parse as a float, which is why the finite check is needed. "1.5" gives 1.5;
        // "0" or "fast" gives the fallback.
        const float seconds = ParseNumberText<float>(value.IsString() ? value.String() : value.Text()).value_or(0);
        if (seconds > 0 && std::isfinite(seconds)) return seconds;
        Warn(fmt::format("motion \"{}\" is not a positive number of seconds; {} used", name, int(fallback)));
        return fallback;
    }

    // Takes a boolean, an integer, where all but 0 mean true, or the words "true" and "false" in
    // any letter case. Other values warn and count as false.
    bool ReadFlag(const Json& fields, const std::string& name) const {
        const Json& value = MemberIgnoringCase(fields, name);
        if (value.IsNull()) return false;
        if (value.IsBool()) return value.Bool();
        if (value.IsInt()) return value.Int() != 0;
        const std::string word = engine::Lower(CosmeticCatalogJson::Clean(value));
        if (word != "true" && word != "false") Warn("motion \"" + name + "\" is not true or false; False used");
        return word == "true";
    }

    void ReadAnimations(const Json& animations, EmoteRemoteEntry& entry) const {
        if (!animations.IsMap()) {
            if (!animations.IsNull()) Warn("\"animations\" is not an object; the skeleton's names are used");
            return;
        }
        // Maps each role to the field of the entry it fills. The keys must be lower case, because
        // the names from the configuration are lowered before the lookup. "Hit" and " hit "
        // therefore fill the same field, and the later one read wins.
        const std::map<std::string, std::string*> fields{
            {"hit", &entry.HitAnimation}, {"throw", &entry.ThrowAnimation}, {"pre", &entry.PreAnimation}};
        for (auto& [key, value] : animations.Members()) {
            const auto field = fields.find(engine::Lower(engine::Trimmed(key)));
            if (!value.IsString())
                Warn("animation for \"" + key + "\" is not a name; ignored");
            else if (field == fields.end())
                Warn("unknown animation \"" + key + "\" ignored");
            else
                *field->second = CosmeticCatalogJson::Clean(value);
        }
    }

    std::string id_;
};

}  // namespace

std::vector<EmoteRemoteEntry> EmotesConfig::Parse(const Json& config) {
    std::vector<EmoteRemoteEntry> entries;
    if (!config["emotes"].IsList()) return entries;
    for (auto& item : config["emotes"].Items()) {
        const std::string id = CosmeticCatalogJson::Clean(item["id"]);
        if (id.empty()) continue;
        // The later emote replaces the earlier one whole, with no fields merged, and moves to the
        // end: "cake", "rose", "Cake" leaves "rose", "Cake".
        std::erase_if(entries, [&](auto& earlier) { return engine::EqualsIgnoringCase(earlier.Id, id); });
        entries.push_back(EmoteReader(id).Read(item));
    }
    return entries;
}

}  // namespace assets
