#pragma once
#include "assets/emotes/emote_definition.h"
#include "engine/kernel/json.h"

namespace assets {

/// An emote of the build. Each piece of its art is loaded when it is first asked for, and any may be missing.
class BundledEmote {
public:
    BundledEmote(std::string id, engine::Json config) : id_(std::move(id)), config_(std::move(config)) {}

    const std::string& Id() const { return id_; }
    bool HasDefinition() const { return config_.Has("skeleton"); }
    Emote Definition() const;
    EmoteMotion Motion() const;
    /// `name` is "icon" or "coupon".
    bool HasPicture(std::string_view name) const { return config_.Has(name); }
    engine::Sprite Picture(std::string_view name) const;

private:
    std::string id_;
    engine::Json config_;
    mutable Emote definition_;
};

/// The emotes of resources/assets/EmotesConfig.json, which is read on first use.
class BundledEmotes {
public:
    const std::vector<BundledEmote>& All() const;
    /// By id in any letter case, or null.
    const BundledEmote* Find(const std::string& id) const;

private:
    mutable std::optional<std::vector<BundledEmote>> emotes_;
};

}  // namespace assets
