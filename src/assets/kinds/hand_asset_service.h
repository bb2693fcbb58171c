#pragma once
#include "assets/kinds/cosmetic_service.h"

namespace assets {

enum class HandGesture { Like, Dislike, Vote, Challenge };

/// The hands that players raise. Each is a figure with an animation for every gesture.
class HandAssetService final : public CosmeticService {
public:
    static constexpr const char* DefaultId = "handItem_Default";
    HandAssetService() : CosmeticService({.list = "hands", .label = "Hand", .cacheFolder = "HandCache"}) {}
    /// The player's hand if it is there, or else the one that all have; the better one comes meanwhile.
    CosmeticVisual GetReadyOrDefault(const std::string& id);
    std::string GetAnimationName(const CosmeticVisual& hand, HandGesture gesture) const;

private:
    CosmeticVisual BuiltIn(const std::string& id) const override;
    bool ReadItem(const engine::Json& item, const std::string& id, OnlineAssetEntries& to) override;
    void ForgetItems() override { animations_.clear(); }
    std::map<std::pair<std::string, HandGesture>, std::string> animations_;  // as the catalogue names them
};

}  // namespace assets
