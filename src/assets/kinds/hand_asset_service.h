#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

/// The hands that players raise. Each is a skeleton with an animation for every gesture; its visual plays the like.
class HandAssetService final : public CosmeticService {
public:
    static constexpr const char* DefaultId = "handItem_Default";
    HandAssetService();

    CosmeticSource& Previews() { return *this; }
    CosmeticVisual Missing() const override { return BuiltIn(DefaultId); }
    /// The default hand while `id` isn't there; the download starts meanwhile.
    CosmeticVisual GetReadyOrDefault(const std::string& id);
    std::string GetAnimationName(const CosmeticVisual& hand, HandGesture gesture) const;

private:
    using Gestures = std::map<HandGesture, std::string>;

    CosmeticVisual BuiltIn(const std::string& id) const override;
    bool Accepts(const engine::Json& item, const std::string& id) const override;
    bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) override;
    void ForgetItems() override { catalogGestures_.clear(); }
    CosmeticVisual ToVisual(const std::string& id, const BaseAsset& asset) const override;
    /// What the build or the catalogue calls the gesture's animation, or nothing.
    std::string NamedAnimation(const std::string& id, HandGesture gesture) const;

    std::map<std::string, Gestures> catalogGestures_;
    mutable std::set<std::string> warned_;
};

}  // namespace assets
