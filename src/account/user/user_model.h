#pragma once
#include <any>
#include <map>
#include <optional>
#include <typeindex>

#include "engine/kernel/json.h"

namespace account {

struct UserIdentification {
    std::string phoneNumber;
};  // empty as long as none is registered
struct UserProfile {
    std::string organizationId, name;
    std::string theme;  // of a golden name; most have none
    bool isNameThemeVisible = true;
};
/// What the player wears: ids of pictures, empty for none.
struct UserCosmetic {
    std::string avatar, nameplate, frame;
};
struct UserProgression {
    int cupCount = 0, currentXp = 0;
};
/// The clan's tag beside the name.
enum class TagTopAsset { None, Crown, Hat };
struct TagCosmetic {
    std::string plate;  // id of the picture behind it
    TagTopAsset top = TagTopAsset::None;
};
struct UserTag {
    std::string tagName;
    bool isHidden = false;
    TagCosmetic tagCosmetic;
};

/// What is known of a player. Each feature fills in the parts that it knows; user_presenters.h shows them.
/// The signed-in player's model is in the UserModelContainer. A feature may add a part of a kind of its own:
///
///     struct Badge { std::string name; };
///     user.Attribute<Badge>() = {"first of the season"};
struct UserModel {
    int id = 0;
    std::optional<UserIdentification> identification;
    std::optional<UserProfile> profile;
    std::optional<UserCosmetic> cosmetic;
    std::optional<UserProgression> progression;
    std::optional<UserTag> tag;
    bool leadsClan = false;

    std::map<std::type_index, std::any> others;  // those of the features' own kinds

    /// A part by its kind: `user.Attribute<UserTag>()`
    template <class Kind> std::optional<Kind>& Attribute() {
        if (auto* known = Among<Kind>(identification, profile, cosmetic, progression, tag)) return *known;
        std::any& other = others[typeid(Kind)];
        if (!other.has_value()) other = std::optional<Kind>();
        return *std::any_cast<std::optional<Kind>>(&other);
    }

private:
    template <class Kind, class... Known> static std::optional<Kind>* Among(std::optional<Known>&... parts) {
        std::optional<Kind>* found = nullptr;
        const auto take = [&](auto& part) {
            if constexpr (std::is_same_v<decltype(part), std::optional<Kind>&>) found = &part;
        };
        (take(parts), ...);
        return found;
    }
};

/// From a player's object of the server: all but the tag.
UserModel GenerateUserModel(const engine::Json& player);

/// The theme of a golden name, which the server writes in several ways; empty when there is none.
struct ProfileThemeReader {
    static std::string ReadThemeNameFrom(const engine::Json& response) {
        return ReadThemeName(response["profile_theme"]);
    }
    static std::string ReadThemeName(const engine::Json& profileTheme);
};

}  // namespace account
