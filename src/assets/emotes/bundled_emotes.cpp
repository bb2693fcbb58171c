/*
 * Turns the members of one JSON file into emotes whose art is loaded on demand. BundledEmotes
 * parses the list once, and each BundledEmote builds its definition from its own piece of that
 * JSON. Both keep the result in mutable fields that const methods fill without a lock, so calls
 * must not come from several threads at once.
 */
#include "assets/emotes/bundled_emotes.h"

#include "assets/loaders/dynamic_asset.h"
#include "engine/kernel/resources.h"
#include "engine/kernel/strings.h"

namespace assets {

Emote BundledEmote::Definition() const {
    // Without a skeleton this returns the null definition_ and loads nothing.
    if (definition_ || !HasDefinition()) return definition_;
    const BaseAsset art = DynamicAsset{id_, AssetKind::Spine, config_}.Convert();
    definition_ = std::make_shared<EmoteDefinition>(EmoteDefinition{.Id = id_,
                                                                    .Skeleton = art.SkeletonDataAsset,
                                                                    .HitAnimation = art.StartingAnimation,
                                                                    .ThrowAnimation = config_.Get("throw", ""),
                                                                    .Motion = Motion(),
                                                                    .HitSound = config_.Get("sound", ""),
                                                                    .IsBundled = true});
    return definition_;
}

EmoteMotion BundledEmote::Motion() const {
    // Times that are left out take the defaults of EmoteMotion, and flags count as false.
    const engine::Json& motion = config_["motion"];
    return {.MoveSeconds = motion.Get("move", EmoteMotion::DefaultMoveSeconds),
            .StaySeconds = motion.Get("stay", EmoteMotion::DefaultStaySeconds),
            .Rotate = motion.Get("rotate", false),
            .ZAxis = motion.Get("zAxis", false)};
}

engine::Sprite BundledEmote::Picture(std::string_view name) const {
    return HasPicture(name) ? engine::Sprite::Named(config_[name].String()) : engine::Sprite();
}

const std::vector<BundledEmote>& BundledEmotes::All() const {
    if (emotes_) return *emotes_;
    const auto list = engine::Json::Parse(engine::Resources::Text("assets/EmotesConfig.json"));
    // Set before it is filled, so an empty list counts as read, too. The vector doesn't change
    // afterwards, which keeps the pointers from Find valid.
    emotes_.emplace();
    for (auto& [id, config] : list.Members())
        emotes_->emplace_back(id, config);
    return *emotes_;
}

const BundledEmote* BundledEmotes::Find(const std::string& id) const {
    const std::string wanted = engine::Trimmed(id);
    for (auto& emote : All())
        if (engine::EqualsIgnoringCase(emote.Id(), wanted)) return &emote;
    return nullptr;
}

}  // namespace assets
