/*
 * Connects the reward overlay with the HUD, which lives on a canvas of its own. Positions pass
 * from one canvas to the other by way of the screen, both for finding where a reward should fly
 * and for lifting a HUD section onto the overlay. A lifted section leaves a placeholder behind,
 * and Restore uses it to put the section back.
 */
#include "rewards/receiver/view/reward_hud.h"

#include "engine/kernel/strings.h"

using namespace engine;

namespace rewards {
namespace {

// Looks the HUD up afresh on each call; null when none is registered, which both callers check.
ui::MetaHUDController* FindHud() { return foundation::ServiceLocator::TryFind<ui::MetaHUDController>(); }

/// A point in the world of one node's canvas, as the point of another's canvas that covers it on the screen.
std::optional<Vec2> Project(Vec2 point, const Node& from, const Node& to) {
    // Screen points are the common ground of the two canvases. A node outside a canvas gives no
    // result.
    Canvas* source = CanvasOf(from);
    Canvas* target = CanvasOf(to);
    if (!source || !target) return std::nullopt;
    return target->Root().ScreenToWorld(source->Root().WorldToScreen(point));
}

/// Pixels on the screen for one unit of the node.
double PixelsPerUnit(const Node& node) {
    // Measures the unit vector along x after projection. The hypotenuse keeps the result right for
    // a turned node: an offset of (3, 4) pixels gives 5.
    const Vec2 unit = LocalToScreen(node, {1, 0}) - LocalToScreen(node, {0, 0});
    return std::hypot(unit.x, unit.y);
}

}  // namespace

std::optional<Vec2> MetaHudRewardDestinationResolver::TryGetWorldPosition(
    const RewardDestinationId& destination) const {
    const auto bound = hudItemNames_.find(Lower(destination.Value));
    auto* hud = FindHud();
    auto* root = rootProvider_->Current();
    if (bound == hudItemNames_.end() || !hud || !root) return std::nullopt;

    const bool isAvatar = EqualsIgnoringCase(bound->second, "avatar");
    const Vec2 position = isAvatar ? hud->GetPlayerAvatarPosition() : hud->GetCoinOrGemPosition(bound->second);
    if (position == Vec2{}) return std::nullopt;  // the HUD has no such item
    // The section may be on the overlay right now, so its own canvas counts.
    const Node* section = isAvatar                  ? hud->PlayerInfo()
                          : bound->second == "coin" ? hud->CoinSection()
                                                    : hud->GemSection();
    return section ? Project(position, *section, root->GetNode()) : std::nullopt;
}

Node* MetaHudRewardSectionProvider::GetSection(const RewardItem& reward) {
    auto* hud = FindHud();
    if (!hud) return nullptr;
    // Null for a reward that isn't a currency, which then falls through to the player's card.
    auto* currency = std::get_if<CurrencyRewardItem>(&reward);
    if (currency && EqualsIgnoringCase(currency->Identifier, "coin")) return hud->CoinSection();
    if (currency && EqualsIgnoringCase(currency->Identifier, "gem")) return hud->GemSection();
    return hud->PlayerInfo();
}

HudSectionOverlayLifter::LiftHandle HudSectionOverlayLifter::Lift(Node* section, Node& overlayHost) {
    if (!section) return {};
    // Returns the first handle again, so that a second lift can't create another placeholder or
    // take its base scale from a section in mid-animation.
    for (auto& lifted : lifted_)
        if (lifted.handle.Rect.Get() == section) return lifted.handle;
    const auto position = Project(section->rect.WorldPosition(), *section, overlayHost);
    if (!position) return {};

    // Keeps the size on the screen: a section at 3 pixels per unit on a host at 2 gets the scale
    // 1.5. A host scale of 0 would divide by zero, so 1 is used.
    const double hostScale = PixelsPerUnit(overlayHost);
    const double scale = hostScale > 0 ? PixelsPerUnit(*section) / hostScale : 1;
    const Vec2 size = section->rect.Size();
    // Must be done before the move, while the section still has its old parent, index and
    // rectangle.
    Node& placeholder = section->Parent()->AddChild("Lifted " + section->name);
    placeholder.rect.CopyFrom(section->rect);
    placeholder.SetIndex(section->Index());

    section->MoveTo(overlayHost);
    // With both anchors in one point the rectangle doesn't stretch with its new parent, so the
    // size measured before the move can be set as it was.
    section->rect.anchorMin = section->rect.anchorMax = {0.5, 0.5};
    section->rect.SetSize(size);
    section->rect.scale = {scale, scale};
    section->rect.SetWorldPosition(*position);
    lifted_.push_back({{section, &section->FindOrAdd<CanvasGroup>(), {scale, scale}}, &placeholder});
    return lifted_.back().handle;
}

void HudSectionOverlayLifter::LiftedSection::Restore() const {
    // Without the placeholder there is no parent or index to return to.
    if (!placeholder) return;
    if (handle.IsValid()) {
        handle.Rect->MoveTo(*placeholder->Parent());
        handle.Rect->SetIndex(placeholder->Index());
        handle.Rect->rect.CopyFrom(placeholder->rect);
        // Undoes the fade of HideSectionAsync, which leaves the section at alpha 0.
        handle.CanvasGroup->alpha = 1;
    }
    placeholder->SetActive(false);
    placeholder->Destroy();
}

void HudSectionOverlayLifter::Restore(const Node* section) {
    const auto found = std::ranges::find(lifted_, section, [](auto& lifted) { return lifted.handle.Rect.Get(); });
    if (found == lifted_.end()) return;
    found->Restore();
    lifted_.erase(found);
}

void HudSectionOverlayLifter::RestoreAll() {
    // The list is emptied before the first section goes back, so lifted_ holds no entry that is
    // already being restored.
    for (auto& lifted : std::exchange(lifted_, {}))
        lifted.Restore();
}

}  // namespace rewards
